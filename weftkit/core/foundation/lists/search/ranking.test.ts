/*
 * Pins down which entry comes first when one mixed list is searched with the fuzzy filter and
 * ranking. Each row filters the same `places` anew and looks at the top result alone, so the order
 * further down is free to change.
 */
import { expect, test } from 'vitest';
import { type ListData, toListItem } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { filterData } from '#weftkit/core/foundation/lists/search/filter.ts';
import { fuzzyFilter } from '#weftkit/core/foundation/text/fuzzy.ts';

/**
 * The label serves as the value too. The words can be found but aren't part of the label, as with
 * "quit" for "Log out".
 */
const keywords = (label: string, ...words: string[]) => ({ value: label, label, keywords: words });

/** What a person might look for in one field: places, people and commands. */
const places: ListData = [
  'announcements',
  'design-reviews',
  'general',
  'general-help',
  'random',
  'release-notes',
  'Reset window layout',
  'Open settings',
  keywords('Appearance', 'theme', 'dark mode'),
  keywords('Log out', 'sign out', 'quit'),
  'Copy link',
  'Copy invite link',
  'Create channel',
  'New direct message',
  'Zoë Müller',
  'Łukasz Żak',
  'Ana García',
  'Anna Garland',
  'Hannah Arendt',
  'Dmitri Ivanov',
  'Mark all as read',
  'Mute channel',
  'Show member list',
];

// Several rows have rivals: "copy" also begins "Copy invite link", and "ana" must prefer "Ana" to
// "Anna" and "Hannah". "lukasz" needs more than stripping accents, since Ł has no decomposition in
// Unicode.
test.each([
  { typed: 'gen', first: 'general' },
  { typed: 'general h', first: 'general-help' },
  { typed: 'help', first: 'general-help' },
  { typed: 'set', first: 'Open settings' },
  { typed: 'theme', first: 'Appearance' },
  { typed: 'dark', first: 'Appearance' },
  { typed: 'open set', first: 'Open settings' },
  { typed: 'sign out', first: 'Log out' },
  { typed: 'copy', first: 'Copy link' },
  { typed: 'cil', first: 'Copy invite link' },
  { typed: 'ndm', first: 'New direct message' },
  { typed: 'rn', first: 'release-notes' },
  { typed: 'zoe', first: 'Zoë Müller' },
  { typed: 'muller', first: 'Zoë Müller' },
  { typed: 'lukasz', first: 'Łukasz Żak' },
  { typed: 'zak', first: 'Łukasz Żak' },
  { typed: 'ana', first: 'Ana García' },
  { typed: 'anna', first: 'Anna Garland' },
  { typed: 'garcia', first: 'Ana García' },
  { typed: 'mute', first: 'Mute channel' },
  { typed: 'read', first: 'Mark all as read' },
])('"$typed" finds "$first" first', ({ typed, first }) => {
  const [best] = filterData(places, typed, fuzzyFilter, { rank: true });
  expect(best).toBeDefined();
  // The list has no groups or separators, so the best is a string or an item with keywords, and
  // `toListItem` takes both.
  expect(toListItem(best as string).label).toBe(first);
});
