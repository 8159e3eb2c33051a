/*
 * Runs the bot lists in a real browser page against a test backend: the first test walks from the
 * settings to a bot's own chat and archives it, the others cover a refused invitation and a late
 * answer. Each opens its own workspace, acts through the page or through rpc, and checks the page,
 * the location hash or the backend's records. Polling stands wherever the result arrives some time
 * after the gesture.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('a bot is found again, talked with apart, and its chat put aside', async () => {
  const { idOf } = await openWorkspace({ channels: ['water'] });
  const channelId = idOf('water');
  // Made by a command rather than through the dialog, so that the test starts with one bot whose
  // job text is known.
  await rpc.bots.command({ channelId, text: '/bot --ttl 3d count the boats' });
  const [bot] = await rpc.bots.mine();
  const name = bot?.name ?? '';

  openSettings('server-bots');
  // The channel, too, tells what it does.
  await expect.element(page.getByRole('dialog').getByText(/^count the boats/)).toBeVisible();
  // The list and the opened bot share one settings page, so the way back has to bring the list's
  // button again.
  await press(page.getByRole('button', { name: `Open ${name}` }));
  await expect.element(page.getByText('count the boats').last()).toBeVisible();
  await press(page.getByRole('button', { name: 'Back to the bots' }));
  await expect.element(page.getByRole('button', { name: `Open ${name}` })).toBeVisible();
  openSettings('bots');
  // Going to the bot must both close the settings and move the hash to the channel it lives in.
  await press(page.getByRole('button', { name: `Go to ${name}` }));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.poll(() => location.hash).toContain(channelId);

  location.hash = '/channels/dms';
  // The row names the bot first and then where it lives, which the pattern checks in that order.
  await press(page.getByRole('button', { name: new RegExp(`${name}.*#water, Rowing`) }));
  await expect.element(page.getByRole('textbox', { name: `Message @${name}` })).toHaveFocus();
  // Remembered before archiving, to prove below that Undo brings back this very chat instead of a
  // new one.
  const [dm] = await rpc.dms.list();
  await expect.element(page.getByText(name, { exact: true }).first()).toBeVisible();
  await press(page.getByRole('listitem').getByRole('button', { name, exact: true }).first(), {
    button: 'right',
  });
  await press(page.getByRole('menuitem', { name: 'Archive' }));
  await expect.element(page.getByText('Archived. Sending a message brings it back.')).toBeVisible();
  await press(page.getByRole('button', { name: 'Undo' }));
  // The backend is asked, not the page: the notice could vanish before the change is stored.
  await expect
    .poll(async () => (await rpc.dms.list())[0])
    .toMatchObject({ id: dm?.id, archived: false });
});

test('a new chat brings bots along, and stays where one of them cannot come', async () => {
  const { backend } = await openWorkspace({ channels: ['water'] });
  // Refuses a single call with 403, so that the chat itself is still created and just the bot's
  // joining fails.
  await backend.misbehave({ to: 'bots.addToDm', how: { status: 403, code: 'NO' }, times: 1 });
  location.hash = '/channels/dms';
  await press(page.getByRole('button', { name: 'New chat' }));
  await type('pip');
  await press(page.getByRole('option', { name: /Pip/ }));
  await press(page.getByRole('button', { name: 'Start chat' }));
  await expect.element(notice('As told: NO')).toBeVisible();
  // One chat despite the refusal: the failure is told in a notice, and the person still lands in
  // the new chat.
  await expect.poll(async () => (await rpc.dms.list()).length).toBe(1);
  const [group] = await rpc.dms.list();
  await expect.poll(() => location.hash).toContain(group?.id ?? 'nowhere');
  await press(page.getByRole('textbox', { name: /^Message/ }));
  await type('/bot sort our links');
  await pressKeys('Enter');
  await expect.poll(() => rpc.bots.mine()).toHaveLength(1);
  const [bot] = await rpc.bots.mine();
  // A bot made from within a chat opens in the channel recorded for it, so the hash must move on
  // from the group.
  await expect.poll(() => location.hash).toContain(bot?.channel ?? 'nowhere');
  await expect.element(page.getByRole('button', { name: 'View saved request' })).toBeVisible();
});

test('a chat that comes late leads nobody away from what they have opened since', async () => {
  const { backend, bob } = await openWorkspace({ channels: ['water'] });
  const [pip] = await rpc.bots.reachable();
  // Holds the answer back until behave is called, which leaves time to open something else in
  // between.
  await backend.misbehave({ to: 'bots.chat', how: 'hold', times: 1 });
  // Not awaited here: it cannot settle before the hold is lifted.
  const late = offer('messageBot')?.(pip?.id ?? '');
  await openConversation((await bob.users.current()).id);
  // Taken after the other conversation is open and before the late answer is let through; the
  // order makes the comparison mean something.
  const { hash } = location;
  await backend.behave();
  await late;
  expect(location.hash).toBe(hash);
});
