import { expect, test } from 'vitest';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

const counter = definePrimitive({
  name: 'counter',
  options: {
    value: 'number',
    defaultValue: 'number',
    onValueChange: 'callback',
    controller: 'value',
  },
  state: (options) => ({ value: options.defaultValue ?? 0 }),
  sync: ({ value }) => (value === undefined ? {} : { value }),
  api(context) {
    const change = createChange(context);
    return {
      step: (by = 1) => change('value', context.store.get().value + by, { reason: 'imperative' }),
    };
  },
  slots: (slot) => ({
    root: slot({ role: 'group', attrs: (state) => ({ 'data-value': String(state.value) }) }),
    item: slot({ props: { value: 'key' } }),
  }),
});

test('smoke', () => {
  const one = counter({ id: 'a', defaultValue: 2 });
  expect(one.api.step(3)).toBe(true);
  expect(one.get()).toEqual({ value: 5 });
  one.destroy();
});
