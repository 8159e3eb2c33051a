/** The keys of a select: on its trigger, in its list and in the field that searches the list. */
import { buttonElement } from '#weftkit/core/components/button/button-element.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { Choice } from '#weftkit/core/foundation/lists/choice/choice.ts';
import { followLink, listStep } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import type {
  ListboxEngine,
  ListStep,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import type { OpenSteps, PopupLayer } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { isTypeaheadKey } from '#weftkit/core/foundation/text/typeahead.ts';

/**
 * Each handler reads the state with `store.get()` when a key arrives, so nothing here remembers
 * whether the list is open. `choose`, `prepare`, `changeValue` and `searchElement` are looked up
 * on this object at the time of the call.
 */
type Select = {
  readonly store: PrimitiveStore<
    Parameters<typeof isLocked>[0] & {
      open: boolean;
      highlighted: string | null;
      multiple: boolean;
      virtualFocus: boolean;
      searchable: boolean;
      focusInList: boolean;
    }
  >;
  readonly listbox: ListboxEngine;
  readonly selection: Choice['selection'];
  readonly control: OpenSteps;
  readonly popup: PopupLayer;
  readonly changeValue: Choice['setValue'];
  choose(key: string, event: Event): void;
  prepare(): void;
  searchElement(): HTMLElement | undefined;
};

/** Unlike other lists, a select goes all the way, as the browser's own does. */
const PAGES = new Map<string, ListStep>([
  ['PageUp', 'first'],
  ['PageDown', 'last'],
]);
const ENDS = new Map<string, ListStep>([
  ['Home', 'first'],
  ['End', 'last'],
]);
/**
 * Where the highlight starts when a key opens the closed list. Both arrows start at the selected
 * option; only Home and End go to the ends.
 */
const OPENING = new Map([
  ['ArrowDown', 'selected'],
  ['ArrowUp', 'selected'],
  ['Home', 'first'],
  ['End', 'last'],
]);

const isPress = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' ';

export function createSelectKeyboard(select: Select) {
  const { store, listbox, selection, control, popup } = select;

  // The key is used up even when nothing is highlighted, so Enter or a space has no default effect
  // then. Where `followLink` reports true for the highlighted element, nothing is chosen.
  function chooseHighlighted(event: KeyboardEvent) {
    event.preventDefault();
    const { highlighted } = store.get();
    if (highlighted === null || followLink(listbox.element(highlighted), event)) return;
    select.choose(highlighted, event);
  }

  /** Takes the keys that the list and its search field have in common. Tells whether it was one. */
  function onSharedKey(event: KeyboardEvent): boolean {
    const { key, altKey } = event;
    // Tested before the step lookup, so ArrowUp with Alt closes the list instead of moving in it.
    // With one value allowed and an option highlighted, it chooses as Enter does; otherwise it
    // only hides the popup and leaves the value alone.
    if (altKey && key === 'ArrowUp') {
      const { multiple, highlighted } = store.get();
      if (!multiple && highlighted !== null) {
        chooseHighlighted(event);
      } else {
        event.preventDefault();
        control.hide({ reason: 'item-press', event });
      }
      return true;
    }
    // `PAGES` is asked first, so PageUp and PageDown go to the ends whatever `listStep` would
    // answer for them.
    const step = PAGES.get(key) ?? listStep(event);
    if (step === undefined) return false;
    event.preventDefault();
    listbox.move(step, event);
    return true;
  }

  // On a miss the key is not prevented and the highlight stays, so the caller can still give the
  // key another meaning.
  function seek(event: KeyboardEvent) {
    const found = listbox.search(event.key, store.get().highlighted);
    if (!found) return false;
    event.preventDefault();
    listbox.highlight(found.key, { event });
    return true;
  }

  /** `trigger` is given where the focus stays on it. */
  function onListKey(event: KeyboardEvent, trigger?: HTMLElement) {
    const { key, altKey } = event;
    // Alt with ArrowDown opens a closed select, so on an open one it is left alone rather than
    // taken as a step down.
    if ((altKey && key === 'ArrowDown') || onSharedKey(event)) return;
    const end = ENDS.get(key);
    if (end) {
      event.preventDefault();
      listbox.move(end, event);
    } else if (key === 'Tab' && trigger) {
      control.hide({ reason: 'focus-out', event, focus: false });
    } else if (key === 'Tab' || key === 'Escape') {
      popup.keydown(event);
    } else if (isPress(event)) {
      // A space may belong to the text being typed. After "new", a space that finds "New York"
      // only moves the highlight; if it finds nothing, the typed text is dropped and the space
      // chooses the highlighted option.
      if (key === ' ' && listbox.typing()) {
        if (seek(event)) return;
        listbox.resetTyping();
      }
      chooseHighlighted(event);
    } else if (isTypeaheadKey(event)) {
      seek(event);
    }
  }

  // Neither `ENDS` nor `seek` is consulted here, so Home, End, spaces and letters are left to the
  // text field. Keys of a running composition are ignored first, or the Enter that confirms it
  // would also choose an option.
  function onSearchKey(event: KeyboardEvent) {
    if (isComposing(event) || onSharedKey(event)) return;
    if (event.key === 'Enter') chooseHighlighted(event);
    else if (event.key === 'Tab' || event.key === 'Escape') popup.keydown(event);
  }

  /** Typing on a closed select chooses. Tells whether the key is used up. */
  function chooseByTyping(event: KeyboardEvent) {
    if (store.get().multiple || isLocked(store.get())) return false;
    // The search starts from the first selected key, or from null with nothing selected, since a
    // closed list has no highlight to go by.
    const found = listbox.search(event.key, selection.keys()[0] ?? null);
    // An unmatched space is handed back, so that it can still open the select. Other unmatched
    // characters are used up.
    if (!found && event.key === ' ') return false;
    event.preventDefault();
    if (!found) return true;
    listbox.remember(found.key, found.label, found.value);
    select.changeValue(found.value, { reason: 'list-navigation', event });
    return true;
  }

  return {
    onTriggerKeyDown(event: KeyboardEvent, trigger: HTMLElement) {
      const { open, virtualFocus, searchable, focusInList } = store.get();
      if (open) {
        // While open, the trigger handles keys only if it keeps the focus itself. With a search
        // field or the focus in the list, `onContentKeyDown` takes them.
        if (virtualFocus && !searchable && !focusInList) onListKey(event, trigger);
        return;
      }
      const { key } = event;
      // Must come before the test for a press, or a space within typed text would open the list.
      if (key === ' ' && listbox.typing() && chooseByTyping(event)) return;
      // A native button opens by its click.
      const presses = isPress(event) && buttonElement(trigger) !== 'button';
      // ArrowDown gives 'selected' and End gives 'last'. A letter gives undefined and goes on to
      // typing, as do Enter and a space on a native button, where neither branch below takes them.
      const focus = presses ? 'selected' : OPENING.get(key);
      if (focus) {
        event.preventDefault();
        control.show({ event, by: 'keyboard', focus });
      } else if (key !== ' ' && isTypeaheadKey(event)) {
        select.prepare();
        chooseByTyping(event);
      }
    },

    onContentKeyDown(event: KeyboardEvent) {
      // The first entry of the composed path is the innermost element the key came from, even
      // where a shadow root would make `event.target` name its host.
      const isTyped = event.composedPath()[0] === select.searchElement();
      if (isTyped) onSearchKey(event);
      else onListKey(event);
    },
  };
}
