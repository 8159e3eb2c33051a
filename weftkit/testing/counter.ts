/** The kit's example: a counter with a label, an operation, and a value that its form submits. */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { bindValueInput, hiddenInputAttrs } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

export const counter = definePrimitive({
  name: 'counter',
  options: {
    value: 'number',
    defaultValue: 'number',
    onValueChange: 'callback',
    name: 'string',
    controller: 'value',
  },
  state: ({ defaultValue = 0, name }) => ({ value: defaultValue, name, disabled: false }),
  // Without a value from outside the key is left out altogether, so an undefined never takes the
  // place of the counter's own number.
  sync: ({ value, name }) => (value === undefined ? { name } : { value, name }),
  api(context) {
    const { store, options } = context;
    const change = createChange(context);
    return {
      // At 3, `step(-2)` asks for 1. The reason follows from the event: with one it's a press,
      // without one a call from code.
      step: (by = 1, event?: Event) =>
        change('value', store.get().value + by, { reason: event ? 'press' : 'imperative', event }),
      // Falls back to 0 as the first state does, so the two must change together.
      reset: () => change('value', options().defaultValue ?? 0, { reason: 'reset' }),
    };
  },
  // The group points to its label by an id that both build from the counter's own; if one changes
  // alone, the group loses its name.
  slots: (slot) => ({
    root: slot({ role: 'group', attrs: (_, { id }) => ({ 'aria-labelledby': `${id}-label` }) }),
    label: slot({ attrs: (_, { id }) => ({ id: `${id}-label` }) }),
    step: slot({
      // Tells apart the steps of one counter.
      props: { id: 'id', by: 'number' },
      state: ({ value }) => ({ value }),
      attrs: ({ disabled }) => ({ type: 'button', disabled: disabled ? '' : undefined }),
      // A step without `by` hands on undefined, which the api's default turns into 1.
      press: ({ api, props }, event) => api.step(props.by, event),
    }),
    input: slot({
      attrs: ({ name }) => ({ name, ...hiddenInputAttrs }),
      bind: (input: HTMLInputElement, { api, store }) =>
        bindValueInput(input, {
          value: () => String(store.get().value),
          subscribe: store.subscribe,
          focus: () => {},
          reset: api.reset,
          // Goes into the state, from which the step buttons take their disabled attribute.
          disabled: (disabled) => store.set({ disabled }),
        }),
    }),
  }),
});

export const Counter = createParts(counter, {
  root: 'div',
  label: 'span',
  step: 'button',
  input: 'input',
});
