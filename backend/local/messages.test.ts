/*
 * Tries out messages from end to end: each test makes a backend of its own, lets people join, and
 * calls the procedures as they would. Time is handed in where a test depends on it, so none has to
 * wait. The tests cover sending twice, paging, unread marks, removal and forum threads.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

test('one client key makes one message, however often it is sent', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');
  const before = backend.tables.messages.in(channelId).length;
  const send = () => rpc.messages.send({ channelId, text: 'Once', key: 'key-1' });

  // Three at once try the race between equal keys. The fourth comes after the removal, and must
  // neither bring the message back nor make a second one.
  const ids = await Promise.all([send(), send(), send()]);
  await rpc.messages.remove({ id: ids[0] ?? '' });
  ids.push(await send());

  expect(new Set(ids).size).toBe(1);
  expect(backend.tables.messages.in(channelId)).toHaveLength(before + 1);
});

test('pages meet without a gap or a double', async () => {
  // The clock stands still, so post has to count on by itself: each message gets at least the time
  // of the last one plus 1.
  const backend = await newBackend({ now: () => 1_000 });
  const { rpc } = backend.join('ann');
  const channelId = await rpc.dms.open({ userId: backend.join('ben').id });
  // All in the same millisecond: the times still tell them apart.
  for (let n = 0; n < 10; n++) await rpc.messages.send({ channelId, text: `${n}` });

  const list = async (page: { limit: number; since?: number; newer?: number }) => {
    const found = await rpc.messages.list({ channelId, ...page });
    if (!found) throw new Error('No page');
    return { ...found, texts: found.messages.map(({ text }) => text).join('') };
  };
  const newest = await list({ limit: 3 });
  expect(newest).toMatchObject({ texts: '789', latest: true, done: false });

  // The time of '7', the oldest on the newest page, is where the next pages are hung up.
  const since = newest.messages[0]?.created_at;
  // The limit counts back from that time and includes it: four up to '7' are 4, 5, 6 and 7.
  expect(await list({ limit: 4, since })).toMatchObject({ texts: '4567', latest: false });
  // `newer` adds messages after that time on top of the limit: '7' for the limit of 1, then '8'.
  // As '9' is left out, it isn't the latest page.
  expect(await list({ limit: 1, since, newer: 1 })).toMatchObject({ texts: '78', latest: false });
  expect(await list({ limit: 20, since, newer: 2 })).toMatchObject({
    texts: '0123456789',
    latest: true,
    done: true,
  });
});

test('what is unread follows reading, in every form it is told in', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const channelId = backend.channel('general');
  const [server] = await ann.rpc.servers.list();
  const room = server?._id ?? '';
  expect((await ben.rpc.unread.list()).all).toEqual([]);

  // The name is written with a capital, and still calls ben.
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Are you there, @Ben?' });
  await ann.rpc.messages.send({ channelId, text: 'It is about the soup' });
  expect(await ben.rpc.unread.list()).toMatchObject({
    rooms: [room],
    channels: [channelId],
    all: [channelId],
    mentions: [room],
    latest: { [room]: { channel: 'general', text: 'It is about the soup', author: 'ann' } },
  });
  // Two unread messages in one channel make one notice: toMatchObject also compares the length of
  // a list.
  expect(await ben.rpc.unread.notices()).toMatchObject([
    { room, dm: false, path: `/channels/${room}/${channelId}`, title: server?.name },
  ]);

  await ben.rpc.unread.markRead({ channelId });
  expect((await ben.rpc.unread.list()).rooms).toEqual([]);

  await ben.rpc.unread.markUnread({ messageId });
  // Marking a message as unread puts the start of the unread part exactly at its time, not after
  // it.
  const page = await ben.rpc.messages.list({ channelId, limit: 10 });
  expect(page?.messages.find(({ id }) => id === messageId)?.created_at).toBe(page?.unreadFrom);
});

test('a removed message comes back for a while', async () => {
  // The backend reads this variable at each call, so raising it below moves its clock.
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');
  const id = await rpc.messages.send({ channelId, text: 'Oops' });
  const shown = async () =>
    (await rpc.messages.list({ channelId, limit: 5 }))?.messages.some((one) => one.id === id);

  await rpc.messages.remove({ id });
  expect(await shown()).toBe(false);
  expect(await rpc.messages.restore({ id })).toEqual({ id });
  expect(await shown()).toBe(true);

  await rpc.messages.remove({ id });
  // A minute later it is too late to restore. The answer is then an empty object, not an error.
  now += 60_000;
  expect(await rpc.messages.restore({ id })).toEqual({});
});

test('a post in a forum gets a thread, which shows its newest reply', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('ideas');
  await expect(rpc.messages.send({ channelId, text: 'No title' })).rejects.toThrow('title');

  const post = { title: 'A bell', tags: ['Space'] };
  const id = await rpc.messages.send({ channelId, text: 'For the door', post });
  // Asked anew each time, since the summary changes with every reply.
  const thread = async () =>
    (await rpc.messages.list({ channelId, limit: 1 }))?.messages.find((one) => one.id === id)
      ?.thread;
  const threadId = (await thread())?.id ?? '';
  // The id of a thread serves as a channel to write in.
  await rpc.messages.send({ channelId: threadId, text: 'A loud one' });

  // The count of 1 is the reply alone; the post itself isn't among them.
  expect(await thread()).toMatchObject({
    name: 'A bell',
    count: 1,
    latest: { text: 'A loud one' },
  });
});
