/** One choice out of several radios, for the radio group and whatever else chooses like it. */
import { moveIndex, radioStep } from '#weftkit/core/foundation/focus/collection.ts';
import { createRovingFocus } from '#weftkit/core/foundation/focus/roving-focus.ts';
import { checkableKeydown, watchFirstChange } from '#weftkit/core/foundation/forms/checkable.ts';
import {
  controlDataAttrs,
  controlOptions,
  controlSlotState,
  type FormControlState,
  isLocked,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { checkedAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveChange } from '#weftkit/core/foundation/kernel/derive-change.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

/** Null is a choice as well: none. */
export const radioGroupOptions = {
  value: typed<string | null>('string'),
  defaultValue: typed<string | null>('string'),
  onValueChange: 'callback',
  loop: 'boolean',
  ...controlOptions,
} as const;

type Options = OptionValues<typeof radioGroupOptions>;

/**
 * The value is the choice itself; stop and exiting follow from it through deriveChange below, so a
 * change of value should go through change rather than a bare store.set.
 */
export type RadioGroupState = FormControlState & {
  /** The key of the checked radio. */
  value: string | null;
  /** What a reset of the form goes back to. */
  initial: string | null;
  /** The key of the radio that Tab reaches. */
  stop: string | null;
  /** The keys of radios whose marks still play their exits. */
  exiting: readonly string[];
};

export type RadioProps = { readonly disabled?: boolean | undefined };

/**
 * Undefined means not given, while null is a given choice of none: a value of null wins over a
 * defaultValue of "a". The start value also becomes what a reset returns to.
 */
export function radioGroupState(options: Options): RadioGroupState {
  const value = options.value !== undefined ? options.value : (options.defaultValue ?? null);
  return {
    value,
    initial: value,
    formDisabled: false,
    stop: null,
    exiting: [],
    ...syncControl(options),
  };
}

/**
 * Options that are left out keep what the state holds. A new defaultValue moves only the reset
 * target, never the present choice.
 */
export const syncRadioGroup = (options: Options): Partial<RadioGroupState> => ({
  ...syncControl(options),
  ...(options.defaultValue !== undefined && { initial: options.defaultValue }),
  ...(options.value !== undefined && { value: options.value }),
});

/** What a radio shows; its mark shows the same. */
export const itemState = (state: RadioGroupState, key: string, props: RadioProps) => ({
  ...controlSlotState(state),
  checked: state.value === key,
  disabled: props.disabled || isDisabled(state),
});

/**
 * A radio's own disabled prop is laid over a copy of the state, so it gets the same data
 * attributes as one in a disabled group, and the other radios are unaffected.
 */
export const itemData = (state: RadioGroupState, key: string, props: RadioProps): Attributes => ({
  ...checkedAttrs(state.value === key),
  ...controlDataAttrs(props.disabled ? { ...state, disabled: true } : state),
});

/** `slots` names the component's slots for the group and for a radio. */
export function radioGroupApi(
  context: PrimitiveContext<Options, RadioGroupState>,
  slots: { readonly group: string; readonly item: string },
) {
  const { id, store, options, element, props } = context;
  const change = createChange(context);

  // A key without props, such as that of a radio not rendered yet, counts as enabled, so it can
  // still be chosen.
  const itemProps = (key: string): RadioProps => props(slots.item, key) ?? {};
  const isOff = (item: { readonly props: RadioProps }) =>
    item.props.disabled || isDisabled(store.get());

  const roving = createRovingFocus<RadioGroupState, RadioProps>(context, {
    key: 'stop',
    remember: false,
    focusable: (item) => !isOff(item),
    preferred: ({ key }) => key === store.get().value,
    // While nothing is checked, any enabled radio may claim the tab stop; after that only the
    // checked one may.
    claims: ({ value }, item) => !isOff(item) && (value === null || value === item.key),
    // Shift with a key moves nothing. At the ends the move wraps around unless loop is given as
    // false.
    move(event, { from, items, rtl }) {
      const step = event.shiftKey ? undefined : radioStep(event.key, rtl);
      return step && moveIndex(from, step, items.length, options().loop ?? true);
    },
  });

  // Keeps the old mark until its exit has played. From "a" to "b", exiting becomes ["a"]; going
  // back to "a" before the exit ends drops "a" and lists "b". A radio without an indicator element
  // is not listed, as no exit would take it off again. The stop goes to the checked radio, or
  // stays where it was if roving finds none.
  deriveChange(context, 'value', ['exiting', 'stop'], ({ value, exiting, stop }, previous) => {
    const others = exiting.filter((key) => key !== value);
    const leaves =
      previous !== null && !others.includes(previous) && element('indicator', previous);
    return {
      exiting: leaves ? [...others, previous] : others,
      stop: roving.stopFor(({ key }) => key === value) ?? stop,
    };
  });

  // Returns whether the change went through. A locked group, a disabled radio and a refused change
  // each end it before any change event is dispatched.
  const setValue = (
    value: string | null,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ) => {
    if (isLocked(store.get())) return false;
    if (value !== null && itemProps(value).disabled) return false;
    if (!change('value', value, { reason, event })) return false;
    // Read back from the store, so the event goes to the input of the radio that is really held.
    // None has no input, hence no event.
    const { value: held } = store.get();
    if (held !== null) dispatchChange(element('input', held));
    return true;
  };
  /** The inputs share what concerns the whole group: the first one speaks for it. */
  const firstInput = () => elements(context, 'input')[0]?.el as HTMLInputElement | undefined;
  // Undefined while there is no input, null where the input belongs to no form.
  const form = () => firstInput()?.form;

  return {
    id,
    getValue: () => store.get().value,
    /** Whether another radio was ever checked. */
    isChanged: watchFirstChange(store, 'value'),
    setValue,
    focus: () => roving.focus(),
    form,
    internal: {
      check: setValue,
      // Calls change directly rather than setValue, so a read-only or disabled group is reset too
      // and no change event is dispatched on an input.
      reset() {
        const { value, defaultValue } = options();
        if (keepsValueOnReset(value, defaultValue)) return;
        change('value', store.get().initial, { reason: 'reset' });
      },
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
      // Takes a key off the list once its mark has played its exit; a key that is no longer listed
      // does no harm.
      finishExit: (key: string) =>
        store.set({ exiting: store.get().exiting.filter((leaving) => leaving !== key) }),
      roving,
      group: () => element(slots.group),
      radio: (key: string) => element(slots.item, key),
      firstInput,
      itemProps,
      // Keys with Alt, Ctrl or Meta stay with the browser. The checkable keys come first, and only
      // what they leave reaches roving focus. The read-only test follows roving.keydown, so the
      // key is still handled there but checks nothing.
      onKeyDown(event: KeyboardEvent, radio: HTMLElement) {
        if (event.altKey || event.ctrlKey || event.metaKey) return;
        if (checkableKeydown(event, radio, form)) return;
        const move = roving.keydown(event, radio);
        if (move && !store.get().readOnly) {
          setValue(move.key, { reason: 'list-navigation', event });
        }
      },
    },
  };
}

export type RadioGroupApi = ReturnType<typeof radioGroupApi>;
