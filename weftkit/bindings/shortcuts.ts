import { useSyncExternalStore } from 'react';
import { initialApple, isApple } from '#weftkit/core/foundation/platform/platform.ts';
import {
  ariaKeyshortcuts,
  formatShortcut,
} from '#weftkit/core/foundation/platform/shortcut-text.ts';

const neverChanges = () => () => {};

/** A shortcut as people see it, and as the attribute `aria-keyshortcuts` tells it. */
export function useShortcutHint(keys: string) {
  // A page that was rendered elsewhere first has to begin as it was.
  const apple = useSyncExternalStore(neverChanges, isApple, initialApple);
  return { text: formatShortcut(keys, apple), ariaKeyshortcuts: ariaKeyshortcuts(keys, apple) };
}
