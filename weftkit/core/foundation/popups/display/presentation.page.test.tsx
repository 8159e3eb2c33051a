/*
 * Opens the same popover under three conditions and checks both how it's presented and whether the
 * sheet's code was fetched. The order matters: resource entries stay once made, so the cases
 * without a sheet have to come first.
 */
import { expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { Popover, PopoverContent, PopoverTrigger } from '#weftkit/bindings/popover.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

const content = () => document.querySelector<HTMLElement>('[data-slot=popover-content]');
const loaded = () =>
  performance.getEntriesByType('resource').filter(({ name }) => name.includes('/present-sheet'));

test('a popup becomes a sheet on small touch screens alone, and only they load its code', async () => {
  const emulateTouch = (enabled: boolean) =>
    cdp().send('Emulation.setTouchEmulationEnabled', { enabled, maxTouchPoints: 1 });
  const { innerWidth: width, innerHeight: height } = window;
  const openOne = async () => {
    const { container, unmount } = mount(
      <Popover presentation="auto">
        <PopoverTrigger>Open</PopoverTrigger>
        <PopoverContent>Text</PopoverContent>
      </Popover>,
    );
    await press(find(container, 'button'));
    await expect.poll(() => content()?.checkVisibility()).toBe(true);
    // Read while the content is still mounted, since unmounting comes before the return.
    const presentation = content()?.dataset.presentation;
    // By now it would have begun to load what it may need.
    await new Promise((done) => requestIdleCallback(done));
    unmount();
    return presentation;
  };

  expect(await openOne()).toBe('popover');
  await page.viewport(400, 800);
  // Narrow enough at 400 pixels, but the pointer is still a fine one, and a sheet needs both.
  expect(await openOne()).toBe('popover');
  expect(loaded()).toEqual([]);
  await emulateTouch(true);
  expect(await openOne()).toBe('sheet');
  expect(loaded()).not.toEqual([]);
  // Touch and window size belong to the page, so they're put back for whatever runs next.
  await emulateTouch(false);
  await page.viewport(width, height);
});
