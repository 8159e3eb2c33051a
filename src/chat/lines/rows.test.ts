/*
 * Checks what follows from the order of lines: day breaks, shared headers, which bot reply can be
 * undone or tried again, and where unread lines begin. `line` and `reply` fill in a plain line, so
 * a case names only the parts it is about. `marked` makes every row and gives the ids of those
 * that carry one mark.
 */
import { expect, test } from 'vitest';
import type { BotReply } from '#backend/records/bot-reply.ts';
import { findFirstUnread, type RowOptions, rowsOf } from '#src/chat/lines/rows.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

const MINUTE = 60_000;
const noon = new Date(2027, 2, 14, 12).getTime();

const line = (id: string, parts: Partial<ChatLine> = {}): ChatLine => ({
  id,
  author: { name: 'Ann' },
  authorId: 'ann',
  at: noon,
  text: id,
  edited: false,
  mine: false,
  joined: false,
  reactions: [],
  embeds: [],
  pinned: false,
  mentionsMe: false,
  ...parts,
});

const reply = (id: string, data: Partial<BotReply>, authorId = 'bot') =>
  line(id, { authorId, reply: { status: 'done', parts: [{ type: 'text', text: id }], ...data } });

const allRows = (lines: ChatLine[], options: RowOptions = { done: true }) => {
  const rows = rowsOf(lines, options);
  // Rows are made only when `at` is asked for them, so each place is asked in turn; the empty
  // array drops a place without a row.
  return rows.lines.flatMap((_, index) => rows.at(index) ?? []);
};

/** The ids of the rows that a mark stands on. */
const marked = (
  mark: 'newDay' | 'continued' | 'undoable' | 'retryable',
  lines: ChatLine[],
  options?: RowOptions,
) =>
  allRows(lines, options)
    .filter((row) => row[mark])
    .map((row) => row.line.id);

test('a day begins at its first line, and at the first of all once nothing older exists', () => {
  const midnight = new Date(2027, 2, 15).getTime();
  const lines = [line('a'), line('b', { at: midnight - 1 }), line('c', { at: midnight })];
  expect(marked('newDay', lines)).toEqual(['a', 'c']);
  // Without a line before "a", `done` alone decides: older lines of the same day may still be to
  // come.
  expect(marked('newDay', lines, { done: false })).toEqual(['c']);
});

// The limit is strict: 299 999 ms apart still shares a header, 300 000 doesn't. Authors are
// compared by id, so a new name changes nothing. An answer breaks the group as the second line, a
// join or pin as the first.
test.each<{ name: string; first?: Partial<ChatLine>; second?: Partial<ChatLine>; on: boolean }>([
  { name: 'just under five minutes later', second: { at: noon + 5 * MINUTE - 1 }, on: true },
  { name: 'five minutes later', second: { at: noon + 5 * MINUTE }, on: false },
  { name: 'by someone else of the same name', second: { authorId: 'ann2' }, on: false },
  { name: 'by the same person renamed', second: { author: { name: 'Anna' } }, on: true },
  {
    name: 'that answers another',
    second: { replyTo: { id: 'x', author: '', text: '', files: 0 } },
    on: false,
  },
  { name: 'after a join', first: { joined: true }, on: false },
  { name: 'after a pin', first: { pin: { by: 'Ann', messageId: 'x', at: null } }, on: false },
])('a message $name stands under the same header: $on', ({ first, second, on }) => {
  expect(marked('continued', [line('a', first), line('b', second)])).toEqual(on ? ['b'] : []);
});

test("only a bot's newest change can be undone, by who may", () => {
  const lines = [
    reply('old', { undo: 'ready' }),
    reply('other', { undo: 'ready' }, 'bot2'),
    reply('new', { undo: 'ready' }),
    reply('undone', { undo: 'done' }),
  ];
  // "undone" is the bot's last reply but doesn't count as an open change, so "new" keeps the mark.
  expect(marked('undoable', lines)).toEqual(['other', 'new']);
  expect(marked('undoable', lines, { done: true, canUndo: (id) => id === 'bot2' })).toEqual([
    'other',
  ]);
  // "going" takes the place of "new" as the latest change, yet only a ready one gets the mark:
  // while it runs, this bot has none.
  expect(marked('undoable', [...lines, reply('going', { undo: 'undoing' })])).toEqual(['other']);
});

test("only a bot's last reply can be tried again, also while the next one is hidden", () => {
  const failed = [reply('a', { status: 'error' }), reply('b', { status: 'error' })];
  expect(marked('retryable', failed)).toEqual(['b']);

  const thinking = [...failed, reply('c', { status: 'thinking', parts: [] })];
  // The last reply is looked up among all replies, hidden ones included, so "b" loses its mark to
  // "c" although "c" has no row.
  expect(marked('retryable', thinking)).toEqual([]);
  expect(allRows(thinking)).toHaveLength(2);
  expect(allRows(thinking, { done: true, pending: true })).toHaveLength(3);
});

// From noon + 1 on, the person's own line at place 2 is passed over and 3 is found. With noon - 2
// even the first line, at noon - 1, is unread: older unread ones may exist, so the place is known
// only when `done` is true.
test.each([
  { name: 'at its line', unreadFrom: noon, done: false, place: 1 },
  { name: 'at the next one by somebody else', unreadFrom: noon + 1, done: false, place: 3 },
  { name: 'nowhere while it may stand further up', unreadFrom: noon - 2, done: false, place: -1 },
  { name: 'at the first one of all', unreadFrom: noon - 2, done: true, place: 0 },
  { name: 'nowhere once all is read', unreadFrom: null, done: true, place: -1 },
])('what is new begins $name', ({ unreadFrom, done, place }) => {
  const lines = [
    line('a', { at: noon - 1 }),
    line('b'),
    line('own', { at: noon + 1, mine: true }),
    line('c', { at: noon + 2 }),
  ];
  expect(findFirstUnread(lines, unreadFrom, done)).toBe(place);
});
