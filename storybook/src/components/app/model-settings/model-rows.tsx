/** The rows of the grid: one for each maker, and below it one for each model. */
import { memo } from 'react';
import {
  GridCell,
  GridRow,
  GridRowHead,
} from '#storybook/src/components/app/model-settings/grid-parts.tsx';
import {
  connectionOf,
  type ModelGroup,
  type ModelRow,
} from '#storybook/src/components/app/model-settings/group-models.ts';
import { Highlight } from '#storybook/src/components/app/model-settings/highlight.tsx';
import {
  type Connection,
  ModelCheckbox,
  type Turning,
} from '#storybook/src/components/app/model-settings/model-checkbox.tsx';
import { ProviderIcon } from '#storybook/src/components/app/provider-icon.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { brandStyle } from '#storybook/src/lib/brands/model-makers.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * Given only to rows that have a comes value; a row that is mounted for another reason shows at
 * once.
 */
const COMES = 'transition-opacity duration-200 motion-safe:starting:opacity-0';
/**
 * The delay stops growing at last: a maker row waits at most 14 × 22 = 308 ms and a model line at
 * most 12 × 18 = 216 ms. With the 200 ms fade, both end within the COMING_MS of the grid, which
 * has to stay longer than that if these numbers grow.
 */
const comesAt = (place: number, step: number, last: number) => ({
  transitionDelay: `${Math.min(place, last) * step}ms`,
});

/**
 * What both kinds of row get. The rows are memoised, so these values should keep their identity
 * between renders unless they have really changed.
 */
type Common = Turning & {
  readonly connections: readonly Connection[];
  readonly search: string;
  /** Which of those that come in together it is; absent for what was there, or is scrolled to. */
  readonly comes: number | undefined;
};

type MakerRowProps = Common & {
  readonly group: ModelGroup;
  readonly open: boolean;
  /** Absent while a search holds all groups open. */
  readonly onToggle: ((maker: string) => void) | undefined;
};

/**
 * memo compares the props one by one, so a row is skipped as long as group, toggle and the others
 * are the same objects. A change of the hidden ids brings a new set and so draws all rows again,
 * which they need for their counts and boxes.
 */
export const MakerRow = memo((props: MakerRowProps) => {
  // search and comes are taken out here so that turning holds only what a checkbox takes.
  const { group, connections, search, comes, open, onToggle, ...turning } = props;
  const { maker, label, models, rows } = group;
  // Counts models and not routes: a row with two gateways is one, and stays in the count until
  // both are off.
  const left = rows.filter(({ ids }) => ids.some((id) => !turning.isHidden.has(id))).length;
  // comes is compared with undefined because 0 is a real place, that of the first row. When it is
  // absent, the spread of false adds nothing to the style.
  return (
    <GridRow
      style={{ ...brandStyle(maker), ...(comes !== undefined && comesAt(comes, 22, 14)) }}
      className={cn(
        'border-t bg-[color-mix(in_srgb,var(--brand,transparent)_5%,transparent)]',
        comes !== undefined && COMES,
      )}
    >
      <GridRowHead>
        <button
          type="button"
          aria-expanded={open}
          onClick={() => onToggle?.(maker)}
          className="flex h-11 w-full items-center gap-2.5 px-3 text-start hover:bg-accent focus-visible:-outline-offset-2"
        >
          <FoldArrow />
          <ProviderIcon
            provider={maker}
            variant="tile"
            className={cn(!left && 'opacity-50 grayscale')}
          />
          <span className="truncate font-medium">
            <Highlight text={label} query={search} />
          </span>
          <span className="text-caption text-muted-foreground tabular-nums">
            {left === rows.length ? left : `${left}/${rows.length}`}
          </span>
        </button>
      </GridRowHead>
      {connections.map((connection) => {
        // The ids of this maker's models on one gateway. A search has already narrowed
        // group.models, so a press on the box leaves models that were not found as they are.
        const ids = models.flatMap((model) =>
          connectionOf(model) === connection.id ? model.id : [],
        );
        // An empty cell still holds its column, as the grid places cells by their order alone.
        return (
          <GridCell key={connection.id}>
            {ids.length > 0 && (
              <ModelCheckbox
                label={`Use ${label} models through ${connection.label}`}
                ids={ids}
                {...turning}
              />
            )}
          </GridCell>
        );
      })}
    </GridRow>
  );
});

/**
 * Carries the row alone and not its group, so a line depends on nothing else of its maker.
 */
type ModelLineProps = Common & { readonly row: ModelRow };

/**
 * Takes its row object from groupModels, which makes new ones each time it runs. A new search or
 * order therefore draws the lines again, while folding another group leaves them alone.
 */
export const ModelLine = memo(({ row, connections, search, comes, ...turning }: ModelLineProps) => {
  // ids holds at least the model that opened the row, so this is not true merely for want of ids.
  const isOff = row.ids.every((id) => turning.isHidden.has(id));
  return (
    <GridRow
      style={comes === undefined ? undefined : comesAt(comes, 18, 12)}
      className={cn(
        'group/row min-h-9 border-t hover:bg-accent-faint',
        comes !== undefined && COMES,
      )}
    >
      <GridRowHead className="py-1.5 ps-17 pe-2.5">
        <span className={cn('wrap-anywhere', isOff && 'text-muted-foreground')}>
          <Highlight text={row.name} query={search} />
        </span>
        <span className="ms-2 font-mono text-muted-foreground text-tiny opacity-0 transition-opacity group-hover/row:opacity-100 @max-[32rem]/models:hidden">
          {row.ids[0]}
        </span>
      </GridRowHead>
      {connections.map(({ id, label }) => {
        // Looks the model up by connection id and not by position, so the columns may stand in any
        // order. A dash stands for a gateway without this model.
        const model = row.routes.get(id);
        return (
          <GridCell key={id}>
            {model ? (
              <ModelCheckbox
                label={`Use ${row.name} through ${label}`}
                ids={[model.id]}
                {...turning}
              />
            ) : (
              <span
                role="img"
                aria-label={`Not on ${label}`}
                className="w-4.5 text-center text-muted-foreground"
              >
                –
              </span>
            )}
          </GridCell>
        );
      })}
    </GridRow>
  );
});
