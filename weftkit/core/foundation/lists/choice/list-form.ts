/** How a list takes part in a form, as its parts do it. */
import {
  type ControlState,
  controlDataAttrs,
  type FormControlState,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindValueInput, hiddenInputAttrs } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { openAttrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';

/** What a list lets its form do. */
type FormOwner = {
  focus(): void;
  readonly internal: {
    /** The keys of the chosen values. */
    serialized(): readonly string[];
    reset(): void;
    setFormDisabled(disabled: boolean): void;
    /** The browser chose what it knows of the person. */
    autofill?(text: string): void;
  };
};

/** The element around a list's control. A press beside everything in it may focus the control. */
export const rootPart = <
  State extends ControlState & { open: boolean },
  Api extends Pick<FormOwner, 'focus'>,
>(
  slot: SlotMaker<State, Api>,
  { focusOnSelfClick = false } = {},
) =>
  slot({
    attrs: (state) => ({ ...controlDataAttrs(state), ...openAttrs(state.open) }),
    press({ el, api }, event) {
      if (focusOnSelfClick && event.target === el) api.focus();
    },
  });

/**
 * The input that stands for the list in its form. It submits a single choice; of several, each has an
 * input of its own, and this one only validates.
 */
export const hiddenInputPart = <
  State extends FormControlState & { multiple: boolean; autoComplete?: string | undefined },
  Api extends FormOwner,
>(
  slot: SlotMaker<State, Api>,
  name: string,
) => {
  const textOf = ({ multiple }: State, { internal }: Api) => {
    const keys = internal.serialized();
    return multiple ? keys.join(',') : (keys[0] ?? '');
  };
  return slot({
    /** Of several choices, what each one submits. */
    state: ({ multiple }, { api }) => ({ keys: multiple ? api.internal.serialized() : [] }),
    attrs: (state, { id, api }) => ({
      id: `${id}-${name}`,
      name: state.multiple ? undefined : state.name,
      value: textOf(state, api),
      form: state.form,
      autocomplete: state.autoComplete,
      required: state.required ? '' : undefined,
      disabled: state.disabled ? '' : undefined,
      ...hiddenInputAttrs,
    }),
    bind: (input: HTMLInputElement | HTMLTextAreaElement, { api, store }) =>
      bindValueInput(input, {
        value: () => textOf(store.get(), api),
        subscribe: store.subscribe,
        focus: api.focus,
        reset: api.internal.reset,
        disabled: api.internal.setFormDisabled,
        autofill: api.internal.autofill,
      }),
  });
};

/** Submits one of several chosen values. */
export const valueInputPart = <State extends FormControlState, Api>(slot: SlotMaker<State, Api>) =>
  slot({
    props: { value: 'string' },
    attrs: (state, { props }) => ({
      type: 'hidden',
      name: state.name,
      value: props.value,
      form: state.form,
      disabled: isDisabled(state) ? '' : undefined,
    }),
  });
