/*
 * Mounts all surface examples as one page and counts the listeners and observers that remain once
 * it is gone. One test mounts and unmounts over and over, the other unmounts in the middle of a
 * drag.
 */
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { examples } from '#storybook/widgets/examples/surfaces.tsx';
import { hold } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

const page = Object.entries(examples).map(([name, Example]) => <Example key={name} />);

test('what is moved by hand leaves nothing behind, however often it comes and goes', async () => {
  // React keeps a listener of its own from its first root on.
  mount(page).unmount();
  const left = countLeftovers();
  for (let round = 0; round < 60; round++) {
    mount(page).unmount();
    // Gives queued microtasks their turn before the next round.
    await Promise.resolve();
  }
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});

test.each([
  '[data-slot=panel-resize-handle]',
  '[data-slot=resizable-handle]',
  '[data-slot=kanban-card]',
])('%s leaves nothing behind when it goes while it is dragged', async (handle) => {
  const left = countLeftovers();
  for (let round = 0; round < 10; round++) {
    const { container, unmount } = mount(page);
    const element = find(container, handle);
    // A handle with a value is ready once that is set, a card once it has text.
    await expect.poll(() => element.ariaValueNow ?? element.textContent).not.toBe('');
    const held = await hold(element);
    await held.moveBy(20, 10);
    unmount();
    // Comes after the unmount on purpose: the drag ends with its element gone.
    await held.release();
  }
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});
