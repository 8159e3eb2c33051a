/*
 * Runs the lookups of the command data against one nested fixture, comparing shortcuts, single
 * commands, paths and page contents.
 */
import { expect, test } from 'vitest';
import {
  type CommandData,
  commandShortcuts,
  findCommand,
  pageItems,
  pagesTo,
} from '#weftkit/core/components/command/command-data.ts';

const items: CommandData = [
  'Search',
  { type: 'separator' },
  {
    type: 'group',
    items: [
      { value: 'theme', label: 'Theme', shortcut: 'mod+t', items: ['dark', 'light'] },
      {
        value: 'call',
        label: 'Call',
        shortcut: 'mod+c',
        disabled: true,
        items: [{ type: 'group', items: [{ value: 'mute', label: 'Mute', shortcut: 'mod+m' }] }],
      },
    ],
  },
];

test('shortcuts come from every page, but not from disabled commands', () => {
  // The disabled call loses its own shortcut, but mute on its page keeps one.
  expect(commandShortcuts(items)).toEqual([
    { value: 'theme', shortcut: 'mod+t' },
    { value: 'mute', shortcut: 'mod+m' },
  ]);
  expect(commandShortcuts()).toEqual([]);
});

test('commands are found, and pages followed', () => {
  expect(findCommand(items, 'dark')).toEqual({ value: 'dark', label: 'dark' });
  // Two commands share a value here: the one met first, inside the theme page, wins over the later
  // Night.
  expect(findCommand([...items, { value: 'dark', label: 'Night' }], 'dark')?.label).toBe('dark');
  expect(pagesTo(items, 'mute')).toEqual(['call', 'mute']);
  expect(pagesTo(items, 'gone')).toBeUndefined();
  expect(pageItems(items, [])).toBe(items);
  expect(pageItems(items, ['theme'])).toEqual(['dark', 'light']);
  // An unknown page gives undefined, which differs from a page that lists nothing.
  expect(pageItems(items, ['theme', 'gone'])).toBeUndefined();
});
