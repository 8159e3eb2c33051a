/*
 * Shows a searchable list of checkboxes for the models a routing may use, with buttons to take all
 * or none. The selection belongs to the parent: `chosen` comes in, and each click goes out through
 * a callback without changing anything here. Only the search text is local, so mounting the
 * component afresh clears it. Searching narrows the rows that are shown but leaves the selection
 * and its count alone.
 */
import { Search } from 'lucide-react';
import { useId, useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import { BotModelLabel } from '#storybook/src/components/app/model-picker/model-labels.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Checkbox } from '#storybook/src/components/ui/checkbox.tsx';
import { providerLabel } from '#storybook/src/lib/brands/model-makers.ts';
import { textMatches } from '#weftkit/core/foundation/lists/search/filter.ts';

type RoutingModelsProps = {
  readonly models: readonly BotModel[];
  /**
   * Ids of the selected models. It may hold ids that `models` lacks; those get no row and aren't
   * counted.
   */
  readonly chosen: readonly string[];
  /**
   * `on` is the state that the person asks for, not the one before the click.
   */
  readonly onToggle: (id: string, on: boolean) => void;
  /**
   * Gets no list of the rows found, so a search doesn't narrow what "Select all" means.
   */
  readonly onAll: () => void;
  readonly onNone: () => void;
  readonly disabled: boolean;
};

/** The models that a routing may take. Five rows show, so that what follows stays in sight. */
export function RoutingModels(props: RoutingModelsProps) {
  const { models, chosen, onToggle, onAll, onNone, disabled } = props;
  const [search, setSearch] = useState('');
  // Counted from `models`, not from the length of `chosen`: with models a and b and chosen a and
  // z, it says 1. The search plays no part, so selected models that are filtered out still count.
  const count = models.filter(({ id }) => chosen.includes(id)).length;
  // Name and id are joined into one text, so either can be searched for, and a model whose name
  // says little is still found by its id.
  const found = models.filter(({ name, id }) => textMatches(`${name} ${id}`, search, 'contains'));
  return (
    <section aria-label="Choose routing models">
      <div className="mb-1.5 flex flex-wrap items-center gap-x-2 text-note">
        <h3 className="wrap-anywhere min-w-0 font-medium">Models</h3>
        <span className="wrap-anywhere me-auto min-w-0 text-muted-foreground">
          {count} selected
        </span>
        {[
          { label: 'Select all', run: onAll },
          { label: 'Clear selection', run: onNone },
        ].map(({ label, run }) => (
          <Button
            key={label}
            variant="ghost"
            size="xs"
            disabled={disabled}
            onClick={run}
            className="text-muted-foreground"
          >
            {label}
          </Button>
        ))}
      </div>
      <div className="overflow-hidden rounded-lg inset-ring inset-ring-border">
        <label className="flex h-9 items-center gap-2.5 border-b px-3.5 text-muted-foreground focus-within:text-foreground">
          <Search />
          <input
            type="search"
            aria-label="Search routing models"
            placeholder="Search models"
            autoComplete="off"
            spellCheck={false}
            value={search}
            disabled={disabled}
            onChange={({ target }) => setSearch(target.value)}
            className="min-w-0 flex-1 bg-transparent text-foreground text-note outline-hidden placeholder:text-muted-foreground"
          />
        </label>
        <div className="fade-below h-49 overflow-y-auto overscroll-contain p-1">
          {found.map((model) => (
            <ModelRow
              key={model.id}
              model={model}
              on={chosen.includes(model.id)}
              onToggle={onToggle}
              disabled={disabled}
            />
          ))}
          {!found.length && (
            <p className="px-2.5 py-4 text-center text-muted-foreground text-note">
              No model matches that.
            </p>
          )}
        </div>
      </div>
    </section>
  );
}

/**
 * Takes the callback and the disabled state from the list's own props, so their types can't drift
 * apart.
 */
type ModelRowProps = Pick<RoutingModelsProps, 'onToggle' | 'disabled'> & {
  readonly model: BotModel;
  readonly on: boolean;
};

/**
 * The row has no state of its own: the tick follows `on`, so it moves only when the parent passes
 * a new selection.
 */
function ModelRow({ model, on, onToggle, disabled }: ModelRowProps) {
  // Ties the surrounding label to the checkbox, which makes the whole row clickable. Being
  // generated, it stays unique even if two lists are on the page.
  const id = useId();
  // A model that names no gateway counts as going through Cloudflare. The label stands in the row
  // and in the checkbox's accessible name, which tells apart models of the same name.
  const gateway = providerLabel(model.gateway ?? 'cloudflare');
  return (
    <label
      htmlFor={id}
      className="flex h-8.5 items-center gap-2.5 rounded-row px-2.5 text-note hover:bg-accent"
    >
      <Checkbox
        id={id}
        aria-label={`Use ${model.name} through ${gateway}`}
        checked={on}
        onCheckedChange={(next) => onToggle(model.id, next)}
        disabled={disabled}
      />
      <BotModelLabel model={model} />
      <span className="ms-auto text-muted-foreground">{gateway}</span>
    </label>
  );
}
