/*
 * Talks to the sync socket as a window does, and reads the frames that come back. The tests cover
 * its three requests: `watch` for changed records, `query` for answers that are sent again, and
 * `listen` for topics that fire. Acts go through the ordinary calls of Ann and Ben. The first
 * answer to a request is awaited before anything is changed, since what happens earlier might not
 * be told.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { openSocket } from '#backend/local/testing/open-socket.ts';
import type { SyncRequest } from '#realtime/sync-protocol.ts';

test('records, typing and what is unread reach those who watch', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const channelId = backend.channel('general');
  const group = `channel:${channelId}`;
  const room = `room:${(await ann.rpc.servers.list())[0]?._id}`;
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  line.send({ type: 'watch', groups: [group, room], id: 1 });
  await expect.poll(() => line.frames).toHaveLength(1);

  await ann.rpc.messages.typing({ channelId });
  // Nobody watches this channel, so its typing must not turn up in the list below.
  await ann.rpc.messages.typing({ channelId: backend.channel('garden') });
  const id = await ann.rpc.messages.send({ channelId, text: 'Hello' });
  await ben.rpc.messages.react({ id, emoji: '👋' });
  await ann.rpc.messages.remove({ id });

  // One frame may carry several changes, so they are laid end to end, whichever frames they came
  // in.
  const changes = () =>
    line.frames.flatMap((frame) => (frame as { changes: { table: string }[] }).changes);
  // Earlier changes of this message carry a `doc`, which this comparison doesn't allow. So it
  // waits for the removal, which comes without one.
  await expect.poll(changes).toContainEqual({ table: 'messages', group, id });
  // Arrays must agree in length and order, so a change too many fails as well. The reaction is
  // `mine` because the record is told as Ben sees it, and he is the one who reacted.
  expect(changes()).toMatchObject([
    { table: 'typing', group, id: ann.id, doc: { name: 'ann' } },
    { table: 'messages', group, id, doc: { text: 'Hello', author_id: ann.id } },
    { table: 'channels', group: room, id: channelId },
    { table: 'typing', group, id: ann.id },
    { table: 'messages', group, id, doc: { reactions: [{ emoji: '👋', mine: true }] } },
    { table: 'messages', group, id },
    { table: 'channels', group: room, id: channelId },
  ]);
});

test('an answer is sent again whenever it changes; nothing else can be asked for like this', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const channelId = backend.channel('general');
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  // Names no topics of its own, and the answers are still expected to be sent again.
  const ask = (id: string, name: string, input: unknown = null) =>
    line.send({ type: 'query', id, name, input, topics: [] });

  const [pinned] = (await ben.rpc.pins.list({ channelId })).messages;
  ask('pins', 'pins.list', { channelId });
  await expect.poll(() => line.frames).toHaveLength(1);
  await ben.rpc.messages.react({ id: pinned?.id ?? '', emoji: '📌' });
  await expect.poll(() => JSON.stringify(line.frames.at(-1))).toContain('📌');
  // Ends the query, so that later changes to the pins add no frames to those counted below.
  line.send({ type: 'unquery', ids: ['pins'] });
  // Emptied in place, as the socket goes on adding to the same array.
  line.frames.length = 0;

  // Nothing can make a text of this, and all end here when somebody tries.
  ask('q0', 'pins.list', { channelId: { toString: null } });
  await expect.poll(() => line.frames).toEqual([{ type: 'result', id: 'q0' }]);
  line.frames.length = 0;

  ask('q1', 'unread.list');
  // A call that writes is answered like a failed one, with a result that has no value.
  ask('q2', 'messages.send', { channelId, text: 'Sneaked in' });
  // Waits for both answers without relying on which comes first.
  await expect.poll(() => line.frames).toHaveLength(2);
  expect(line.frames).toContainEqual({ type: 'result', id: 'q2' });
  // The answer alone wouldn't show whether the call was carried out, so the table is looked at,
  // too.
  expect(backend.tables.messages.in(channelId).at(-1)?.text).not.toBe('Sneaked in');

  await ann.rpc.messages.send({ channelId, text: 'Hello' });
  await expect
    .poll(() => line.frames.at(-1))
    .toMatchObject({ type: 'result', id: 'q1', value: { channels: [channelId] } });
});

test('a bot that writes in a thread has nobody ask for the threads at each word', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const channelId = backend.channel('workshop');
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Look' });
  const threadId = await ann.rpc.threads.create({ messageId });
  const line = await openSocket<SyncRequest>(ann.address, '/sync');
  line.send({ type: 'listen', topics: [`threads:parent:${channelId}`], id: 1 });
  // This answer stays in the count at the end: with the three that are expected after it there are
  // 4 frames, which leaves a little room below 6.
  await expect.poll(() => line.frames).toHaveLength(1);
  await ann.rpc.messages.send({ channelId: threadId, text: '@pip what is on the list?' });
  const reply = () => backend.tables.messages.in(threadId).at(-1);
  await expect.poll(() => reply()?.data).toMatchObject({ status: 'done' });
  // One more round trip gives frames that are still under way time to arrive before they are
  // counted.
  await ann.rpc.users.current();
  // Once for the question, the reply and its end, in place of some thirty times.
  expect(line.frames.length).toBeLessThan(6);
});

test('who may no longer hear of a place is told so, and nothing more of it', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const channelId = (await ann.rpc.servers.get({ serverId }))?.channels[0]?._id ?? '';
  const line = await openSocket<SyncRequest>(ben.address, '/sync');
  const topic = `threads:parent:${channelId}`;
  // The same place is followed in two ways, as a topic and as a query, and losing it has to be
  // told for both.
  line.send({ type: 'listen', topics: [topic], id: 1 });
  line.send({ type: 'query', id: 'q1', name: 'threads.list', input: { channelId }, topics: [] });
  await expect.poll(() => line.frames).toHaveLength(2);
  // Clears the two first answers, so that what follows can be compared as a whole.
  line.frames.length = 0;
  await ann.rpc.members.remove({ serverId, memberId: ben.id });
  await expect
    .poll(() => line.frames)
    .toEqual([
      { type: 'unheard', topics: [topic] },
      { type: 'result', id: 'q1' },
    ]);
  // Marks where the news of his removal ends. Whatever is sent after it would be about a place he
  // no longer belongs to.
  const heard = line.frames.length;
  const messageId = await ann.rpc.messages.send({ channelId, text: 'He is gone' });
  await ann.rpc.threads.create({ messageId });
  // Ben's own call passes the time in which a frame about the new thread could still have reached
  // him.
  await ben.rpc.users.current();
  expect(line.frames.slice(heard)).toEqual([]);
});
