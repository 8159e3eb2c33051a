/*
 * Defines a primitive with a single slot and binds it to a `label` element, leaving mouse downs,
 * presses and the work on the element itself to the functions of the core.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { bindLabel, keepUnselected, pressLabel } from '#weftkit/core/components/label/label.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

const label = definePrimitive({
  name: 'label',
  agent: { shown: () => false },
  slots: (slot) => ({
    root: slot({
      // Other elements are named by it.
      attrs: (_, { id }) => ({ id }),
      on: { mousedown: (event, { el }) => keepUnselected(el, event) },
      press: ({ el }, event) => pressLabel(el, event),
      bind: bindLabel,
    }),
  }),
});

export const { Root: Label } = createParts(label, { root: 'label' });
