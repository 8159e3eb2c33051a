/** A control that is on or off: a button for the person, and a hidden checkbox for the form. */
import { checkableKeydown, isSpacePress } from '#weftkit/core/foundation/forms/checkable.ts';
import {
  controlDataAttrs,
  controlOptions,
  type FormControlState,
  isLocked,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindHiddenInput, hiddenInputAttrs } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import { checkedAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';

export type Indeterminate = 'indeterminate';

/** All options but `checked` and its default, which not all controls take the same values for. */
export const toggleOptions = {
  onCheckedChange: 'callback',
  value: 'string',
  ...controlOptions,
} as const;

/** `Third` is the state between on and off, for controls that have one. */
export type ToggleOptions<Third = never> = OptionValues<typeof toggleOptions> & {
  readonly checked?: boolean | Third | undefined;
  readonly defaultChecked?: boolean | Third | undefined;
};

export type ToggleState<Third = Indeterminate> = FormControlState & {
  checked: boolean | Third;
  /** What a reset of the form goes back to. */
  initial: boolean | Third;
  /** What the form gets while the control is on. */
  value: string;
};

/**
 * A given `checked` wins over `defaultChecked`, and with neither the control starts off. The same
 * result becomes `initial`: with `defaultChecked` true alone, both are true, and a reset later
 * returns to true.
 */
export const toggleState = <Third>(options: ToggleOptions<Third>): ToggleState<Third> => {
  const checked = options.checked ?? options.defaultChecked ?? false;
  return { checked, initial: checked, formDisabled: false, ...settingsOf(options) };
};

/**
 * An undefined `defaultChecked` or `checked` adds no key at all, rather than a key holding
 * undefined. The control's own state would otherwise be at risk whenever some unrelated option
 * changes. A new `checked` doesn't move `initial`; a new `defaultChecked` does.
 */
export const syncToggle = <Third>(options: ToggleOptions<Third>): Partial<ToggleState<Third>> => ({
  ...settingsOf(options),
  ...(options.defaultChecked !== undefined && { initial: options.defaultChecked }),
  ...(options.checked !== undefined && { checked: options.checked }),
});

/**
 * Without a `value` the form gets `on`, as from a native checkbox. The default covers undefined
 * alone, so an empty text stays empty.
 */
const settingsOf = ({ value = 'on', ...options }: ToggleOptions<unknown>) => ({
  value,
  ...syncControl(options),
});

/** Reads `checked` from the text of an attribute. */
export function checkedAttribute(text: string | null): boolean | Indeterminate | undefined {
  // A missing attribute must stay apart from "false": undefined lets `toggleState` go on to the
  // default, while false would settle the matter.
  if (text === null) return undefined;
  // An attribute without a text counts as on: "" gives true, "false" gives false, and any other
  // text but "indeterminate" gives true.
  return text === 'indeterminate' ? text : text !== 'false';
}

/**
 * Returns whether the change was accepted; `setChecked` tells the page nothing when it is false.
 */
type Change<Third> = (checked: boolean | Third, details: GivenDetails) => boolean;

/** `ask` may ask somebody else for a change before the control makes it. */
export function toggleControl<Third = never>(
  context: PrimitiveContext<ToggleOptions<Third>, ToggleState<Third>>,
  ask = (change: Change<Third>) => change,
) {
  const { store, options, element } = context;
  const changeKey = createChange(context);
  const change: Change<Third> = (checked, details) => changeKey('checked', checked, details);
  // Presses and calls go through `request`, and so through `ask`. A reset uses `change` directly
  // and asks nobody else first.
  const request = ask(change);
  const input = () => element('input') as HTMLInputElement | undefined;

  const setChecked = (
    checked: boolean | Third,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ) => {
    // The lock is checked first, so a locked control doesn't even ask. The events come after an
    // accepted change and from the hidden input, which is what the form knows; they wait for a
    // microtask, and without an input none are sent.
    if (isLocked(store.get()) || !request(checked, { reason, event })) return false;
    dispatchChange(input());
    return true;
  };

  return {
    getChecked: () => store.get().checked,
    setChecked,
    // Comparing with true sends the third state to on: false and "indeterminate" become true, true
    // becomes false.
    toggle: (details?: Partial<GivenDetails>) => setChecked(store.get().checked !== true, details),
    focus: () => element('root')?.focus(),
    form: () => input()?.form,
    internal: {
      root: () => element('root'),
      reset() {
        const { checked, defaultChecked } = options();
        // With `checked` given and no default, the owner's value stays. With both given, the reset
        // still asks for a change to `initial`.
        if (keepsValueOnReset(checked, defaultChecked)) return;
        // Not through `setChecked`, because a lock must not stop a reset, and a native reset sends
        // no input or change events either. If the change is refused, the `write` that follows in
        // `associate` puts the kept state back into the input.
        change(store.get().initial, { reason: 'reset' });
      },
      // Kept apart from the control's own `disabled`, so that a fieldset that is enabled again
      // doesn't enable a control disabled by its own option.
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };
}

type ToggleApi = {
  toggle(request: GivenDetails): boolean;
  focus(): void;
  form(): HTMLFormElement | null | undefined;
  readonly internal: {
    root(): HTMLElement | undefined;
    reset(): void;
    setFormDisabled(disabled: boolean): void;
  };
};

export const toggleDataAttrs = (state: ToggleState): Attributes => ({
  ...checkedAttrs(state.checked),
  ...controlDataAttrs(state),
});

/** The slots of the control itself and of its hidden input. */
export function toggleSlots<
  State extends ToggleState,
  Api extends ToggleApi,
  PartState extends object,
>(slot: SlotMaker<State, Api>, role: string, state: (state: State) => PartState) {
  return {
    root: slot({
      role,
      focus: 'tab-stop',
      keys: ['Enter', ' '],
      state,
      attrs(state) {
        // This covers whatever `isDisabled` counts and drives `aria-disabled` and the tab stop.
        // The native `disabled` attribute below follows the control's own option alone.
        const disabled = isDisabled(state);
        return {
          ...toggleDataAttrs(state),
          type: 'button',
          'aria-checked': state.checked === 'indeterminate' ? 'mixed' : String(state.checked),
          'aria-readonly': state.readOnly ? 'true' : undefined,
          'aria-required': state.required ? 'true' : undefined,
          'aria-disabled': disabled ? 'true' : undefined,
          disabled: state.disabled ? '' : undefined,
          tabindex: disabled ? undefined : '0',
        };
      },
      on: {
        keydown: (event, { el, api }) => {
          checkableKeydown(event, el, api.form);
        },
        // Space acts when the key is released, as on a native checkbox.
        keyup(event, { el, api }) {
          if (isSpacePress(event, el)) api.toggle({ reason: 'press', event });
        },
      },
      press({ api }, event) {
        event.preventDefault();
        api.toggle({ reason: 'press', event });
      },
    }),
    input: slot({
      attrs: (state) => ({
        type: 'checkbox',
        name: state.name,
        value: state.value,
        form: state.form,
        // What the browser itself puts back when the form is reset.
        checked: state.initial === true ? '' : undefined,
        required: state.required ? '' : undefined,
        disabled: state.disabled ? '' : undefined,
        ...hiddenInputAttrs,
      }),
      bind: (input: HTMLInputElement, { api, store }) =>
        bindHiddenInput(input, {
          // A native checkbox holds the third state beside `checked`, not in it. So
          // "indeterminate" writes `checked` false and `indeterminate` true, and the form gets no
          // value for it.
          checked: () => store.get().checked === true,
          indeterminate: () => store.get().checked === 'indeterminate',
          subscribe: store.subscribe,
          focus: api.focus,
          control: api.internal.root,
          // Runs if the root isn't a labelable element, for example a span: a click on a native
          // label then reaches the input, which hands it on. A button root gets that click itself,
          // and toggling here too would undo it.
          activate: (event) => api.toggle({ reason: 'press', event }),
          reset: api.internal.reset,
          disabled: api.internal.setFormDisabled,
        }),
    }),
  };
}
