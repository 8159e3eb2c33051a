import { StrictMode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  Menu,
  MenuContent,
  MenuItem,
  type MenuProps,
  MenuSub,
  MenuSubContent,
  MenuSubTrigger,
  MenuTrigger,
} from '#weftkit/bindings/menu.tsx';
import { hold, holdKey, hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, findSoon } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const id = () => focused()?.id;

/** Two commands, the sharing ones in a menu of their own. */
function MessageMenu(options: MenuProps) {
  return (
    <Menu {...options}>
      <MenuTrigger id="more">More</MenuTrigger>
      <MenuContent id="menu">
        <MenuItem id="copy" value="copy">
          Copy text
        </MenuItem>
        <MenuItem id="pin" value="pin" disabled>
          Pin
        </MenuItem>
        <MenuSub>
          <MenuSubTrigger id="share">Share</MenuSubTrigger>
          <MenuSubContent id="places">
            <MenuItem id="mail" value="mail">
              Mail
            </MenuItem>
            <MenuItem id="link" value="link">
              Link
            </MenuItem>
          </MenuSubContent>
        </MenuSub>
        <MenuItem id="delete" value="delete">
          Delete
        </MenuItem>
      </MenuContent>
    </Menu>
  );
}

test.each([
  { keys: 'Enter', focus: 'copy' },
  { keys: 'Space', focus: 'copy' },
  { keys: 'ArrowDown', focus: 'copy' },
  { keys: 'ArrowUp', focus: 'delete' },
  { keys: 'ArrowDown ArrowDown', focus: 'pin' },
  { keys: 'ArrowDown ArrowUp', focus: 'delete' },
  { keys: 'ArrowDown End', focus: 'delete' },
  { keys: 'ArrowUp ArrowDown', focus: 'copy' },
  { keys: 'ArrowUp Home', focus: 'copy' },
  { keys: 'ArrowDown s', focus: 'share' },
  { keys: 'ArrowDown s Escape ArrowDown p', focus: 'pin' },
  { keys: 'ArrowDown s ArrowRight', focus: 'mail' },
  { keys: 'ArrowDown s Enter', focus: 'mail' },
  { keys: 'ArrowDown s ArrowRight ArrowDown', focus: 'link' },
  { keys: 'ArrowDown s ArrowRight ArrowLeft', focus: 'share' },
  { keys: 'ArrowDown s ArrowRight Escape', focus: 'share' },
  { keys: 'ArrowDown s ArrowRight Escape Escape', focus: 'more' },
  { keys: 'ArrowDown Escape', focus: 'more' },
  { keys: 'ArrowDown Tab', focus: 'after' },
  { keys: 'ArrowDown s ArrowRight Tab', focus: 'after' },
  { keys: 'ArrowDown Shift+Tab', focus: 'before' },
  { keys: 'ArrowDown Enter', focus: 'more' },
  { keys: 'ArrowDown s ArrowLeft', focus: 'mail', dir: 'rtl' },
  { keys: 'ArrowDown s ArrowLeft ArrowRight', focus: 'share', dir: 'rtl' },
])('$keys leads to $focus', async ({ keys, focus, dir }) => {
  const { container } = mount(
    <StrictMode>
      <div dir={dir}>
        <button type="button" id="before" />
        <MessageMenu />
        <button type="button" id="after" />
      </div>
    </StrictMode>,
  );
  find(container, '#more').focus();
  for (const key of keys.split(' ')) {
    const before = id();
    await pressKeys(key);
    await expect.poll(id).not.toBe(before);
  }
  expect(id()).toBe(focus);
});

test('a screen reader meets a menu and its submenu with their names', async () => {
  const { container } = mount(<MessageMenu />);
  const more = find(container, '#more');
  expect(await heard(more)).toMatchObject({ role: 'button', hasPopup: 'menu', expanded: false });
  more.focus();
  await pressKeys('ArrowDown', 's', 'ArrowRight');
  expect(await heard(more)).toMatchObject({ expanded: true });
  expect(await heard(find(container, '#menu'))).toMatchObject({ role: 'menu', name: 'More' });
  expect(await heard(find(container, '#pin'))).toMatchObject({ role: 'menuitem', disabled: true });
  expect(await heard(find(container, '#share'))).toMatchObject({
    role: 'menuitem',
    hasPopup: 'menu',
    expanded: true,
  });
  expect(await heard(find(container, '#places'))).toMatchObject({ role: 'menu', name: 'Share' });
});

test('every way to open and close tells its reason, and where the focus belongs', async () => {
  const log: unknown[] = [];
  const { container } = mount(
    <>
      <MessageMenu onOpenChange={(open, { reason, source }) => log.push([open, reason, source])} />
      <p style={{ marginTop: 200 }}>Text</p>
    </>,
  );
  const more = find(container, '#more');
  const steps: [() => Promise<unknown>, string | undefined][] = [
    [() => press(more), 'menu'],
    [() => press(more), 'more'],
    [() => pressKeys('Enter'), 'copy'],
    [() => pressKeys('Escape'), 'more'],
    [() => press(more, { by: 'touch' }), 'menu'],
    [() => press(find(container, '#copy')), 'more'],
    [() => press(more), 'menu'],
    [() => press(find(container, 'p')), undefined],
  ];
  for (const [step, focus] of steps) {
    await step();
    await expect.poll(id).toBe(focus);
  }
  expect(log).toEqual([
    [true, 'trigger-press', 'mouse'],
    [false, 'trigger-press', 'mouse'],
    [true, 'trigger-press', 'keyboard'],
    [false, 'escape-key', 'keyboard'],
    [true, 'trigger-press', 'touch'],
    [false, 'item-press', 'mouse'],
    [true, 'trigger-press', 'mouse'],
    [false, 'outside-press', 'mouse'],
  ]);
});

test('a menu with two triggers moves from one to the other', async () => {
  const { container } = mount(
    <Menu>
      <MenuTrigger id="first" payload="one">
        One
      </MenuTrigger>
      <MenuTrigger id="second" payload="two">
        Two
      </MenuTrigger>
      <MenuContent id="menu">{({ payload }) => String(payload)}</MenuContent>
    </Menu>,
  );
  const [first, second] = [find(container, '#first'), find(container, '#second')];
  await press(first);
  await press(second);
  const menu = find(container, '#menu');
  await expect.poll(() => menu.textContent).toBe('two');
  expect([first.ariaExpanded, second.ariaExpanded]).toEqual(['false', 'true']);
  const { left } = second.getBoundingClientRect();
  await expect.poll(() => menu.getBoundingClientRect().left).toBeCloseTo(left, 0);
  await pressKeys('Escape');
  expect(id()).toBe('second');
});

const heldFor = (ms: number) => {
  const begun = performance.now();
  return expect.poll(() => performance.now() - begun).toBeGreaterThan(ms);
};

test('a press that goes on to an item and ends there chooses it', async () => {
  const onAction = vi.fn();
  const { container } = mount(<MessageMenu onAction={onAction} />);
  const held = await hold(find(container, '#more'));
  await held.moveTo(await findSoon(container, '#delete'));
  await expect.poll(id).toBe('delete');
  await heldFor(200);
  await held.release();
  expect(onAction.mock.calls).toEqual([['delete', { event: expect.any(PointerEvent) }]]);
  await expect.poll(id).toBe('more');
});

test('a press that ends beside the menu closes it, also over a frame', async () => {
  const { container } = mount(
    <>
      <MessageMenu />
      <iframe title="App" srcDoc="Hello" style={{ position: 'fixed', right: 0, bottom: 0 }} />
    </>,
  );
  const held = await hold(find(container, '#more'));
  await findSoon(container, '#delete');
  await held.moveTo(find(container, 'iframe'));
  await heldFor(200);
  await held.release();
  await expect.poll(() => container.querySelector('#delete')).toBeNull();
});

test('a key held down on the trigger opens the menu and chooses nothing', async () => {
  const onAction = vi.fn();
  const { container } = mount(<MessageMenu onAction={onAction} />);
  find(container, '#more').focus();
  const release = await holdKey('Enter', 5);
  await release();
  expect([id(), onAction.mock.calls]).toEqual(['copy', []]);
});

/** How the pointer goes from "Share" to the last item of its submenu: `part` of the way, over "Delete". */
async function openByHover(container: Element) {
  await press(find(container, '#more'));
  const item = find(container, '#share');
  await hover(item);
  const link = await findSoon(container, '#link');
  const from = item.getBoundingClientRect();
  const to = link.getBoundingClientRect();
  const start = { x: from.x + from.width / 2, y: from.bottom - 1 };
  return (part: number) =>
    hover({
      x: start.x + (to.x + 1 - start.x) * part,
      y: start.y + (to.bottom - 4 - start.y) * part,
    });
}

test('the pointer reaches a submenu slowly, across another item', async () => {
  const { container } = mount(<MessageMenu />);
  const goTo = await openByHover(container);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const crossed = new Set<Element>();
  for (let step = 0; step < 10; step++) {
    await goTo(step / 10);
    for (const element of container.querySelectorAll('[role=menuitem]:hover')) crossed.add(element);
    vi.advanceTimersByTime(250);
    expect(find(container, '#share').dataset.highlighted).toBe('');
  }
  expect(crossed).toContain(find(container, '#delete'));
  await goTo(1);
  expect(id()).toBe('link');
});

test('a submenu waits for a pointer in the empty corner between the two', async () => {
  const { container } = mount(<MessageMenu />);
  const goTo = await openByHover(container);
  find(container, '#places').style.paddingBottom = '100px';
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await goTo(0.5);
  const { bottom } = find(container, '#menu').getBoundingClientRect();
  await hover({ x: find(container, '#places').getBoundingClientRect().x - 5, y: bottom + 5 });
  vi.advanceTimersByTime(1000);
  await hover(find(container, '#places'));
  expect(find(container, '#share').ariaExpanded).toBe('true');
});

test.each([
  { way: 'rests on another item', rest: 300, back: false },
  { way: 'turns back', rest: 0, back: true },
])('a submenu closes when the pointer $way', async ({ rest, back }) => {
  const { container } = mount(<MessageMenu />);
  const goTo = await openByHover(container);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await goTo(0.5);
  expect(id()).toBe('share');
  if (back) await goTo(0.4);
  vi.advanceTimersByTime(rest);
  expect(id()).toBe('delete');
  await expect.poll(() => container.querySelector('#places')).toBeNull();
});

test('a press beside a menu closes it, also while a submenu of it is still fading', async () => {
  const { container } = mount(
    <>
      <style>
        {'#places { transition: opacity 60s } #places[data-ending-style] { opacity: 0 }'}
      </style>
      <MessageMenu />
    </>,
  );
  await openByHover(container);
  await pressKeys('ArrowRight', 'ArrowLeft');
  expect(find(container, '#places').inert).toBe(true);
  await press({ x: 600, y: 400 });
  await expect.poll(() => container.querySelector('#menu[data-open]')).toBeNull();
});

test.each([
  { when: 'leads on before it has opened', rest: 0, keys: ['ArrowDown'] },
  { when: 'has closed it', rest: 100, keys: ['ArrowRight', 'ArrowLeft'] },
])('a submenu stays closed under a pointer that rests when a key $when', async ({ rest, keys }) => {
  const { container } = mount(<MessageMenu />);
  await press(find(container, '#more'));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const share = find(container, '#share');
  await hover(share);
  vi.advanceTimersByTime(rest);
  await expect.poll(() => share.ariaExpanded).toBe(String(rest > 0));
  const { x, y } = share.getBoundingClientRect();
  await hover({ x: x + 2, y: y + 2 });
  await pressKeys(...keys);
  vi.advanceTimersByTime(100);
  await new Promise(requestAnimationFrame);
  expect(share.ariaExpanded).toBe('false');
});

test('a key leads from a submenu back to its item, though the pointer rests where the submenu was', async () => {
  const { container } = mount(<MessageMenu />);
  const goTo = await openByHover(container);
  await goTo(1);
  const menu = find(container, '#menu');
  const left = new Promise((resolve) => menu.addEventListener('pointerleave', resolve));
  await pressKeys('Escape');
  await left;
  expect(id()).toBe('share');
});

test('the keys go on from the item of a submenu that closes while its owner keeps the menu open', async () => {
  const { container } = mount(
    <MessageMenu onOpenChange={(open, details) => open || details.cancel()} />,
  );
  find(container, '#more').focus();
  await pressKeys('ArrowDown', 's', 'ArrowRight', 'Enter');
  await expect.poll(() => container.querySelector('#places')).toBeNull();
  expect(id()).toBe('share');
  await pressKeys('ArrowDown');
  expect(id()).toBe('delete');
});

test('a submenu without room at either side lies below the item that a second click is meant for', async () => {
  const chosen: unknown[] = [];
  const { container } = mount(<MessageMenu onAction={(value) => void chosen.push(value)} />);
  await press(find(container, '#more'));
  find(container, '#menu').style.width = '95vw';
  await hover(find(container, '#share'));
  const places = await findSoon(container, '#places');
  const boxOf = (element: Element) => element.getBoundingClientRect();
  await expect
    .poll(() => boxOf(places).top - boxOf(find(container, '#share')).bottom)
    .toBeCloseTo(0, 0);
  await press(find(container, '#share'));
  expect([id(), chosen]).toEqual(['share', []]);
});

test('an arrow with Alt leaves the menu closed for whoever else hears it', async () => {
  const { container } = mount(<MessageMenu />);
  const heard: string[] = [];
  container.addEventListener('keydown', (event) => {
    if (!event.defaultPrevented) heard.push(event.key);
  });
  find(container, '#more').focus();
  await pressKeys('Alt+ArrowDown');
  expect(heard).toContain('ArrowDown');
  expect(find(container, '#more').ariaExpanded).toBe('false');
});

test('a long menu has all its items, and a key leads to its last one at once', async () => {
  const names = Array.from({ length: 200 }, (_, index) => `Channel ${index}`);
  const { container } = mount(
    <Menu>
      <MenuTrigger>Move to</MenuTrigger>
      <MenuContent>
        {names.map((name) => (
          <MenuItem key={name} value={name}>
            {name}
          </MenuItem>
        ))}
      </MenuContent>
    </Menu>,
  );
  const items = () => container.ownerDocument.querySelectorAll('[role=menuitem]');
  await press(find(container, 'button'));
  await expect.poll(() => items().length).toBe(200);
  await pressKeys('Escape', 'ArrowUp');
  expect(focused()?.textContent).toBe('Channel 199');
});
