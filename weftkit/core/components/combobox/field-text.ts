/**
 * Keeps the text of a combobox's field and its value together: while somebody types the text searches,
 * and afterwards it shows what is chosen.
 */
import type {
  ComboboxOptions,
  ComboboxState,
} from '#weftkit/core/components/combobox/combobox-state.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type { createListPopup } from '#weftkit/core/foundation/lists/listbox-popup/list-popup.ts';
import { foldText } from '#weftkit/core/foundation/text/fold.ts';

export function createFieldText(
  context: PrimitiveContext<ComboboxOptions, ComboboxState>,
  {
    list,
    isInline,
    isFull,
  }: {
    readonly list: ReturnType<typeof createListPopup>;
    /** Whether the field stands in the page; in the popup it only searches. */
    isInline(): boolean;
    /** Whether no further value can be chosen. */
    isFull(): boolean;
  },
) {
  const { store, options } = context;
  const { selection } = list;
  const { listbox } = list.internal;
  const change = createChange(context);
  /** Whether the value changes along with the text, so that the text needn't follow. */
  let isCommitting = false;
  /** The value that was deleted with its text, for Escape. */
  let cleared: unknown;

  /** What the field shows while nobody types. */
  const restingText = () =>
    store.get().multiple || !isInline() ? '' : (selection.labels()[0] ?? '');

  function changeQuery(query: string, details: GivenDetails, dirty = false) {
    const before = store.get();
    store.set({ dirty });
    const changed = change('query', query, details);
    // It was refused, and the text is what it was.
    if (!changed && before.query !== query) store.set({ dirty: before.dirty });
    return changed;
  }

  function commit(value: unknown, details: Partial<GivenDetails>) {
    const outer = isCommitting;
    isCommitting = true;
    try {
      return list.setValue(value, details);
    } finally {
      isCommitting = outer;
    }
  }

  const itemLabelled = (label: string) => {
    const wanted = foldText(label);
    return listbox
      .entries()
      .find((entry) => !entry.pinned && foldText(entry.label.trim()) === wanted)?.key;
  };

  /** Takes what is typed as the value. */
  function commitCustom(reason: string, event?: Event): boolean {
    const text = store.get().query.trim();
    if (!text) return false;
    const details = { reason, event };
    // Whoever writes an option's own name means the option.
    const named = itemLabelled(text);
    const value = named === undefined ? text : listbox.valueOf(named);
    const key = named ?? text;
    listbox.remember(key, named === undefined ? text : (listbox.labelOf(named) ?? text), value);
    if (store.get().multiple) {
      const isChosen = selection.isSelected(key, value);
      if (!isChosen && !isFull()) commit([...selection.values(), value], details);
      if (!options().keepQuery) changeQuery('', details);
    } else {
      commit(value, details);
      changeQuery(restingText(), details);
    }
    return true;
  }

  /** Nobody types any more. */
  function revertQuery(reason: string, event?: Event) {
    const { dirty, multiple } = store.get();
    const details = { reason, event };
    if (multiple || !isInline()) {
      if (!multiple || !options().keepQuery) changeQuery('', details);
      return;
    }
    if (!dirty || (options().allowCustomValue && commitCustom(reason, event))) return;
    const before = cleared;
    cleared = undefined;
    const isEmpty = !selection.keys().length;
    if (reason === 'escape-key' && before !== undefined && isEmpty) commit(before, details);
    changeQuery(restingText(), details);
  }

  /** Shows the value in the field, unless somebody writes there. */
  function followValue() {
    const { dirty, query } = store.get();
    if (dirty || options().query !== undefined || !isInline() || store.get().multiple) return;
    const text = restingText();
    if (text !== query) store.set({ query: text });
  }

  store.subscribe((_liveOnly, _delivered, changed) => {
    const { dirty, multiple, query } = store.get();
    if (changed.includes('value')) {
      if (!store.get().prepared) list.internal.prepareForLabels();
      if (!isCommitting && !dirty && !multiple) {
        if (selection.isFilling()) followValue();
        else change('query', restingText(), { reason: 'imperative' });
      }
    } else if (query && query === selection.keys()[0]) {
      // It's only the key of a value whose option has come now.
      followValue();
    }
  });

  return {
    restingText,
    changeQuery,
    commit,
    itemLabelled,
    commitCustom,
    revertQuery,

    /** Takes an option as the only value. */
    choose(value: unknown, details: GivenDetails) {
      const accepted = commit(value, details);
      cleared = undefined;
      changeQuery(accepted && isInline() ? selection.labelOf(value) : restingText(), details);
      // An owner who holds the value may have kept it.
      setTimeout(followValue);
    },
    /** Whoever empties the field empties its value as well, where the field shows that. */
    clearValue(details: GivenDetails) {
      const { multiple, value } = store.get();
      if (multiple || !isInline() || !selection.keys().length) return;
      if (commit(null, details)) cleared = value;
    },
    forgetCleared() {
      cleared = undefined;
    },
  };
}
