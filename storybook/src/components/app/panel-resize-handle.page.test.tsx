/*
 * Drags, keys and double presses on the resize handle are tried on a small panel whose owner
 * writes down what it's told to save. The panel starts 240 wide and may be 200 to 400. Each test
 * compares that record, the width on screen or the shared flag for a running drag, which is read
 * from an element outside the panel.
 */
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import {
  PanelResizeHandle,
  usePanelResizing,
} from '#storybook/src/components/app/panel-resize-handle.tsx';
import { hold, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import '#storybook/src/styles.css';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * React writes the boolean out as "true" or "false", so the tests compare strings.
 */
const Flag = () => <i data-resizing={usePanelResizing()} />;

type Saved = (number | 'collapsed')[];

function Panel({
  edge,
  collapses,
  saved,
}: {
  edge: 'left' | 'right';
  collapses: boolean;
  saved: Saved;
}) {
  const [width, setWidth] = useState(240);
  const [open, setOpen] = useState(true);
  // Takes the panel out of the page while the pointer is still down, so the drag has to end
  // without its handle.
  const collapse = () => {
    saved.push('collapsed');
    setOpen(false);
  };
  if (!open) return null;
  return (
    <aside style={{ position: 'absolute', left: 300, width, height: 200 }}>
      <PanelResizeHandle
        edge={edge}
        label="Resize the sidebar"
        width={width}
        min={200}
        max={400}
        defaultWidth={240}
        onResize={(next, done) => {
          // Each step of a drag changes the width, but only a final one is recorded. That is how
          // the tests tell following from saving.
          setWidth(next);
          if (done) saved.push(next);
        }}
        onCollapse={collapses ? collapse : undefined}
      />
    </aside>
  );
}

function show({ edge = 'right' as 'left' | 'right', collapses = true } = {}) {
  const saved: Saved = [];
  const { container, unmount } = mount(
    <>
      <Flag />
      <Panel edge={edge} collapses={collapses} saved={saved} />
    </>,
  );
  const width = () => find(container, 'aside').offsetWidth;
  const isResizing = () => find(container, 'i').dataset.resizing === 'true';
  return { handle: find(container, '[role=separator]'), saved, width, isResizing, unmount };
}

// From 240, 40 more makes 280, and 900 more would make 1140 but stops at 400. On the left edge a
// move to the left widens. A move of -100 gives 140, which is raised to 200 and not shut, as that
// takes less than 100.
test.each([
  { edge: 'right', by: 40, to: 280 },
  { edge: 'right', by: 900, to: 400 },
  { edge: 'left', by: -40, to: 280 },
  { edge: 'right', by: -100, to: 200 },
] as const)('the $edge edge dragged by $by makes the panel $to wide', async ({ edge, by, to }) => {
  const { handle, saved, width, isResizing } = show({ edge });
  const held = await hold(handle);
  await held.moveBy(by, 0);
  await expect.poll(width).toBe(to);
  // While the pointer is held the width follows, yet nothing is saved.
  expect([saved, isResizing()]).toEqual([[], true]);
  await held.release();
  expect([saved, isResizing()]).toEqual([[to], false]);
});

test('dragged under half of its least width, the panel shuts and no width is saved', async () => {
  const { handle, saved, isResizing } = show();
  const held = await hold(handle);
  // 240 less 141 is 99, just under 100, half of the least width.
  await held.moveBy(-141, 0);
  await expect.poll(() => saved).toEqual(['collapsed']);
  await held.release();
  await expect.poll(isResizing).toBe(false);
  // Letting go after the panel has shut must not add a width.
  expect(saved).toEqual(['collapsed']);

  // Without `onCollapse` the panel can't shut: 240 less 200 is 40, which is raised to 200 and
  // saved.
  const other = show({ collapses: false });
  const again = await hold(other.handle);
  await again.moveBy(-200, 0);
  await again.release();
  expect(other.saved).toEqual([200]);
});

test('keys and a double press resize as well', async () => {
  const { handle, saved } = show();
  handle.focus();
  await pressKeys('ArrowRight', 'ArrowLeft', 'End', 'Home', 'Enter', 'a');
  // One step is 16, so 240 goes to 256 and back; End and Home give the bounds, Enter the default
  // width. The "a" adds no entry.
  expect(saved).toEqual([256, 240, 400, 200, 240]);
  // Widened first, so that going back to 240 can be seen.
  await pressKeys('End');
  await press(handle, { times: 2 });
  expect(saved.at(-1)).toBe(240);
});

test('where text runs from right to left, it sits and moves on the other side', async () => {
  document.dir = 'rtl';
  onTestFinished(() => {
    document.dir = '';
  });
  const { handle, saved } = show();
  const { left } = handle.parentElement?.getBoundingClientRect() ?? {};
  // The handle reaches 4 pixels over the panel's end edge, which is the left one here.
  expect(handle.getBoundingClientRect().left).toBe((left ?? 0) - 4);
  handle.focus();
  await pressKeys('ArrowLeft');
  const held = await hold(handle);
  await held.moveBy(-20, 0);
  await held.release();
  // The arrow to the left widens by 16 to 256, then the drag to the left by 20 to 276.
  expect(saved).toEqual([256, 276]);
});

test('a panel that its window shows narrower follows the pointer and the keys at once', async () => {
  const { handle, saved, width } = show();
  handle.focus();
  await pressKeys('End');
  // The width that is kept is 400, but only 300 are shown.
  if (handle.parentElement) handle.parentElement.style.maxWidth = '300px';
  const held = await hold(handle);
  await held.moveBy(-20, 0);
  await expect.poll(width).toBe(280);
  await held.release();
  await pressKeys('End', 'ArrowLeft');
  // The drag starts from the 300 on screen and gives 280. After End the kept width is 400 again,
  // yet the arrow narrows from 300 to 284.
  expect(saved).toEqual([400, 280, 400, 284]);
});

test('a panel that goes while it is dragged ends the drag', async () => {
  // Mounted apart from the panel, so it's still there to be read after the panel has gone.
  const flag = mount(<Flag />);
  const left = countLeftovers();
  const { handle, unmount } = show();
  const held = await hold(handle);
  await held.moveBy(20, 0);
  unmount();
  await expect.poll(() => find(flag.container, 'i').dataset.resizing).toBe('false');
  await held.release();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});
