/** A number that people type as they are used to, or step up and down. */
import { createNumberInputApi } from '#weftkit/core/components/number-input/number-input-api.ts';
import {
  canStep,
  inputModeOf,
  isAtBound,
  type NumberInputState,
  numberInputOptions,
  numberInputState,
  syncNumberInput,
} from '#weftkit/core/components/number-input/number-input-state.ts';
import type { ScrubArea } from '#weftkit/core/components/number-input/scrub.ts';
import {
  controlDataAttrs,
  controlSlotState,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindValueInput } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Attributes, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { bindPageLocale } from '#weftkit/core/foundation/text/locale.ts';

/**
 * Taken from the factory, so that stepButton and its handlers are checked against what
 * createNumberInputApi really returns.
 */
type Api = ReturnType<typeof createNumberInputApi>;

/**
 * Spread into the scrub area and both step buttons, where quick presses or a drag would otherwise
 * mark text. The prefixed name is for WebKit.
 */
const NO_SELECTION = { 'user-select': 'none', '-webkit-user-select': 'none' };

/**
 * The control's own id and the buttons' aria-controls both come from here, so they cannot drift
 * apart. An id from the options wins over the derived one.
 */
const controlId = (state: NumberInputState, id: string) => state.controlId ?? `${id}-control`;

/**
 * What the form submits: the number as JavaScript writes it, whatever the locale shows. 1234.5
 * gives "1234.5" even where the control reads "1.234,5"; an empty input gives an empty string.
 */
const formText = ({ value }: NumberInputState) => (value === null ? '' : String(value));

/** What whoever renders a part gets to see. */
const slotState = (state: NumberInputState) => ({
  value: state.value,
  ...controlSlotState(state),
  scrubbing: state.scrubbing,
});

const common = (state: NumberInputState): Attributes => ({
  ...controlDataAttrs(state),
  'data-scrubbing': state.scrubbing ? '' : undefined,
});

export const numberInput = definePrimitive({
  name: 'number-input',
  options: numberInputOptions,
  state: numberInputState,
  sync: syncNumberInput,
  live: ['cursor'],
  commits: ['value'],
  api: createNumberInputApi,
  agent: { actions: ['setValue', 'increment', 'decrement'] },
  slots: (slot) => ({
    root: slot({
      state: slotState,
      attrs: common,
      // The page's locale is null in the first state; storing it lets a locale found after
      // mounting reach the state like any other change.
      bind: (element, { store }) =>
        bindPageLocale(element, (pageLocale) => store.set({ pageLocale })),
    }),
    group: slot({ role: 'group', state: slotState, attrs: common }),
    control: slot({
      focus: 'native',
      keys: ['Enter', 'ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End'],
      state: slotState,
      // The control shows state.text rather than the value, so a half-typed text such as "-" can
      // stand while it means no number yet. The type is text because a native number input refuses
      // localized writing such as "1.234,5".
      attrs: (state, { id }) => ({
        ...common(state),
        type: 'text',
        id: controlId(state, id),
        value: state.text,
        inputmode: inputModeOf(state),
        autocomplete: 'off',
        autocorrect: 'off',
        spellcheck: 'false',
        required: state.required ? '' : undefined,
        disabled: isDisabled(state) ? '' : undefined,
        readonly: state.readOnly ? '' : undefined,
      }),
      on: {
        input: (event, { el, api }) => api.internal.type((el as HTMLInputElement).value, event),
        keydown: (event, { api }) => api.internal.keydown(event),
        keyup: (event, { api }) => api.internal.keyup(event),
        // Typing only reports the text as it stands; leaving the control is what commits it.
        focusout: (event, { api }) => api.internal.commitText(event),
      },
      bind: (input: HTMLInputElement, { api }) => api.internal.bindControl(input),
    }),
    increment: stepButton(slot, 1),
    decrement: stepButton(slot, -1),
    'scrub-area': slot({
      props: {
        orientation: typed<NonNullable<ScrubArea['orientation']>>('string'),
        pixelsPerStep: 'number',
      },
      state: slotState,
      // Without touch-action none, the browser would take a finger's movement for scrolling and
      // cancel the pointer in the middle of a scrub. Any orientation but "vertical" counts as
      // horizontal, just as the scrub handler reads it.
      attrs: (state, { props }) => ({
        ...common(state),
        'data-orientation': props.orientation === 'vertical' ? 'vertical' : 'horizontal',
        style: css({ 'touch-action': 'none', ...NO_SELECTION }),
      }),
      on: { pointerdown: (event, { el, api, props }) => api.internal.scrub(event, el, props) },
    }),
    'scrub-area-cursor': slot({
      present: ({ scrubbing }) => scrubbing,
      state: slotState,
      attrs: common,
      // Fixed at the top left corner, the part can take viewport coordinates as its translation: a
      // cursor at x 120 and y 40 gives "120px 40px". It stays hidden until a move with a locked
      // pointer sets the cursor, as the real pointer is still visible before that.
      live: ({ cursor }) => ({
        style: css({
          position: 'fixed',
          top: 0,
          left: 0,
          'pointer-events': 'none',
          translate: cursor && `${cursor.x}px ${cursor.y}px`,
          visibility: cursor ? undefined : 'hidden',
        }),
      }),
    }),
    'hidden-input': slot({
      attrs: (state) => ({
        type: 'hidden',
        name: state.name,
        value: formText(state),
        form: state.form,
        disabled: state.disabled ? '' : undefined,
      }),
      bind: (input: HTMLInputElement, { api, store }) =>
        bindValueInput(input, {
          // Asks the store on each call, since a value captured at binding would go stale.
          value: () => formText(store.get()),
          subscribe: store.subscribe,
          focus: api.focus,
          reset: api.internal.reset,
          disabled: api.internal.setFormDisabled,
          autofill: api.internal.restore,
        }),
    }),
  }),
});

/**
 * The direction picks the bound that stops the button: with min 0 and value 0 the decrement button
 * is at its bound. An empty input is at no bound, so both buttons can start from it.
 */
function stepButton(slot: SlotMaker<NumberInputState, Api>, direction: 1 | -1) {
  return slot({
    props: { disabled: 'boolean' },
    state: (state, { props }) => ({
      disabled: props.disabled === true || !canStep(state, direction),
      atBound: isAtBound(state, direction),
    }),
    attrs(state, { id, props }) {
      // The button's own prop always sets the native attribute. A button that merely cannot step
      // gets it too, except in a read-only input, where aria-disabled and data-disabled tell the
      // state instead.
      const isOff = props.disabled || !canStep(state, direction);
      return {
        ...common(state),
        type: 'button',
        // The arrow keys do the same where the focus is already.
        tabindex: '-1',
        'aria-controls': controlId(state, id),
        disabled: props.disabled || (isOff && !state.readOnly) ? '' : undefined,
        'aria-disabled': isOff ? 'true' : undefined,
        'data-disabled': isOff ? '' : undefined,
        'data-at-bound': isAtBound(state, direction) ? '' : undefined,
        style: css({ ...NO_SELECTION, 'touch-action': 'manipulation' }),
      };
    },
    press: ({ api, props }, event) => api.internal.clickButton(event, direction, props.disabled),
    // The prop is handed over as a function because the binding outlives a render; a press, in
    // contrast, passes the prop as it is at that moment.
    bind: (element, part) =>
      part.api.internal.bindButton(element, direction, () => part.props.disabled === true),
  });
}
