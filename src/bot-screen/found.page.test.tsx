/*
 * Checks that a bot can reach by words what a person can press. The first test walks through the
 * screens of a furnished server and gathers what is out of reach on each, the second does so once
 * for a new guest, and the third lets an agent work with nothing but names. The walk relies on its
 * order: a screen may build on the one that was opened before it, and dialogs and menus are closed
 * in between.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { watchReach } from '#src/bot-screen/testing/out-of-reach.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { startProject } from '#src/new-project/new-project.tsx';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { openSchedules } from '#src/schedules/group-schedules.tsx';
import { furnishProject } from '#src/testing/furnish-project.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { watchRest } from '#weftkit/testing/watch-rest.ts';

test('a bot reaches by its words whatever a person can press, on each screen of a server', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  // Shared by the walk and the watcher, so that both wait for the page to settle in the same way.
  const rest = watchRest();
  const outOfReach = watchReach(rest);
  const { groupId } = await furnishProject(serverId);
  const channelId = idOf('boats');
  // Two of each: what is named alike has to be told apart.
  const first = await bob.messages.send({ channelId, text: 'Who rows? https://example.com' });
  // Written by the person, so the channel holds messages of their own as well as bob's.
  await rpc.messages.send({ channelId, text: 'I do, @bob' });
  const id = await bob.messages.send({ channelId, text: 'Who steers?' });
  await bob.messages.react({ id, emoji: '👍' });
  await bob.messages.react({ id: first, emoji: '👍' });
  const thread = await bob.threads.create({ messageId: id });
  const answers = ['now', 'later'];
  await bob.messages.poll({ channelId, question: 'When?', answers, multi: false });
  const forum = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  const dmId = await bob.dms.open({ userId: ann.id });

  // Returns a function, so that the move happens when the screen's turn comes and not while the
  // list is built.
  const show = (view: 'overview' | 'tickets' | 'context') => () =>
    moveIn(groupId, (where) => choose(where, view));
  const pressed = (name: string) => () => press(page.getByRole('button', { name }).first());
  // Opened in the order written here, since an object keeps the order of such keys. Hovering over
  // 'Who steers?' needs the channel from the entry before it.
  const screens: Record<string, () => unknown> = {
    'a project': () => {},
    'its threads': show('overview'),
    'its tickets': show('tickets'),
    'its context': show('context'),
    'its settings': () => openProjectSettings(groupId),
    'scheduled requests': () => openSchedules(groupId),
    'a new project': () => startProject(),
    cards: () => openPlace({ room: serverId, channelId: CARDS }),
    'a forum': () => openPlace({ room: serverId, channelId: forum }),
    'a direct message': () => openPlace({ room: `dm:${dmId}`, channelId: dmId }),
    'a thread': () => openPlace({ room: serverId, channelId, thread }),
    'a channel': () => openPlace({ room: serverId, channelId }),
    'what is done with a message': () => hover(page.getByText('Who steers?').first()),
    'what a search finds': async () => {
      // Goes the person's way, through the search field and Enter, as the results are the screen
      // to be looked at.
      await press(page.getByRole('combobox', { name: 'Search messages' }));
      await type('rows');
      await pressKeys('Enter');
    },
    'mentions and threads': pressed('Inbox'),
    'emoji to choose from': pressed('Add an emoji'),
    'the menu of a server': pressed('Rowing'),
  };
  const missing: string[] = [];
  for (const [screen, open] of Object.entries(screens)) {
    // An opener may return a promise or nothing, and awaiting covers both. Only once the page is
    // at rest is its reach measured.
    await open();
    await rest();
    // The screen's name goes in front, so that one failure at the end tells where each problem
    // lies.
    missing.push(...(await outOfReach()).map((problem) => `${screen}: ${problem}`));
    // One Escape may close just the topmost layer, so it's pressed until no dialog or menu is left
    // to cover the next screen.
    while (page.getByRole('dialog').or(page.getByRole('menu')).elements().length) {
      await pressKeys('Escape');
    }
  }
  expect(missing).toEqual([]);
});

test('and whatever a guest can press who is here for the first time', async () => {
  await openWorkspace({ guest: true });
  const rest = watchRest();
  // The guest's first screen has to settle before it is measured.
  await rest();
  expect(await watchReach(rest)()).toEqual([]);
});

test('by its words alone, a bot changes the status of a ticket and finds another', async () => {
  const { serverId, idOf } = await openWorkspace();
  const project = idOf('Repair café, March');
  openPlace({ room: serverId, channelId: project });
  moveIn(project, (where) => choose(where, 'tickets'));
  // The button's name carries the status, so a change of status shows as a button with another
  // name.
  const ticket = page.getByRole('button', { name: 'Status for REP-30: Open' });
  await expect.element(ticket).toBeVisible();
  const agent = createAgent({ allow: () => true });
  // The second step names a choice that the first one brings up, so their order matters. Neither
  // uses anything but the words on the page.
  const { error } = await agent.act({
    steps: [
      { ref: 'Status for REP-30: Open', action: 'press' },
      { ref: 'In progress', action: 'press' },
    ],
  });
  // Checked before the page is, so that a failed step shows its own error and not just a button
  // that never came.
  expect(error).toBeUndefined();
  const changed = page.getByRole('button', { name: 'Status for REP-30: In progress' });
  await expect.element(changed).toBeVisible();
  await agent.act({ steps: [{ ref: 'Search tickets', action: 'setValue', args: ['Umbrellas'] }] });
  // REP-30 doesn't match the search, so its button leaving the page shows that the filter took
  // hold.
  await expect.element(changed).not.toBeInTheDocument();
  await expect.element(page.getByText('Umbrellas').first()).toBeVisible();
});
