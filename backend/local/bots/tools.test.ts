/*
 * Drives a bot's tools as a reply would and checks what they answer, what they store and who gets
 * to see it. `askBot` opens a reply whose `desk` runs the tools, and its `end` finishes that
 * reply. Only then does `undo` become ready, so the tests poll for it before they take anything
 * back. The last test goes below the tools and writes files for a chosen place directly.
 */
import { expect, test } from 'vitest';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { filesOf, saveFiles, textOf } from '#backend/local/computer/files.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { withBareBot } from '#backend/local/testing/bare-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

async function workshop() {
  const backend = await newBackend(withBareBot);
  const ann = backend.join('ann');
  const channelId = backend.channel('workshop');
  return { backend, tables: backend.tables, ann, channelId };
}

test('a tool answers in words, whatever it is given', async () => {
  const { ann, channelId } = await workshop();
  const { desk } = await askBot(ann, channelId);
  // A tool that worked may leave `failed` out, hence the default.
  const use = async (name: string, input?: unknown) => {
    const { text, failed } = await desk.use(name, input);
    return [failed ?? false, text];
  };

  await use('write', { path: 'web/index.html', text: 'one\ntwo' });
  // Lines count from 1, so `from: 2` skips "one". The relative and the full path lead to the same
  // file.
  expect(await use('read', { path: '/workspace/web/index.html', from: 2 })).toEqual([false, 'two']);
  // Each of these must come back as a failed answer and not throw. Plain objects inherit a
  // `constructor`, so a careless lookup by name would find one. The letter "o" is in both "one"
  // and "two", so the edit can't tell which is meant.
  const failures: [name: string, input: unknown, words: RegExp][] = [
    ['constructor', {}, /no tool/],
    ['x'.repeat(5_000), null, /no tool/],
    ['write', { path: 'a' }, /text: /],
    ['write', null, /object/],
    ['write', { path: '../../etc/passwd', text: '' }, /under \/workspace/],
    ['write', { path: 'web', text: '' }, /web is a file/],
    ['write', { path: 'web/index.html/more', text: '' }, /index.html is a file/],
    ['write', { path: 'a\nb', text: '' }, /odd signs/],
    ['write', { path: 'big', text: 'x'.repeat(21_000_000) }, /at most 1,000 files of 20 MB/],
    ['edit', { path: 'web/index.html', old: 'o', new: '' }, /there 2 times/],
    ['read', { path: 'none' }, /no file/],
  ];
  for (const [name, input, words] of failures) {
    expect(await use(name, input), name).toEqual([true, expect.stringMatching(words)]);
  }
  expect(await use('ls')).toEqual([true, expect.any(String)]);
  // Still the 7 bytes of "one", a line break and "two", and no other file: none of the failed
  // calls wrote anything.
  expect(await use('ls', {})).toEqual([false, '7\t/workspace/web/index.html']);
  expect(desk.reply.read().parts[0]).toEqual({
    type: 'step',
    tool: 'write',
    arg: 'web/index.html',
    status: 'done',
    output: '/workspace/web/index.html has 7 bytes now',
  });

  // 20,000 letters and the 7 of "the end" make 20,007. The answer keeps 4,000 from the front and
  // 4,000 from the back, which leaves out 12,007. The step shown in the reply is cut shorter, to
  // 1,000 in front.
  await desk.use('write', { path: 'long', text: `${'a'.repeat(20_000)}the end` });
  const { text } = await desk.use('read', { path: 'long' });
  expect(text).toMatch(/^a{4000}\n… 12,007 characters left out …\na+the end$/);
  expect(desk.reply.read().parts.at(-1)).toMatchObject({
    output: expect.stringMatching(/^a{1000}\n/),
  });
});

test('what a reply changed goes back together', async () => {
  const { tables, ann, channelId } = await workshop();
  const first = await askBot(ann, channelId);
  await first.desk.use('write', { path: 'a', text: 'old' });
  await first.desk.use('memory_save', { text: 'Ann likes blue' });
  first.end();
  // Rows without content are passed over, so a deleted file counts as gone even if its row
  // remains.
  const state = () => [
    ...tables.botFiles.filter(({ content }) => content).map(({ content }) => content),
    ...[...tables.notes.values()].map(({ text }) => text),
  ];
  const before = state();

  const second = await askBot(ann, channelId);
  // The same file is written twice and then deleted within one reply. Undoing has to lead back to
  // "old", from before the reply, and not to "new" or "newer".
  for (const text of ['new', 'newer']) await second.desk.use('write', { path: 'a', text });
  await second.desk.use('delete', { path: '/workspace' });
  const [note] = tables.notes.values();
  await second.desk.use('memory_forget', { id: note?.id });
  expect(state()).toEqual([]);
  second.end();
  const reply = () => tables.messages.get(second.messageId)?.data;
  await expect.poll(reply).toMatchObject({ status: 'done', undo: 'ready' });
  // The second reply changed the same file and note later, so the first can't be undone until the
  // second has been.
  await expect(ann.rpc.bots.undo(first)).rejects.toThrow('newer');
  await ann.rpc.bots.undo(second);
  expect(state()).toEqual(before);
  await ann.rpc.bots.undo(first);
  // The first reply had made both the file and the note, so nothing is left without it.
  expect(state()).toEqual([]);
});

test('what two replies changed side by side goes back one by one', async () => {
  const { tables, ann, channelId } = await workshop();
  const write = async ({ desk }: Awaited<ReturnType<typeof askBot>>, text: string) => {
    // Nothing is written over unread.
    await desk.use('read', { path: 'a' });
    await desk.use('write', { path: 'a', text });
  };
  const content = () => tables.botFiles.find(({ path }) => path === '/workspace/a')?.content;
  // Both replies are open before either writes. The names go by who was asked first, but the
  // writing goes the other way round: "older" ends up on top of "newer".
  const replies = [await askBot(ann, channelId), await askBot(ann, channelId)] as const;
  const [older, newer] = replies;
  await write(newer, 'newer');
  await write(older, 'older');
  for (const { end, messageId } of replies) {
    end();
    const reply = () => tables.messages.get(messageId)?.data;
    await expect.poll(reply).toMatchObject({ undo: 'ready' });
  }
  await ann.rpc.bots.undo(newer);
  // Taking back the lower change leaves the one on top as it is.
  expect(content()).toBe('older');
  await ann.rpc.bots.undo(older);
  // It doesn't fall back to "newer", which has been taken back already, but to no file at all.
  expect(content()).toBeUndefined();
});

test('a bot keeps 200 notes, and one more once it has forgotten another', async () => {
  const { tables, ann, channelId } = await workshop();
  const { desk } = await askBot(ann, channelId);
  const save = (text: string) => desk.use('memory_save', { text });
  for (let note = 0; note < 200; note++) expect((await save(`Fact ${note}`)).failed).toBeFalsy();
  const full = { failed: true, text: expect.stringContaining('No more than 200 notes are kept') };
  expect(await save('One more')).toMatchObject(full);
  // The refused note wasn't stored, nor did it push out another.
  expect(tables.notes.size).toBe(200);

  const [note] = tables.notes.values();
  await desk.use('memory_forget', { id: note?.id });
  expect((await save('One more')).failed).toBeFalsy();
});

test('what is made where fewer people read stays there', async () => {
  const { backend, tables, ann, channelId } = await workshop();
  const { asked } = await askBot(ann, channelId);
  const dmId = await ann.rpc.dms.open({ userId: backend.join('ben').id });
  const everybody = audienceOf(tables, channelId);
  // Without a text the path is mapped to undefined, which deletes the file for that place.
  const write = (placeId: string, path: string, text?: string) =>
    saveFiles({ ...asked, placeId }, new Map([[path, text ? Buffer.from(text) : undefined]]));
  const read = (people: string[]) =>
    [...filesOf(tables, asked.bot.id, people).values()].map(textOf).join();

  for (const path of ['/workspace/a', '/workspace/b']) write(channelId, path, `open ${path}`);
  write(dmId, '/workspace/a', 'private');
  write(dmId, '/workspace/b');
  write(dmId, '/workspace/c', 'secret');
  expect(read(everybody)).toBe('open /workspace/a,open /workspace/b');
  // In the conversation, its own "a" hides the open one, "b" is deleted and "c" is new. Everybody
  // else still sees "a" and "b" as they were.
  expect(read(audienceOf(tables, dmId))).toBe('private,secret');
  write(channelId, '/workspace/c', 'open');
  write(dmId, '/workspace/a');
  expect(read(everybody)).toBe('open /workspace/a,open /workspace/b,open');
  // What was written for fewer people wins, even over something newer: "secret" stays in front of
  // the later "open", and "a" and "b" stay deleted.
  expect(read([ann.id])).toBe('secret');
  // An empty audience sees nothing; it must not count as everybody.
  expect(read([])).toBe('');
});
