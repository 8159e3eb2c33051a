/**
 * The application menu's keys. There is no menu bar to hear them, so the page tells what was
 * pressed.
 */
import { type Accelerator, MODIFIERS, parseAccelerator } from '#app/platform/accelerator.ts';
import type { MenuEntry, System } from '#app/platform/platform.ts';

/** How a page names a pressed key with its modifiers. */
export const comboOf = ({ mods, code }: Accelerator) =>
  [...MODIFIERS.filter((each) => mods.has(each)), code].join('+');

/** Keys by which Chromium opens windows of its own. */
export const BROWSER_KEYS = [
  'ctrl+KeyN',
  'ctrl+shift+KeyN',
  'ctrl+KeyT',
  'ctrl+shift+KeyT',
  'ctrl+KeyH',
  'ctrl+KeyJ',
  'ctrl+KeyU',
  'ctrl+shift+KeyO',
  'ctrl+shift+Delete',
  // Its own task manager.
  'shift+Escape',
  // Its printing, searching, saving and bookmarking of pages.
  'ctrl+KeyP',
  'ctrl+shift+KeyP',
  'ctrl+KeyG',
  'ctrl+shift+KeyG',
  'F3',
  'shift+F3',
  'ctrl+KeyS',
  'ctrl+KeyO',
  'ctrl+KeyD',
  'F1',
  // Offers a cursor that takes the arrow keys from our lists.
  'F7',
];

/** What runs by which combination; an entry that can't be chosen keeps its keys, and does nothing. */
export function menuKeys(entries: readonly MenuEntry[], system: System, quit: () => void) {
  const runs = new Map<string, () => void>();

  function add(accelerator: string, run: () => void) {
    const parsed = parseAccelerator(accelerator, system);
    if (parsed) runs.set(comboOf(parsed), run);
  }

  function walk(menu: readonly MenuEntry[]) {
    for (const entry of menu) {
      if (entry.kind === 'menu') walk(entry.entries);
      // Chromium knows the other standard entries by the same keys.
      else if (entry.kind === 'standard' && entry.role === 'quit') add('CommandOrControl+Q', quit);
      else if (entry.kind === 'item' && entry.accelerator && entry.registerAccelerator !== false) {
        const { run, enabled = true, visible = true } = entry;
        if (visible) add(entry.accelerator, () => enabled && run?.());
      }
    }
  }
  walk(entries);
  return runs;
}
