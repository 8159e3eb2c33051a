/** The list in which a person picks what a bot runs on: a routing, or one model. */
import { Check, ChevronRight, ChevronsUpDown, Route } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { BotModel } from '#common/routing/models.ts';
import { CUSTOM_ROUTER, type RoutingOption, routingValue } from '#common/routing/presets.ts';
import {
  BotModelLabel,
  BotRoutingModelRow,
} from '#storybook/src/components/app/model-picker/model-labels.tsx';
import {
  fullName,
  groupByProvider,
  isNamed,
  matchWords,
  modelLabel,
} from '#storybook/src/components/app/model-picker/model-words.ts';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxGroup,
  ComboboxGroupLabel,
  ComboboxInput,
  ComboboxItem,
  ComboboxItemIndicator,
  ComboboxList,
  ComboboxTrigger,
  ComboboxValue,
} from '#storybook/src/components/ui/combobox.tsx';
import { providerLabel } from '#storybook/src/lib/brands/model-makers.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The list needs a value for each item, so "Automatic" has one inside it; choose turns it back
 * into undefined before the caller hears of it.
 */
const AUTOMATIC = '__automatic__';
/**
 * Starts the values of rows that open the settings and choose nothing. The id of a model is put
 * after it only to keep the rows apart; choose looks at the start alone.
 */
const EDIT_ROUTING = '__edit_routing__/';
/**
 * The routings that get a segment at the top of the list. An option beyond these can still be the
 * chosen one: its name and models show, but there is no segment for it.
 */
const SEGMENTS = [routingValue('balanced'), CUSTOM_ROUTER];

export type PickerRouting = {
  readonly options: readonly RoutingOption[];
  /** The person wants to see or change how this one chooses. */
  readonly onEdit: (value: string) => void;
};

type ModelPickerProps = {
  /** Of the button that opens the list, for a label to point at. */
  readonly id: string;
  readonly models: readonly BotModel[];
  /** Nothing stands for "Automatic". */
  readonly value: string | undefined;
  /**
   * Called for a model, for "Automatic" and for a routing that can't be edited. An editable one is
   * only previewed, and is handed to onEdit instead.
   */
  readonly onChange: (value: string | undefined) => void;
  /**
   * Holds for both buttons when the control is split in two.
   */
  readonly disabled?: boolean | undefined;
  /** Models that aren't offered, but for the one that is chosen. */
  readonly hidden?: readonly string[] | undefined;
  /**
   * With it the list starts with the routings and their models; without it there is a plain
   * "Automatic" item in their place.
   */
  readonly routing?: PickerRouting | undefined;
};

/**
 * Holds only what belongs to the open list: the search, a previewed routing, and whether a press
 * may close it. The choice itself is the caller's and comes back as value.
 */
export function ModelPicker(props: ModelPickerProps) {
  const { id, models, value, onChange, disabled, hidden = [], routing } = props;
  // While this is blank the list is for browsing, with a routing's models and a heading; any words
  // in it leave only what can be searched.
  const [query, setQuery] = useState('');
  /** A routing that is looked at in the open list, before anything is chosen. */
  const [preview, setPreview] = useState<string>();
  // Whether the last press was on a routing. A ref, since choose sets it and the handlers for the
  // query and for closing read it within the same press, before a new render could bring them a
  // state.
  const keepsOpen = useRef(false);

  // The chosen model stays in even when hidden, or its name couldn't be found for the button and
  // it would read as unavailable.
  const visible = models.filter((model) => model.id === value || !hidden.includes(model.id));
  // Gives undefined without routing, for an undefined value and for the id of a model, which is
  // how routings and models are told apart below.
  const routeOf = (wanted: string | undefined) =>
    routing?.options.find((option) => option.value === wanted);
  const selected = routeOf(value);
  // A preview goes before the chosen value, so the models below the segments are those of the
  // routing that is looked at.
  const shown = routeOf(preview ?? value);

  // Takes each press in the list and sorts it by its value: a row that opens the settings, a
  // routing, "Automatic" or a model. A null changes nothing for the caller.
  function choose(next: string | null) {
    if (next?.startsWith(EDIT_ROUTING)) {
      // Lets this press close the list, which would otherwise stay open behind the settings after
      // a routing was pressed.
      keepsOpen.current = false;
      // The routing on show is the one to edit, be it chosen or only previewed. Nothing is
      // reported through onChange.
      if (shown) routing?.onEdit(shown.value);
      return;
    }
    const route = routeOf(next ?? undefined);
    // Set for models too, so that a model picked after a routing closes the list again.
    keepsOpen.current = route !== undefined;
    if (route) {
      setQuery('');
      // What it would choose is to be seen first.
      setPreview(route.editable ? route.value : undefined);
      // One that can't be edited is chosen at once, and the list stays open to show its models.
      // For an editable one value remains what it was, and a look at it costs nothing.
      if (!route.editable) onChange(route.value);
    } else if (next) {
      // Drops the preview, which would otherwise still go before the new value.
      setPreview(undefined);
      onChange(next === AUTOMATIC ? undefined : next);
    }
  }

  // An editable routing splits the control: its name opens the settings, and a small button beside
  // it opens the list. It follows the chosen routing and not the preview, so the control doesn't
  // change under an open list.
  const isSplit = selected?.editable === true;
  return (
    <Combobox<string | null>
      value={preview ?? value ?? AUTOMATIC}
      onValueChange={choose}
      itemToLabel={(one) =>
        modelLabel(models, one === AUTOMATIC ? undefined : (one ?? undefined), routing)
      }
      query={query}
      onQueryChange={(next, { reason }) => {
        // Pressing a routing leaves the field to the next search.
        if (keepsOpen.current && (reason === 'item-press' || reason === 'imperative')) return;
        setQuery(next);
      }}
      filter={(item, search) => {
        // Worked out anew for each item. If the search names 2 of 40 models, those two score 1 and
        // all other items 0, the routings among them.
        const named = visible.filter((model) => isNamed(model, search));
        // Routings tell of the models that they choose, and whatever has a longer name matches as well.
        if (named.length) return named.some(({ id: each }) => each === item.value) ? 1 : 0;
        // Reached only when no model is named by the search. It then looks through value, label
        // and keywords, which is how a routing is found by what it uses a model for.
        return matchWords(String(item.value), search, [item.label, ...(item.keywords ?? [])]);
      }}
      autoHighlight="always"
      onOpenChange={(open, details) => {
        // Each opening starts from the chosen value: a preview that came to nothing last time is
        // dropped, and so is the old search.
        if (open) {
          // Starts out true for a chosen routing, so that pressing it again keeps the list open
          // even if choose isn't called for a value that didn't change.
          keepsOpen.current = selected !== undefined;
          setPreview(undefined);
          setQuery('');
        } else if (details.reason === 'item-press' && keepsOpen.current) {
          // Only a press on an item is held back. Any other reason to close, such as leaving the
          // list, goes through.
          details.cancel();
        }
      }}
      disabled={disabled}
    >
      <div className="flex min-w-0 flex-1 gap-1.5">
        {isSplit && (
          <Button
            variant="outline"
            aria-label="Routing settings"
            aria-haspopup="dialog"
            aria-describedby={`${id}-value`}
            disabled={disabled}
            onClick={() => routing?.onEdit(selected.value)}
            className="min-w-0 flex-1 justify-start font-normal"
          >
            <Route className="text-muted-foreground" />
            <span id={`${id}-value`} className="truncate">
              {selected.name}
            </span>
          </Button>
        )}
        {isSplit ? (
          <ComboboxTrigger
            id={id}
            aria-label="Change model"
            aria-describedby={`${id}-value`}
            render={<Button variant="outline" size="icon" />}
          >
            <ChevronsUpDown className="text-muted-foreground" />
          </ComboboxTrigger>
        ) : (
          <ComboboxValue id={id} aria-label="Model" aria-describedby={`${id}-value`}>
            <span id={`${id}-value`} className="flex min-w-0 flex-1 items-center gap-2">
              <Value
                route={selected}
                model={visible.find((each) => each.id === value)}
                value={value}
              />
            </span>
            <ChevronsUpDown className="text-muted-foreground" />
          </ComboboxValue>
        )}
      </div>
      <ComboboxContent
        align={isSplit ? 'end' : 'start'}
        className={routing ? 'w-[min(30rem,100vw-2rem)]' : 'min-w-[max(var(--anchor-width),18rem)]'}
      >
        <ComboboxInput aria-label="Search models" placeholder={`Search ${visible.length} models`} />
        <ComboboxEmpty>No model matches that.</ComboboxEmpty>
        <ComboboxList className={routing ? 'max-h-[min(32rem,65vh)]' : 'max-h-75'}>
          {routing ? (
            <Routes
              options={routing.options}
              chosen={preview ?? value}
              shown={query.trim() ? undefined : shown}
              models={visible}
            />
          ) : (
            <ComboboxItem value={AUTOMATIC} label="Automatic" keywords={['default']}>
              <Route className="text-muted-foreground" />
              Automatic
              <Chosen />
            </ComboboxItem>
          )}
          {routing && !query.trim() && (
            <h3 role="presentation" className="mt-1.5 border-t px-2.25 pt-3 pb-1 font-semibold">
              Individual models
            </h3>
          )}
          {groupByProvider(visible).map(([maker, made]) => (
            <ComboboxGroup key={maker}>
              <ComboboxGroupLabel>
                <ProviderIcon provider={maker} className="size-3.5" />
                {providerLabel(maker)}
              </ComboboxGroupLabel>
              {made.map((model) => (
                <ModelItem key={model.id} model={model} />
              ))}
            </ComboboxGroup>
          ))}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>
  );
}

/**
 * The tick at the end of a row; whether it shows is left to the indicator of the item around it.
 */
const Chosen = () => (
  <ComboboxItemIndicator className="ms-auto">
    <Check />
  </ComboboxItemIndicator>
);

type ValueProps = {
  readonly route: RoutingOption | undefined;
  /**
   * Looked up among the visible models; undefined for a routing, for "Automatic" and for a model
   * that is gone.
   */
  readonly model: BotModel | undefined;
  readonly value: string | undefined;
};

/**
 * What the closed button reads. A routing shows its name and an undefined value "Automatic";
 * anything else is taken for a model, so an id that can't be found reads "Unavailable model".
 */
const Value = ({ route, model, value }: ValueProps): ReactNode =>
  route || value === undefined ? (
    <>
      <Route className="text-muted-foreground" />
      <span className="truncate">{route?.name ?? 'Automatic'}</span>
    </>
  ) : (
    <BotModelLabel model={model} />
  );

/**
 * Shows the short name, as the group's heading tells the maker, while its label for the search is
 * the full one. The mark of a gateway keeps its place and appears only while the row is
 * highlighted.
 */
const ModelItem = ({ model }: { readonly model: BotModel }) => (
  <ComboboxItem value={model.id} label={fullName(model)} className="group/model ps-7.75">
    <span className="truncate">{model.name}</span>
    <span className="ms-auto flex items-center gap-2">
      {model.gateway && (
        <ProviderIcon
          provider={model.gateway}
          variant="mark"
          label={`Through ${providerLabel(model.gateway)}`}
          className="size-3 text-muted-foreground opacity-0 group-data-highlighted/model:opacity-100"
        />
      )}
      <Chosen />
    </span>
  </ComboboxItem>
);

type RoutesProps = {
  /**
   * Only those listed in SEGMENTS are drawn as segments.
   */
  readonly options: readonly RoutingOption[];
  /** What shows as selected, by its value. */
  readonly chosen: string | undefined;
  /** Whose models show below. */
  readonly shown: RoutingOption | undefined;
  /**
   * The visible ones, so a hidden model isn't listed under its routing unless it is the chosen
   * value.
   */
  readonly models: readonly BotModel[];
};

/** The routings to choose from, and the models that the shown one takes. */
function Routes({ options, chosen, shown, models }: RoutesProps) {
  const policy = shown?.policy;
  // A custom routing lists each of its candidates; others list only those with a use or the
  // fallback. With candidates a, b and c, a use for a and b as the fallback, a preset shows a and
  // b, a custom one all three. The order is that of models, not of the policy.
  const featured = models.filter(
    ({ id }) =>
      policy?.candidates.includes(id) &&
      (policy.preset === 'custom' || policy.uses?.[id] || policy.fallback === id),
  );
  // The bar of segments hides itself once a search has left none of them. With nothing featured,
  // an editable routing still offers one row to its settings, whose value is the bare
  // EDIT_ROUTING; any other shows its description instead.
  return (
    <>
      <div className="flex gap-0.5 rounded-md bg-well p-0.5 not-has-[[role=option]:not([hidden])]:hidden">
        {options
          .filter(({ value }) => SEGMENTS.includes(value))
          .map(({ value, name, description, policy: own }) => (
            <ComboboxItem
              key={value}
              value={value}
              label={name}
              aria-label={name}
              keywords={[
                'router',
                'automatic',
                description,
                ...models.flatMap((model) =>
                  own?.uses?.[model.id] ? `${model.name} ${own.uses[model.id]}` : [],
                ),
              ]}
              className={cn(
                'min-h-7 flex-1 justify-center rounded-sm font-medium text-muted-foreground data-highlighted:bg-accent',
                value === chosen &&
                  'bg-well-slip text-foreground shadow-slip data-highlighted:bg-well-slip',
              )}
            >
              {name}
            </ComboboxItem>
          ))}
      </div>
      {shown && (
        <ComboboxGroup aria-label={`${shown.name} models`} className="pt-1.5 pb-0.5">
          {policy &&
            featured.map((model) => (
              <ComboboxItem
                key={model.id}
                value={`${EDIT_ROUTING}${model.id}`}
                label={`Edit routing for ${model.name}`}
                aria-label={`Edit routing for ${model.name}`}
              >
                <BotRoutingModelRow model={model} policy={policy} />
                <ChevronRight className="size-3.5 text-muted-foreground rtl:rotate-180" />
              </ComboboxItem>
            ))}
          {!featured.length &&
            (shown.editable ? (
              <ComboboxItem value={EDIT_ROUTING} label="Edit custom routing">
                <span className="flex-1">Edit custom routing</span>
                <ChevronRight className="size-3.5 text-muted-foreground rtl:rotate-180" />
              </ComboboxItem>
            ) : (
              <p role="presentation" className="px-2.25 py-1.5 text-muted-foreground">
                {shown.description}
              </p>
            ))}
        </ComboboxGroup>
      )}
    </>
  );
}
