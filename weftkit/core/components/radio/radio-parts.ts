/** The parts of a choice out of several radios. */

import {
  itemData,
  itemState,
  type RadioGroupApi,
  type RadioGroupState,
} from '#weftkit/core/components/radio/radio-api.ts';
import { isSpacePress } from '#weftkit/core/foundation/forms/checkable.ts';
import { controlDataAttrs } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindHiddenInput, hiddenInputAttrs } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/**
 * A state may lack an orientation; both orientation attributes then stay undefined.
 */
type GroupState = RadioGroupState & { readonly orientation?: string };

/**
 * The spread comes first, so a key written out here wins over one of the same name from the shared
 * control attributes. A flag that is off gives undefined and not "false".
 */
export function radioGroupAttrs(state: GroupState): Attributes {
  return {
    ...controlDataAttrs(state),
    'aria-orientation': state.orientation,
    'data-orientation': state.orientation,
    'aria-required': state.required ? 'true' : undefined,
    'aria-readonly': state.readOnly ? 'true' : undefined,
    'aria-disabled': isDisabled(state) ? 'true' : undefined,
  };
}

export function bindRadioGroup(
  group: HTMLElement,
  { api, store }: { readonly api: RadioGroupApi; readonly store: PrimitiveStore<RadioGroupState> },
) {
  // A label may stand outside the group, and a form around it, so both are listened for at the
  // root of the tree the group is in, in the capture phase.
  const page = group.getRootNode();
  /** The label whose press the browser passes on to a radio that is out of use. */
  let pressed: HTMLLabelElement | null = null;
  const releases = [
    on(group, 'click', ({ target }) => {
      // Only a click on the group's own area counts. One on a radio has that radio as its target
      // and is left to it.
      if (target === group) api.focus();
    }),
    on(
      page,
      'pointerdown',
      ({ target }) => {
        // Each press writes this anew: an enabled group or a press outside a label clears it, so
        // an old label can't cost a later focus.
        pressed = isDisabled(store.get()) ? (target as Element).closest('label') : null;
      },
      true,
    ),
    on(group, 'focusin', ({ target }) => {
      // The browser moves focus to a label's control after the press, so it can only be taken back
      // here. With no label noted, the left side is undefined and equals no target.
      if (target !== group && pressed?.control === target) (target as HTMLElement).blur();
    }),
    on(
      page,
      'formdata',
      (event) => {
        const { name, required } = store.get();
        // Its inputs have a name only because the browser checks no group without one.
        if (name || !required || event.target !== api.form()) return;
        // The input slot falls back to its id as the name of a required radio without one. This
        // has to delete under that same name, or the made-up field would be sent along with the
        // form.
        (event as FormDataEvent).formData.delete(api.id);
      },
      true,
    ),
  ];
  return joinReleases(releases);
}

/** The slots of the group, of a radio and of its hidden input. */
export function radioSlots<
  State extends GroupState,
  Api extends RadioGroupApi,
  PartState extends object,
>(slot: SlotMaker<State, Api>, groupState: (state: State) => PartState) {
  return {
    group: slot({
      role: 'radiogroup',
      keys: { none: 'Focus stays on a radio, whose keydown handles them.' },
      selects: { stop: [], exiting: [] },
      state: groupState,
      attrs: radioGroupAttrs,
      bind: bindRadioGroup,
    }),

    item: slot({
      role: 'radio',
      focus: 'roving',
      keys: ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', 'Enter', ' '],
      props: { value: 'string', disabled: 'boolean' },
      selects: { value: ({ key }) => [key, null], stop: ({ key }) => [key, null], exiting: [] },
      state: (state, { key, props }) => itemState(state, key, props),
      attrs(state, part) {
        const { key, props, api } = part;
        // `disabled` here is the state worked out for the radio, while `props.disabled` is its own
        // prop. Only the prop sets the native attribute, and a natively disabled button needs no
        // tabindex; in the other cases aria-disabled and a tabindex of -1 do the work.
        const { checked, disabled } = itemState(state, key, props);
        const tabindex = disabled ? '-1' : api.internal.roving.tabIndex(state, part);
        return {
          ...itemData(state, key, props),
          type: 'button',
          'aria-checked': String(checked),
          'aria-disabled': disabled ? 'true' : undefined,
          disabled: props.disabled ? '' : undefined,
          tabindex: props.disabled ? undefined : tabindex,
        };
      },
      on: {
        // Keeps the browser from giving focus to a radio that is out of use but has no native
        // `disabled`.
        mousedown(event, { key, props, store }) {
          if (itemState(store.get(), key, props).disabled) event.preventDefault();
        },
        keydown: (event, { api, el }) => api.internal.onKeyDown(event, el),
        // Space chooses when the key is let go, as it does on a native button.
        keyup(event, { key, props, api, el }) {
          if (!isSpacePress(event, el) || props.disabled) return;
          api.setValue(key, { reason: 'item-press', event });
        },
      },
      press({ key, api }, event) {
        event.preventDefault();
        // The same reason as for Space and for the hidden input, so only the event tells the three
        // ways apart.
        api.setValue(key, { reason: 'item-press', event });
      },
      bind: (element, part) => part.api.internal.roving.bind(element, part),
    }),

    input: slot({
      props: { value: 'string', disabled: 'boolean' },
      selects: { value: [], stop: [], exiting: [] },
      // Browsers group radio inputs by name and form, so the inputs of one group must end up with
      // the same name. A disabled input takes no part in the form's data or its validation.
      attrs: (state, { id, key, props }) => ({
        type: 'radio',
        name: state.name ?? (state.required ? id : undefined),
        value: key,
        form: state.form,
        // What the browser itself puts back when the form is reset.
        checked: state.initial === key ? '' : undefined,
        required: state.required ? '' : undefined,
        disabled: state.disabled || props.disabled ? '' : undefined,
        ...hiddenInputAttrs,
      }),
      bind: (input: HTMLInputElement, { key, api, store }) =>
        bindHiddenInput(input, {
          // Reads the store at each call, so the input follows the value without being bound
          // again.
          checked: () => store.get().value === key,
          subscribe: store.subscribe,
          focus: api.focus,
          // The visible radio with the same key, which stands for this input.
          control: () => api.internal.radio(key),
          activate: (event) => api.setValue(key, { reason: 'item-press', event }),
          reset() {
            // Each input is bound with a reset of its own, but the group goes back as a whole. Of
            // three inputs, two find that they aren't the first and do nothing.
            if (api.internal.firstInput() === input) api.internal.reset();
          },
          disabled: api.internal.setFormDisabled,
        }),
    }),
  };
}
