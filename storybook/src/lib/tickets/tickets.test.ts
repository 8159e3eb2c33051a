/*
 * Covers what turns ticket records into something to read and find: keys made from titles,
 * numbered references, filters and groups by status. The tests share no state; `record` fills in
 * whatever a case doesn't care about.
 */
import { expect, test } from 'vitest';
import type { ProjectRecord } from '#backend/records/project.ts';
import { ticketSlug } from '#common/ticket-slug.ts';
import {
  emptyTicketFilters,
  filteredTickets,
  type TicketFilters,
  ticketStatusGroups,
} from '#storybook/src/lib/tickets/filter.ts';
import { ticketRefs } from '#storybook/src/lib/tickets/refs.ts';

const record = (fields: Partial<ProjectRecord>): ProjectRecord => ({
  id: 'a',
  key: 'key',
  version: 1,
  kind: 'goal',
  title: '',
  detail: '',
  status: 'open',
  by: 'ann',
  at: 0,
  reviews: [],
  responses: [],
  ...fields,
});

// The long title is cut at 30 characters, even within a word. A key that is taken gets a number
// from 2 on, and the last row skips 2 because that is taken too.
test.each([
  ['Fix the login page for Safari users', [], 'fix-login-page-safari'],
  ['Crème brûlée', [], 'creme-brulee'],
  ['À la carte', [], 'la-carte'],
  ['To the', [], 'to-the'],
  ['!!!', [], 'ticket'],
  ['!!!', ['ticket'], 'ticket-2'],
  ['Internationalization localization globalization', [], 'internationalization-localizat'],
  ['Fix login', ['fix-login', 'fix-login-2'], 'fix-login-3'],
])('a ticket "%s" gets a key of its own', (title, taken, key) => {
  expect(ticketSlug(title, taken)).toBe(key);
});

test('tickets keep their numbers, and the others are counted on from the highest', () => {
  const tickets = [
    record({ id: 'late', at: 9 }),
    record({ id: 'four', at: 5, number: 4 }),
    record({ id: 'early', at: 1 }),
    record({ id: 'seven', at: 2, number: 7 }),
  ];
  // The highest stored number is 7, so the two without one get 8 and 9 by age. The order is that
  // of `at`, not of the numbers.
  expect([...ticketRefs(tickets, 'Payments API')]).toEqual([
    ['early', 'PAY-8'],
    ['seven', 'PAY-7'],
    ['four', 'PAY-4'],
    ['late', 'PAY-9'],
  ]);
  // The accents are split off and dropped before the prefix is taken.
  expect([...ticketRefs([record({})], 'été').values()]).toEqual(['ETE-1']);
  // No Latin letter or digit is left of this name, so the prefix falls back to "T".
  expect([...ticketRefs([record({})], 'Ω').values()]).toEqual(['T-1']);
});

// The last row also asks for the status "open", since "other" has no pull request either and would
// be found with "paint".
test.each<[string, Partial<TicketFilters>, string[]]>([
  ['nothing, the newest first', {}, ['paint', 'login', 'other']],
  ['words, the last of them begun', { text: 'login pa' }, ['login']],
  ['words that only begin', { text: 'log page' }, []],
  ['the digits of a reference', { text: '12' }, ['login']],
  ['nobody or one bot', { owner: ['__unassigned', 'id:ink'] }, ['paint', 'login']],
  ['a tag', { tags: ['shop', 'yard'] }, ['paint']],
  ['a pull request', { pr: 'has' }, ['login']],
  ['no pull request', { pr: 'none', status: ['open'] }, ['paint']],
])('tickets are found by %s', (_, filters, found) => {
  // The pull request bears the same title as the ticket it links to through `goalId`, yet no
  // search may list it: only records of the kind "goal" are tickets.
  const records = [
    record({ id: 'other', status: 'parked', at: 1, owner: 'ann' }),
    record({ id: 'login', title: 'Fix login page', at: 2, owner: 'ink' }),
    record({ id: 'paint', at: 3, tags: ['yard'] }),
    record({ id: 'pull', kind: 'pull_request', goalId: 'login', title: 'Fix login page' }),
  ];
  const refs = new Map([['login', 'PAY-12']]);
  const tickets = filteredTickets(records, { ...emptyTicketFilters, ...filters }, refs);
  expect(tickets.map(({ id }) => id)).toEqual(found);
});

test('a status that nobody knows has a group of its own, after the others', () => {
  const groups = ticketStatusGroups(
    [{ status: 'parked' }, { status: 'done' }, { status: 'parked' }],
    ['open', 'done'],
  );
  // "open" holds no tickets and so gets no group. "done" comes first because the given list has
  // it, although a "parked" ticket comes before it.
  expect(groups.map(({ status, tickets }) => [status, tickets.length])).toEqual([
    ['done', 1],
    ['parked', 2],
  ]);
});
