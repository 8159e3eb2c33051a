/*
 * Checks split panes by dragging, pressing keys and changing widths, then measuring what the
 * browser laid out. Most tests mount through `show`, which returns the handle, a controller, a log
 * of committed layouts and ways to resize and measure. Widths leave one pixel for each handle, so
 * that percents are easy to read: of 1001 pixels, 30 percent is 300.
 */
import type { ReactNode } from 'react';
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import {
  ResizableHandle,
  ResizablePanel,
  ResizablePanelGroup,
} from '#storybook/src/components/ui/resizable.tsx';
import { createResizableController } from '#weftkit/bindings/resizable.tsx';
import { hold, holdKey, hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/**
 * `side` goes to the first panel, `children` into the main one, `width` to the box around them,
 * and the rest to the group.
 */
type Given = {
  side?: Partial<Parameters<typeof ResizablePanel>[0]>;
  children?: ReactNode;
  width?: number;
} & Omit<Parameters<typeof ResizablePanelGroup>[0], 'children'>;

/** A side and a main pane, in a thousand pixels. */
async function show({ side, children = 'Main', width = 1001, ...group }: Given = {}) {
  // Made once, outside `page`, so that `resizeTo` renders the same group again with the same
  // controller and log.
  const controller = createResizableController();
  const committed: string[] = [];
  const page = (to: number) => (
    <div style={{ width: to, height: 300 }}>
      <ResizablePanelGroup
        {...group}
        controller={controller}
        onLayoutCommit={(layout, { reason }) =>
          committed.push(`${reason} ${layout.map(Math.round)}`)
        }
      >
        <ResizablePanel id="side" defaultSize={30} {...side}>
          Side
        </ResizablePanel>
        <ResizableHandle withHandle />
        <ResizablePanel id="main">{children}</ResizablePanel>
      </ResizablePanelGroup>
    </div>
  );
  const { container, update, unmount } = mount(page(width));
  const handle = find(container, '[role=separator]');
  // The handle has no value until the panels are laid out, and measuring before that would tell
  // nothing.
  await expect.poll(() => handle.ariaValueNow).not.toBeNull();
  return {
    container,
    handle,
    committed,
    controller,
    unmount,
    resizeTo: (to: number) => update(page(to)),
    sideWidth: () => Math.round(find(container, '#side').getBoundingClientRect().width),
  };
}

test('a split that was dragged is there again after a reload, for the same panels', async () => {
  // Keeps what is stored within this test. A missing key gives null, as web storage does.
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  const first = await show({ autoSaveId: 'split', storage });
  expect(first.sideWidth()).toBe(300);
  const held = await hold(first.handle);
  // 100 of 1000 pixels are 10 percent, so the split goes from 30 to 40. It is committed once, with
  // the release.
  await held.moveBy(100, 0);
  await expect.poll(first.sideWidth).toBe(400);
  await held.release();
  expect(first.committed).toEqual(['drag 40,60']);
  // With the first group gone, only the storage can carry the 40 percent over; the default size
  // would give 300 again.
  first.unmount();

  expect((await show({ autoSaveId: 'split', storage })).sideWidth()).toBe(400);
});

test('a least width in pixels holds while the window is small', async () => {
  // Of 600 pixels, 30 percent is 180, and of 500 it is 150, so the least width takes over both
  // times. Back at 1000 the side has 300 again: the share was kept, not overwritten by the limit.
  // None of this is logged as a commit.
  const { sideWidth, resizeTo, committed } = await show({ side: { minSize: '240px' } });
  resizeTo(601);
  await expect.poll(sideWidth).toBe(240);
  resizeTo(501);
  await expect.poll(sideWidth).toBe(240);
  resizeTo(1001);
  await expect.poll(sideWidth).toBe(300);
  expect(committed).toEqual([]);
});

test('a button right beside the handle is pressed, and the line moves from some way off', async () => {
  let presses = 0;
  const { container, sideWidth, handle } = await show({
    children: (
      <button
        type="button"
        style={{ display: 'block', width: 30, height: 40 }}
        onClick={() => presses++}
      >
        +
      </button>
    ),
  });
  const box = find(container, 'button').getBoundingClientRect();
  // Only three pixels into the button, close enough to the line to be mistaken for a drag.
  await press({ x: box.left + 3, y: box.top + 10 });
  expect(presses).toBe(1);
  await hover({ x: box.left + 3, y: box.top + 10 });
  const line = handle.getBoundingClientRect();
  expect(getComputedStyle(handle).cursor).not.toContain('resize');
  // The button is 40 pixels high, so at 200 nothing competes with the handle, and it answers 8
  // pixels from its line.
  await hover({ x: line.left + 8, y: line.top + 200 });
  await expect.poll(() => getComputedStyle(handle).cursor).toBe('ew-resize');
  const held = await hold({ x: line.left + 8, y: line.top + 200 });
  await held.moveBy(50, 0);
  await held.release();
  expect([presses, sideWidth()]).toEqual([1, 350]);
});

test('what lies above the handle keeps its presses', async () => {
  const { container, handle, sideWidth } = await show({
    children: (
      <div
        popover="manual"
        style={{ position: 'fixed', inset: 0, margin: 0, width: 900, height: 300 }}
      >
        Menu
      </div>
    ),
  });
  // An open popover lies in the top layer, above the handle. The drag begins on it, so the split
  // must stay at 300.
  find(container, '[popover]').showPopover();
  const { left } = handle.getBoundingClientRect();
  const held = await hold({ x: left, y: 100 });
  await held.moveBy(80, 0);
  await held.release();
  expect(sideWidth()).toBe(300);
});

test('keys move it, as one change, and a held Enter shuts and opens once', async () => {
  const { handle, committed, sideWidth } = await show({
    side: { minSize: 20, collapsible: true },
  });
  handle.focus();
  // The press and its two repeats are three steps of 5 percent: 30 becomes 45. They count as one
  // change, committed when the key is let go.
  const release = await holdKey('ArrowRight', 2);
  await expect.poll(sideWidth).toBe(450);
  expect(committed).toEqual([]);
  await release();
  // `splice(0)` also empties the log, so the next check sees only what follows.
  expect(committed.splice(0)).toEqual(['step-key 45,55']);

  // Holds the key and lets it go at once. The single `collapse` entry shows that the repeats
  // didn't toggle the panel again.
  await (await holdKey('Enter', 4))();
  await expect.poll(sideWidth).toBe(0);
  expect([handle.ariaValueNow, committed]).toEqual(['0', ['collapse 0,100']]);
  // Some way off, as it is dragged.
  await press({ x: handle.getBoundingClientRect().right + 6, y: 40 }, { times: 2 });
  // It opens at the 45 percent it had before it was shut, not at its default of 30.
  await expect.poll(sideWidth).toBe(450);
  await press(handle, { times: 2 });
  await expect.poll(sideWidth).toBe(0);
  await press(handle, { times: 2 });
  await expect.poll(sideWidth).toBe(450);
  await pressKeys('Home');
  await expect.poll(sideWidth).toBe(0);
  // From shut, one step leads straight to the least size, 20 percent, and not to 5.
  await pressKeys('ArrowRight');
  await expect.poll(sideWidth).toBe(200);
});

test('Escape takes a drag back, and a handle that goes or is disabled ends it', async () => {
  const { handle, committed, sideWidth, unmount } = await show();
  window.focus();
  const held = await hold(handle);
  await held.moveBy(100, 0);
  await expect.poll(sideWidth).toBe(400);
  await pressKeys('Escape');
  // The pointer is still down after Escape, and letting go mustn't commit what was taken back.
  await held.release();
  await expect.poll(sideWidth).toBe(300);
  expect(committed).toEqual([]);
  unmount();

  const left = countLeftovers();
  for (const by of ['mouse', 'touch'] as const) {
    const other = await show();
    const again = await hold(other.handle, { by });
    await again.moveBy(30, 0);
    // The handle goes in the middle of the drag, before the release. No listener or observer may
    // remain, for mouse or touch.
    other.unmount();
    await again.release();
    await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
  }
});

test("a size in the page's own unit follows how large its text is", async ({ onTestFinished }) => {
  const { style } = document.documentElement;
  // With text of 20 pixels, 10rem are 200 and 15rem are 300. Asking for 5rem, which is 100, stops
  // at the least width of 200.
  style.fontSize = '20px';
  // The page is shared with the tests after this one, so its text size is put back even when a
  // check fails.
  onTestFinished(() => {
    style.fontSize = '';
  });
  const { controller, sideWidth } = await show({ side: { minSize: '10rem' } });
  controller.resize('side', '15rem');
  await expect.poll(sideWidth).toBe(300);
  controller.resize('side', '5rem');
  await expect.poll(sideWidth).toBe(200);
});

test('an owner who holds the layout decides', async () => {
  const asked: string[] = [];
  const { handle, sideWidth, committed, controller } = await show({
    layout: [25, 75],
    // Only notes what is asked for and never passes a new `layout`, so the split has to stay at
    // 25.
    onLayoutChange: (layout) => asked.push(String(layout)),
  });
  expect(sideWidth()).toBe(250);
  handle.focus();
  const { wait } = holdTime();
  await pressKeys('ArrowRight');
  expect(asked).toEqual(['30,70']);
  wait(150);
  // Lets a frame pass, so that a change made in spite of the owner would be there to measure.
  await new Promise(requestAnimationFrame);
  expect([sideWidth(), committed, controller.getLayout()]).toEqual([250, [], [25, 75]]);
});

test('what an owner leaves as it was when the window shrinks is forgotten', async () => {
  const asked: string[] = [];
  const { resizeTo, controller } = await show({
    layout: [20, 80],
    side: { minSize: '200px' },
    onLayoutChange: (layout) => asked.push(String(layout)),
  });
  // Of 500 pixels, the least width of 200 is 40 percent, so 40,60 is asked for. The owner doesn't
  // answer, and the controller goes on reporting 20,80.
  resizeTo(501);
  await expect.poll(() => asked).toEqual(['40,60']);
  expect(controller.getLayout()).toEqual([20, 80]);
});

test('a panel that closes gives its room to the others, and takes it again', async () => {
  const page = (isOpen: boolean) => (
    <div style={{ width: 1002, height: 300 }}>
      <ResizablePanelGroup>
        {isOpen && (
          <>
            <ResizablePanel id="side" defaultSize="200px">
              Side
            </ResizablePanel>
            <ResizableHandle />
          </>
        )}
        <ResizablePanel id="main">Main</ResizablePanel>
        <ResizableHandle />
        <ResizablePanel id="notes">Notes</ResizablePanel>
      </ResizablePanelGroup>
    </div>
  );
  const { container, update } = mount(page(true));
  // Counts in tens of pixels, so that the pixel a missing handle leaves over doesn't show.
  const widths = () =>
    Array.from(container.querySelectorAll('[data-slot=resizable-panel]'), (panel) =>
      Math.round(panel.getBoundingClientRect().width / 10),
    );
  // The side takes its 200 pixels, and the two panels without a size share the other 800.
  await expect.poll(widths).toEqual([20, 40, 40]);
  update(page(false));
  await expect.poll(widths).toEqual([50, 50]);
  update(page(true));
  await expect.poll(widths).toEqual([20, 40, 40]);
});

test('a drag goes on while other panels come and go, and least widths hold', async () => {
  const page = (isOpen: boolean) => (
    <div style={{ width: 1002, height: 300 }}>
      <ResizablePanelGroup>
        {isOpen && (
          <>
            <ResizablePanel id="side" defaultSize={20}>
              Side
            </ResizablePanel>
            <ResizableHandle />
          </>
        )}
        <ResizablePanel id="main" defaultSize={50}>
          Main
        </ResizablePanel>
        <ResizableHandle id="dragged" />
        <ResizablePanel id="notes" defaultSize={50} minSize="200px">
          Notes
        </ResizablePanel>
      </ResizablePanelGroup>
    </div>
  );
  const { container, update } = mount(page(false));
  const widths = () =>
    Array.from(container.querySelectorAll('[data-slot=resizable-panel]'), (panel) =>
      Math.round(panel.getBoundingClientRect().width / 10),
    );
  await expect.poll(widths).toEqual([50, 50]);
  // Found by its id, because another handle comes before it while the side is open.
  const held = await hold(find(container, '#dragged'));
  await held.moveBy(50, 0);
  await expect.poll(widths).toEqual([55, 45]);
  update(page(true));
  // The new panel takes 20 percent and the others shrink in proportion: 55 and 45 times 0.8 are 44
  // and 36.
  await expect.poll(widths).toEqual([20, 44, 36]);
  await held.moveBy(50, 0);
  await expect.poll(widths).toEqual([20, 49, 31]);
  update(page(false));
  // They grow in proportion as well: 49 of 80 is about 61 percent, and 31 of 80 about 39.
  await expect.poll(widths).toEqual([61, 39]);
  await held.moveBy(400, 0);
  // 400 pixels more would push the notes below their least width, so they stop at 200, which is 20
  // percent.
  await expect.poll(widths).toEqual([80, 20]);
  await held.release();
});

test('where two handles cross, both move', async () => {
  const { container, handle } = await show({
    children: (
      <ResizablePanelGroup orientation="vertical">
        <ResizablePanel id="top">Top</ResizablePanel>
        <ResizableHandle />
        <ResizablePanel id="bottom">Bottom</ResizablePanel>
      </ResizablePanelGroup>
    ),
  });
  // Looked for inside `#main`, since the outer handle is the first separator on the page.
  const inner = find(container, '#main [role=separator]');
  await expect.poll(() => inner.ariaValueNow).toBe('50');
  // The point where the two lines meet, so one press takes hold of both handles.
  const held = await hold({
    x: handle.getBoundingClientRect().left,
    y: inner.getBoundingClientRect().top,
  });
  await held.moveBy(100, 30);
  await held.release();
  // 100 of 1000 pixels across and 30 of about 300 down are 10 percent each: 30 becomes 40, and 50
  // becomes 60.
  expect([handle.ariaValueNow, inner.ariaValueNow]).toEqual(['40', '60']);
});
