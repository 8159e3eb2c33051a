/*
 * Decides for each keydown whether the menu takes it, and only then prevents the default. The
 * shortcut is tried first, as it may open the menu where there is no level; everything after it
 * needs one. Steps go to the listbox, Enter and Tab to the selection, Escape to the popup or the
 * levels.
 */
import type { TriggerLevels } from '#weftkit/core/components/trigger-menu/trigger-menu-levels.ts';
import type { createTriggerSelect } from '#weftkit/core/components/trigger-menu/trigger-menu-select.ts';
import type {
  TriggerMenuOptions,
  TriggerMenuState,
} from '#weftkit/core/components/trigger-menu/trigger-menu-state.ts';
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { listStep } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { matchesShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import type { PopupApi } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** Deals with the keys of an editor while something is offered for its text. */
export function createTriggerKeyboard({
  options,
  store,
  levels,
  select,
  listbox,
  popup,
}: {
  options(): TriggerMenuOptions;
  readonly store: PrimitiveStore<TriggerMenuState>;
  readonly levels: TriggerLevels;
  readonly select: ReturnType<typeof createTriggerSelect>;
  readonly listbox: ListboxEngine;
  readonly popup: PopupApi;
}) {
  /** The key that chose something, until it goes up: held on, it would write or send. */
  let chosenBy: string | undefined;

  /** Tells whether the key was for the menu. */
  function handle(event: KeyboardEvent): boolean {
    const { shortcut = 'ctrl+space' } = options();
    if (shortcut && matchesShortcut(event, shortcut)) return levels.reopen('shortcut', event);
    const level = levels.current();
    if (!level) return false;

    const { open, highlighted } = store.get();
    const { key, altKey, metaKey, ctrlKey, shiftKey } = event;
    // Stands before the test for modifiers, so `listStep` still judges keys held with Ctrl or
    // Shift.
    const step = open && !altKey && !metaKey ? listStep(event) : undefined;
    if (step !== undefined) {
      store.set({ navigated: true });
      listbox.move(step, event);
      return true;
    }
    if (altKey || metaKey || ctrlKey || shiftKey) return false;

    if (key === 'Enter' || key === 'Tab') {
      const tab = key === 'Tab';
      // An argument can be accepted without a highlight, from the typed text. Among the items
      // there must be one, or the key stays the editor's.
      if (level.item) select.accept(event, { tab });
      else if (open && highlighted !== null) select.choose(highlighted, event, { tab });
      else return false;
      chosenBy = key;
      return true;
    }
    if (key === 'Escape') {
      // Without an open list the level is dismissed here, so typing on behind the same trigger
      // doesn't offer it again.
      if (open) popup.internal.popup.keydown(event);
      else levels.end('escape-key', event, { dismiss: true });
      return true;
    }
    // Returns false all the same: the level ends, and the caret still moves.
    if (key === 'Home' || key === 'End') levels.end('caret-move', event);
    return false;
  }

  return {
    keydown(event: KeyboardEvent) {
      if (event.defaultPrevented || isComposing(event)) return;
      // Say Enter chooses an item and the level ends. Its repeats equal `chosenBy` and are
      // swallowed without reaching `handle`; the next fresh press clears it and is judged anew.
      if (!event.repeat) chosenBy = undefined;
      if (event.key === chosenBy || handle(event)) event.preventDefault();
    },
  };
}
