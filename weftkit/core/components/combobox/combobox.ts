import { comboboxApi } from '#weftkit/core/components/combobox/combobox-api.ts';
import { comboboxSlots } from '#weftkit/core/components/combobox/combobox-parts.ts';
import {
  comboboxOptions,
  initialComboboxState,
  syncComboboxState,
} from '#weftkit/core/components/combobox/combobox-state.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';

/** A text field that searches in a list, for one value or several, perhaps also for words of one's own. */
export const combobox = definePrimitive({
  name: 'combobox',
  options: comboboxOptions,
  state: initialComboboxState,
  sync: syncComboboxState,
  live: ['highlighted', 'labels'],
  controlled: ['open', 'value', 'query'],
  api: comboboxApi,
  slots: comboboxSlots,
  agent: { actions: ['setOpen', 'setValue', 'clear', 'setQuery'], closed: true },
});
