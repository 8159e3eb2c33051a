/**
 * Key names as menus and settings write them ("CommandOrControl+Shift+M"), and the physical keys
 * that the page and the system's key hook report.
 */
import type { System } from '#app/platform/platform.ts';

/**
 * The type below is derived from this list, so a new modifier is added here and then has to be
 * recognised in modifier().
 */
export const MODIFIERS = ['meta', 'ctrl', 'alt', 'shift'] as const;
export type Modifier = (typeof MODIFIERS)[number];

/** `code` is the page's name of the physical key. */
export type Accelerator = { code: string; mods: ReadonlySet<Modifier> };

/**
 * For keys that both sides call by the same name.
 */
const same = (names: string) => names.split(' ').map((name) => ({ code: name, accelerator: name }));
/**
 * Includes both ends: range(1, 24) has 24 - 1 + 1 = 24 numbers, from 1 to 24.
 */
const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, index) => first + index);

/**
 * Each accelerator must stay unique even in lower case, or the later entry would replace the
 * earlier in the lookup. None may contain "+", which separates the pieces of a text.
 */
export const KEYS: readonly { code: string; accelerator: string }[] = [
  ...[...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map((name) => ({ code: `Key${name}`, accelerator: name })),
  ...range(0, 9).map((digit) => ({ code: `Digit${digit}`, accelerator: `${digit}` })),
  ...range(1, 24).map((number) => ({ code: `F${number}`, accelerator: `F${number}` })),
  ...range(0, 9).map((digit) => ({ code: `Numpad${digit}`, accelerator: `num${digit}` })),
  ...same('Space Tab Enter Backspace Escape Insert Delete Home End PageUp PageDown'),
  { code: 'CapsLock', accelerator: 'Capslock' },
  ...['Up', 'Down', 'Left', 'Right'].map((way) => ({ code: `Arrow${way}`, accelerator: way })),
  { code: 'Backquote', accelerator: '`' },
  { code: 'Minus', accelerator: '-' },
  { code: 'Equal', accelerator: '=' },
  { code: 'BracketLeft', accelerator: '[' },
  { code: 'BracketRight', accelerator: ']' },
  { code: 'Backslash', accelerator: '\\' },
  { code: 'Semicolon', accelerator: ';' },
  { code: 'Quote', accelerator: "'" },
  { code: 'Comma', accelerator: ',' },
  { code: 'Period', accelerator: '.' },
  { code: 'Slash', accelerator: '/' },
  { code: 'NumpadAdd', accelerator: 'numadd' },
  { code: 'NumpadSubtract', accelerator: 'numsub' },
  { code: 'NumpadMultiply', accelerator: 'nummult' },
  { code: 'NumpadDivide', accelerator: 'numdiv' },
  { code: 'NumpadDecimal', accelerator: 'numdec' },
];

/** The name under which the key hook knows a physical key of the page. */
export const hookName = (code: string) => code.replace(/^(Key|Digit)/, '');

/**
 * In lower case because parseAccelerator lowers the whole text first: "Capslock" is found as
 * "capslock" and gives "CapsLock".
 */
const codes = new Map(KEYS.map((key) => [key.accelerator.toLowerCase(), key.code]));

/**
 * Expects the name in lower case and returns nothing for any other word, which the parser then
 * tries as a key. Only the "or" names depend on the system: "cmdorctrl" is meta on a Mac and ctrl
 * elsewhere, while "cmd" is meta everywhere.
 */
export function modifier(name: string, system: System): Modifier | undefined {
  switch (name) {
    case 'commandorcontrol':
    case 'cmdorctrl':
      return system === 'mac' ? 'meta' : 'ctrl';
    case 'command':
    case 'cmd':
    case 'super':
    case 'meta':
      return 'meta';
    case 'control':
    case 'ctrl':
      return 'ctrl';
    case 'alt':
    case 'option':
      return 'alt';
    case 'shift':
      return 'shift';
  }
}

/** Nothing for a text that names no key, or more than one. */
export function parseAccelerator(text: string, system: System): Accelerator | undefined {
  // A set, so a modifier written twice counts once and the order doesn't matter.
  const mods = new Set<Modifier>();
  let code: string | undefined;
  // "CommandOrControl+Shift+M" on Windows adds ctrl and shift, then sets the code to "KeyM". A
  // second key ends the parsing, and so does an unknown piece, such as the empty one after the
  // plus in "Ctrl+".
  for (const piece of text.toLowerCase().split('+')) {
    const mod = modifier(piece, system);
    if (mod) mods.add(mod);
    else if (code || !codes.has(piece)) return;
    else code = codes.get(piece);
  }
  // Modifiers alone, as in "Ctrl+Shift", leave the code unset and give nothing; a key without
  // modifiers is accepted with an empty set.
  return code ? { code, mods } : undefined;
}
