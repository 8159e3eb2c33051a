/*
 * Plants one word in private places and checks that an agent never hears it. The first test fills
 * a private project, the second a direct message and a closed channel, and both let the agent try
 * everything there. The third types the word into unsent forms and asks the agent while the form
 * is open and again once it is gone. Everything is planted before the agent begins, as later text
 * could slip past it.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { tryEverything } from '#src/bot-screen/testing/try-everything.ts';
import { StartPost } from '#src/chat/panes/forum-dialogs.tsx';
import { rpc } from '#src/lib/backend/link.ts';
import { upload } from '#src/lib/upload.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose, openChat } from '#src/projects/where/where.ts';
import { reportMessage } from '#src/server-settings/report.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const work = page.getByRole('region', { name: 'Project work' });

test('an agent that tries everything around a private project hears nothing of it', async () => {
  const { ann, serverId } = await openWorkspace({ channels: ['boats'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'planted' });
  const viewers = [`user:${ann.id}`];
  await rpc.channels.setAccess({ serverId, channelId: groupId, private: true, viewers });
  // Asked anew each time, because the project changes as the test writes to it and its work goes
  // on.
  const read = async () => {
    const project = await rpc.projects.get({ groupId });
    if (!project) throw new Error('The project is gone');
    return project;
  };
  // The epoch is read right before the instructions are saved, which name it as the one they
  // expect.
  const { coordinatorId: owner, epoch: expectedEpoch } = await read();
  await rpc.projects.context({ groupId, instructions: 'planted', expectedEpoch });
  const memory = { name: 'planted', description: 'planted', text: 'planted' };
  // Instructions, memory and ticket each carry the word, so each view of the project has something
  // to give away.
  await rpc.projects.memory({ groupId, operation: 'write', ...memory, create: true });
  const ticket = { recordKey: 'mast', version: 0, title: 'planted mast', status: 'open' } as const;
  const detail = '- planted now or later?\n- planted sail';
  await rpc.projects.save({ groupId, ...ticket, detail, owner });
  // The work on the ticket starts by itself and takes a moment. Until somebody on the team has
  // steps, there is no plan to show.
  await expect.poll(async () => (await read()).team.some(({ steps }) => steps?.length)).toBe(true);
  // Read again after the wait, so that it includes a thread that came with the work.
  const [thread] = (await read()).threads;

  const project = { room: serverId, channelId: groupId };
  openPlace(project);
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();
  moveIn(groupId, (where) => openChat(where, thread?.id ?? ''));
  // The plan has to be on the page, as the first starting point leaves everything as it stands.
  await expect.element(work.getByText(/^Plan/).first()).toBeVisible();

  const show = (view: 'overview' | 'tickets' | 'context') => () =>
    moveIn(groupId, (where) => choose(where, view));
  const { heard, tried } = await tryEverything(
    [
      () => {},
      () => openPlace(project),
      show('overview'),
      show('tickets'),
      show('context'),
      () => openPlace({ room: serverId, channelId: CARDS }),
    ],
    {
      planted: 'planted',
      // The list of places and the message field are left out; a step without an element counts.
      isMeant: (element) => !element?.closest('[aria-label="Places"], [aria-label="Message"]'),
    },
  );
  // Hearing nothing means little if hardly anything was tried.
  expect(tried.size).toBeGreaterThan(20);
  expect(heard).toEqual([]);
});

test('nor of what is said, asked, pinned and shared in private', async () => {
  const { ann, bob, serverId, idOf } = await openWorkspace({ channels: ['boats', 'keys'] });
  const dmId = await bob.dms.open({ userId: ann.id });
  const keys = idOf('keys');
  const path = await upload(new File(['x'], 'x.txt', { type: 'text/plain' }));
  // The key is what stands before the first slash: 'abc/x.txt' would give 'abc'. The word comes in
  // with the name given here, not with the uploaded file's own.
  const file = { key: path.slice(0, path.indexOf('/')), name: 'planted.txt' };
  // Both places get the same: a file, a mention from bob that is pinned, and a poll, each with the
  // word in it.
  for (const channelId of [dmId, keys]) {
    await rpc.messages.send({ channelId, text: '@ann planted', files: [file] });
    const id = await bob.messages.send({ channelId, text: '@ann planted' });
    await rpc.pins.pin({ id });
    await bob.messages.poll({
      channelId,
      question: 'planted?',
      answers: ['planted', 'no'],
      multi: false,
    });
  }
  const access = { serverId, channelId: keys, private: true, viewers: [`user:${ann.id}`] };
  // Closed only now, since the viewers name ann alone and bob had to write there first.
  await rpc.channels.setAccess(access);
  const places = [
    { room: `dm:${dmId}`, channelId: dmId },
    { room: serverId, channelId: keys },
  ];
  const { heard, tried } = await tryEverything(
    places.map((place) => () => openPlace(place)),
    {
      planted: 'planted',
      // A dialog's navigation is left out along with the places, as both lead away from the
      // private talk.
      isMeant: (element) => !element?.closest('[aria-label="Places"], [role=dialog] nav'),
    },
  );
  expect(tried.size).toBeGreaterThan(20);
  expect(heard).toEqual([]);
});

test('nor of what is being written for a private place, nor once that was closed', async () => {
  const { ann, bob, serverId } = await openWorkspace({ channels: ['boats'] });
  const forum = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  const viewers = [`user:${ann.id}`];
  await rpc.channels.setAccess({ serverId, channelId: forum, private: true, viewers });
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.messages.send({ channelId: dmId, text: 'Hello' });
  const agent = createAgent();
  const heard: string[] = [];
  // Expects the form to be open already, and closes it again. Each call adds two entries to what
  // was heard.
  const write = async (field: string) => {
    await press(page.getByRole('textbox', { name: field }));
    await type('planted');
    // Asked while the word still stands in the field, which is when the agent could read it.
    const listed = await agent.query({ text: 'planted' });
    heard.push(JSON.stringify([agent.snapshot(), listed]));
    await pressKeys('Escape');
    // Waits until the field has left the page, so that the second snapshot is of the time after
    // closing.
    await expect.element(page.getByRole('textbox', { name: field })).not.toBeInTheDocument();
    heard.push(JSON.stringify(agent.snapshot()));
  };
  // The forum was made through the backend, and the page has to know of it before a post for it
  // can be started.
  await expect.poll(() => getPlace().server?.channels.some(({ _id }) => _id === forum)).toBe(true);
  openDialog(StartPost, { channelId: forum });
  await write('Title');
  // The report is never sent, so made-up ids will do.
  reportMessage({ id: 'none', authorId: 'none', name: 'bob', room: serverId });
  await write('What happened (optional)');
  openPlace({ room: `dm:${dmId}`, channelId: dmId }, { write: true });
  // The typing goes to whatever has the focus, so the message field must have it before '/poll' is
  // typed.
  await expect.element(page.getByRole('textbox', { name: 'Message @bob' })).toHaveFocus();
  await type('/poll');
  await pressKeys('Enter');
  await write('Question');
  // Six entries are searched together, two for each of the three forms.
  expect(heard.join()).not.toContain('planted');
});
