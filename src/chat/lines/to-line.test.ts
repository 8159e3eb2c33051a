/*
 * Pins down how toLine turns a stored message into a row: the author's look, mentions, quotes,
 * files, events about bots, a used-up plan and the last answer in a thread. The line helper builds
 * a context around a single message and runs it through toLine, so a test gives just the fields
 * that matter to it. Small builders fill in the rest of a thread or a quote. Where toEqual is
 * used, a key that is undefined counts as absent; toMatchObject looks at the named keys alone.
 */
import { expect, test } from 'vitest';
import type { RoomBot } from '#backend/records/bot.ts';
import type { MessageQuote, MessageThread } from '#backend/records/message.ts';
import { botMoods } from '#src/chat/lines/bot-mood.ts';
import { authorLook, lookUp } from '#src/chat/lines/people.ts';
import { toLine } from '#src/chat/lines/to-line.ts';
import type { RoomMessage } from '#src/chat/room/room-message.ts';
import { botMessage, messageRecord, personRecord, roomBot } from '#src/chat/testing/records.ts';

const me = personRecord('me', { name: 'mia' });

/**
 * Ann is the one person with a record here, so any other author falls back to what the message
 * says. The moods come from this one message as well.
 */
function line(
  message: RoomMessage,
  { bots = [], dm = false }: { bots?: RoomBot[]; dm?: boolean } = {},
) {
  const person = lookUp([personRecord('ann', { display: 'Ann Lee' })]);
  const context = { me, author: authorLook(person), person, bots, dm };
  return toLine(message, context, botMoods([message]));
}

const thread = (latest: MessageThread['latest'] = null): MessageThread => ({
  id: 't',
  name: 'Thread',
  count: 1,
  archived: false,
  unread: false,
  last_at: 5,
  latest,
});

/**
 * The author's id is the part that varies, because it decides whether an answer counts as a
 * mention of the reader.
 */
const quote = (author_id: string): MessageQuote => ({
  id: 'q',
  at: 1,
  author_id,
  author_name: 'Someone',
  text: 'Before',
  files: 2,
  bot: false,
});

test('an author shows by their record, or by what the message says of them', () => {
  expect(line(messageRecord('m')).author).toMatchObject({ name: 'Ann Lee', initials: 'AL' });
  // No record has the id "x", so the name comes from the message. The exact comparison also shows
  // that nothing else gets into the look.
  const stranger = line(messageRecord('m', { author_id: 'x', author_name: 'Xaver' })).author;
  expect(stranger).toEqual({ name: 'Xaver', initials: 'X', tint: expect.any(String) });
});

test('a bot that works for a project shows as its work, without a face', () => {
  const message = botMessage('m', { status: 'thinking', beat: Date.now() });
  expect(line(message).author).toMatchObject({ seed: 'helper', mood: 'thinking' });
  // With a worker on the bot's record, the look is built anew from name and worker, so seed and
  // mood must be gone.
  const bots = [roomBot('helper', { worker: 'coordinator' })];
  // It was called differently when it wrote.
  expect(line(message, { bots }).author).toEqual({
    name: 'helper',
    bot: true,
    worker: 'coordinator',
  });
});

test.each([
  { text: 'Hi @MIA.', mentioned: true },
  { text: 'Hi @mia-lou', mentioned: false },
  { text: 'Hi @mia', author_id: 'me', mentioned: false },
  { text: 'Yes', reply_to: quote('me'), mentioned: true },
  { text: 'Yes', reply_to: quote('ann'), mentioned: false },
])('$text by $author_id mentions me: $mentioned', ({ mentioned, ...fields }) => {
  expect(line(messageRecord('m', fields)).mentionsMe).toBe(mentioned);
});

test("a bot's words mention nobody, its answer does", () => {
  const words = { type: 'text', text: '@mia' } as const;
  expect(line(botMessage('m', { parts: [words] }, { text: '@mia' })).mentionsMe).toBe(false);
  expect(line(botMessage('m', {}, { reply_to: quote('me') })).mentionsMe).toBe(true);
});

test('an answer quotes the other message, or says that it is gone', () => {
  expect(line(messageRecord('m', { reply_to: quote('ann') })).replyTo).toEqual({
    id: 'q',
    author: 'Someone',
    text: 'Before',
    files: 2,
    at: 1,
  });
  const gone = { id: 'q', author: '', text: '', files: 0, gone: true };
  expect(line(messageRecord('m', { reply_to: { id: 'q', gone: true } })).replyTo).toEqual(gone);
});

test('a file is downloaded under its name, once it has an address', () => {
  const file = {
    key: 'k',
    name: 'a b.png',
    url: 'https://b.test/api/uploads/k',
    type: '',
    size: 1,
  };
  // The second file has no address yet: it has to stay empty instead of becoming a bare "?name="
  // query.
  const attachments = [file, { ...file, url: '' }];
  expect(line(messageRecord('m', { attachments })).files?.map(({ url }) => url)).toEqual([
    'https://b.test/api/uploads/k?name=a+b.png',
    '',
  ]);
});

const spawned = (fields: Parameters<typeof messageRecord>[1]) =>
  messageRecord('m', fields, { kind: 'spawned', data: { bot: 'Rex', prompt: 'Dig' } });

test.each([
  { name: 'by its name', bots: [roomBot('a'), roomBot('b', { name: 'Rex' })], seed: 'b' },
  { name: 'not by another name', bots: [roomBot('a')], seed: undefined },
  {
    name: 'alone in its thread, however it is called',
    bots: [roomBot('a', { channel_id: 't' }), roomBot('b')],
    fields: { thread: thread() },
    seed: 'a',
  },
  {
    name: 'not among several in a thread',
    bots: [roomBot('a', { channel_id: 't' }), roomBot('b', { channel_id: 't' })],
    fields: { thread: thread() },
    seed: undefined,
  },
])('a new bot is found $name', ({ bots, fields = {}, seed }) => {
  const { event } = line(spawned(fields), { bots });
  expect(event).toMatchObject({ kind: 'spawned', bot: 'Rex', by: 'Ann Lee' });
  expect(event?.member?.seed).toBe(seed);
});

test('a bot that was sent away sleeps', () => {
  // The message's author id is the bot's own id here, hence the seed "ann". No bots are passed, so
  // its worker is undefined.
  const message = messageRecord('m', {}, { kind: 'dismissed', data: { bot: 'Rex', idle: true } });
  const member = { name: 'Rex', bot: true, seed: 'ann', mood: 'asleep' };
  expect(line(message).event).toEqual({ kind: 'dismissed', bot: 'Rex', idle: true, member });
});

test('only who pays hears of a used-up plan', () => {
  // The record leaves out credits and low, which the row still gives as plain false.
  const crossed = (payer: string) => botMessage('m', { crossed: { payer, ai: true } });
  const told = { ai: true, credits: false, low: false };
  expect(line(crossed('me')).overPlan).toEqual({ ...told, server: true });
  expect(line(crossed('me'), { dm: true }).overPlan).toEqual({ ...told, server: false });
  expect(line(crossed('ann')).overPlan).toBeUndefined();
});

test("a thread shows who wrote last: a person's look, or a bot's", () => {
  const by = (author_id: string, bot: boolean) =>
    line(
      messageRecord('m', {
        thread: thread({ author_id, author: 'Name', bot, text: 'Latest', at: 5 }),
      }),
      { bots: [roomBot('dig', { worker: 'thread' })] },
    ).thread?.latest?.author;
  expect(by('ann', false)).toMatchObject({ name: 'Ann Lee' });
  expect(by('dig', true)).toEqual({ name: 'Name', bot: true, seed: 'dig', worker: 'thread' });
});
