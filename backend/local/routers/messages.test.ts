/*
 * Runs the message calls against a whole backend, from sending and paging to polls, threads, files
 * and link previews. Each test makes a fresh one with newBackend, lets people join to get their
 * rpc, and finds channels by name. Where a state is easier to set or check in storage,
 * backend.tables is used directly. Tests about time bring their own clock, so that waiting means
 * moving a number.
 */
import { expect, test } from 'vitest';
import { moveOldPosts } from '#backend/local/messages/threads.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

test('one client key makes one message, however often it is sent', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const channelId = backend.channel('general');
  const before = backend.tables.messages.in(channelId).length;
  const send = () => rpc.messages.send({ channelId, text: 'Once', key: 'key-1' });

  const ids = await Promise.all([send(), send(), send()]);
  await rpc.messages.remove({ id: ids[0] ?? '' });
  // Sent again after the removal, the key still gives the old id. The row is only marked as
  // removed, so the table has one more at the end.
  ids.push(await send());

  expect(new Set(ids).size).toBe(1);
  expect(backend.tables.messages.in(channelId)).toHaveLength(before + 1);
});

test('pages meet without a gap or a double', async () => {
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
  // Without since the page begins at the newest end: 7, 8 and 9 of ten. Nothing newer is left out,
  // but older ones are, so latest holds and done does not.
  const newest = await list({ limit: 3 });
  expect(newest).toMatchObject({ texts: '789', latest: true, done: false });

  // The time of message 7 is the anchor from here on. It belongs to the older side, so a limit of
  // 4 gives 4 to 7, and a limit of 1 with one newer gives 7 and 8.
  const since = newest.messages[0]?.created_at;
  expect(await list({ limit: 4, since })).toMatchObject({ texts: '4567', latest: false });
  expect(await list({ limit: 1, since, newer: 1 })).toMatchObject({ texts: '78', latest: false });
  expect(await list({ limit: 20, since, newer: 2 })).toMatchObject({
    texts: '0123456789',
    latest: true,
    done: true,
  });
});

test('what is unread follows reading, in every form it is told in', async () => {
  let ahead = 0;
  const backend = await newBackend({ now: () => Date.now() + ahead });
  const ann = backend.join('ann');
  const ben = backend.join('ben');
  const channelId = backend.channel('general');
  const [server] = await ann.rpc.servers.list();
  const room = server?._id ?? '';
  expect((await ben.rpc.unread.list()).all).toEqual([]);

  // The mention is written with a capital although ben joined without one, and still counts. It
  // stands in the first message while latest shows the second, so the two are told apart.
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Are you there, @Ben?' });
  await ann.rpc.messages.send({ channelId, text: 'It is about the soup' });
  expect(await ben.rpc.unread.list()).toMatchObject({
    rooms: [room],
    channels: [channelId],
    all: [channelId],
    mentions: [room],
    latest: { [room]: { channel: 'general', text: 'It is about the soup', author: 'ann' } },
  });
  // Whoever reads it right then needs no notice.
  expect(await ben.rpc.unread.notices()).toEqual([]);
  // Notices are held back for a moment after a message. Five seconds are enough for this one to
  // come out.
  ahead = 5_000;
  expect(await ben.rpc.unread.notices()).toMatchObject([
    { room, dm: false, path: `/channels/${room}/${channelId}`, title: server?.name },
  ]);

  await ben.rpc.unread.markRead({ channelId });
  expect((await ben.rpc.unread.list()).rooms).toEqual([]);

  await ben.rpc.unread.markUnread({ messageId });
  const page = await ben.rpc.messages.list({ channelId, limit: 10 });
  // Marking unread puts the border at the message itself and not behind it, so unreadFrom is its
  // own created_at.
  expect(page?.messages.find(({ id }) => id === messageId)?.created_at).toBe(page?.unreadFrom);
});

test('a removed message comes back for a while', async () => {
  // Moved by hand: the first restore comes 0 ms after the removal, the second 60,000 ms after it,
  // which is beyond the 30,000 that restore allows.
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
  now += 60_000;
  expect(await rpc.messages.restore({ id })).toEqual({});
});

test('a post in a forum begins a thread, and is unread in both until somebody looks', async () => {
  const backend = await newBackend();
  const [{ rpc }, ben] = [backend.join('ann'), backend.join('ben').rpc];
  const channelId = backend.channel('ideas');
  await expect(rpc.messages.send({ channelId, text: 'No title' })).rejects.toThrow('title');

  const post = { title: 'A bell', tags: ['Space'] };
  const id = await rpc.messages.send({ channelId, text: 'For the door', post });
  const shown = async () =>
    (await ben.threads.forum({ channelId, tags: ['Space'], limit: 1 })).posts[0];
  const isUnread = async () => (await ben.unread.list()).channels.includes(channelId);
  expect(await shown()).toMatchObject({ name: 'A bell', count: 0, unread: true, starter: { id } });
  expect(await isUnread()).toBe(true);
  await ben.unread.markRead({ channelId });
  // Reading the forum clears the forum's mark, but the post keeps its own, which belongs to its
  // thread.
  expect([await isUnread(), (await shown())?.unread]).toEqual([false, true]);

  const threadId = (await shown())?.id ?? '';
  await ben.messages.send({ channelId: threadId, text: 'A loud one' });
  // Writing in the thread marks it as read for the writer. The count is 1 because the opening
  // message is not counted as a reply, though the thread's messages begin with it.
  expect(await shown()).toMatchObject({ count: 1, unread: false });
  const said = await ben.messages.list({ channelId: threadId, limit: 5 });
  expect(said?.messages.map(({ text }) => text)).toEqual(['For the door', 'A loud one']);
});

test('a post of old moves out of its forum, to where it can be read', async () => {
  const backend = await newBackend();
  const { threads, messages } = backend.tables;
  const forum = backend.channel('ideas');
  const post = threads.find(({ parent_id }) => parent_id === forum);
  const starter = messages.get(post?.starter_id ?? '');
  if (!post || !starter) throw new Error('No post');
  messages.delete(starter._id);
  // Puts the row into the old form: the same id, but filed under the forum, with thread_id
  // pointing at the thread. moveOldPosts has to give back the row as it was found, filed under the
  // thread itself.
  messages.set(starter._id, { ...starter, channel_id: forum, thread_id: post._id });

  moveOldPosts(backend.tables);
  expect(messages.in(forum)).toEqual([]);
  expect(messages.in(post._id)[0]).toEqual(starter);
});

test('a poll counts who picked what, until its author ends it', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  const poll = async (multi: boolean, picks: [typeof ann, answer: number][]) => {
    const fields = { channelId, question: 'Soup?', answers: ['Lemon', 'Leek'], multi };
    const id = await ann.rpc.messages.poll(fields);
    for (const [who, answer] of picks) await who.rpc.messages.vote({ id, answer });
    // The poll just made is the newest message, so a page of one holds it. It is ann who reads, so
    // mine marks her picks.
    const page = await ann.rpc.messages.list({ channelId, limit: 1 });
    const record = page?.messages[0]?.poll;
    const counts = record?.answers.map(({ count, mine }) => `${count}${mine ? ' mine' : ''}`);
    return { id, counts, voters: record?.voters };
  };

  const { id, ...single } = await poll(false, [
    [ann, 0],
    [ann, 1],
    [ben, 0],
  ]);
  // Ann's second vote replaces her first, so Lemon has ben alone and Leek has her.
  expect(single).toEqual({ counts: ['1', '1 mine'], voters: 2 });
  // With several answers allowed ann keeps both. Ben's second vote for Lemon takes his first back,
  // so he is no voter any more.
  expect(
    await poll(true, [
      [ann, 0],
      [ann, 1],
      [ben, 0],
      [ben, 0],
    ]),
  ).toMatchObject({ counts: ['1 mine', '1 mine'], voters: 1 });

  await ann.rpc.messages.closePoll({ id });
  await expect(ben.rpc.messages.vote({ id, answer: 0 })).rejects.toThrow('ended');
});

test('a forwarded message names its place to those who see that place', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  // Ben does not belong to this new server, so he cannot see the channel the message comes from.
  const secret = await ann.rpc.channels.create({ serverId, name: 'plans', type: 'text' });
  const id = await ann.rpc.messages.send({ channelId: secret, text: 'The plan' });
  const newest = async ({ rpc }: typeof ann) =>
    (await rpc.messages.list({ channelId, limit: 1 }))?.messages[0];

  await ann.rpc.messages.forward({ id, to: channelId });
  const said = { author_name: 'ann', text: 'The plan' };
  expect((await newest(ann))?.forwarded).toMatchObject({ ...said, from: '#plans' });
  const seen = await newest(ben);
  expect(seen?.forwarded).toMatchObject(said);
  // toMatchObject does not mind extra fields, so the missing place needs a check of its own.
  expect(seen?.forwarded).not.toHaveProperty('from');

  // Passed on again, it is still Ann's.
  await ben.rpc.messages.forward({ id: seen?.id ?? '', to: channelId });
  expect((await newest(ben))?.forwarded).toMatchObject(said);

  // What is said of it elsewhere takes the words from there, too.
  const messageId = seen?.id ?? '';
  const threadId = await ben.rpc.threads.create({ messageId });
  expect(await ben.rpc.threads.get({ threadId })).toMatchObject({ name: 'The plan' });
  await ben.rpc.messages.send({ channelId, text: 'Good', replyTo: messageId });
  expect((await newest(ben))?.reply_to).toMatchObject({ text: 'The plan' });
});

test('writing in an archived thread brings it back', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  const messageId = await ann.rpc.messages.send({ channelId, text: '**Paint** the door?\nRed' });
  const threadId = await ben.rpc.threads.create({ messageId });
  expect(await ann.rpc.threads.create({ messageId })).toBe(threadId);
  await ann.rpc.threads.archive({ threadId, archived: true });

  // The channel has a thread from the starting data. It comes first while the new one is archived,
  // and second once ben's message has brought that back.
  const [newest, ...others] = await ben.rpc.threads.list({ channelId });
  expect(newest).toMatchObject({ name: 'A sign for the gate', archived: false });
  // The name is the first line of the message without its Markdown marks.
  expect(others).toMatchObject([{ id: threadId, name: 'Paint the door?', archived: true }]);
  await ben.rpc.messages.send({ channelId: threadId, text: 'Red!' });
  expect(await ben.rpc.threads.list({ channelId })).toMatchObject([
    { id: threadId, archived: false, count: 1 },
    { archived: false },
  ]);
});

// A name has room for 60 characters before the ellipsis. The first text is cut at a space, after
// 59, so no word is torn. The second has 61 characters and no space, so it is cut right after 60.
test.each([
  {
    text: `${'Paint it '.repeat(7)}\nRed`,
    name: 'Paint it Paint it Paint it Paint it Paint it Paint it Paint…',
  },
  { text: '木'.repeat(61), name: `${'木'.repeat(60)}…` },
])('a thread below a long message is called "$name"', async ({ text, name }) => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const messageId = await rpc.messages.send({ channelId: backend.channel('general'), text });
  const threadId = await rpc.threads.create({ messageId });
  expect(await rpc.threads.get({ threadId })).toMatchObject({ name });
});

test('who is timed out writes nothing, in no way', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const ann = backend.join('ann');
  const channelId = backend.channel('general');
  const id = await ann.rpc.messages.send({ channelId, text: 'Hi' });
  const server = backend.tables.servers.find(({ for_everybody }) => for_everybody);
  const serverId = server?._id ?? '';
  const { groupId } = await ann.rpc.projects.create({ serverId, name: 'Ha', purpose: 'Ho' });
  const members = server?.members.map((member) =>
    member.person_id === ann.id ? { ...member, timeout: now + 60_000 } : member,
  );
  const subject = `user:${ann.id}`;
  // Ann gets the right to manage the server, so that a refusal below comes from the timeout and
  // not from a missing permission.
  const grants = [...(server?.grants ?? []), { permission: 'can_manage_server', subject } as const];
  backend.tables.servers.patch(serverId, { members, grants });

  const question = { channelId, question: '?', answers: ['a', 'b'], multi: false };
  // allSettled waits for all of them, refused or not. One that went through would have no reason
  // and so fail the check.
  for (const attempt of await Promise.allSettled([
    ann.rpc.messages.send({ channelId, text: 'Hi' }),
    ann.rpc.messages.edit({ id, text: 'Ho' }),
    ann.rpc.messages.poll(question),
    ann.rpc.messages.forward({ id, to: channelId }),
    ann.rpc.threads.create({ messageId: id }),
    // Its name would stand in everybody's list.
    ann.rpc.projects.create({ serverId, name: 'Ha', purpose: 'Ho' }),
    ann.rpc.channels.rename({ serverId, channelId: groupId, name: 'Ho' }),
    ann.rpc.channels.create({ serverId, name: 'Ho', type: 'text' }),
    ann.rpc.channels.setTopic({ serverId, channelId, topic: 'Ho' }),
    ann.rpc.servers.rename({ serverId, name: 'Ho' }),
    ann.rpc.servers.setRules({ serverId, rules: 'Ho' }),
    ann.rpc.emoji.create({ serverId, name: 'ho', key: 'ho' }),
  ])) {
    expect(attempt).toMatchObject({ reason: { code: 'TIMED_OUT' } });
  }
  // Now the clock equals the end of the timeout exactly, which already counts as over.
  now += 60_000;
  await ann.rpc.messages.edit({ id, text: 'Ho' });
});

test('a message says something, and takes along only files of its author', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('general');
  const sent = await fetch(`${ann.address}/api/uploads?name=plan.txt`, {
    method: 'POST',
    body: 'Row at dawn',
  });
  const { key } = (await sent.json()) as { key: string };
  const files = [{ key, name: 'plan.txt' }];
  const { send, edit } = ben.rpc.messages;
  // The key is real but belongs to ann, and ben gets the answer for a file that does not exist.
  await expect(send({ channelId, text: 'Mine', files })).rejects.toMatchObject({ status: 404 });
  const id = await send({ channelId, text: 'Hi' });
  for (const empty of [send({ channelId, text: ' ' }), edit({ id, text: ' ' })]) {
    await expect(empty).rejects.toMatchObject({ code: 'EMPTY' });
  }
  await ann.rpc.messages.send({ channelId, text: '', files });
  const page = await ben.rpc.messages.list({ channelId, limit: 2 });
  expect(page?.messages).toMatchObject([
    { text: 'Hi' },
    { text: '', attachments: [{ name: 'plan.txt' }] },
  ]);
});

/** What a picture begins with. */
function beginPng(side: number) {
  // A PNG has an 8-byte signature, then the 4-byte length and 4-byte name of its first chunk, so
  // width and height stand at 16 and 20, big-endian. The chunk's 13 bytes of data and its 4-byte
  // checksum bring it to 33. What is not written stays zero, as no pixels follow.
  const bytes = Buffer.alloc(33);
  // latin1 writes each character as one byte; in UTF-8 the first would take two and shift the
  // rest.
  bytes.write('\x89PNG\r\n\x1a\n\0\0\0\x0dIHDR', 'latin1');
  bytes.writeUInt32BE(side, 16);
  bytes.writeUInt32BE(side, 20);
  return bytes;
}

test('nothing is written where nobody could read it', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const send = rpc.messages.send({ channelId: backend.channel('Workbench'), text: 'Hello?' });
  await expect(send).rejects.toMatchObject({ code: 'NOT_FOUND' });
});

test('a picture that would stop whoever draws it is a file, and nobody has it for a face', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const channelId = backend.channel('general');
  async function store(side: number) {
    const sent = await fetch(`${ann.address}/api/uploads?name=sky.png`, {
      method: 'POST',
      headers: { 'content-type': 'image/png' },
      body: beginPng(side),
    });
    return ((await sent.json()) as { key: string }).key;
  }
  async function shown(side: number, said: { width: number; height: number }) {
    const files = [{ key: await store(side), name: 'sky.png', ...said }];
    await ann.rpc.messages.send({ channelId, text: '', files });
    const page = await ann.rpc.messages.list({ channelId, limit: 1 });
    return page?.messages[0]?.attachments[0];
  }
  const small = { width: 40, height: 40 };
  expect(await shown(40, small)).toMatchObject({ type: 'image/png', ...small });
  // Whoever draws it goes by what it is, not by what is said of it.
  const large = { width: 5_000, height: 5_000 };
  expect(await shown(5_000, small)).toMatchObject({ type: 'image/png', ...large });
  // At 22,000 a side it would be 484 million pixels, against 25 million before, so it is handed
  // out as a plain file.
  expect(await shown(22_000, small)).toMatchObject({ type: 'application/octet-stream' });

  // A face has a lower limit than a message: 5,000 a side is still shown as a picture above, and
  // refused here.
  for (const side of [5_000, 22_000]) {
    const avatar = await store(side);
    await expect(ann.rpc.users.setProfile({ avatar })).rejects.toThrow('Pick a');
  }
  await ann.rpc.users.setProfile({ avatar: await store(40) });
});

test('a vector file is there to be saved, and for no page to draw', async () => {
  const ann = (await newBackend()).join('ann');
  const sent = await fetch(`${ann.address}/api/uploads?name=map.svg`, {
    method: 'POST',
    headers: { 'content-type': 'image/svg+xml' },
    body: '<svg xmlns="http://www.w3.org/2000/svg"/>',
  });
  const { key } = (await sent.json()) as { key: string };
  const statusFor = async (use: string) => {
    // Browsers send this header to say what something is fetched for: image for an img element,
    // empty for a script's fetch.
    const headers = { 'sec-fetch-dest': use };
    return (await fetch(`${ann.address}/api/uploads/${key}/map.svg`, { headers })).status;
  };
  expect([await statusFor('image'), await statusFor('empty')]).toEqual([413, 200]);
});

test('links to our own invites get a preview, and no others', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const channelId = backend.channel('general');
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const link = async () => `${backend.address}/i/${await ann.rpc.invites.create({ serverId })}`;
  const [first, second] = [await link(), await link()];
  const previews = async () =>
    (await ann.rpc.messages.list({ channelId, limit: 1 }))?.messages[0]?.embeds.map(
      ({ url, title, description }) => [url, title, description].join(' '),
    );
  const preview = (url: string) => `${url} Ours ann invites you to join.`;

  // Only the first link gets a preview: the second has the path of an invite but another address,
  // and the third is no invite at all.
  const text = `Come: ${first} or http://127.0.0.1/i/0123456789abcdef https://example.com`;
  const id = await ann.rpc.messages.send({ channelId, text });
  expect(await previews()).toEqual([preview(first)]);
  await ann.rpc.messages.edit({ id, text: `${first} or ${second}` });
  expect(await previews()).toEqual([preview(first), preview(second)]);
  // Previews taken away stay away: the later edit still has an invite link and gets none.
  await ann.rpc.embeds.remove({ id });
  await ann.rpc.messages.edit({ id, text: `Still ${first}` });
  expect(await previews()).toEqual([]);
});
