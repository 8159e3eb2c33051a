/**
 * Which models somebody's bots may use: a row for each, under who made it, and a column for each
 * gateway. Turning a maker or a gateway off is one press.
 */
import { ArrowUp, X } from 'lucide-react';
import {
  type CSSProperties,
  memo,
  useCallback,
  useDeferredValue,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { BotModel } from '#common/routing/models.ts';
import {
  GridBoxHead,
  GridHead,
  GridRow,
  GridTable,
} from '#storybook/src/components/app/model-settings/grid-parts.tsx';
import {
  connectionOf,
  groupModels,
} from '#storybook/src/components/app/model-settings/group-models.ts';
import {
  type Connection,
  ModelCheckbox,
} from '#storybook/src/components/app/model-settings/model-checkbox.tsx';
import { MakerRow, ModelLine } from '#storybook/src/components/app/model-settings/model-rows.tsx';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The list of hidden ids belongs to the caller: a press only asks for a new one, and the boxes
 * change when it comes back as hidden.
 */
type ModelSettingsProps = {
  readonly models: readonly BotModel[];
  /**
   * One column each, in this order. The ids must be those that connectionOf gives; a model whose
   * gateway is not among them still gets a row, but no box for it.
   */
  readonly connections: readonly Connection[];
  /**
   * Ids of the models that are off. What is not listed is on, so a model that is new to the list
   * starts out selected.
   */
  readonly hidden: readonly string[];
  /** Gets the whole new list. */
  readonly onHiddenChange: (hidden: string[]) => void;
  readonly disabled?: boolean | undefined;
};

export function ModelSettings(props: ModelSettingsProps) {
  const { models, connections, hidden, onHiddenChange, disabled = false } = props;
  const [search, setSearch] = useState('');
  // A new set only when the list itself changes, so that typing in the search does not hand the
  // memoised grid a new object.
  const isHidden = useMemo(() => new Set(hidden), [hidden]);
  // Counts over all models, whatever the search finds. Each gateway's model counts by itself here,
  // unlike in the maker rows, where one row may stand for several.
  const left = models.filter(({ id }) => !isHidden.has(id)).length;

  // Lets turn keep one identity for good and still read the latest props. If it depended on them
  // directly, every new list or callback would make a new function for all the memoised rows.
  const newest = useRef({ hidden, onHiddenChange });
  // Renewed at each render; without this, turn would go on from the list of the first render and
  // lose every change made since.
  newest.current = { hidden, onHiddenChange };
  const turn = useCallback((ids: readonly string[], on: boolean) => {
    // Taking the ids out first keeps the list free of repeats when some of them are hidden
    // already. With a and b hidden, turning b and c off gives a, b, c, and turning them on gives
    // a. Hidden ids that match no model at present are kept.
    const others = newest.current.hidden.filter((id) => !ids.includes(id));
    newest.current.onHiddenChange(on ? others : [...others, ...ids]);
  }, []);

  return (
    <div className="@container/models flex min-w-0 flex-col gap-2.5">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
        <div className="relative min-w-48 flex-1">
          <SearchField
            label="Search models"
            placeholder={`Search ${models.length} models`}
            value={search}
            onValueChange={setSearch}
            className={cn(search && 'pe-9')}
          />
          {search && (
            <Button
              variant="ghost"
              size="icon-xs"
              aria-label="Clear search"
              onClick={() => setSearch('')}
              className="absolute end-1 top-1"
            >
              <X />
            </Button>
          )}
        </div>
        <p
          role="status"
          className="wrap-anywhere min-w-0 text-muted-foreground text-note tabular-nums"
        >
          {left} of {models.length} selected
        </p>
      </div>
      {/* However many there are, the field takes the next letter first. */}
      <Grid
        models={models}
        connections={connections}
        isHidden={isHidden}
        search={useDeferredValue(search)}
        onTurn={turn}
        disabled={disabled}
      />
    </div>
  );
}

type GridProps = Pick<ModelSettingsProps, 'models' | 'connections'> & {
  readonly isHidden: ReadonlySet<string>;
  readonly search: string;
  readonly onTurn: (ids: readonly string[], on: boolean) => void;
  readonly disabled: boolean;
};

// As long as the last one takes to come in.
const COMING_MS = 600;

/**
 * Gets the deferred search, and memo is what makes that pay: on a key press the first render still
 * passes the old search, so the grid is skipped and the field updates at once. The grid follows in
 * a second render with the new one.
 */
const Grid = memo(({ models, connections, isHidden, search, onTurn, disabled }: GridProps) => {
  const [descending, setDescending] = useState(false);
  // The makers unfolded by hand. A search opens all groups without touching this, so the same ones
  // are open again once it is cleared.
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set());
  // Does not depend on what is hidden, so pressing a checkbox neither filters nor sorts again and
  // the group and row objects stay the same.
  const groups = useMemo(
    () => groupModels(models, search, descending),
    [models, search, descending],
  );
  // Trimmed to agree with searchTerms, for which a query of spaces has no terms: it finds
  // everything and must not unfold all groups.
  const isSearching = search.trim() !== '';
  // The models behind the boxes in the column heads, those of folded groups included.
  const found = groups.flatMap((group) => group.models);

  /** What comes in now: all groups at first, then the models of one that is unfolded. */
  const coming = useRef<{ maker?: string; at: number }>({ at: performance.now() });
  // Needs no dependencies, as it reads only a ref and the state given to the updater, so the maker
  // rows can keep it between renders.
  const toggle = useCallback((maker: string) => {
    // Set together with the state change, so the render that unfolds the group already finds its
    // maker here. It also ends the fade of the maker rows, which match only while no maker is
    // named.
    coming.current = { maker, at: performance.now() };
    setOpened((before) => {
      // Copied, since React skips a state that is the same object.
      const next = new Set(before);
      // delete returns true when the maker was in the set, which folds it; otherwise it is added
      // and unfolds.
      if (!next.delete(maker)) next.add(maker);
      return next;
    });
  }, []);
  // Maker rows ask with undefined, which matches the first value of the ref; model lines ask with
  // their own maker and match once that one has been toggled.
  const comes = (maker: string | undefined, place: number) => {
    const { current } = coming;
    // The time is checked at render and no timer clears it, so a row drawn later than COMING_MS,
    // such as after a press on a checkbox, gets undefined and no delay.
    const isNow = current.maker === maker && performance.now() - current.at < COMING_MS;
    // Nothing fades during a search, where rows change with each letter.
    return isNow && !isSearching ? place : undefined;
  };

  // A new object at each render, which does no harm: it is spread into single props, and memo
  // compares those.
  const common = { connections, search, isHidden, onTurn, disabled };
  // One flat list with each maker directly before its models, as LongRows gets rows and not
  // groups. Makers and model ids are therefore keys of siblings and must not coincide.
  const rows = groups.flatMap((group, index) => {
    // A search unfolds every group that has a match; toggle is withheld meanwhile, so that a press
    // does not change opened unseen.
    const isOpen = isSearching || opened.has(group.maker);
    return [
      <MakerRow
        key={group.maker}
        group={group}
        open={isOpen}
        comes={comes(undefined, index)}
        onToggle={isSearching ? undefined : toggle}
        {...common}
      />,
      ...(isOpen ? group.rows : []).map((row, place) => (
        <ModelLine key={row.key} row={row} comes={comes(group.maker, place)} {...common} />
      )),
    ];
  });

  // GridRow builds its columns from this variable: with three connections there is one column for
  // the name and three for boxes. The header row and all others read the same number, and each
  // draws one cell per connection to fit it. The row count includes the header, hence the one
  // added.
  return (
    <div
      style={{ '--connections': connections.length } as CSSProperties}
      className="overflow-hidden rounded-xl bg-card text-note inset-ring inset-ring-border"
    >
      <GridTable aria-label="Models by maker and connection" aria-rowcount={rows.length + 1}>
        <GridRow className="h-9 font-medium text-caption text-muted-foreground">
          <GridHead aria-sort={descending ? 'descending' : 'ascending'} className="ps-1.5">
            <Button
              variant="ghost"
              size="xs"
              onClick={() => setDescending(!descending)}
              className="text-muted-foreground"
            >
              Model
              <ArrowUp
                className={cn(
                  'size-3 transition-transform motion-reduce:transition-none',
                  descending && 'rotate-180',
                )}
              />
            </Button>
          </GridHead>
          {connections.map(({ id, label, provider }) => {
            // Takes the ids from what was found, so during a search the box turns only the matches
            // on this gateway, and its label says so. Without a search it covers every model
            // there, in folded groups as well.
            const ids = found.flatMap((model) => (connectionOf(model) === id ? model.id : []));
            // The head stays when nothing found is on this gateway; only its box goes, so the
            // columns do not shift as somebody types.
            return (
              <GridBoxHead key={id}>
                <ProviderIcon provider={provider} variant="mark" className="size-3.5" />
                <span title={label} className="truncate @max-[30rem]/models:sr-only">
                  {label}
                </span>
                {ids.length > 0 && (
                  <ModelCheckbox
                    label={
                      isSearching
                        ? `Use the models found through ${label}`
                        : `Use all models through ${label}`
                    }
                    ids={ids}
                    isHidden={isHidden}
                    onTurn={onTurn}
                    disabled={disabled}
                  />
                )}
              </GridBoxHead>
            );
          })}
        </GridRow>
        <LongRows plain>{rows}</LongRows>
      </GridTable>
      {!groups.length && (
        <p className="wrap-anywhere px-4 py-8 text-center text-muted-foreground">
          No model matches “{search.trim()}”. Try a maker, like DeepSeek, or part of a name.
        </p>
      )}
    </div>
  );
});
