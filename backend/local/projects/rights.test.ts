/*
 * Checks who may do what around a project, with people who differ in standing: the server's owner,
 * the maker of the project, a member, a guest and a stranger. openServer builds that scene for
 * each test, which then changes grants, access or membership and repeats the calls. Two refusals
 * are told apart: 403 for those who see the project but lack the right, and 404 for those who
 * can't see it at all. The later tests follow a bot whose asker leaves and a thread that moves
 * between channels.
 */
import { once } from 'node:events';
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { Project, ProjectRecord } from '#backend/records/project.ts';
import { SHUT_OUT } from '#realtime/card-protocol.ts';

type Backend = Awaited<ReturnType<typeof newBackend>>;
type Person = ReturnType<Backend['join']>;

/** A server of Mia's own with a project that she made, and people of every standing around it. */
async function openServer() {
  // The order of the steps matters: people need an invite before they can join, and the channel is
  // marked as a project's before mia initializes it. That she does so, and not the owner, makes
  // her its manager without owning the server.
  const backend = await newBackend();
  const [owner, mia, member, guest, stranger] = ['owner', 'mia', 'member', 'guest', 'eve'].map(
    (name) => backend.join(name),
  ) as [Person, Person, Person, Person, Person];
  backend.tables.accounts.patch(guest.id, { guest: true });
  const { serverId } = await owner.rpc.servers.create({ name: 'Rowing' });
  const code = await owner.rpc.invites.create({ serverId });
  // The stranger is left out here on purpose and stays outside the server.
  for (const { rpc } of [mia, member, guest]) await rpc.invites.join({ code });
  const groupId = await owner.rpc.channels.create({ serverId, name: 'Boat', type: 'text' });
  backend.tables.channels.patch(groupId, { bot_project: true });
  await mia.rpc.projects.initialize({ groupId, purpose: 'A boat' });
  return { backend, serverId, groupId, owner, mia, member, guest, stranger };
}

/**
 * Version 0 marks the ticket as new, so the key must still be free when it is saved.
 */
const newTicket = (groupId: string, recordKey: string) =>
  ({ groupId, recordKey, version: 0, title: recordKey, detail: '', status: 'open' }) as const;

test('everybody may do what their project says, and nothing else', async () => {
  const { groupId, backend, serverId, ...people } = await openServer();
  const { owner, mia, member, guest, stranger } = people;
  const rights = async ({ rpc }: Person) => {
    const { canEdit, canManage, canRunWork } = (await rpc.projects.get({ groupId })) as Project;
    return [canEdit, canManage, canRunWork];
  };
  // Each triple is read as edit, manage, run work. The guest may edit but not run work, and the
  // member lacks only the right to manage.
  expect(await rights(owner)).toEqual([true, true, true]);
  expect(await rights(mia)).toEqual([true, true, true]);
  expect(await rights(member)).toEqual([true, false, true]);
  expect(await rights(guest)).toEqual([true, false, false]);

  const ticket = await guest.rpc.projects.save(newTicket(groupId, 'oars'));
  // Writes a question and a suggestion straight into the table, so that no bot has to produce
  // them. The guest's ticket supplies the remaining fields, and the later spread replaces its id,
  // key, kind, status and title.
  const [question, suggestion] = ['decision', 'suggestion'].map((kind) => {
    const id = `one ${kind}`;
    const asked = { id, key: id, kind, status: 'pending', title: id, group_id: groupId } as const;
    return backend.tables.work
      .set(id, { ...ticket, ...asked, by: 'nobody' } as ProjectRecord & { group_id: string })
      .get(id);
  });
  const threadId = await member.rpc.threads.create({
    messageId: await member.rpc.messages.send({ channelId: groupId, text: 'Look' }),
  });
  // Lists functions and not promises, so that a call starts when the loop reaches it and each
  // refusal is checked by itself.
  const run = ({ rpc }: Person) => [
    () => rpc.groups.setPaused({ groupId, paused: true }),
    () => rpc.groups.setArchived({ groupId, archived: true }),
    () => rpc.groups.restartCoordinator({ groupId }),
  ];
  // The same list serves people who are refused and, at the end, the owner, for whom it must pass.
  // That works only if the refused calls leave nothing behind: a ticket "more" saved by the guest
  // would make the owner's save fail on a taken key.
  const edit = ({ rpc }: Person) => [
    () => rpc.projects.save(newTicket(groupId, 'more')),
    () => rpc.projects.answer({ groupId, recordId: question?.id ?? '', text: 'Yes', version: 1 }),
    () => rpc.projects.suggestions({ groupId, ids: [suggestion?.id ?? ''], start: true }),
    () => rpc.projects.stopListening({ groupId, id: 'x' }),
    () => rpc.projects.threadCard({ groupId, threadId, recordId: ticket.id }),
    () => rpc.threads.rename({ threadId, name: 'Oars' }),
    () => rpc.threads.pin({ threadId, pinned: true }),
  ];
  const text = `/cards/card:${groupId}:oars`;
  // The guest can open the card as long as they may edit. The same address is tried again below,
  // once that right is gone.
  (await openSocket(guest.address, text)).socket.close();
  for (const call of run(guest)) await expect(call()).rejects.toMatchObject({ status: 403 });

  // Whoever may not ask bots only reads.
  const server = backend.tables.servers.get(serverId);
  const subject = `server:${serverId}#member`;
  // Drops the grant only where subject and permission both match, so the members' other grants and
  // other subjects' grants stay.
  const without = (permission: string) =>
    (server?.grants ?? []).filter(
      (grant) => grant.subject !== subject || grant.permission !== permission,
    );
  backend.tables.servers.patch(serverId, { grants: without('can_ask_bots') });
  expect(await rights(guest)).toEqual([false, false, false]);
  // Without the permission to ask bots, the guest loses editing as well. It is still 403 and not
  // 404, because they can see the project.
  for (const call of [...edit(guest), ...run(guest)]) {
    await expect(call()).rejects.toMatchObject({ status: 403 });
  }
  const { socket } = await openSocket(guest.address, text);
  // The event's first argument is the close code, which tells the card that it was shut out and
  // not merely disconnected.
  expect((await once(socket, 'close'))[0]).toBe(SHUT_OUT);

  // And whoever can't see it finds no trace of it.
  const access = { serverId, channelId: groupId, private: true, viewers: [`user:${mia.id}`] };
  await owner.rpc.channels.setAccess(access);
  for (const person of [member, stranger]) {
    const read = [
      () => person.rpc.projects.get({ groupId }),
      () => person.rpc.projects.files({ groupId, limit: 10 }),
      () => person.rpc.threads.markUnread({ threadId }),
    ];
    for (const call of [...read, ...edit(person), ...run(person)]) {
      await expect(call()).rejects.toMatchObject({ status: 404 });
    }
    // The attention list doesn't fail for them, so its content is searched for the project's name
    // instead.
    const { items } = await person.rpc.projects.attention({ limit: 10 });
    expect(JSON.stringify(items)).not.toContain('Boat');
  }
  expect(await member.rpc.projects.board({ serverId })).toEqual([]);
  // The owner isn't among the viewers and still gets through, also after can_ask_bots was taken
  // from the members.
  for (const call of edit(owner)) await call();
  await mia.rpc.projects.get({ groupId });
});

test('a bot whose person may not ask it any more rests until somebody else sends it on', async () => {
  const { serverId, groupId, mia, guest } = await openServer();
  const { coordinatorId: owner } = (await mia.rpc.projects.get({ groupId })) as Project;
  // The question in the middle stops the bot while the guest is still the one it works for; "dry"
  // is left over for after the answer.
  const detail = '- sweep\n- wash or paint?\n- dry';
  await guest.rpc.projects.save({ ...newTicket(groupId, 'deck'), detail, owner });
  const project = async () => (await mia.rpc.projects.get({ groupId })) as Project;
  const bot = async () => (await project()).team.find(({ task }) => task === 'deck');
  await expect.poll(bot).toMatchObject({ status: 'waiting' });
  // The guest leaves by removing themselves, so from here on the bot works for somebody who is no
  // longer on the server.
  await guest.rpc.members.remove({ serverId, memberId: guest.id });
  const question = (await project()).records.find(({ kind }) => kind === 'decision');
  const { id: recordId = '', version = 0 } = question ?? {};
  // Mia's answer also makes her the one who asks, which askedBy shows, and under her the last step
  // gets done.
  await mia.rpc.projects.answer({ groupId, recordId, version, text: 'Paint' });
  await expect.poll(bot).toMatchObject({ status: 'done', askedBy: 'mia' });
});

test('a thread that moves is read by the people of the place where it is', async () => {
  const { groupId, serverId, owner, member, guest } = await openServer();
  const access = { serverId, channelId: groupId, private: true, viewers: [`user:${member.id}`] };
  await owner.rpc.channels.setAccess(access);
  const channelId = await owner.rpc.channels.create({ serverId, name: 'lobby', type: 'text' });
  const messageId = await member.rpc.messages.send({ channelId, text: 'A plan' });
  const threadId = await member.rpc.threads.create({ messageId });
  await guest.rpc.messages.send({ channelId: threadId, text: 'Nice' });
  // Reads the thread as it hangs on its first message in the lobby. Null means that the message is
  // listed but its thread is hidden; a message not found would give undefined and fail the check.
  const chip = async ({ rpc }: Person) => {
    const page = await rpc.messages.list({ channelId, limit: 10 });
    return page?.messages.find(({ id }) => id === messageId)?.thread;
  };

  // Nobody moves what isn't theirs, or to where they can't write.
  const into = { threadId, groupId };
  await expect(guest.rpc.threads.move(into)).rejects.toMatchObject({ status: 403 });
  await member.rpc.threads.move(into);
  // The guest has written in this thread and still loses it, because reading follows the place
  // where it is now.
  expect(await guest.rpc.threads.get({ threadId })).toBeNull();
  expect(await chip(guest)).toBeNull();
  expect(await chip(member)).toMatchObject({ id: threadId });
  expect(await member.rpc.threads.get({ threadId })).toMatchObject({ project: true, moved: true });

  // What it began with still belongs to its channel.
  const lobby = { serverId, channelId, private: true, viewers: [`user:${guest.id}`] };
  await owner.rpc.channels.setAccess(lobby);
  // The member reads the thread through the project but can no longer read the lobby, so the
  // thread comes without its first message.
  expect((await member.rpc.threads.get({ threadId }))?.starter).toBeNull();

  // No group means back to the channel it came from. The two now swap: the guest can read the
  // thread and the member can't.
  await owner.rpc.threads.move({ threadId, groupId: null });
  expect(await member.rpc.threads.get({ threadId })).toBeNull();
  expect(await guest.rpc.threads.get({ threadId })).toMatchObject({ moved: false });

  // A project that goes gives back what was moved in.
  await owner.rpc.threads.move(into);
  await owner.rpc.channels.remove({ serverId, channelId: groupId });
  // The thread outlives the project it was moved into and is an ordinary thread of the lobby
  // again.
  expect(await guest.rpc.threads.get({ threadId })).toMatchObject({ project: false });
});
