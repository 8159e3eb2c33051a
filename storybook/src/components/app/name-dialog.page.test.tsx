/*
 * Drives the name dialog in a browser with saves that the test settles by hand, so the time
 * between sending a name and hearing back can be looked at. One test goes through a save that is
 * refused, a change of the channel type and a second save that goes through. The owner may hear of
 * the closing only after that last one.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { NameDialog } from '#storybook/src/components/app/name-dialog.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a name that fails to be saved is kept, and saved once', async () => {
  const saves: { name: string; settle: PromiseWithResolvers<void> }[] = [];
  const onClose = vi.fn();
  mount(
    <>
      <NameDialog
        title="Create channel"
        action="Create"
        withType
        maxLength={12}
        onSubmit={(name, kind) => {
          const settle = Promise.withResolvers<void>();
          saves.push({ name: `${name} ${kind}`, settle });
          return settle.promise;
        }}
        onClose={onClose}
      />
      <Toaster />
    </>,
  );
  const field = page.getByRole('textbox', { name: 'Create channel' });
  await expect.element(field).toHaveFocus();
  await expect.element(page.getByRole('button', { name: 'Create' })).toBeDisabled();

  await type(' greenhouse-keys');
  // The leading space counts towards the limit: one space, ten letters and the hyphen make 12, so
  // "keys" is cut off.
  await expect.element(field).toHaveValue(' greenhouse-');
  await pressKeys('Enter', 'Enter', 'Escape');
  // The first Enter saves; the second one and the Escape meet a save that is still pending and add
  // nothing. The name arrives without its leading space and with the type that is set at first.
  expect(saves.map(({ name }) => name)).toEqual(['greenhouse- text']);
  // Neither can it be closed nor changed until that is known.
  await type('x');
  await expect.element(field).toHaveValue(' greenhouse-');

  saves[0]?.settle.reject(new Error('The name is taken.'));
  await expect.element(page.getByText('The name is taken.').first()).toBeVisible();
  await expect.element(field).toHaveValue(' greenhouse-');
  expect(onClose).not.toHaveBeenCalled();

  await press(page.getByRole('tab', { name: 'Voice' }));
  await press(page.getByRole('button', { name: 'Create' }));
  expect(saves.at(-1)?.name).toBe('greenhouse- voice');
  saves.at(-1)?.settle.resolve();
  await expect.poll(() => onClose).toHaveBeenCalledOnce();
});
