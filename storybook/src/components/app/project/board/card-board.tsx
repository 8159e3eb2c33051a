/** Cards in columns, which people move by pointer and by keyboard. */
import { type KeyboardEvent, type MouseEvent, memo, useMemo } from 'react';
import { CardChips, hasChips } from '#storybook/src/components/app/project/board/card-chips.tsx';
import type { CardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import { projectRowMeta } from '#storybook/src/components/app/project/looks.ts';
import { shortDate } from '#storybook/src/lib/format-time.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { showFocused } from '#storybook/src/lib/show-focused.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';
import { Kanban, KanbanCard, KanbanColumn } from '#weftkit/bindings/kanban.tsx';

/** It stays the same object: what it holds is read when something happens. */
export type BoardActions = {
  lookOf(id: string): CardLook | undefined;
  /** Which cards of a column are drawn or skipped together. Somebody else who comes or goes changes none. */
  blockOf(id: string): number | undefined;
  open(id: string): void;
  /** Absent where cards can't be moved. */
  pick: ((id: string) => void) | undefined;
  move: ((id: string, status: string) => void) | undefined;
};

type CardBoardProps = {
  readonly columns: readonly { readonly status: string; readonly cards: readonly CardLook[] }[];
  readonly picked: ReadonlySet<string>;
  readonly canMove: boolean;
  readonly act: BoardActions;
};

export function CardBoard({ columns, picked, canMove, act }: CardBoardProps) {
  const lists = useMemo(
    () => Object.fromEntries(columns.map(({ status, cards }) => [status, idsOf(cards)])),
    [columns],
  );
  return (
    <Kanban
      aria-label="Cards board"
      data-agent-confirm="Moves cards as you"
      lists={lists}
      onListsChange={(_, { key, to }) => act.move?.(key, to)}
      disabled={!canMove}
      columnLabel={projectStatus}
      cardLabel={(id) => act.lookOf(id)?.title ?? id}
      className="flex min-h-0 min-w-max flex-1 gap-1.5 px-2 pb-2"
    >
      {({ lists, held }) =>
        columns.map(({ status, cards }) => {
          const shown = lists[status] ?? idsOf(cards);
          return (
            <Column
              key={status}
              {...{ status, cards, shown, picked, act }}
              held={shown.find((id) => id === held)}
            />
          );
        })
      }
    </Kanban>
  );
}

/** The same list each time: the board compares them. */
const ids = new WeakMap<readonly CardLook[], string[]>();

function idsOf(cards: readonly CardLook[]): string[] {
  const known = ids.get(cards) ?? cards.map(({ id }) => id);
  ids.set(cards, known);
  return known;
}

type ColumnProps = Pick<CardBoardProps, 'picked' | 'act'> & {
  status: string;
  cards: readonly CardLook[];
  /** With the card that is on its way, wherever it belongs. */
  shown: readonly string[];
  /** That card, if it is here. */
  held: string | undefined;
};

const Column = memo(function Column({ status, cards, shown, held, picked, act }: ColumnProps) {
  const own = useMemo(() => new Map(cards.map((card) => [card.id, card])), [cards]);
  return (
    <KanbanColumn
      value={status}
      className="flex w-72 shrink-0 flex-col contain-content rounded-lg bg-sidebar data-over:inset-ring-[1.5px] data-over:inset-ring-primary-line"
    >
      <h2 className="flex h-9 shrink-0 items-center gap-2 px-3.5 pt-1.5 font-medium text-note">
        {statusMark(status)}
        <span className="min-w-0 truncate">{projectStatus(status)}</span>
        <span className={projectRowMeta}>{shown.length}</span>
      </h2>
      <div className="scroll-inset flex min-h-0 flex-1 flex-col gap-1.5 overflow-y-auto overscroll-y-contain py-1.5 ps-1.5">
        {!shown.length && <p className="px-2 py-1 text-muted-foreground text-note">No cards</p>}
        {blocksOf(shown, held, act).map(({ key, ids }) => (
          <div
            key={key}
            style={{ containIntrinsicBlockSize: `auto ${CARD_PX * ids.length}px` }}
            className="flex shrink-0 flex-col gap-1.5 [content-visibility:auto] [overflow-clip-margin:6px]"
          >
            {ids.map((id) => {
              const card = own.get(id) ?? act.lookOf(id);
              return card && <Card key={id} card={card} picked={picked.has(id)} act={act} />;
            })}
          </div>
        ))}
      </div>
    </KanbanColumn>
  );
});

/** As most of them are high, with the space between. */
const CARD_PX = 110;

/**
 * The browser skips those blocks that are out of sight. It has to look after each thing that it may skip,
 * in every frame: for a thousand single cards that takes longer than all the rest.
 */
function blocksOf(shown: readonly string[], held: string | undefined, act: BoardActions) {
  const blocks: { key: number; ids: string[] }[] = [];
  for (const id of shown) {
    const last = blocks.at(-1);
    // The one on its way goes with whatever it is among.
    const key = (id === held ? undefined : act.blockOf(id)) ?? last?.key ?? -1;
    if (last?.key === key) last.ids.push(id);
    else blocks.push({ key, ids: [id] });
  }
  return blocks;
}

type CardProps = { card: CardLook; picked: boolean; act: BoardActions };

const Card = memo(function Card({ card, picked, act }: CardProps) {
  const { id, ref, title, status, at } = card;
  const press = (event: MouseEvent) => {
    if (act.pick && (event.shiftKey || event.ctrlKey || event.metaKey)) act.pick(id);
    else act.open(id);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key.toLowerCase() !== 'x' || event.ctrlKey || event.metaKey || event.altKey) return;
    act.pick?.(id);
  };
  return (
    <KanbanCard
      value={id}
      data-card={id}
      data-picked={picked ? '' : undefined}
      aria-label={`Open card ${ref}: ${title}${picked ? ', selected' : ''}`}
      aria-keyshortcuts="X"
      onFocus={showFocused}
      onClick={press}
      onKeyDown={onKeyDown}
      className="focus-visible:-outline-offset-2 block shrink-0 rounded-sm bg-slip px-3 pt-2.5 pb-2.25 text-start shadow-slip data-drag-preview:rotate-[1.5deg] data-dragging:bg-accent data-dragging:shadow-none data-drag-preview:shadow-float data-dragging:*:invisible data-moving:not-data-dragging:ring-2 data-moving:not-data-dragging:ring-ring data-picked:ring-[1.5px] data-picked:ring-primary data-grabbed:ring-2 data-grabbed:ring-ring"
    >
      <span className="flex h-4 items-center gap-1.75 text-caption text-muted-foreground tabular-nums [&_svg]:size-3.5">
        <span className="flex-1 truncate">{ref}</span>
        {statusMark(status)}
      </span>
      <span dir="auto" className="wrap-anywhere mt-1 block w-fit text-pretty font-medium">
        {title}
      </span>
      {hasChips(card) && (
        <span className="mt-1.75 flex flex-wrap gap-1">
          <CardChips card={card} />
        </span>
      )}
      <span className="mt-1.75 block text-caption text-muted-foreground">
        Created {shortDate(at)}
      </span>
    </KanbanCard>
  );
});
