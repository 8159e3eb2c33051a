/*
 * Checks the computer dialog of a bot as a person meets it: where the focus goes, what shows when
 * answers are late or lost, and when it closes. The tests open it through the offer of the
 * workspace, as other features would, and not by pressing through the card. The backend is told to
 * hold or drop single answers, which makes the order of events certain instead of a matter of
 * speed. Some tests use Pip, who is there from the start, and others make a bot of their own.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const dialog = () => page.getByRole('dialog', { name: "Pip's computer" });
const editor = () => dialog().getByRole('textbox', { name: 'Message @Pip' });

test('whoever opens a computer can write at once, however late the chat comes', async () => {
  const { backend } = await openWorkspace();
  const [pip] = await rpc.bots.reachable();
  await backend.misbehave({ to: 'bots.chat', how: 'hold' });
  offer('openBotComputer')?.(pip?.id ?? '');
  // The dialog has to be there before the chat is let through, or the test would not show that a
  // late chat still gets the focus.
  await expect.element(dialog()).toBeVisible();
  await backend.behave();
  await expect.element(editor()).toHaveFocus();
  await press(dialog().getByRole('button', { name: 'Close' }));
  await expect.element(dialog()).not.toBeInTheDocument();

  // Somebody who is busy already isn't led away.
  await backend.misbehave({ to: 'bots.chat', how: 'hold' });
  offer('openBotComputer')?.(pip?.id ?? '');
  // The focus is moved by hand while the chat is still held, which is what makes the person busy.
  const tab = dialog().getByRole('tab', { name: 'App' });
  await press(tab);
  await backend.behave();
  // Waits for the editor first. Before it exists, the tab would have the focus in any case and the
  // last check would prove nothing.
  await expect.element(editor()).toBeVisible();
  await expect.element(tab).toHaveFocus();
});

test('whoever reports what a bot says beside its computer comes back to it', async () => {
  await openWorkspace();
  const [pip] = await rpc.bots.reachable();
  offer('openBotComputer')?.(pip?.id ?? '');
  await expect.element(editor()).toHaveFocus();
  await type('hello');
  await pressKeys('Enter');
  // A right click opens the menu of the message. Pressing the reply also waits until the bot has
  // given it.
  await press(dialog().getByText(/^I follow a script/), { button: 'right' });
  await press(page.getByRole('menuitem', { name: 'Report' }));
  const report = page.getByRole('dialog', { name: "Report Pip's message" });
  await press(report.getByRole('button', { name: 'Cancel' }));
  await expect.element(report).not.toBeInTheDocument();
  // Closing the upper dialog must not take the one beneath along.
  await expect.element(dialog()).toBeVisible();
});

test('a computer shows what was run, though the first answers got lost', async () => {
  const { backend } = await openWorkspace();
  const flag = 'plenora.sync.live.queries';
  localStorage.setItem(flag, 'off');
  // What is in localStorage outlives the test, so the flag is taken away again even after a
  // failure.
  onTestFinished(() => localStorage.removeItem(flag));
  const [pip] = await rpc.bots.reachable();
  // The first four answers are lost, so the terminal shows only if the dialog keeps asking until
  // one gets through.
  await backend.misbehave({ to: 'bots.activity', how: 'drop', times: 4 });
  offer('openBotComputer')?.(pip?.id ?? '');
  await expect.element(dialog().getByRole('log', { name: 'Terminal' })).toBeVisible();
});

test('an app in the own chat with a bot shows, whatever may be previewed in the server behind it', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  await rpc.bots.command({ channelId: idOf('boats'), text: '/bot keep our oars' });
  const [bot] = await rpc.bots.mine();
  const { id: key = '', name = '' } = bot ?? {};
  // Takes the right to preview apps from the members of the server. Ann is more than a member at
  // this point, so the next steps bring her down to one.
  await rpc.members.revokePermission({
    serverId,
    permission: 'can_preview_apps',
    subject: `server:${serverId}#member`,
  });
  const { id: memberId } = await bob.users.current();
  // The order matters: Bob has to accept the server before he can act as its owner and take the
  // admin role from Ann.
  await rpc.servers.offerOwnership({ serverId, memberId });
  await bob.servers.answerOwnership({ serverId, accept: true });
  await bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: false });
  // Waits until the page itself knows of the loss. Opened sooner, the dialog might still work with
  // the old permissions.
  await expect.poll(() => getPlace().server?.can).not.toContain('can_preview_apps');

  const { dmId: channelId } = await rpc.bots.chat({ key });
  offer('openBotComputer')?.(key);
  const chat = page.getByRole('dialog', { name: `${name}'s computer` });
  await rpc.messages.send({ channelId, text: 'add a pair of sculls' });
  // The bot holds its step until this is pressed, and only then can it say that it is done.
  await press(chat.getByRole('button', { name: 'Approve' }));
  await expect.element(chat.getByText('Done.')).toBeVisible();
  await rpc.messages.send({ channelId, text: 'publish it as oars' });
  // Without "exact" a part of a word would do, in either case, so even "delivered" would match.
  await expect.element(chat.getByText('Live', { exact: true })).toBeVisible();
});

test('a computer closes when its bot is gone', async () => {
  const { bob, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  await rpc.bots.command({ channelId, text: '/bot keep our oars' });
  const [bot] = await rpc.bots.mine();
  const key = bot?.id ?? '';
  // Shows that Bob could see the bot before, so that the null at the end comes from the removal
  // and not from a lack of access.
  expect(await bob.bots.activity({ key })).not.toBeNull();
  offer('openBotComputer')?.(key);
  const computer = page.getByRole('dialog', { name: `${bot?.name}'s computer` });
  await expect.element(computer).toBeVisible();
  await rpc.bots.remove({ key });
  await expect.element(computer).not.toBeInTheDocument();
  expect(await bob.bots.activity({ key })).toBeNull();
});

test('a bot that still works can be stopped beside its computer, whatever it finished since', async () => {
  await openWorkspace();
  const [pip] = await rpc.bots.reachable();
  const { dmId: channelId } = await rpc.bots.chat({ key: pip?.id ?? '' });
  offer('openBotComputer')?.(pip?.id ?? '');
  // This work stops at a step that needs approval and nobody gives it, so it stays unfinished
  // while the next message is answered.
  await rpc.messages.send({ channelId, text: 'empty the list' });
  await expect.element(dialog().getByRole('button', { name: 'Approve' })).toBeVisible();
  await rpc.messages.send({ channelId, text: 'who has the router?' });
  await expect.element(dialog().getByText('Router: Noor Vance has it.')).toBeVisible();
  // Until it is finished here as well, "Stop" would mean the newer one.
  await expect.poll(() => dialog().getByText('Working for ann').elements()).toHaveLength(1);

  const stop = dialog().getByRole('button', { name: 'Stop' });
  await press(stop);
  await expect.element(dialog()).toHaveTextContent('ann stopped Pip');
  // With the held work stopped and the newer one finished, nothing is left to stop, so the button
  // goes.
  await expect.element(stop).not.toBeInTheDocument();
});
