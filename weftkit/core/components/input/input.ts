/*
 * Builds a text input as one root slot from shared pieces. Options, state, sync and api come from
 * the text field foundation, the text slot helpers turn state and slot props into attributes, and
 * binding hands the element to the api.
 */
import {
  textAttrs,
  textSlotProps,
  textSlotState,
} from '#weftkit/core/components/input/text-slot.ts';
import {
  syncText,
  textFieldApi,
  textOptions,
  textState,
} from '#weftkit/core/foundation/forms/text-field.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';

export const input = definePrimitive({
  name: 'input',
  options: textOptions,
  state: textState,
  sync: syncText,
  // The field shows what is typed by itself.
  live: ['value'],
  api: textFieldApi,
  agent: { actions: ['setValue', 'clear'] },
  slots: (slot) => ({
    root: slot({
      props: textSlotProps,
      state: textSlotState,
      attrs: textAttrs,
      bind: (element: TextField, { api }) => api.internal.bind(element),
    }),
  }),
});
