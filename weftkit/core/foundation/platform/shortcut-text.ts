/**
 * Keyboard shortcuts as texts: keys joined by "+", in any case, where "mod" is the command key on
 * Apple platforms and Control elsewhere.
 *
 * "+" only separates, so the plus key itself has no name.
 */
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

const KEY_NAMES = new Map(
  Object.entries({
    Alt: 'alt option opt',
    Shift: 'shift',
    Control: 'ctrl control',
    Meta: 'cmd command meta',
    Backspace: 'backspace',
    Delete: 'delete del',
    Enter: 'enter return',
    Escape: 'escape esc',
    Tab: 'tab',
    Space: 'space',
    ArrowUp: 'up arrowup',
    ArrowDown: 'down arrowdown',
    ArrowLeft: 'left arrowleft',
    ArrowRight: 'right arrowright',
    Home: 'home',
    End: 'end',
    PageUp: 'pageup',
    PageDown: 'pagedown',
  }).flatMap(([name, words]) => words.split(' ').map((word) => [word, name] as const)),
);

const APPLE_GLYPHS = new Map([
  ['Meta', '⌘'],
  ['Control', '⌃'],
  ['Alt', '⌥'],
  ['Shift', '⇧'],
  ['Backspace', '⌫'],
  ['Delete', '⌦'],
  ['Enter', '↩'],
  ['Escape', '⎋'],
  ['Tab', '⇥'],
  ['Space', '␣'],
  ['ArrowUp', '↑'],
  ['ArrowDown', '↓'],
  ['ArrowLeft', '←'],
  ['ArrowRight', '→'],
  ['PageUp', '⇞'],
  ['PageDown', '⇟'],
  ['Home', '↖'],
  ['End', '↘'],
]);

const SHORT_NAMES = new Map([
  ['Control', 'Ctrl'],
  ['Delete', 'Del'],
  ['Escape', 'Esc'],
  ['ArrowUp', 'Up'],
  ['ArrowDown', 'Down'],
  ['ArrowLeft', 'Left'],
  ['ArrowRight', 'Right'],
]);

/** The parts of a key press that shortcuts look at. */
export type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'code' | 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey'
>;

/** As the attribute `aria-keyshortcuts` writes it: "mod+k" becomes "Control+K". */
export function ariaKeyshortcuts(shortcut: string, apple = isApple()): string {
  return shortcut
    .split('+')
    .map((piece) => {
      const word = piece.toLowerCase();
      if (word === 'mod') return apple ? 'Meta' : 'Control';
      return KEY_NAMES.get(word) ?? piece.charAt(0).toUpperCase() + piece.slice(1);
    })
    .join('+');
}

/** As people see it: ⌘⇧K on Apple platforms, Ctrl+Shift+K elsewhere. */
export function formatShortcut(shortcut: string, apple = isApple()): string {
  const names = ariaKeyshortcuts(shortcut, apple);
  if (!names) return '';
  const shown = names
    .split('+')
    .map((name) => (apple ? APPLE_GLYPHS : SHORT_NAMES).get(name) ?? name)
    .join(apple ? '' : '+');
  // Keeps its order within a text that runs from right to left.
  return `\u2066${shown}\u2069`;
}

/** Whether a key press is the key of that name, on any keyboard layout. */
export function matchesKey(event: Pick<KeyboardEvent, 'key' | 'code'>, name: string): boolean {
  const typed = event.key.toLowerCase();
  if (name === 'Space') return typed === ' ';
  if (typed === name.toLowerCase()) return true;
  if (!/^[A-Z0-9]$/.test(name) || /^[a-z0-9]$/.test(typed)) return false;
  // Other alphabets and modifiers change what a key types, not where it is.
  return event.code === (name < 'A' ? 'Digit' : 'Key') + name;
}

/** Whether a key press is exactly this shortcut, no modifier more or less. */
export function matchesShortcut(event: KeyPress, shortcut: string, apple = isApple()): boolean {
  // Filling in a form makes key events without a key.
  if (typeof event.key !== 'string') return false;
  const names = namesOf(shortcut, apple);
  return (
    matchesKey(event, names.at(-1) ?? '') &&
    event.metaKey === names.includes('Meta') &&
    event.ctrlKey === names.includes('Control') &&
    event.altKey === names.includes('Alt') &&
    event.shiftKey === names.includes('Shift')
  );
}

/** Whether a shortcut can't be meant as typing. */
export function hasCommandModifier(shortcut: string): boolean {
  const names = namesOf(shortcut, true);
  return ['Meta', 'Control', 'Alt'].some((name) => names.includes(name));
}

const parsed = { apple: new Map<string, string[]>(), other: new Map<string, string[]>() };

function namesOf(shortcut: string, apple: boolean) {
  const cache = apple ? parsed.apple : parsed.other;
  let names = cache.get(shortcut);
  if (!names) {
    names = ariaKeyshortcuts(shortcut, apple).split('+');
    cache.set(shortcut, names);
  }
  return names;
}
