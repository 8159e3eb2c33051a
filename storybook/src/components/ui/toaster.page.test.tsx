/*
 * Presses the action of a notice while a text field has the focus, and checks that the action runs
 * once, the notice goes and the field keeps the focus.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('who presses a notice goes on writing where they were', async () => {
  mount(
    <>
      <input aria-label="Message" />
      <Toaster />
    </>,
  );
  const field = page.getByLabelText('Message');
  field.element().focus();
  // This one stays when the other goes, so there is a next notice that could take the focus.
  toast('Left the server');
  const undo = vi.fn();
  toast('Message deleted', { action: { label: 'Undo', onClick: undo } });
  const button = page.getByRole('button', { name: 'Undo' });
  await press(button);
  expect(undo).toHaveBeenCalledTimes(1);
  // Its words may still be read out.
  await expect.element(button).not.toBeInTheDocument();
  await expect.element(field).toHaveFocus();
  toast.dismiss();
});
