/*
 * Runs enters and exits against real CSS transitions in a page, and reads the attributes left on
 * the element to see which stage it is in. `createBox` builds the element with a chosen duration,
 * and `state` lists its attributes. Polling stands in wherever the code waits for frames or for
 * animations to end.
 */
import { expect, test } from 'vitest';
import { animateIn, animateOut, writeOpen } from '#weftkit/core/foundation/motion/transitions.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

/**
 * Long enough that a transition of this length can't be what ends a test.
 */
const NEVER = '60s';

/** A box that fades in and out, as long as `duration`. */
function createBox(duration: string, more = '') {
  // The nested `i` fades as well, so the tests also cover transitions below the element itself.
  // `more` comes last in the styles and so overrides rules of equal weight.
  const box = find(
    placeHtml(`
      <style>
        .box, .box i { transition: opacity ${duration} linear; }
        .box:is([data-starting-style], [data-ending-style]) { &, i { opacity: 0; } }
        ${more}
      </style>
      <div class="box">Text <i>and more</i></div>`),
    '.box',
  );
  // What was never drawn has no look to move from.
  box.getAnimations({ subtree: true });
  // Leaves out `class`, so an empty string means that nothing was left behind.
  const state = () =>
    box
      .getAttributeNames()
      .filter((name) => name !== 'class')
      .join(' ');
  return { box, state };
}

function cancelAnimations(element: Element) {
  for (const animation of element.getAnimations({ subtree: true })) animation.cancel();
}

test('without animations an exit is over at once', () => {
  const { box, state } = createBox('0s');
  const seen: string[] = [];
  // With nothing to wait for, `done` runs before `animateOut` returns, and after the attributes
  // are gone.
  animateOut(box, () => seen.push(state()));
  expect(seen).toEqual(['']);
});

test('an exit keeps its look until its element can go', async () => {
  const { box, state } = createBox('40ms');
  const atEnd = new Promise<string>((resolve) => {
    animateOut(box, () => resolve(state()));
  });
  expect(state()).toBe('data-ending-style inert');
  // The attributes outlast `done` by two frames, so the element doesn't flash back before its
  // owner removes it.
  expect(await atEnd).toBe('data-ending-style inert');
  await expect.poll(state).toBe('');
});

test('an element that comes back at the end of its exit starts anew', async () => {
  const { box, state } = createBox('40ms');
  await new Promise<void>((resolve) => {
    animateOut(box, resolve);
  });
  // Runs within those two frames. `animateIn` has to do the pending cleanup first, or the ending
  // attributes would still be there.
  animateIn(box);
  expect(state()).toBe('data-starting-style');
  await expect.poll(state).toBe('');
});

test('an enter jumps to where it comes from, then moves', async () => {
  const { box } = createBox('40ms');
  let done = false;
  animateIn(box, () => {
    done = true;
  });
  // Read in the same task as the start: the fade toward 0 has already been finished, for the
  // nested element too.
  expect([box, find(box, 'i')].map((el) => getComputedStyle(el).opacity)).toEqual(['0', '0']);
  await expect.poll(() => done).toBe(true);
  // Nobody waits longer than the styles say, and a busy page may start to move later.
  await expect.poll(() => getComputedStyle(box).opacity).toBe('1');
  expect(box.hasAttribute('data-starting-style')).toBe(false);
});

test.each([animateIn, animateOut])(
  'a canceled $name leaves no trace and tells nobody',
  async (start) => {
    const { box, state } = createBox(NEVER);
    let told = 0;
    const cancel = start(box, () => told++);
    cancel();
    expect(state()).toBe('');
    // Canceling the transitions could still wake a forgotten waiter; the frame after it gives such
    // a late call time to show.
    cancelAnimations(box);
    await new Promise(requestAnimationFrame);
    expect(told).toBe(0);
  },
);

// Each row is an animation that can't be waited for to its end. The last two turn the transitions
// off, so that only their own animation remains.
test.each([
  {
    name: 'was canceled',
    ends: cancelAnimations,
  },
  {
    name: 'never ends',
    more: '@keyframes spin { to { rotate: 1turn } } .box { transition: none; animation: spin 20ms infinite } .box i { transition: none }',
  },
  {
    name: 'follows a scroll position',
    more: '@keyframes grow { to { scale: 2 } } .box, .box i { transition: none } .box { animation: grow linear; animation-timeline: scroll() }',
  },
])('an exit whose animation $name is over all the same', async ({ ends, more }) => {
  const { box } = createBox(NEVER, more);
  let done = false;
  animateOut(box, () => {
    done = true;
  });
  ends?.(box);
  await expect.poll(() => done).toBe(true);
});

test('what others make of inert stays', async () => {
  const { box } = createBox('0s');
  box.inert = true;
  animateOut(box, () => {});
  expect(box.inert).toBe(true);

  const other = createBox(NEVER).box;
  const cancel = animateOut(other, () => {});
  // Writes the value that is already there. The mutation observer records it even so, and cancel
  // collects the record at once, so `inert` now belongs to someone else and stays.
  other.setAttribute('inert', '');
  cancel();
  expect(other.inert).toBe(true);
});

test('open and closed exclude each other', () => {
  const { box, state } = createBox('0s');
  writeOpen(box, true);
  expect(state()).toBe('data-open');
  writeOpen(box, false);
  expect(state()).toBe('data-closed');
});
