/*
 * Checks channels through people's own rpc calls, against a fresh backend in each test: order,
 * access, tags, slow mode and removal. ownServer sets the stage, with Ann as the maker of the
 * server and Ben as a plain member. Some tests also read or patch the backend's tables directly,
 * to see what is stored or to grant a right.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

/** A server of Ann's, with Ben in it. */
async function ownServer(options?: Parameters<typeof newBackend>[0]) {
  const backend = await newBackend(options);
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const named = async ({ rpc }: typeof ann) =>
    (await rpc.servers.get({ serverId }))?.channels.map(({ name }) => name);
  const create = (name: string) => ann.rpc.channels.create({ serverId, name, type: 'text' });
  return { backend, ann, ben, serverId, named, create };
}

test('a new order leaves in place what it does not name, or what is hidden', async () => {
  const { backend, ann, ben, serverId, named, create } = await ownServer();
  const ids = [];
  for (const name of ['a', 'b', 'c']) ids.push(await create(name));
  const [a = '', b = '', c = ''] = ids;
  // The unknown id and the second c are dropped, leaving c and a. They swap the first and third
  // place, and b stays in the middle.
  await ann.rpc.channels.reorder({ serverId, ids: [c, a, 'no such', c] });
  expect(await named(ben)).toEqual(['general', 'Lounge', 'c', 'b', 'a']);

  // Nobody with the id x is in the server, so b ends up private without viewers, hidden from Ben.
  await ann.rpc.channels.setAccess({ serverId, channelId: b, private: true, viewers: ['user:x'] });
  backend.tables.servers.patch(serverId, {
    grants: [{ permission: 'can_manage_channels', subject: `user:${ben.id}` }],
  });
  // Ben's right to manage doesn't show him b, so his order counts only for a and c: they swap back
  // around it.
  await ben.rpc.channels.reorder({ serverId, ids: [a, b, c] });
  expect(await named(ann)).toEqual(['general', 'Lounge', 'a', 'b', 'c']);
  // The status is 404 and not 403, which would tell Ben that the channel exists.
  await expect(
    ben.rpc.channels.rename({ serverId, channelId: b, name: 'mine' }),
  ).rejects.toMatchObject({ status: 404 });
});

test('who loses sight of a channel loses it at once, in every list', async () => {
  const { ann, ben, serverId, named, create } = await ownServer();
  const channelId = await create('plans');
  const id = await ann.rpc.messages.send({ channelId, text: 'For @ben' });
  await ann.rpc.pins.pin({ id });
  const everywhere = async () => ({
    channels: (await named(ben))?.includes('plans'),
    unread: (await ben.rpc.unread.list()).all.includes(channelId),
    inbox: (await ben.rpc.inbox.mentionsOfMe()).length,
    found: (await ben.rpc.search.messages({ room: serverId, query: 'for', page: 0, tz: 'UTC' }))
      ?.total,
  });
  expect(await everywhere()).toEqual({ channels: true, unread: true, inbox: 1, found: 1 });

  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'query', id: 'q', name: 'servers.channels', input: null, topics: [] });
  line.send({ type: 'watch', groups: [`channel:${channelId}`], id: 1 });
  // Both answers must be in before the access changes, or the later count of four could not tell
  // old frames from new.
  await expect.poll(() => line.frames).toHaveLength(2);
  await ann.rpc.channels.setAccess({ serverId, channelId, private: true, viewers: [] });
  await expect.poll(() => line.frames).toHaveLength(4);
  // One new frame ends the watch on the channel, and the last frame must no longer name it.
  expect(line.frames).toContainEqual({ type: 'removed', removed: [`channel:${channelId}`] });
  expect(JSON.stringify(line.frames.at(-1))).not.toContain('plans');
  expect(await everywhere()).toEqual({ channels: false, unread: false, inbox: 0, found: 0 });
});

test('a private channel lets in nobody who was named before they joined', async () => {
  const { backend, ann, ben, serverId, named, create } = await ownServer();
  const cleo = backend.join('cleo');
  const channelId = await create('plans');
  // Cleo has an account but isn't a member yet, so setAccess drops her from the list, and joining
  // later doesn't bring her back in.
  const viewers = [`user:${ben.id}`, `user:${cleo.id}`];
  await ann.rpc.channels.setAccess({ serverId, channelId, private: true, viewers });
  await cleo.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  expect(await named(ben)).toContain('plans');
  expect(await named(cleo)).toEqual(['general', 'Lounge']);
});

test('what two people change of tags and viewers at the same moment all stays', async () => {
  const { ann, ben, backend, serverId } = await ownServer();
  const { channels } = ann.rpc;
  const channelId = await channels.create({ serverId, name: 'ideas', type: 'forum' });
  const named = { serverId, channelId };
  const [members, moderators] = [`server:${serverId}#member`, `server:${serverId}#moderator`];
  const before = { tags: ['boats', 'nets'], viewers: [members, moderators] };
  // Each call sends along the lists as that person first saw them, which lets the backend tell
  // their own change from the other's.
  const change = async ({ tags, viewers }: typeof before) => {
    await channels.setTags({ ...named, tags, before: before.tags });
    await channels.setAccess({ ...named, private: true, viewers, before: before.viewers });
  };
  await channels.setTags({ ...named, tags: before.tags });
  await channels.setAccess({ ...named, private: true, viewers: before.viewers });
  await change({ tags: ['boats', 'oars'], viewers: [members, `user:${ben.id}`] });
  // This still starts from the old lists, though nets and the moderators have just made way for
  // oars and Ben. It adds tides alone, so those two stay out, and oars and Ben stay in.
  await change({ tags: ['boats', 'nets', 'tides'], viewers: [members, moderators] });
  expect(backend.tables.channels.get(channelId)).toMatchObject({
    tags: ['boats', 'tides', 'oars'],
    viewers: [members, `user:${ben.id}`],
  });

  const twenty = (name: string) => Array.from({ length: 20 }, (_, index) => `${name} ${index}`);
  const all = ['boats', 'tides', 'oars', ...twenty('ann'), ...twenty('ben')];
  for (const name of ['ann', 'ben']) {
    // An empty before makes all twenty additions, so nothing held is taken away: 3 + 20 + 20 make
    // the 43 tags that the last call starts from and cuts to one.
    await channels.setTags({ ...named, tags: twenty(name), before: [] });
  }
  await channels.setTags({ ...named, tags: ['boats'], before: all });
  expect(backend.tables.channels.get(channelId)?.tags).toEqual(['boats']);
});

test('members wait in slow mode, and those who run the place do not', async () => {
  let now = Date.now();
  const { backend, ann, ben, serverId, create } = await ownServer({ now: () => now });
  const channelId = await create('slow');
  await ann.rpc.channels.setSlowMode({ serverId, channelId, seconds: 30 });
  const send = ({ rpc }: typeof ann, key?: string) =>
    rpc.messages.send({ channelId, text: 'Hi', key });
  await send(ann);
  await send(ann);
  now += 1_000;

  const id = await send(ben, 'key-1');
  await ben.rpc.messages.remove({ id });
  now += 10_000;
  // Ben wrote 10 seconds ago, so 20 of the 30 remain; removing his message didn't free him from
  // waiting.
  await expect(send(ben)).rejects.toThrow('Wait 20 seconds.');
  // The same key marks a repeat of the first send, which gets its id back instead of a refusal.
  expect(await send(ben, 'key-1')).toBe(id);
  // Forwarding into the channel is refused like writing there. Ann's message made for it is her
  // third.
  await expect(ben.rpc.messages.forward({ id: await send(ann), to: channelId })).rejects.toThrow();
  now += 20_000;
  await send(ben);
  // Three from Ann and Ben's last one; his first is removed.
  expect(backend.tables.messages.in(channelId).filter((row) => !row.removed_at)).toHaveLength(4);
});

test('a channel goes with its threads, messages and files', async () => {
  const { backend, ann, ben, serverId, create } = await ownServer();
  const channelId = await create('short-lived');
  const sent = await fetch(`${ann.address}/api/uploads?name=a.txt`, { method: 'POST', body: 'a' });
  const { key } = (await sent.json()) as { key: string };
  const files = [{ key, name: 'a.txt' }];
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Look', files });
  const threadId = await ben.rpc.threads.create({ messageId });
  await ben.rpc.messages.send({ channelId: threadId, text: 'Nice' });
  const held = () => {
    const { channels, threads, messages, uploads, reads } = backend.tables;
    return [channels, threads, messages, uploads, reads].map((table) => table.size);
  };
  const before = held();

  await ann.rpc.channels.remove({ serverId, channelId });
  // Gone are the channel, its thread, one message in each, the file and two rows of reads.
  expect(held().map((size, index) => (before[index] ?? 0) - size)).toEqual([1, 1, 2, 1, 2]);
  expect((await fetch(`${ann.address}/api/uploads/${key}/a.txt`)).status).toBe(404);
  expect(await ben.rpc.threads.get({ threadId })).toBeNull();
});
