/*
 * Follows one app from a chat to the settings: a bot makes it, asks before publishing it, and the
 * app then gets a domain and loses it again. The chat part has to come first, as the settings list
 * only what was published. The domain part covers a refused name, an accepted one and a removal
 * that takes a while.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('a bot told to publish its app asks first; then the app is found and gets a domain', async () => {
  const { backend, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  await rpc.bots.command({ channelId, text: '/bot keep our oars' });
  const [bot] = await rpc.bots.mine();
  // The name addresses the bot in the messages below, and the id makes it the subject of the
  // permission.
  const { id = '', name = '' } = bot ?? {};
  const permission = 'can_publish_apps';
  await rpc.members.grantPermission({ serverId, permission, subject: `user:${id}` });
  const text = (words: string) => rpc.messages.send({ channelId, text: `@${name} ${words}` });
  await text('add a pair of sculls');
  await expect.element(page.getByText('Done.')).toBeVisible();
  // The permission granted above doesn't replace the approval: the bot still asks, and the app can
  // be opened only after Approve.
  await text('publish it as oars');
  await expect.element(page.getByText(/^Publish the app/)).toBeVisible();
  await press(button(/^Approve/));
  await expect.element(button(/^Open /)).toBeVisible();

  openSettings('apps');
  await expect.element(page.getByText(/^oars\.apps\.localhost/)).toBeVisible();
  await press(button('Domain and sign-in'));
  const domain = page.getByLabelText('Custom domain');
  await press(domain);
  // Typed with spaces around it, so the check further down shows that a refused entry stays in the
  // field exactly as typed.
  await type('  rowing_club.localhost ');
  await pressKeys('Enter');
  await expect.element(notice("That domain can't be used.")).toBeVisible();
  // Whoever mistyped mends it.
  await expect.element(domain).toHaveValue('  rowing_club.localhost ');
  // Replaces the whole value, again with spaces. The domain is then listed as "rowing.localhost",
  // without them, and the field is emptied.
  await domain.fill('  rowing.localhost ');
  await press(button('Add domain'));
  await expect.element(page.getByText('rowing.localhost', { exact: true })).toBeVisible();
  await expect.element(domain).toHaveValue('');
  // Holds back the answer to the removal until behave is called. Without this the button could be
  // gone before its busy state is seen.
  await backend.misbehave({ to: 'apps.removeDomain', how: 'hold' });
  await press(button('Remove rowing.localhost'));
  await expect.element(button('Remove rowing.localhost')).toHaveAttribute('aria-busy', 'true');
  await backend.behave();
  await expect.element(page.getByText('rowing.localhost', { exact: true })).not.toBeInTheDocument();
});
