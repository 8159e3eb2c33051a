/*
 * Checks the poll form and the foreseen vote counts as plain functions, without rendering
 * anything.
 */
import { expect, test } from 'vitest';
import type { PollRecord } from '#backend/records/message.ts';
import {
  BLANK_POLL,
  pick,
  pollFrom,
  withoutRow,
  withRow,
} from '#storybook/src/components/app/poll/poll-form.ts';

/**
 * Uses the index as the row key. That works because a blank poll has keys 0 and 1, and each spare
 * row gets the next number.
 */
const write = (...answers: string[]) =>
  answers.reduce((form, text, index) => withRow(form, index, text), {
    ...BLANK_POLL,
    question: ' Which day? ',
  });

test.each([
  { answers: ['Saturday', ' Sunday '], poll: ['Saturday', 'Sunday'] },
  { answers: ['Saturday', 'saturday  ', 'Sunday'], poll: ['Saturday', 'Sunday'] },
  { answers: ['Saturday', 'SATURDAY ', ''], poll: undefined },
])('$answers make the answers $poll', ({ answers, poll }) => {
  expect(pollFrom(write(...answers))?.answers).toEqual(poll);
});

test('there is an empty row to write into, up to ten', () => {
  expect(write('a').rows).toHaveLength(2);
  expect(write('a', 'b').rows.map(({ text }) => text)).toEqual(['a', 'b', '']);
  // The tenth letter fills the last permitted row, so no spare follows it and the next key stays
  // 10.
  const full = write(...'abcdefghij');
  expect(full.rows).toHaveLength(10);
  expect(withoutRow(full, 0).rows.at(-1)).toEqual({ key: 10, text: '' });
  expect(pollFrom({ ...write('a', 'b'), question: '  ' })).toBeUndefined();
});

/**
 * Each answer has two votes from others, and there are four other voters. With "a" as one's own,
 * the counts are 3 and 2, with 5 voters.
 */
const polled = (mine: string, multi = false): PollRecord => ({
  answers: [...'ab'].map((text) => ({
    text,
    count: 2 + Number(mine.includes(text)),
    mine: mine.includes(text),
  })),
  multi,
  voters: 4 + Number(mine !== ''),
  closed: false,
});

test.each([
  { name: 'a first vote', before: polled(''), after: polled('a') },
  { name: 'a vote taken back', before: polled('a'), after: polled('') },
  { name: 'a vote moved', before: polled('b'), after: polled('a') },
  { name: 'a second of several', before: polled('b', true), after: polled('ab', true) },
])('$name counts at once', ({ before, after }) => {
  expect(pick(before, 0)).toEqual(after);
});
