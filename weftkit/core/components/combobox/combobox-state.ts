import type { AttributeParser, OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import { itemKey, type ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import {
  type ListPopupState,
  listPopupOptions,
  listPopupState,
  syncListPopup,
} from '#weftkit/core/foundation/lists/listbox-popup/list-popup.ts';
import type { FieldName } from '#weftkit/core/foundation/lists/parts/field-name.ts';

/**
 * When an option is highlighted by itself: the best one while somebody types, also what is chosen
 * without a query, or always one.
 */
type AutoHighlight = boolean | 'selected' | 'always';

const autoHighlightAttribute: AttributeParser<AutoHighlight | undefined> = (text) => {
  if (text === null) return undefined;
  return text === 'always' || text === 'selected' ? text : text !== 'false';
};

export const comboboxOptions = {
  ...listPopupOptions,
  maxSelected: 'number',
  pendingAnnouncement: 'string',
  autoHighlight: autoHighlightAttribute,
  keepQuery: 'boolean',
  allowCustomValue: 'boolean',
} as const;

export type ComboboxOptions = OptionValues<typeof comboboxOptions>;

export type ComboboxState = ListPopupState & {
  /** Whether the text was typed, and is no value yet. */
  dirty: boolean;
  /** Whether a label part is bound. */
  labeled: boolean;
  /** What names the field. */
  fieldName: FieldName | null;
  /**
   * Whether the field stands in the page. In the popup it only searches, and the trigger is the
   * control. Nothing until the parts are bound.
   */
  inlineInput: boolean | null;
  maxSelected: number | undefined;
  /** Whether something is being created. */
  pending: boolean;
  /** Why that failed last. */
  error: unknown;
};

export function initialComboboxState(options: ComboboxOptions): ComboboxState {
  const state = listPopupState(options);
  return {
    ...state,
    query: options.query ?? options.defaultQuery ?? initialQuery(options, state.value),
    dirty: false,
    labeled: false,
    fieldName: null,
    inlineInput: null,
    maxSelected: options.maxSelected,
    pending: false,
    error: undefined,
  };
}

export const syncComboboxState = (options: ComboboxOptions): Partial<ComboboxState> => ({
  ...syncListPopup(options),
  maxSelected: options.maxSelected,
});

/** What the field shows of a value before anything is rendered. */
function initialQuery(options: ComboboxOptions, value: unknown): string {
  const { multiple, items = [], itemToValue, itemToLabel } = options;
  if (multiple || value === null || value === undefined) return '';
  if (itemToLabel) return itemToLabel(value as never);
  const key = itemKey(value, itemToValue);
  const isValue = (own: unknown) => itemKey(own, itemToValue) === key;
  return labelIn(items, isValue) ?? (typeof value === 'string' ? value : key);
}

function labelIn(items: ListData, isValue: (value: unknown) => boolean): string | undefined {
  for (const entry of items) {
    if (typeof entry === 'string') {
      if (isValue(entry)) return entry;
    } else if (entry.type === 'group') {
      const label = labelIn(entry.items, isValue);
      if (label !== undefined) return label;
    } else if (!entry.type && isValue(entry.value)) {
      return entry.label;
    }
  }
  return undefined;
}
