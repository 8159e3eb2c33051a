// biome-ignore-all lint/a11y/useSemanticElements: the cells of a table can't be buttons
// biome-ignore-all lint/a11y/useFocusableInteractive: the search field keeps the focus
import { memo, type Ref } from 'react';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import {
  type Cell,
  COLUMNS,
  type EmojiRow,
  type EmojiRows,
  HEADING_PX,
  ROW_PX,
} from '#storybook/src/lib/emoji/emoji-rows.ts';

// The popover is never higher.
const VIEW_PX = 344;
/** Rows are drawn this far ahead, and anew only after scrolling half as far. */
const AHEAD_PX = 4 * ROW_PX;

type EmojiGridProps = {
  readonly id: string;
  readonly layout: EmojiRows;
  readonly active: Cell | undefined;
  readonly onPoint: (cell: Cell) => void;
  readonly onPick: (emoji: string) => void;
  /** About how far the list is scrolled, in pixels. */
  readonly scrolled: number;
  readonly onScroll: (scrolled: number) => void;
  /** What scrolls. */
  readonly ref: Ref<HTMLDivElement>;
};

export const cellId = (gridId: string, { row, column }: Cell) => `${gridId}-${row}-${column}`;

/** Thousands of emoji, of which only those near the view are drawn. */
export function EmojiGrid({
  id,
  layout,
  active,
  scrolled,
  onScroll,
  ref,
  ...acts
}: EmojiGridProps) {
  const isNear = ({ top, height = ROW_PX }: { readonly top: number; readonly height?: number }) =>
    top + height > scrolled - AHEAD_PX && top < scrolled + VIEW_PX + AHEAD_PX;
  return (
    <div
      ref={ref}
      tabIndex={-1}
      onScroll={({ currentTarget: { scrollTop } }) =>
        onScroll(scrollTop - (scrollTop % (AHEAD_PX / 2)))
      }
      className="min-h-0 flex-1 select-none overflow-x-hidden overflow-y-auto overscroll-contain pb-2 outline-hidden [scrollbar-gutter:stable]"
    >
      <div
        id={id}
        role="grid"
        aria-label="Emoji"
        aria-rowcount={layout.rows.length}
        aria-colcount={COLUMNS}
        className="relative"
        style={{ height: layout.height }}
      >
        {layout.groups.filter(isNear).map((group) => (
          <div
            key={group.top}
            role="rowgroup"
            aria-label={group.label}
            className="absolute inset-x-0"
            style={{ top: group.top, height: group.height }}
          >
            {group.label && (
              <div
                aria-hidden="true"
                className="sticky top-0 z-1 bg-popover px-3.5 pt-2 pb-1 font-medium text-caption text-muted-foreground"
                style={{ height: HEADING_PX }}
              >
                {group.label}
              </div>
            )}
            {group.rows.filter(isNear).map((row) => (
              <Row
                key={row.index}
                gridId={id}
                row={row}
                top={row.top - group.top}
                active={active?.row === row.index ? active.column : -1}
                {...acts}
              />
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}

type RowProps = Pick<EmojiGridProps, 'onPoint' | 'onPick'> & {
  readonly gridId: string;
  readonly row: EmojiRow;
  readonly top: number;
  /** The column of the active emoji, if it is in this row. */
  readonly active: number;
};

const Row = memo(function Row({ gridId, row, top, active, onPoint, onPick }: RowProps) {
  return (
    <div
      role="row"
      aria-rowindex={row.index + 1}
      className="absolute flex px-2.5"
      style={{ top, height: ROW_PX }}
    >
      {row.emoji.map(({ emoji, label }, column) => {
        const cell = { row: row.index, column };
        return (
          <button
            key={emoji}
            id={cellId(gridId, cell)}
            type="button"
            role="gridcell"
            aria-label={label}
            aria-colindex={column + 1}
            aria-selected={column === active}
            tabIndex={-1}
            // The field keeps the focus.
            onPointerDown={(event) => event.preventDefault()}
            // Rows that scroll beneath a resting pointer aren't meant.
            onPointerMove={() => column !== active && onPoint(cell)}
            onClick={() => onPick(emoji)}
            className="grid size-8.5 shrink-0 place-items-center rounded-md text-heading leading-none outline-hidden aria-selected:bg-accent-strong"
          >
            <Emoji emoji={emoji} />
          </button>
        );
      })}
    </div>
  );
});
