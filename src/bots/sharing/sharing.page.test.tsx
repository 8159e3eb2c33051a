/*
 * Follows a shared bot from both ends: the owner's dialog that makes the link, and the page that
 * the link opens for somebody else. `bob` mostly plays the one who shares, by direct calls, while
 * the page belongs to the one who receives. Answers are refused, dropped or held back on purpose,
 * to see that one bot comes of many presses and that a dialog doesn't wait for its link. The last
 * test watches the window that shows what bots do.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { DevWindow } from '#src/bots/activity/dev-window.tsx';
import { AddBot } from '#src/bots/sharing/shared-bot.tsx';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a link is passed on, and its bot added once though the answer got lost', async () => {
  const { backend, bob, idOf, unmount } = await openWorkspace({ channels: ['water'] });
  await bob.bots.command({ channelId: idOf('water'), text: '/bot --ttl 3d count the boats' });
  const [theirs] = await bob.bots.mine();
  const [list] = await bob.connectors.search({ query: 'tool list' });
  // The bot gets its connector through an environment attached to it. Without one, the card would
  // have no sign-in to show after the adding.
  const { id } = await bob.environments.create({ serverId: '', name: 'Boats' });
  await bob.environments.update({ id, connectors: [{ name: 'Oars', url: list?.url ?? '' }] });
  await bob.environments.attach({ id, target: `user:${theirs?.id}` });
  const { code } = await bob.bots.share({ key: theirs?.id ?? '' });
  // The workspace is taken away, so that the page of the link stands alone as it would for a
  // newcomer.
  unmount();

  const { container } = mount(<AddBot code={code} />);
  container.style.cssText = 'position: fixed; inset: 0';
  await expect.element(page.getByText('bob shared a bot')).toBeVisible();
  const add = page.getByRole('button', { name: 'Add bot' });
  await expect.element(add).toHaveFocus();
  // First the request is refused, then its answer is lost. To the person both look the same: the
  // button is free again, and the third press must not end in a second bot.
  for (const how of [{ status: 503, code: 'BUSY' }, 'drop'] as const) {
    await backend.misbehave({ to: 'bots.add', how, times: 1 });
    await press(add);
    await expect.element(add).toBeEnabled();
  }
  await press(add);
  await expect.element(page.getByText(`${theirs?.name} is yours`)).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Connect Oars' })).toBeVisible();
  // They are only signed in to here: what the bot has is its environment's business.
  await press(page.getByRole('button', { name: 'More for Oars' }));
  await expect.element(page.getByRole('menuitem', { name: 'Check again' })).toBeVisible();
  expect(page.getByRole('menuitem', { name: 'Remove' }).query()).toBeNull();
  expect(page.getByText('Add connector').query()).toBeNull();
  await pressKeys('Escape');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  const mine = await rpc.bots.mine();
  // The list has to match in length too, so this also proves that there is just one bot.
  expect(mine).toMatchObject([{ job: 'count the boats', kind: 'staying' }]);

  await press(page.getByRole('textbox', { name: "Friend's email 2" }));
  await type('cleo@nowhere');
  await pressKeys('Enter');
  await expect.element(page.getByText("cleo@nowhere doesn't look like an email.")).toBeVisible();
  // Typing on completes the refused address, which shows that it was left in its field.
  await type('.example');
  await pressKeys('Enter');
  await expect.element(page.getByText('Sent to 1 person.')).toBeVisible();
  await press(page.getByRole('button', { name: 'Open chat' }));
  // An empty string is contained in any text, so the fallback is a word that makes the check fail
  // if there is no channel.
  await expect.poll(() => location.hash).toContain(mine[0]?.channel ?? 'nowhere');
});

test('a bot is added once, however often its button is pressed until the answer comes', async () => {
  const { backend, bob, idOf, unmount } = await openWorkspace({ channels: ['water'] });
  await bob.bots.command({ channelId: idOf('water'), text: '/bot count the boats' });
  const { code } = await bob.bots.share({ key: (await bob.bots.mine())[0]?.id ?? '' });
  unmount();

  onTestFinished(mount(<AddBot code={code} />).unmount);
  const add = page.getByRole('button', { name: 'Add bot' });
  await expect.element(add).toHaveFocus();
  // With the answer held back, the presses below all fall into the time in which the first is
  // still running.
  await backend.misbehave({ to: 'bots.add', how: 'hold' });
  for (const _ of [1, 2, 3]) await pressKeys('Enter');
  // The bot is there on the backend before the page has heard of it.
  await expect.poll(() => rpc.bots.mine()).toHaveLength(1);
  await backend.behave();
  await expect.element(page.getByText(/ is yours$/)).toBeVisible();
  // Counted again after the answer, in case a press that had waited made another.
  expect(await rpc.bots.mine()).toHaveLength(1);
});

test('sharing shows its dialog at once, and the link as soon as it is there', async () => {
  const { backend, idOf } = await openWorkspace({ channels: ['water'] });
  await rpc.bots.command({ channelId: idOf('water'), text: '/bot count the boats' });
  // `mine` tells the room, and `list` gives the bot in the form that sharing takes.
  const [bot] = await rpc.bots.list({ room: (await rpc.bots.mine())[0]?.room ?? '' });
  if (!bot) throw new Error('No bot was made');
  // Held back, so that the dialog can be seen without its link.
  await backend.misbehave({ to: 'bots.share', how: 'hold', times: 1 });
  void offer('shareBot')?.(bot);
  await expect.element(page.getByText('Making the link…')).toBeVisible();
  await backend.behave();
  await expect
    .element(page.getByRole('textbox', { name: 'Bot link' }))
    .toHaveValue(expect.stringMatching(/\/b\/[\w-]+$/));

  await press(page.getByRole('textbox', { name: "Friend's email 1" }));
  await type('cleo@nowhere.example');
  await pressKeys('Enter');
  await expect.element(page.getByText('Sent to 1 person.')).toBeVisible();
});

test('what bots do shows as they do it, until it is paused', async () => {
  const { idOf, unmount } = await openWorkspace({ channels: ['water'] });
  // Just the page is closed; the command below still reaches the backend, and the window has to
  // show it.
  unmount();
  const { unmount: close } = mount(<DevWindow />);
  onTestFinished(close);
  await press(page.getByRole('tab', { name: /^Turns and tools/ }));
  await rpc.bots.command({ channelId: idOf('water'), text: '/bot count the boats' });
  await expect.element(page.getByText(/ in #water$/)).toBeVisible();
  await press(page.getByRole('button', { name: 'Pause' }));
  await expect.element(page.getByRole('button', { name: 'Resume' })).toBeVisible();
});
