/** Bindings that may be held, such as "CommandOrControl+Shift+M" or modifiers alone. */
import { hookName, KEYS, type Modifier, modifier } from '#app/platform/accelerator.ts';
import type { System } from '#app/platform/platform.ts';

export type KeyBinding = {
  /** The key hook's name of it. */
  key: string | undefined;
  mods: Modifier[];
};

const hookNames = new Map(KEYS.map((key) => [key.accelerator.toLowerCase(), hookName(key.code)]));

const piecesOf = (accelerator: string) => accelerator.split('+').filter(Boolean);

/** Nothing for a text that names no key, or one that isn't known. */
export function parseBinding(accelerator: string, system: System): KeyBinding | undefined {
  const mods = new Set<Modifier>();
  let key: string | undefined;
  for (const piece of piecesOf(accelerator.toLowerCase())) {
    const mod = modifier(piece, system);
    if (mod) mods.add(mod);
    else if (hookNames.has(piece)) key = hookNames.get(piece);
    else return;
  }
  return key || mods.size ? { key, mods: [...mods] } : undefined;
}

/** A key event, of the page or in plain words. */
type PressedKey = { code: string } & Partial<
  Record<
    'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'meta' | 'control' | 'alt' | 'shift',
    boolean
  >
>;

function modifierNames(pressed: Record<Modifier, boolean | undefined>, mac: boolean) {
  const names = [
    (mac ? pressed.meta : pressed.ctrl) && 'CommandOrControl',
    mac && pressed.ctrl && 'Control',
    !mac && pressed.meta && 'Super',
    pressed.alt && 'Alt',
    pressed.shift && 'Shift',
  ];
  return names.filter((name) => typeof name === 'string');
}

const pressedModifiers = (event: PressedKey) => ({
  meta: event.metaKey ?? event.meta,
  ctrl: event.ctrlKey ?? event.control,
  alt: event.altKey ?? event.alt,
  shift: event.shiftKey ?? event.shift,
});

/** The pressed key with its modifiers as a binding; nothing for a bare modifier. */
export function toAccelerator(event: PressedKey, mac: boolean): string | undefined {
  const key = KEYS.find((each) => each.code === event.code);
  return key && [...modifierNames(pressedModifiers(event), mac), key.accelerator].join('+');
}

/** The pressed modifiers alone as a binding. */
export function modifiersAccelerator(event: PressedKey, mac: boolean): string | undefined {
  const pressed = pressedModifiers(event);
  const isItself = (name: string) => event.code === `${name}Left` || event.code === `${name}Right`;
  const names = modifierNames(
    {
      meta: pressed.meta || isItself('Meta'),
      ctrl: pressed.ctrl || isItself('Control'),
      alt: pressed.alt || isItself('Alt'),
      shift: pressed.shift || isItself('Shift'),
    },
    mac,
  );
  return names.length ? names.join('+') : undefined;
}

const MAC_NAMES = new Map([
  ['commandorcontrol', '⌘'],
  ['command', '⌘'],
  ['control', '⌃'],
  ['alt', '⌥'],
  ['shift', '⇧'],
  ['super', '⌘'],
]);
const OTHER_NAMES = new Map([
  ['commandorcontrol', 'Ctrl'],
  ['control', 'Ctrl'],
  ['alt', 'Alt'],
  ['shift', 'Shift'],
  ['super', 'Win'],
]);

/** What stands on the keys of a binding. */
export function bindingKeys(accelerator: string, mac: boolean): string[] {
  const names = mac ? MAC_NAMES : OTHER_NAMES;
  return piecesOf(accelerator).map(
    (piece) => names.get(piece.toLowerCase()) ?? piece.replace(/^num/, 'Num '),
  );
}

export const prettyBinding = (accelerator: string, mac: boolean) =>
  bindingKeys(accelerator, mac).join(mac ? '' : '+');
