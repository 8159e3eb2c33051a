/*
 * Shrinks the visual viewport as an on-screen keyboard would, and checks for each dialog size that
 * the dialog moves or shrinks to fit what is left. The height is faked by a property on the
 * viewport object itself.
 */
import '#storybook/src/styles.css';

import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

const SHOWN_PX = 400;

// Deleting that property uncovers the browser's real height again, and the event makes listeners
// read it; otherwise the next case would start at 400.
afterEach(() => {
  Reflect.deleteProperty(visualViewport ?? {}, 'height');
  visualViewport?.dispatchEvent(new Event('resize'));
});

test.each(['default', 'search', 'workspace'] as const)(
  'a keyboard on the screen covers nothing of a dialog of the size "%s"',
  async (size) => {
    mount(
      <Dialog open>
        <DialogContent size={size}>
          <DialogTitle>Report</DialogTitle>
          <DialogDescription>What happened</DialogDescription>
          <div className="h-500 shrink-0" />
        </DialogContent>
      </Dialog>,
    );
    const dialog = page.getByRole('dialog');
    await expect.element(dialog).toBeVisible();
    // It has to be configurable, or it couldn't be deleted afterwards.
    Object.defineProperty(visualViewport, 'height', { value: SHOWN_PX, configurable: true });
    visualViewport?.dispatchEvent(new Event('resize'));
    const box = () => dialog.element().getBoundingClientRect();
    await expect.poll(() => box().bottom).toBeLessThanOrEqual(SHOWN_PX);
    expect(box().top).toBeGreaterThanOrEqual(0);
  },
);
