/*
 * Checks how channels are grouped and reordered, with one list that all the grouping and ordering
 * tests share. That list is in mixed order and has a channel for each special case, so the
 * expected orders come from the grouping and not from the input.
 */
import { expect, test } from 'vitest';
import type { ChannelRecord } from '#backend/records/channel.ts';
import {
  channelGroups,
  listOrder,
  moved,
  orderCategories,
  orderRows,
} from '#src/channels/channel-groups.ts';

/**
 * A text channel without a category unless told otherwise. The cast allows leaving out fields that
 * the grouping doesn't read.
 */
const channel = (_id: string, more: Partial<ChannelRecord> = {}) =>
  ({ _id, type: 'text', category: '', ...more }) as ChannelRecord;

/**
 * "old" has a category but is archived, which counts more; "cards" belongs to no group and is
 * missing from every order below.
 */
const channels = [
  channel('a'),
  channel('garden1', { category: 'Garden' }),
  channel('old', { category: 'Garden', bot_project: true, bot_archived: true }),
  channel('forum', { type: 'forum' }),
  channel('bench', { type: 'voice' }),
  channel('hash1', { category: '#text' }),
  channel('project', { bot_project: true }),
  channel('garden2', { category: 'Garden', type: 'voice' }),
  channel('cards', { bot_cards: true }),
];

test('channels stand by kind, then by category, and archived projects last', () => {
  expect(
    channelGroups(channels).map(({ key, items }) => [key, ...items.map(({ _id }) => _id)]),
  ).toEqual([
    ['project', 'project'],
    ['text', 'a', 'forum'],
    ['voice', 'bench'],
    ['category:Garden', 'garden1', 'garden2'],
    ['category:#text', 'hash1'],
    ['archived', 'old'],
  ]);
  // The category "#text" would share the fold id `#text` with the text channels, so it gets
  // `category:#text` instead.
  const folds = channelGroups(channels).map(({ foldId }) => foldId);
  expect(new Set(folds).size).toBe(folds.length);
});

test('moving the rows of one group leaves all others where they are', () => {
  // "forum" and "a" trade the two places that they held between them, and nobody else moves.
  expect(orderRows(channels, ['forum', 'a'])).toEqual(
    'project forum a bench garden1 garden2 hash1 old'.split(' '),
  );
  // One was deleted while it was being dragged.
  expect(orderRows(channels, ['forum', 'deleted', 'a'])).toEqual(
    'project forum a bench garden1 garden2 hash1 old'.split(' '),
  );
  // Only some rows of a folded group show.
  expect(orderRows(channels, ['garden2'])).toEqual(listOrder(channels));
});

test('categories move whole', () => {
  // Groups without a category come first, so the archived "old" stands before the categories here.
  // `channelGroups` still lists it last.
  expect(orderCategories(channels, ['#text', 'Garden'])).toEqual(
    'project a forum bench old hash1 garden1 garden2'.split(' '),
  );
});

test('nothing moves past the end', () => {
  // "c" goes from index 2 to 1. Below, the targets would be -1 and 2 in a list of two, so there is
  // no new order.
  expect(moved(['a', 'b', 'c'], 'c', -1)).toEqual(['a', 'c', 'b']);
  expect(moved(['a', 'b'], 'a', -1)).toBeUndefined();
  expect(moved(['a', 'b'], 'b', 1)).toBeUndefined();
});
