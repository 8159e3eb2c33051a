/**
 * What is chosen in a list: one value or several, kept in the component's store as its owner gives and
 * gets them.
 */
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { deriveFromOptions } from '#weftkit/core/foundation/kernel/derive.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { createSavedValue } from '#weftkit/core/foundation/lists/choice/saved-value.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';

export type SelectionState = {
  /** A list where several can be chosen, else one value or null. */
  value: unknown;
  /** What a reset of the form goes back to. */
  initial: unknown;
  multiple: boolean;
  /** The version of the labels that are known. */
  labels: number;
};

/** The options of a list that tell how its values are to be read. */
export type ValueOptions = {
  readonly itemToValue?: ((value: never) => string) | undefined;
  readonly itemToLabel?: ((value: never) => string) | undefined;
  readonly isItemEqualToValue?: ((item: never, value: never) => boolean) | undefined;
};

export type ValueSelection = ReturnType<typeof createValueSelection>;

type Chosen = {
  readonly value: unknown;
  readonly key: string;
  /** It's only a saved key so far, which the owner's functions don't know. */
  readonly waits: boolean;
};

export function createValueSelection({
  store,
  options,
  listbox,
  toKey,
  onDestroy,
}: {
  readonly store: PrimitiveStore<SelectionState>;
  readonly options: () => ValueOptions;
  readonly listbox: ListboxEngine;
  readonly toKey: (value: unknown) => string;
  readonly onDestroy: (cleanup: () => void) => void;
}) {
  const saved = createSavedValue(store, listbox);
  onDestroy(saved.stop);
  followMultiple({ store, options });

  type Read = {
    readonly value: unknown;
    readonly itemToValue: unknown;
    readonly waiting: unknown;
    readonly chosen: readonly Chosen[];
    readonly keys: readonly string[];
  };
  let last: Read | undefined;
  function read(): Read {
    const { value } = store.get();
    const { itemToValue } = options();
    const waiting = saved.waiting();
    // Owners often write the function anew for each render.
    const isSame =
      Object.is(last?.value, value) ||
      (last?.itemToValue === itemToValue && sameValue(last?.value, value));
    if (last && isSame && last.waiting === waiting) return last;
    const chosen = listOf(value).map((item, index): Chosen => {
      const key = waiting?.get(index);
      return { value: item, key: key ?? toKey(item), waits: key !== undefined };
    });
    last = { value, itemToValue, waiting, chosen, keys: chosen.map(({ key }) => key) };
    return last;
  }

  /** Whether a chosen value is the one of an item. */
  const standsFor = (key: string, itemValue: unknown) => {
    const isEqual = options().isItemEqualToValue;
    return (chosen: Chosen) =>
      isEqual && itemValue !== undefined && !chosen.waits
        ? isEqual(itemValue as never, chosen.value as never)
        : chosen.key === key;
  };
  const isSelected = (key: string, itemValue?: unknown) =>
    read().chosen.some(standsFor(key, itemValue));
  const valuesBut = (isOut: (chosen: Chosen) => boolean) =>
    read()
      .chosen.filter((chosen) => !isOut(chosen))
      .map(({ value }) => value);

  const knownLabel = (key: string, value: unknown) =>
    listbox.labelOf(key) || (typeof value === 'string' ? value : key);
  const labelOf = (value: unknown) =>
    options().itemToLabel?.(value as never) ?? knownLabel(toKey(value), value);
  let lastLabels: readonly string[] = [];

  let hasLearned = false;
  const queueLabels = onceAfterBind(() => store.set({ labels: listbox.labelsVersion() }));

  return {
    values: () => listOf(store.get().value),
    keys: () => read().keys,
    keysOf: (value: unknown) => listOf(value).map(toKey),
    isSelected,
    labelOf,
    /** The same list until a label changes. */
    labels(): readonly string[] {
      const labels = read().chosen.map(({ value, key, waits }) =>
        waits ? knownLabel(key, key) : labelOf(value),
      );
      if (!sameValue(lastLabels, labels)) lastLabels = labels;
      return lastLabels;
    },
    /** Tells the state that labels have come. */
    queueLabels,

    /** Asks `find` for the labels of chosen values that aren't rendered. Tells whether any was new. */
    learn(find: (keys: ReadonlySet<string>) => Iterable<readonly [unknown, string]>): boolean {
      if (options().itemToLabel) return false;
      const missing = new Set(read().keys.filter((key) => !listbox.element(key)));
      if (!missing.size) return false;
      const before = listbox.labelsVersion();
      for (const [value, label] of find(missing)) listbox.remember(toKey(value), label, value);
      if (listbox.labelsVersion() === before) return false;
      // What the first render learns, it shows already.
      if (hasLearned) queueLabels();
      hasLearned = true;
      return true;
    },
    /** Whether the items have to be rendered for what is chosen to show. */
    needsItems: (hasValueIcon: boolean) =>
      read().keys.some((key) => hasValueIcon || !listbox.labelOf(key)),

    /** The values with the item chosen, or no longer. */
    toggled: (key: string, itemValue: unknown): unknown[] =>
      isSelected(key, itemValue)
        ? valuesBut(standsFor(key, itemValue))
        : [...valuesBut(() => false), itemValue],
    without: (key: string) => valuesBut((chosen) => chosen.key === key),
    empty: () => (store.get().multiple ? [] : null),

    restore: saved.restore,
    stopRestoring: saved.stopRestoring,
    /** Whether the value just changes because items of a saved one have come. */
    isFilling: saved.isFilling,
  };
}

export function listOf(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value;
  return value === undefined || value === null ? [] : [value];
}

/** Gives the value its other shape when the list takes one or several from now on. */
function followMultiple(context: {
  readonly store: PrimitiveStore<SelectionState>;
  readonly options: () => ValueOptions;
}) {
  deriveFromOptions(context, ['initial', 'value'], (patch, state) => {
    const { multiple = state.multiple } = patch;
    if (multiple === state.multiple) return undefined;
    const shape = (value: unknown) => {
      if (multiple) return listOf(value);
      return Array.isArray(value) ? (value[0] ?? null) : value;
    };
    const initial = shape('initial' in patch ? patch.initial : state.initial);
    return 'value' in patch ? { initial } : { initial, value: shape(state.value) };
  });
}
