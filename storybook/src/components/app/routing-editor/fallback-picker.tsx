/*
 * Lets a person choose one model from those offered, in a dropdown with a search field. The chosen
 * id belongs to the parent, while the search text is kept here. The parent writes no choice as an
 * empty string and the combobox as null, so the value is translated on its way in, and a null on
 * its way out is dropped.
 */
import { Check, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import { BotModelLabel } from '#storybook/src/components/app/model-picker/model-labels.tsx';
import { fullName } from '#storybook/src/components/app/model-picker/model-words.ts';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxItemIndicator,
  ComboboxList,
  ComboboxValue,
} from '#storybook/src/components/ui/combobox.tsx';
import { textMatches } from '#weftkit/core/foundation/lists/search/filter.ts';

type FallbackPickerProps = {
  /** Those that the routing may take. */
  readonly models: readonly BotModel[];
  /** Empty for none. */
  readonly value: string;
  /**
   * Called only with an id that isn't empty: this picker can replace a choice but not clear it.
   */
  readonly onChange: (id: string) => void;
  /**
   * The picker is also disabled when there are no models to choose from.
   */
  readonly disabled: boolean;
};

/**
 * A search looks at the full name and the id together, so either one finds a model. If the value
 * is not among the models, the combobox falls back to the id as its label.
 */
export function FallbackPicker({ models, value, onChange, disabled }: FallbackPickerProps) {
  // Held here so that opening can empty it: whatever was typed last time, the list starts out
  // whole again.
  const [search, setSearch] = useState('');
  return (
    <Combobox<string | null>
      value={value || null}
      onValueChange={(next) => next && onChange(next)}
      itemToLabel={(id) => models.find((model) => model.id === id)?.name ?? id ?? ''}
      query={search}
      onQueryChange={setSearch}
      filter={(item, query) => textMatches(`${item.label} ${item.value}`, query, 'contains')}
      autoHighlight="always"
      onOpenChange={(open) => open && setSearch('')}
      disabled={disabled || !models.length}
    >
      <ComboboxValue aria-label="Fallback model">
        <span className="min-w-0 flex-1">
          {value ? (
            <BotModelLabel model={models.find(({ id }) => id === value)} />
          ) : (
            'Choose a selected model'
          )}
        </span>
        <ChevronDown className="text-muted-foreground" />
      </ComboboxValue>
      <ComboboxContent align="start">
        <ComboboxInput aria-label="Search fallback models" placeholder="Search models" />
        <ComboboxEmpty>No selected model matches.</ComboboxEmpty>
        <ComboboxList className="max-h-75">
          {models.map((model) => (
            <ComboboxItem key={model.id} value={model.id} label={fullName(model)}>
              <BotModelLabel model={model} />
              <ComboboxItemIndicator className="ms-auto">
                <Check />
              </ComboboxItemIndicator>
            </ComboboxItem>
          ))}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}
