/*
 * Runs the access dialog in a browser against a test backend that refuses one save, and checks
 * that the choice made before it is still there.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press } from '#weftkit/testing/gestures.ts';

test('who may see a channel stays picked when it could not be saved', async () => {
  const { backend } = await openWorkspace({ channels: ['keys'] });
  await press(
    page
      .getByRole('region', { name: 'Text channels' })
      .getByRole('button', { name: 'keys', exact: true }),
    { button: 'right' },
  );
  await press(page.getByRole('menuitem', { name: 'Who can see this' }));
  const dialog = page.getByRole('dialog', { name: 'Who can see #keys' });
  await press(dialog.getByRole('radio', { name: 'Chosen people' }));
  await press(dialog.getByRole('option', { name: 'bob' }));
  const message = 'Not today.';
  // Set up before the press on Save, so that this very call is refused. With `times` at 1, only
  // one is.
  await backend.misbehave({
    to: 'channels.setAccess',
    how: { status: 403, code: 'FORBIDDEN', message },
    times: 1,
  });
  await press(dialog.getByRole('button', { name: 'Save' }));
  await expect.element(notice(message)).toBeVisible();
  // Looked for after the notice, when the refusal has arrived; sooner, it would prove nothing.
  await expect.element(dialog.getByText('1 picked')).toBeVisible();
}, 90_000);
