/*
 * Draws one maker's models as a table body: a header row that folds, with a checkbox for each
 * connection that serves any of them, and below it a Row for each model while the group is open.
 * It holds no state: what is open, hidden and searched for comes in as props, and presses go back
 * through onToggle and onTurn. Header and rows both walk the same connections array, which is what
 * keeps their cells in the same columns.
 */
import { ChevronRight } from 'lucide-react';
import { memo } from 'react';
import {
  connectionOf,
  type ModelGroup as Group,
  type ModelRow,
} from '#storybook/src/components/app/model-settings/group-models.ts';
import { Highlight } from '#storybook/src/components/app/model-settings/highlight.tsx';
import {
  type Connection,
  ModelCheckbox,
  type Turning,
} from '#storybook/src/components/app/model-settings/model-checkbox.tsx';
import { ProviderIcon } from '#storybook/src/components/app/sign-in/provider-icon.tsx';
import { brandStyle } from '#storybook/src/lib/brands/model-makers.ts';
import { cn } from '#storybook/src/lib/cn.ts';

/** The brand tints its row; what is chosen has the accent, as everywhere. */
const CELL = 'px-3 [--brand-ink:var(--primary-foreground)] [--brand:var(--primary)]';

/**
 * The starting style fades a row in when it is put into the page; motion-safe leaves that out for
 * people who ask for less motion.
 */
const COMES = 'transition-opacity duration-200 motion-safe:starting:opacity-0';
/**
 * Each row waits a little longer than the one before, up to a limit, so that a long list is not
 * slow to finish. With a step of 22 and a last of 14, the row at index 3 waits 66 ms and every row
 * from index 14 on waits 308 ms.
 */
const comesAt = (index: number, step: number, last: number) => ({
  transitionDelay: `${Math.min(index, last) * step}ms`,
});

type ModelGroupProps = Turning & {
  readonly group: Group;
  /**
   * The place among the groups, used only for the delay of the fade.
   */
  readonly index: number;
  readonly connections: readonly Connection[];
  readonly search: string;
  readonly open: boolean;
  /** Absent while a search holds all groups open. */
  readonly onToggle: ((maker: string) => void) | undefined;
};

/** One maker's models. */
export const ModelGroup = memo((props: ModelGroupProps) => {
  // What is left in turning is just the three Turning props, which are spread onto each checkbox
  // and Row. A prop added to ModelGroupProps has to be taken out here too, or it is passed on with
  // them.
  const { group, index, connections, search, open, onToggle, ...turning } = props;
  const { maker, label, models, rows } = group;
  const { isHidden } = turning;
  // A row counts while at least one of its ids is on, so a model turned off on one of two gateways
  // still counts. With 9 of 12 rows left the header shows "9/12", with all of them just "12", and
  // with none the icon turns grey.
  const left = rows.filter(({ ids }) => ids.some((id) => !isHidden.has(id))).length;
  return (
    <tbody style={brandStyle(maker)} className="border-t first-of-type:border-t-0">
      <tr
        className={cn('bg-[color-mix(in_srgb,var(--brand,transparent)_5%,transparent)]', COMES)}
        style={comesAt(index, 22, 14)}
      >
        <th scope="rowgroup" className="max-w-0 p-0 font-normal">
          <button
            type="button"
            aria-expanded={open}
            onClick={() => onToggle?.(maker)}
            className="flex h-11 w-full items-center gap-2.5 px-3 text-start hover:bg-accent focus-visible:-outline-offset-2"
          >
            <ChevronRight
              className={cn(
                'size-3.5 text-muted-foreground transition-transform motion-reduce:transition-none',
                open ? 'rotate-90' : 'rtl:rotate-180',
              )}
            />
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
        </th>
        {connections.map((connection) => {
          // Taken from models and not from rows, as a row mixes gateways. During a search the
          // group holds only the matches, so the box turns only those on or off.
          const ids = models.flatMap((model) =>
            connectionOf(model) === connection.id ? model.id : [],
          );
          // The cell is drawn even when this connection serves none of the maker's models, or the
          // cells after it would move one column over. Only the box is left out, since with no ids
          // it would show as checked.
          return (
            <td key={connection.id} className={CELL}>
              {ids.length > 0 && (
                <span className="flex justify-end">
                  <ModelCheckbox
                    label={`Use ${label} models through ${connection.label}`}
                    ids={ids}
                    {...turning}
                  />
                </span>
              )}
            </td>
          );
        })}
      </tr>
      {open &&
        rows.map((row, place) => (
          <Row
            key={row.key}
            row={row}
            place={place}
            connections={connections}
            search={search}
            {...turning}
          />
        ))}
    </tbody>
  );
});

type RowProps = Turning &
  Pick<ModelGroupProps, 'connections' | 'search'> & {
    readonly row: ModelRow;
    /**
     * The place within its own group, so the delays start from zero in each group.
     */
    readonly place: number;
  };

function Row({ row, place, connections, search, ...turning }: RowProps) {
  // The name is muted only when every route is off, which is the same test by which the header
  // leaves the row out of its count.
  const isOff = row.ids.every((id) => turning.isHidden.has(id));
  return (
    <tr
      className={cn('group/row border-t hover:bg-accent-faint', COMES)}
      style={comesAt(place, 18, 12)}
    >
      <th scope="row" className="h-9 ps-17 pe-2.5 text-start font-normal">
        <span className={cn('wrap-anywhere', isOff && 'text-muted-foreground')}>
          <Highlight text={row.name} query={search} />
        </span>
        <span className="ms-2 font-mono text-muted-foreground text-tiny opacity-0 transition-opacity group-hover/row:opacity-100 @max-[32rem]/models:hidden">
          {row.ids[0]}
        </span>
      </th>
      {connections.map(({ id, label }) => {
        // Undefined when this gateway does not serve the model. The cell then has a dash with a
        // spoken label in place of a checkbox. When there is a model, the box turns that one id
        // and leaves the row's other routes alone.
        const model = row.routes.get(id);
        return (
          <td key={id} className={CELL}>
            <span className="flex justify-end">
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
            </span>
          </td>
        );
      })}
    </tr>
  );
}
