/*
 * Pins how a search query picks and ranks icons, what a blank query gives, and how names become
 * titles. Expected lists are compared in order, so moving an entry of `MARK_ICONS` or changing its
 * words can break them.
 */
import { expect, test } from 'vitest';
import { isMarkIcon, MARK_ICONS, markTitle, searchMarkIcons } from '#storybook/src/lib/marks.ts';

test.each([
  ['ship', ['ship', 'rocket', 'package']],
  ['chart pie', ['chart-pie']],
  ['Tool', ['pen-tool', 'wrench', 'hammer']],
  ['ai', ['bot', 'sparkles', 'brain', 'target', 'mountain', 'mail']],
  [
    'cha',
    [
      'chart-bar',
      'chart-line',
      'chart-pie',
      'message-circle',
      'messages-square',
      'hash',
      'battery',
    ],
  ],
  ['up', ['trending-up']],
  ['ark', ['sparkles', 'landmark', 'bookmark']],
  ['  zebra ', []],
])('"%s" finds its icons, best first', (query, found) => {
  expect(searchMarkIcons(query)).toEqual(found);
});

test('a blank query lists every icon in its order', () => {
  const all = Object.keys(MARK_ICONS);
  expect(all).toHaveLength(154);
  expect(searchMarkIcons(' \n')).toEqual(all);
});

// `toString` sits on the prototype of the table, so a plain `in` check would accept it.
test('a name that every object inherits is no icon', () => {
  expect(isMarkIcon('toString')).toBe(false);
  expect(isMarkIcon('building-2')).toBe(true);
  expect(markTitle('building-2')).toBe('Building');
  expect(markTitle('folder-kanban')).toBe('Folder kanban');
});
