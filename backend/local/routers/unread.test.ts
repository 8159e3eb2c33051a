import { expect, test, vi } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/** Whoever sees a message arrive has read it by then. */
const LOOK_MS = 2_000;

test.each([
  { set: 'nothing', marks: 2, mentions: 1, notices: 1 },
  { set: 'only mentions', marks: 1, mentions: 1, notices: 1 },
  { set: 'only mentions of the server', marks: 1, mentions: 1, notices: 1 },
  { set: 'silence', marks: 0, mentions: 0, notices: 0 },
  { set: 'a mute', marks: 0, mentions: 0, notices: 0 },
  { set: 'a mute that has ended', marks: 2, mentions: 1, notices: 1 },
])('with $set, $marks channels make themselves known', async ({ set, ...expected }) => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const [general, garden] = [backend.channel('general'), backend.channel('garden')];
  const room = (await ben.rpc.servers.list())[0]?._id ?? '';
  const { setLevel, mute } = ben.rpc.notifications;
  for (const id of [general, garden]) {
    if (set === 'only mentions') await setLevel({ id, level: 'mentions' });
    if (set === 'silence') await setLevel({ id, level: 'none' });
  }
  if (set === 'only mentions of the server') await setLevel({ id: room, level: 'mentions' });
  if (set.startsWith('a mute')) await mute({ id: room, minutes: 15 });
  now += set.endsWith('ended') ? 15 * 60_000 : 1;

  await ann.rpc.messages.send({ channelId: general, text: 'Hi @ben' });
  await ann.rpc.messages.send({ channelId: garden, text: 'Beans' });
  now += LOOK_MS;
  const unread = await ben.rpc.unread.list();
  expect({
    marks: unread.channels.length,
    mentions: unread.mentions.length,
    notices: (await ben.rpc.unread.notices()).length,
  }).toEqual(expected);
  expect(unread.all).toHaveLength(2);

  await ben.rpc.unread.markRoomRead({ room });
  expect((await ben.rpc.unread.list()).all).toEqual([]);
});

test('a notice tells a message in plain words, and no spoiler', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now++ });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const text = `[@ben](person:${ben.id}) the **end**: ||he wins||`;
  await ann.rpc.messages.send({ channelId: backend.channel('general'), text });
  now += LOOK_MS;
  expect(await ben.rpc.unread.notices()).toMatchObject([{ text: '@ben the end: ▮▮▮' }]);
});

test('what somebody marks as unread is no news to them, and what follows it is', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now++ });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Beans' });
  await ben.rpc.unread.markRead({ channelId });
  await ben.rpc.unread.markUnread({ messageId });
  now += LOOK_MS;
  expect((await ben.rpc.unread.list()).channels).toEqual([channelId]);
  expect(await ben.rpc.unread.notices()).toEqual([]);

  await ann.rpc.messages.send({ channelId, text: 'Peas' });
  now += LOOK_MS;
  expect(await ben.rpc.unread.notices()).toMatchObject([{ text: 'Peas' }]);
});

test('what a bot has finished is news, whatever was written meanwhile', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('workshop');
  const notice = async () => (await ben.rpc.unread.notices())[0];
  await ann.rpc.messages.send({ channelId, text: '@Pip hello' });
  await expect.poll(() => backend.tables.messages.unfinished.size).toBe(1);
  await ann.rpc.messages.send({ channelId, text: 'Still waiting' });
  await expect.poll(async () => (await notice())?.text).toBe('Still waiting');
  const before = await notice();
  await expect.poll(async () => (await notice())?.author).toBe('Pip');
  expect((await notice())?.at).toBeGreaterThan(before?.at ?? 0);

  await ann.rpc.messages.send({ channelId, text: 'At last' });
  await expect.poll(notice).toMatchObject({ text: 'At last' });
});

test('whatever is written in a conversation counts as a mention', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const dmId = await ann.rpc.dms.open({ userId: ben.id });
  await ann.rpc.messages.send({ channelId: dmId, text: 'Soup?' });
  expect((await ben.rpc.unread.list()).mentions).toEqual([`dm:${dmId}`]);
  expect(await ben.rpc.inbox.mentionsOfMe()).toEqual([]);
});

test('what was set for a while ends by itself, and is told', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const room = (await ben.rpc.servers.list())[0]?._id ?? '';
  await ben.rpc.notifications.mute({ id: room, minutes: 15 });
  await ben.rpc.users.setProfile({ custom: 'Soup', clearAt: now + 60_000 });
  const { serverId } = await ben.rpc.servers.create({ name: 'Rowing' });
  await ben.rpc.invites.create({ serverId, hours: 0.1 });
  now += 1;
  await ann.rpc.messages.send({ channelId: backend.channel('general'), text: 'Hi' });
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  const newest = (id: string) =>
    (line.frames as { id: string; value: object }[]).findLast((frame) => frame.id === id)?.value;
  for (const name of ['unread.list', 'users.current']) {
    line.send({ type: 'query', id: name, name, input: null, topics: [] });
  }
  await expect.poll(() => newest('unread.list')).toMatchObject({ rooms: [] });
  const invites = [`invites:server:${serverId}`];
  line.send({ type: 'listen', topics: invites, id: 1 });
  await expect.poll(() => line.frames).toContainEqual({ type: 'listening', topics: invites });

  now += 15 * 60_000;
  await expect.poll(() => newest('unread.list')).toMatchObject({ rooms: [room] });
  await expect.poll(() => newest('users.current')).toMatchObject({ custom: '' });
  await expect.poll(() => line.frames).toContainEqual({ type: 'topics', topics: invites });
  expect((await ben.rpc.notifications.prefs()).muted).toEqual({});
});

test('what was muted is listed for as long as it is there', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const channelId = await rpc.channels.create({ serverId, name: 'boats', type: 'text' });
  for (const id of [serverId, channelId]) await rpc.notifications.mute({ id, minutes: null });
  await rpc.notifications.setLevel({ id: channelId, level: 'none' });
  const listed = async () => {
    const { muted, levels } = await rpc.notifications.prefs();
    return [Object.keys(muted), Object.keys(levels)];
  };
  expect(await listed()).toEqual([[serverId, channelId], [channelId]]);
  await rpc.channels.remove({ serverId, channelId });
  expect(await listed()).toEqual([[serverId], []]);
});

test('a thread that is read on one device is no longer new in the list on another', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('garden');
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Beans?' });
  const threadId = await ann.rpc.threads.create({ messageId });
  await ann.rpc.messages.send({ channelId: threadId, text: 'Or peas' });
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'query', id: 'q', name: 'threads.list', input: { channelId }, topics: [] });
  const newest = () => line.frames.at(-1);
  await expect.poll(newest).toMatchObject({ value: [{ id: threadId, unread: true }] });
  await ben.rpc.unread.markRead({ channelId: threadId });
  await expect.poll(newest).toMatchObject({ value: [{ id: threadId, unread: false }] });
});

test('whoever is called by an edit has a mention at once', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const room = (await ben.rpc.servers.list())[0]?._id;
  const id = await ann.rpc.messages.send({ channelId: backend.channel('garden'), text: 'Beans?' });
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'query', id: 'q', name: 'unread.list', input: null, topics: [] });
  const newest = () => line.frames.at(-1);
  await expect.poll(newest).toMatchObject({ value: { rooms: [room], mentions: [] } });
  await ann.rpc.messages.edit({ id, text: 'Beans, @ben?' });
  await expect.poll(newest).toMatchObject({ value: { mentions: [room] } });
});

test('what a server said while somebody had left it is not unread when they come back', async () => {
  const { join } = await newBackend();
  const [ann, ben] = [join('ann'), join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const code = await ann.rpc.invites.create({ serverId });
  const channelId = (await ann.rpc.servers.get({ serverId }))?.channels[0]?._id ?? '';
  await ben.rpc.invites.join({ code });
  await ben.rpc.messages.send({ channelId, text: 'Bye' });
  await ben.rpc.members.remove({ serverId, memberId: ben.id });
  await ann.rpc.messages.send({ channelId, text: 'Where is @ben?' });
  await ben.rpc.invites.join({ code });
  expect(await ben.rpc.unread.list()).toMatchObject({ all: [], mentions: [] });
  await ann.rpc.messages.send({ channelId, text: 'There he is' });
  expect(await ben.rpc.unread.list()).toMatchObject({ all: [channelId] });
});

test('a mention calls for as long as it stands, is unread and comes from somebody welcome', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('garden');
  const called = async () => (await ben.rpc.unread.list()).mentions.length > 0;
  const call = () => ann.rpc.messages.send({ channelId, text: 'Beans, @ben?' });
  await ann.rpc.messages.send({ channelId, text: 'Beans?' });
  expect(await called()).toBe(false);

  backend.fillDisk(true);
  await expect(call()).rejects.toThrow();
  backend.fillDisk(false);
  expect(await called()).toBe(false);

  const id = await call();
  expect(await called()).toBe(true);
  await ann.rpc.messages.edit({ id, text: 'Beans?' });
  expect(await called()).toBe(false);
  await ann.rpc.messages.edit({ id, text: 'Beans, @ben' });
  await ben.rpc.users.block({ userId: ann.id });
  expect(await called()).toBe(false);
  await ben.rpc.users.unblock({ userId: ann.id });
  await ben.rpc.unread.markRead({ channelId });
  expect(await called()).toBe(false);
  await ann.rpc.messages.send({ channelId, text: 'Peas' });
  expect(await called()).toBe(false);
  await ann.rpc.messages.edit({ id, text: 'Beans, dear @ben?' });
  expect(await called()).toBe(false);
  await ben.rpc.unread.markUnread({ messageId: id });
  expect(await called()).toBe(true);
  await ann.rpc.messages.remove({ id });
  expect(await called()).toBe(false);
});

test.each([
  { where: 'a thread', says: 'Beans, @ben?', hears: true },
  { where: 'a thread', says: 'Beans' },
  { where: 'an answer to a post', says: 'Beans, @ben?', hears: true },
  { where: 'an answer to a post', says: 'Beans' },
  { where: 'a thread of a conversation', says: 'Beans', hears: true },
  { where: 'a thread of a muted channel', says: 'Beans, @ben?' },
])('of "$says" in $where, whoever is spoken to hears', async ({ where, says, hears = false }) => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now++ });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const isPost = where.endsWith('post');
  const isConversation = where.endsWith('conversation');
  const channelId = isConversation
    ? await ann.rpc.dms.open({ userId: ben.id })
    : backend.channel(isPost ? 'ideas' : 'garden');
  if (where.includes('muted')) await ben.rpc.notifications.mute({ id: channelId, minutes: 15 });
  const messageId = await ann.rpc.messages.send({
    channelId,
    text: 'Which vegetables?',
    ...(isPost && { post: { title: 'Vegetables', tags: [] } }),
  });
  const threadId = isPost
    ? (backend.tables.messages.get(messageId)?.channel_id ?? '')
    : await ann.rpc.threads.create({ messageId });
  await ben.rpc.unread.markRead({ channelId });
  await ben.rpc.unread.markRead({ channelId: threadId });
  await ann.rpc.messages.send({ channelId: threadId, text: says });
  now += LOOK_MS;

  const room = isConversation
    ? `dm:${channelId}`
    : backend.tables.channels.get(channelId)?.server_id;
  const { rooms, channels, mentions, latest } = await ben.rpc.unread.list();
  const notices = await ben.rpc.unread.notices();
  if (!hears) return expect([rooms, channels, mentions, notices]).toEqual([[], [], [], []]);
  expect([rooms, channels, mentions]).toEqual([[room], [channelId], [room]]);
  expect(latest[room ?? '']).toMatchObject({ channel_id: channelId, thread: { id: threadId } });
  expect(notices).toMatchObject([{ text: says, path: expect.stringContaining(threadId) }]);

  await ben.rpc.unread.markRead({ channelId: threadId });
  expect((await ben.rpc.unread.list()).rooms).toEqual([]);
});

test('whoever reads along on one device gets no notice on another', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now++ });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = await ann.rpc.dms.open({ userId: ben.id });
  const told = async () => (await ben.rpc.unread.notices()).map(({ text }) => text);
  await ann.rpc.messages.send({ channelId, text: 'Soup?' });
  now += LOOK_MS;
  await ann.rpc.messages.send({ channelId, text: 'Or bread?' });
  expect(await told()).toEqual(['Soup?']);
  await ben.rpc.unread.markRead({ channelId });
  now += LOOK_MS;
  expect(await told()).toEqual([]);
});
