/*
 * Checks that drawing a pane again hands back the same line objects, and the same list, where
 * nothing shown has changed. Each test keeps one `createLines` for all its drawings, because the
 * earlier lines live in its closure. Moods and personal statuses are judged by the faked clock,
 * which moves only where a test sets it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { botMoods } from '#src/chat/lines/bot-mood.ts';
import { createLines } from '#src/chat/lines/lines.ts';
import { authorLook, lookUp } from '#src/chat/lines/people.ts';
import type { LineContext } from '#src/chat/lines/to-line.ts';
import { botMessage, messageRecord, personRecord } from '#src/chat/testing/records.ts';

const MINUTE = 60_000;

beforeEach(() => {
  vi.useFakeTimers({ now: 10 * MINUTE });
});
afterEach(() => {
  vi.useRealTimers();
});

function contextOf(people: PersonRecord[]): LineContext {
  const person = lookUp(people);
  return { me: personRecord('me'), person, author: authorLook(person), bots: [], dm: false };
}

/** The ids of the lines that are other objects than before. */
const changed = <Line extends { id: string }>(before: readonly Line[], after: readonly Line[]) =>
  after.filter((line) => !before.includes(line)).map(({ id }) => id);

test('a changed or new record makes one new line, and the others stay the same', () => {
  const linesOf = createLines();
  const context = contextOf([personRecord('ann')]);
  const draw = (messages: MessageRecord[]) => linesOf(messages, context, botMoods(messages));
  const messages = ['a', 'b', 'c'].map((id) => messageRecord(id));
  const first = draw(messages);
  expect(draw([...messages])).toBe(first);

  // `with` copies the array and swaps index 1 alone, so "a" and "c" remain the very records their
  // lines are remembered by.
  const edited = [...messages, messageRecord('d')].with(1, messageRecord('b', { text: 'New' }));
  expect(changed(first, draw(edited))).toEqual(['b', 'd']);
});

test('another look of a person changes their lines alone', () => {
  const linesOf = createLines();
  const messages = [messageRecord('a'), messageRecord('b', { author_id: 'bob' })];
  // Every `contextOf` brings a new `bots` array, so both lines are made again; the one of "a"
  // survives because `keepEqual` returns the former object for equal content.
  const draw = (people: PersonRecord[]) => linesOf(messages, contextOf(people), botMoods(messages));
  const first = draw([personRecord('ann'), personRecord('bob')]);
  const second = draw([personRecord('ann'), personRecord('bob', { status: 'idle' })]);
  expect(changed(first, second)).toEqual(['b']);
});

test('a bot that has been silent for three minutes rests at the next drawing', () => {
  const linesOf = createLines();
  const context = contextOf([]);
  const messages = [
    botMessage('works', { status: 'thinking', beat: 9 * MINUTE }),
    botMessage('done', { status: 'done' }),
  ];
  const draw = () => linesOf(messages, context, botMoods(messages));
  const first = draw();
  expect(first[0]?.author.mood).toBe('thinking');

  // The beat at minute 9 plus 180 000 ms gives minute 12, and that moment still counts as working.
  vi.setSystemTime(12 * MINUTE);
  expect(draw()).toBe(first);
  // Messages and context are the same objects as before: the line is made again only because its
  // place is kept in `restless`.
  vi.setSystemTime(12 * MINUTE + 1);
  const second = draw();
  expect(changed(first, second)).toEqual(['works']);
  expect(second[0]?.author.mood).toBeUndefined();
});

test("a person's own status goes when its time is over", () => {
  const linesOf = createLines();
  const context = contextOf([personRecord('ann', { custom: 'Lunch', customUntil: 11 * MINUTE })]);
  const messages = [messageRecord('a')];
  const draw = () => linesOf(messages, context, botMoods(messages))[0]?.author.custom;
  expect(draw()).toBe('Lunch');
  // The end itself already counts as over, since the look needs an end later than now.
  vi.setSystemTime(11 * MINUTE);
  expect(draw()).toBeUndefined();
});
