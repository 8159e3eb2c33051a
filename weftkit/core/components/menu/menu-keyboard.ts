/** The keys of an open menu. */
import { chooseEntry } from '#weftkit/core/components/menu/item-activation.ts';
import type { MenuBase, MenuEntry } from '#weftkit/core/components/menu/menu-types.ts';
import { whenClosed } from '#weftkit/core/components/menu/when-closed.ts';
import { moveIndex, type Step } from '#weftkit/core/foundation/focus/collection.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { createTypeahead, isTypeaheadKey } from '#weftkit/core/foundation/text/typeahead.ts';

const STEPS = new Map<string, Step>([
  ['ArrowDown', 1],
  ['ArrowUp', -1],
  ['Home', 'first'],
  ['PageUp', 'first'],
  ['End', 'last'],
  ['PageDown', 'last'],
]);

export const menuKeys = [
  ...STEPS.keys(),
  'ArrowRight',
  'ArrowLeft',
  'Enter',
  ' ',
  'Escape',
  'Tab',
  'typeahead',
];

export function createMenuKeyboard(menu: MenuBase) {
  const { store, options, highlight } = menu;
  const typeahead = createTypeahead();
  whenClosed(store, typeahead.reset);
  menu.onDestroy(typeahead.reset);

  // Tells whether the typed key led to an item. If it didn't, the event keeps its default and the
  // highlight stays.
  const seek = (key: string, index: number, event: KeyboardEvent) => {
    const entries = menu.entries();
    const labels = entries.map((entry) => entry.label());
    const found = entries[typeahead(key, labels, index)];
    if (!found) return false;
    event.preventDefault();
    highlight(found.key, { scroll: true, event });
    return true;
  };

  return {
    onKeyDown(event: KeyboardEvent, content: HTMLElement) {
      const { key } = event;
      const focused = activeElement(content.ownerDocument);
      const focusedEntry = menu.entryOf(focused);
      // Applies only when the focus is on neither the content nor an item, but on something else
      // such as a field in the menu.
      if (focused !== content && !focusedEntry && keepsKey(event)) return;
      const entries = menu.entries();
      // The item with the focus goes before the highlighted one, and steps and presses start from
      // it.
      const current = focusedEntry ?? menu.entryAt(store.get().highlighted);
      const index = current ? entries.indexOf(current) : -1;
      // The key that opens a submenu points the way the text runs, so the two arrows change places
      // in right-to-left text.
      const [forward, back] = isRTL(content)
        ? ['ArrowLeft', 'ArrowRight']
        : ['ArrowRight', 'ArrowLeft'];
      const step = STEPS.get(key);

      if (step) {
        event.preventDefault();
        // With nothing current the index is -1, from which a step back would have no sensible
        // start. Among 5 items ArrowUp starts from 5 instead, one past the end, and so reaches the
        // last, at 4.
        const from = index < 0 && step === -1 ? entries.length : index;
        const next = entries[moveIndex(from, step, entries.length, options().loop ?? true)];
        if (next) highlight(next.key, { scroll: true, event });
      } else if (key === forward) {
        // On any other item, or a disabled one, the arrow keeps its default.
        if (current?.kind !== 'submenu' || current.disabled()) return;
        event.preventDefault();
        current.openSubmenu('first', 'trigger-press', event);
      } else if (key === back && options().parent) {
        event.preventDefault();
        menu.leave(event);
      } else if (key === 'Escape' || key === 'Tab') {
        menu.popup.keydown(event);
      } else if (key === 'Enter' || key === ' ') {
        // In the middle of a search a space may belong to a label of several words. If no item
        // matches with it, the search ends and the space presses the current item.
        if (key === ' ' && typeahead.active()) {
          if (seek(key, index, event)) return;
          typeahead.reset();
        }
        pressEntry(current, event);
      } else if (isTypeaheadKey(event)) {
        seek(key, index, event);
      }
    },
  };
}

/** Whether a key belongs to what stands among the items, such as a button or a text field. */
function keepsKey({ key, target }: KeyboardEvent) {
  // A button keeps only Enter and the space, so arrows still move through the menu. A text field
  // keeps nearly everything, but a single-line input gives up the vertical arrows, which a
  // textarea needs to move between its lines.
  if (!isTypingIn(target)) return key === 'Enter' || key === ' ';
  const leaves = ['Escape', 'Tab'];
  if (target instanceof HTMLInputElement) leaves.push('ArrowDown', 'ArrowUp');
  return !leaves.includes(key);
}

function pressEntry(entry: MenuEntry | undefined, event: KeyboardEvent) {
  // A missing or disabled entry isn't pressed, yet the key's default is still prevented below, so
  // a space doesn't scroll the page.
  if (entry && !entry.disabled()) {
    if (entry.kind === 'submenu') entry.openSubmenu('first', 'trigger-press', event);
    else chooseEntry(entry, event);
  }
  // Last, since an item's owner prevents it to keep the menu open.
  event.preventDefault();
}
