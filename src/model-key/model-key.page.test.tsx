import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const KEY = 'sk-ant-good-7Qw2';

const field = () => page.getByLabelText('Anthropic key');
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a key whose answer got lost shows as added, and its field is empty', async () => {
  const { backend } = await openWorkspace();
  openSettings('models', 'model-key');
  await press(field());
  await type('   ');
  await expect.element(button('Add')).toBeDisabled();
  await type(KEY);
  await backend.misbehave({ to: 'keys.set', how: 'drop', times: 1 });
  await press(button('Add'));
  await expect.element(page.getByText(/^Ends in 7Qw2\. Added /)).toBeVisible();
  await rpc.keys.clear({});
  await expect.element(field()).toHaveValue('');
});

test('a failure keeps what was typed', async () => {
  const { backend } = await openWorkspace();
  await backend.misbehave({ to: 'keys.status', how: { status: 409, code: 'UNREADABLE' } });
  openSettings('models');
  await expect.element(page.getByText('As told: UNREADABLE')).toBeVisible();
  await press(field());
  await type('sk-ant-wrong');
  await pressKeys('Enter');
  await expect.element(notice(/refused the key/)).toBeVisible();
  await expect.element(field()).toHaveValue('sk-ant-wrong');
});
