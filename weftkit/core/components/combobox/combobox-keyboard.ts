/** The keys of a combobox: in its text input, in the list, on the chips and on the trigger. */
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { ValueSelection } from '#weftkit/core/foundation/lists/choice/value-selection.ts';
import {
  followLink,
  listKeyDown,
  listStep,
} from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

type ComboboxState = {
  open: boolean;
  query: string;
  highlighted: string | null;
  multiple: boolean;
  /** A screen reader's cursor is in the list, and the focus with it. */
  focusInList: boolean;
};

type ComboboxKeyboardConfig = {
  readonly store: PrimitiveStore<ComboboxState>;
  readonly listbox: ListboxEngine;
  readonly selection: Pick<ValueSelection, 'values'>;
  show(request: { readonly event: Event; readonly by: 'keyboard' }): void;
  hide(request: { readonly reason: string; readonly event: Event }): void;
  choose(key: string, event: Event): void;
  /** Makes an option of what is typed. */
  create(event: Event): void;
  remove(value: unknown, event: Event): void;
  /** The key of the option with this very label, whatever its case and accents. */
  itemLabelled(label: string): string | undefined;
  /** Takes what is typed as the value. Tells whether that went well. */
  commitCustom(reason: string, event: Event): boolean;
  /** Whether there's a row to create something. */
  hasCreate(): boolean;
  allowCustomValue(): boolean;
  /** The chips that can be seen, in their order. */
  chips(): readonly HTMLElement[];
  inputElement(): HTMLInputElement | undefined;
  focusInput(): void;
  /** Which item the next opening highlights. */
  highlightOnOpen(which: 'first' | 'last'): void;
};

export function createComboboxKeyboard(config: ComboboxKeyboardConfig) {
  const { store, listbox } = config;

  function openAt(which: 'first' | 'last', event: Event) {
    event.preventDefault();
    config.highlightOnOpen(which);
    config.show({ event, by: 'keyboard' });
  }

  function enter(event: KeyboardEvent) {
    event.preventDefault();
    const { open, highlighted, query, multiple } = store.get();
    if (open && highlighted !== null) {
      if (!followLink(listbox.element(highlighted), event)) config.choose(highlighted, event);
      return;
    }
    const typed = query.trim();
    const named = typed ? config.itemLabelled(typed) : undefined;
    if (named !== undefined) {
      config.choose(named, event);
    } else if (config.hasCreate()) {
      config.create(event);
    } else if (config.allowCustomValue() && config.commitCustom('item-press', event) && !multiple) {
      config.hide({ reason: 'item-press', event });
    }
  }

  /** Whether the caret stands before all text, so that what is behind the key lies outside. */
  function isAtStart() {
    const input = config.inputElement();
    return !!input && input.selectionStart === 0 && input.selectionEnd === 0;
  }

  return {
    onInputKeyDown(event: KeyboardEvent) {
      const { open, query, multiple } = store.get();
      const { key, altKey } = event;
      const step = listStep(event);
      if (altKey && key === 'ArrowDown' && !open) {
        event.preventDefault();
        config.show({ event, by: 'keyboard' });
      } else if (altKey && key === 'ArrowUp') {
        event.preventDefault();
        config.hide({ reason: 'escape-key', event });
      } else if (step !== undefined && open) {
        event.preventDefault();
        listbox.move(step, event);
      } else if (step === 1 || step === -1) {
        openAt(step === 1 ? 'first' : 'last', event);
      } else if (key === 'Enter') {
        const commits = multiple && config.allowCustomValue() && query.trim() !== '';
        if (open || (commits && !isComposing(event))) enter(event);
      } else if (key === 'Tab') {
        if (open) config.hide({ reason: 'focus-out', event });
      } else if (key === 'Backspace') {
        // Held down to empty the field, it stops there.
        if (event.repeat) return;
        const values = config.selection.values();
        if (!multiple || !values.length || config.inputElement()?.value || !isAtStart()) return;
        event.preventDefault();
        config.remove(values.at(-1), event);
      } else if (isBackward(event, config.inputElement()) && isAtStart()) {
        const chip = config.chips().at(-1);
        if (!chip) return;
        event.preventDefault();
        chip.focus();
      }
    },

    onListKeyDown(event: KeyboardEvent) {
      const { focusInList, highlighted } = store.get();
      if (!focusInList || event.composedPath()[0] === config.inputElement()) return;
      const { choose, focusInput } = config;
      listKeyDown(event, { listbox, highlighted, choose, focusInput });
    },

    onChipKeyDown(event: KeyboardEvent, chip: HTMLElement, value: unknown) {
      const { key } = event;
      const chips = config.chips();
      const place = chips.indexOf(chip);
      const before = chips[place - 1];
      const after = chips[place + 1];
      const focus = (next: HTMLElement | undefined) => (next ? next.focus() : config.focusInput());

      if (key === 'ArrowLeft' || key === 'ArrowRight') {
        event.preventDefault();
        if (isBackward(event, chip)) before?.focus();
        else focus(after);
      } else if (key === 'Backspace' || key === 'Delete') {
        event.preventDefault();
        if (event.repeat) return;
        config.remove(value, event);
        focus(before ?? after);
      } else if (key === 'Escape') {
        event.preventDefault();
        config.focusInput();
      }
    },

    onTriggerKeyDown(event: KeyboardEvent) {
      if (store.get().open) return;
      if (event.key === 'ArrowDown') openAt('first', event);
      if (event.key === 'ArrowUp') openAt('last', event);
    },
  };
}

/** Whether an arrow points to where the text comes from. */
const isBackward = ({ key }: KeyboardEvent, element: Element | undefined) =>
  key === (isRTL(element) ? 'ArrowRight' : 'ArrowLeft');
