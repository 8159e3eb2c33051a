/*
 * Mounts two swipeable rows in a real page and checks where a row's content comes to rest after
 * slow swipes, flicks, long swipes and arrow keys. A small primitive passes the row's pointer and
 * key events to the swipe logic, which writes its state back. The content's attributes turn that
 * state into a `--swipe-x` style, and the tests read it as a number of pixels. Actions lie behind
 * the end side only, so a swipe towards the start has nothing to reveal.
 */
import { afterEach, expect, test } from 'vitest';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import {
  createSwipeActions,
  type OpenRow,
  type SwipeDraft,
  type SwipeSide,
} from '#weftkit/core/foundation/direct-manipulation/swipe-actions.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { hold, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

type State = { open: OpenRow | null; swipe: SwipeDraft | null };

/** The smallest owner of swiped rows. */
const swiper = definePrimitive({
  name: 'swiper',
  options: { onFullSwipe: typed<(row: string, side: SwipeSide) => boolean>('callback') },
  // The two names must match `key` and `draft` below: the swipe logic writes both in one go when a
  // swipe ends.
  state: (): State => ({ open: null, swipe: null }),
  live: ['swipe'],
  api(context) {
    const { onFullSwipe } = context.options();
    return createSwipeActions(context, {
      key: 'open',
      draft: 'swipe',
      ...(onFullSwipe && { onFullSwipe }),
    });
  },
  slots: (slot) => ({
    root: slot({}),
    row: slot({
      props: { id: 'id' },
      // A div takes no focus by itself, and closing by key hands the focus back to the row.
      attrs: () => ({ tabindex: '0' }),
      bind: (element, { api, key }) => api.bindRow(element, key),
      on: {
        pointerdown: (event, { api, key, el }) => api.pointerdown(event, key, el),
        keydown: (event, { api, key }) => api.keydown(event, key),
      },
    }),
    content: slot({
      props: { id: { kind: 'id', from: 'row.id' } },
      live: (state, { api, key }) => api.contentAttrs(state, key),
    }),
    actions: slot({
      props: {
        id: 'id',
        row: { kind: 'string', from: 'row.id' },
        side: { kind: typed<SwipeSide>('value'), required: true },
      },
      // A closed side is made inert, so its buttons can't be focused until it opens.
      attrs: (state, { api, props: { row = '', side } }) => api.actionsAttrs(state, row, side),
      // The bound element is what gets measured. Unbound, a side counts as 0 wide and never opens.
      bind: (element, { api, props: { row = '', side } }) => api.bindActions(element, row, side),
    }),
  }),
});

const Swiper = createParts(swiper, { root: 'div', row: 'div', content: 'div', actions: 'div' });

/**
 * The width given here is also how far an open row rests from 0: 100 wide gives -100, or 100 in
 * right-to-left.
 */
const behind = (edge: string, width: number) => ({
  style: { position: 'absolute', top: 0, [edge]: 0, width, height: 60 } as const,
});

afterEach(() => {
  // The direction sits on the document, which outlives each mounted tree, so it would leak into
  // the next test.
  document.documentElement.dir = '';
});

function show({
  rtl = false,
  onFullSwipe,
}: {
  rtl?: boolean;
  onFullSwipe?: (row: string, side: SwipeSide) => boolean;
} = {}) {
  document.documentElement.dir = rtl ? 'rtl' : '';
  const { container } = mount(
    <Swiper.Root onFullSwipe={onFullSwipe} style={{ width: 400 }}>
      {['first', 'second'].map((row) => (
        <Swiper.Row key={row} id={row} style={{ position: 'relative', height: 60 }}>
          <Swiper.Actions side="end" {...behind(rtl ? 'left' : 'right', 100)}>
            <button type="button">Edit</button>
            <button type="button">Delete</button>
          </Swiper.Actions>
          <Swiper.Content
            style={{ height: 60, position: 'relative', translate: 'var(--swipe-x)', width: 300 }}
          >
            Row
          </Swiper.Content>
        </Swiper.Row>
      ))}
    </Swiper.Root>,
  );
  const row = find(container, '#first');
  const content = find(row, '[data-slot=swiper-content]');
  const moved = () => Number.parseFloat(content.style.getPropertyValue('--swipe-x'));
  return { container, row, content, moved };
}

/** Slowly, so that it is no flick. */
async function swipeBy(x: number, y = 0, waits = 60) {
  // The point has to fall on the first row, which is 60 high and 400 wide. It sits on the content,
  // clear of the 100 pixels of actions at the edge.
  const held = await hold({ x: 200, y: 30 }, { by: 'touch' });
  await held.moveBy(x / 2, y / 2);
  await held.moveBy(x / 2, y / 2);
  await new Promise((done) => setTimeout(done, waits));
  return held;
}

/** In the time that a quick finger takes, however busy the machine is. */
function flick(row: Element, step: number) {
  // The release repeats the last move's position, so a step of -10 travels 30 pixels in all. That
  // is less than half of the 100 wide actions, and only the speed of 1 pixel per ms, above the
  // limit of 0.3, can open the row.
  const types = ['pointerdown', 'pointermove', 'pointermove', 'pointermove', 'pointerup'];
  for (const [at, type] of types.entries()) {
    const event = new PointerEvent(type, {
      ...{ pointerId: 7, pointerType: 'touch', isPrimary: true, bubbles: true, cancelable: true },
      ...{ clientX: 200 + Math.min(at, 3) * step, clientY: 30 },
    });
    // An event's own time is read-only, so a property on the instance covers it. The speed is
    // reckoned from these times, 10 ms apart.
    Object.defineProperty(event, 'timeStamp', { value: 1_000 + at * 10 });
    row.dispatchEvent(event);
  }
}

test.each([
  { name: 'less than half of its actions closes again', x: -40, rests: 0 },
  { name: 'more than half opens', x: -60, rests: -100 },
  { name: 'where nothing lies behind closes', x: 90, rests: 0 },
  { name: 'down scrolls the list', x: -30, y: 40, rests: 0 },
])('a slow swipe $name', async ({ x, y, rests }) => {
  const { moved } = show();
  await (await swipeBy(x, y)).release();
  expect(moved()).toBe(rests);
});

test('a flick opens, and a press elsewhere closes', async () => {
  const { container, row, moved } = show();
  flick(row, -10);
  await expect.poll(moved).toBe(-100);
  expect(find(row, '[data-side=end]').inert).toBe(false);
  // This leaves the content at -70, past the halfway mark, yet it closes: a flick's direction
  // outweighs the distance.
  flick(row, 10);
  await expect.poll(moved).toBe(0);
  flick(row, -10);
  await expect.poll(moved).toBe(-100);
  await press(find(container, '#second'));
  expect(moved()).toBe(0);
});

test('a finger on a long line of code scrolls that', async () => {
  const { row, content, moved } = show();
  content.innerHTML = '<pre style="overflow-x:auto;margin:0"><p style="width:900px">Code</p></pre>';
  flick(find(content, 'p'), -30);
  expect(moved()).toBe(0);
  // The same gesture on the row itself meets no scroller on its way up, so it opens.
  flick(row, -30);
  await expect.poll(moved).toBe(-100);
});

test('a long swipe runs its action, or opens where that refuses', async () => {
  const ran: string[] = [];
  let acts = true;
  const { content, moved } = show({
    onFullSwipe(row, side) {
      ran.push(`${row} ${side}`);
      return acts;
    },
  });
  // A swipe is long from 0.6 of the row's width, here 240 of 400: 236 falls short, and 6 more make
  // 242.
  const held = await swipeBy(-236);
  expect(content.dataset.full).toBeUndefined();
  await held.moveBy(-6, 0);
  await expect.poll(() => content.dataset.full).toBe('');
  await held.release();
  expect([ran, moved()]).toEqual([['first end'], 0]);
  acts = false;
  await (await swipeBy(-250)).release();
  expect(moved()).toBe(-100);
});

test('past its actions, a row without a long swipe follows less and less', async () => {
  const { moved } = show();
  const held = await swipeBy(-180);
  // The finger is 80 pixels past the actions. Without resistance the content would stand at -180.
  await expect.poll(moved).toBeLessThan(-100);
  expect(moved()).toBeGreaterThan(-150);
  await held.release();
});

test.each([
  { name: 'left to right', rtl: false, towards: 'ArrowLeft', back: 'ArrowRight', rests: -100 },
  { name: 'right to left', rtl: true, towards: 'ArrowRight', back: 'ArrowLeft', rests: 100 },
])('the keys do the same, read $name', async ({ rtl, towards, back, rests }) => {
  const { row, moved } = show({ rtl });
  row.focus();
  // Nothing lies at the start side, so this key finds no width to show and the row stays shut.
  await pressKeys(back);
  expect(moved()).toBe(0);
  await pressKeys(towards);
  expect([moved(), focused()?.textContent]).toEqual([rests, 'Edit']);
  await pressKeys(back);
  expect(focused()?.textContent).toBe('Delete');
  await pressKeys('Escape');
  expect([moved(), focused()]).toEqual([0, row]);
});
