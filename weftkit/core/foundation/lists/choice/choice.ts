/** What every list to choose from does with its value: the listbox, the select and the combobox. */
import {
  controlOptions,
  type FormControlState,
  isLocked,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { ChangeDetails, GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  createValueSelection,
  type SelectionState,
  type ValueOptions,
} from '#weftkit/core/foundation/lists/choice/value-selection.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type {
  ItemProps,
  ListboxEngine,
  ListState,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { keepListing, noListing } from '#weftkit/core/foundation/lists/engine/listing.ts';

/**
 * The options shared by the lists. `value` and `defaultValue` are unknown here because they hold
 * one value or an array, depending on `multiple`; `ChosenProps` gives them exact types.
 */
export const choiceOptions = {
  value: typed<unknown>('string'),
  defaultValue: typed<unknown>('string'),
  onValueChange: 'callback',
  multiple: 'boolean',
  items: typed<ListData>('value'),
  itemToValue: typed<ValueOptions['itemToValue']>('value'),
  itemToLabel: typed<ValueOptions['itemToLabel']>('value'),
  isItemEqualToValue: typed<ValueOptions['isItemEqualToValue']>('value'),
  onHighlight:
    typed<(value: unknown, at: { readonly index: number; readonly event?: Event }) => void>(
      'callback',
    ),
  loop: 'boolean',
  ...controlOptions,
} as const;

type ChoiceOptions = OptionValues<typeof choiceOptions>;

export type ChoiceState = ListState &
  SelectionState &
  FormControlState & {
    /** Nothing where the options are rendered without data. */
    items: ListData | undefined;
    /** Grows when options come and go. */
    mounts: number;
    /** The keys of groups whose labels are in the page. */
    groupLabels: readonly string[];
  };

export function choiceState(options: ChoiceOptions): ChoiceState {
  // Undefined means that `value` wasn't given, while null is a given value with nothing chosen.
  // With `value` 'a' and `defaultValue` 'b' the list shows 'a' and keeps 'b' as `initial`, for a
  // reset.
  const { value, defaultValue, multiple = false } = options;
  // With `multiple` and no default this is an empty array, so the value has the right shape from
  // the start.
  const initial = defaultValue ?? (multiple ? [] : null);
  return {
    value: value === undefined ? initial : value,
    initial,
    highlighted: null,
    listing: noListing,
    labels: 0,
    mounts: 0,
    groupLabels: [],
    formDisabled: false,
    ...syncOthers(options),
  };
}

/**
 * Leaves out `value` and `initial` when their options are undefined, so that taking this over
 * doesn't wipe what was chosen meanwhile. A null `value` is still passed on and clears the choice.
 */
export const syncChoice = (options: ChoiceOptions) => ({
  ...syncOthers(options),
  ...(options.defaultValue !== undefined && { initial: options.defaultValue }),
  ...(options.value !== undefined && { value: options.value }),
});

/**
 * Unlike the value, `multiple` and `items` are set even when their options are missing, so an
 * option that is taken away falls back to false or undefined.
 */
const syncOthers = (options: ChoiceOptions) => ({
  ...syncControl(options),
  multiple: options.multiple ?? false,
  items: options.items,
});

/** The value of a list that takes one. */
export type OneChosen<Value> = {
  /**
   * May be left out, so props without `multiple` are of this type.
   */
  readonly multiple?: false | undefined;
  readonly value?: Value | null | undefined;
  readonly defaultValue?: Value | null | undefined;
  readonly onValueChange?: ((value: Value | null, details: ChangeDetails) => void) | undefined;
};

/** The values of a list that takes several. */
export type SeveralChosen<Value> = {
  /**
   * Required, as it tells the two types apart. Nothing chosen is an empty array here, not null.
   */
  readonly multiple: true;
  readonly value?: readonly Value[] | undefined;
  readonly defaultValue?: readonly Value[] | undefined;
  readonly onValueChange?: ((value: Value[], details: ChangeDetails) => void) | undefined;
};

export type ChosenProps<Value> = OneChosen<Value> | SeveralChosen<Value>;

export type Choice = ReturnType<typeof createChoice>;

/**
 * Ties the value in the store to the listbox. Changes by the person, a reset and a restore go
 * through `setValue`, which reports them; `adoptValue` writes to the store directly.
 */
export function createChoice(
  context: PrimitiveContext<ChoiceOptions, ChoiceState>,
  {
    listbox,
    toKey,
    isFull = () => false,
  }: {
    readonly listbox: ListboxEngine;
    readonly toKey: (value: unknown) => string;
    /** Whether nothing more can be chosen. */
    readonly isFull?: () => boolean;
  },
) {
  const { store, options, element, props } = context;
  const change = createChange(context);
  const selection = createValueSelection({ ...context, listbox, toKey });
  keepListing(store, listbox, {
    // Being selected is asked first, so a chosen item stays 's' when the list is full and only the
    // others become 'f'.
    entry: (key, value) => (selection.isSelected(key, value) ? 's' : isFull() ? 'f' : ''),
    // The two things that `entry` depends on.
    inputs: () => [selection.keys(), isFull()],
  });

  // Tells whether the value was changed. False means that the control was locked or that `change`
  // refused, and then the form input hears nothing.
  function setValue(
    value: unknown,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean {
    // A reset gets through even while the control is locked, so the form can still put it back.
    if (reason !== 'reset' && isLocked(store.get())) return false;
    // Comes after the lock, so a call refused there doesn't end a restore, but before `change`, so
    // one refused later does.
    selection.stopRestoring();
    if (!change('value', value, { reason, event })) return false;
    // A reset and a restore come from the form or from saved state, so neither is announced as an
    // edit.
    if (reason !== 'reset' && reason !== 'restore') dispatchChange(element('form-input'));
    return true;
  }

  return {
    selection,
    setValue,
    /** For the component's own parts, and for its form. */
    internal: {
      listbox,
      selection,
      options,
      store,
      keyOf: toKey,
      isSelected: selection.isSelected,
      labels: selection.labels,
      learnLabels: selection.learn,
      serialized: selection.keys,
      itemProps: (key: string): ItemProps | undefined => props('item', key),
      itemCount: listbox.count,
      reset() {
        // Read at the time of the reset, since the options may have changed since creation.
        const { value, defaultValue } = options();
        if (!keepsValueOnReset(value, defaultValue)) {
          // Takes `initial` and not `defaultValue`, which may be undefined where the state holds
          // null or an empty array.
          setValue(store.get().initial, { reason: 'reset' });
        }
      },
      // Goes through `setValue`, so a locked control refuses this too.
      restore: (saved: string) =>
        selection.restore(saved, (value) => setValue(value, { reason: 'restore' })),
      /** Takes a value over without telling anybody. */
      adoptValue: (value: unknown) => store.set({ value }),
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };
}
