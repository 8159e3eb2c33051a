import {
  initialSelectState,
  selectApi,
  selectOptions,
  syncSelectState,
} from '#weftkit/core/components/select/select-api.ts';
import { selectSlots } from '#weftkit/core/components/select/select-parts.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/** One value out of a list, or several, chosen in a popup. */
export const select = definePrimitive({
  name: 'select',
  options: selectOptions,
  state: initialSelectState,
  sync: syncSelectState,
  live: ['highlighted', 'labels'],
  controlled: ['open', 'value', 'query'],
  api: selectApi,
  slots: selectSlots,
  agent: { actions: ['setOpen', 'setValue', 'clear', 'setQuery'], closed: true },
});
