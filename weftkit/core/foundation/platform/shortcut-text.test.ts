/*
 * Checks how shortcut texts are written for ARIA and for people, and which key presses they match.
 * The platform is passed to the functions that depend on it, so the results don't hang on the
 * machine that runs the tests.
 */
import { expect, test } from 'vitest';
import {
  ariaKeyshortcuts,
  formatShortcut,
  hasCommandModifier,
  type KeyPress,
  matchesShortcut,
} from '#weftkit/core/foundation/platform/shortcut-text.ts';

test.each([
  { text: 'mod+shift+k', aria: 'Control+Shift+K', shown: 'Ctrl+Shift+K', glyphs: '⌘⇧K' },
  { text: 'Cmd+Option+Esc', aria: 'Meta+Alt+Escape', shown: 'Meta+Alt+Esc', glyphs: '⌘⌥⎋' },
  { text: 'ctrl+f5', aria: 'Control+F5', shown: 'Ctrl+F5', glyphs: '⌃F5' },
  { text: '/', aria: '/', shown: '/', glyphs: '/' },
])('$text is $shown or $glyphs', ({ text, aria, shown, glyphs }) => {
  expect(ariaKeyshortcuts(text, false)).toBe(aria);
  // The two invisible characters isolate the text's direction, so they belong to the expected
  // result.
  expect(formatShortcut(text, false)).toBe(`\u2066${shown}\u2069`);
  expect(formatShortcut(text, true)).toBe(`\u2066${glyphs}\u2069`);
});

test('no shortcut shows nothing', () => {
  expect(formatShortcut('', false)).toBe('');
});

/**
 * Letters in held stand for modifiers: C for Control, M for Meta, A for Alt, S for Shift.
 */
const press = (key: string, held: string, code = ''): KeyPress => ({
  key,
  code,
  ctrlKey: held.includes('C'),
  metaKey: held.includes('M'),
  altKey: held.includes('A'),
  shiftKey: held.includes('S'),
});

// The physical key counts only when the typed character is no Latin letter or digit: "л" on KeyK
// matches k, while "j" on KeyK doesn't. The space bar reports " ", never the word.
test.each([
  { shortcut: 'ctrl+k', pressed: press('k', 'C'), matches: true },
  { shortcut: 'ctrl+k', pressed: press('л', 'C', 'KeyK'), matches: true },
  { shortcut: 'ctrl+k', pressed: press('j', 'C', 'KeyK'), matches: false },
  { shortcut: 'ctrl+k', pressed: press('K', 'CS'), matches: false },
  { shortcut: 'ctrl+k', pressed: press('k', 'M'), matches: false },
  { shortcut: 'alt+2', pressed: press('é', 'A', 'Digit2'), matches: true },
  { shortcut: 'mod+enter', pressed: press('Enter', 'C'), matches: true },
  { shortcut: 'space', pressed: press(' ', ''), matches: true },
  { shortcut: 'space', pressed: press('Space', ''), matches: false },
  {
    shortcut: 'k',
    pressed: { ...press('k', ''), key: undefined as unknown as string },
    matches: false,
  },
])('$shortcut and $pressed.key match: $matches', ({ shortcut, pressed, matches }) => {
  expect(matchesShortcut(pressed, shortcut, false)).toBe(matches);
});

// Shift alone still types, as in a capital letter.
test('only command modifiers set a shortcut apart from typing', () => {
  expect(['mod+k', 'alt+k', 'shift+k', 'k'].map(hasCommandModifier)).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
