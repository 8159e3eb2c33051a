/** Many tickets at once, as a list or as a board. */
import { Plus } from 'lucide-react';
import {
  type ProjectRecord,
  TICKET_STATUSES,
  type TicketStatus,
} from '#backend/records/project.ts';
import { groupBy } from '#common/group-by.ts';
import { ProjectBoardColumn } from '#storybook/src/components/app/project/project-board-column.tsx';
import { ProjectSection } from '#storybook/src/components/app/project/project-section.tsx';
import type { RowActions } from '#storybook/src/components/app/project/tickets/row-actions.ts';
import {
  nestedTickets,
  type TicketLook,
} from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import {
  TicketCard,
  TicketRow,
} from '#storybook/src/components/app/project/tickets/ticket-row.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { ticketStatusGroups } from '#storybook/src/lib/tickets/filter.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';
import { isTicketStatus, ticketStatusLabel } from '#storybook/src/lib/tickets/ticket-status.ts';

/**
 * The list and the board need both arrays: the full one settles which block a ticket belongs to,
 * the other what is drawn.
 */
type TicketViewProps = {
  /** All of them, the newest first. */
  readonly tickets: readonly ProjectRecord[];
  /** Of those that show. */
  readonly looks: readonly TicketLook[];
  /**
   * Ids of tickets, looked up once per row or card.
   */
  readonly picked: ReadonlySet<string>;
  readonly canEdit: boolean;
  readonly act: RowActions;
};

/**
 * So many tickets, whatever their status. The browser skips those blocks that are out of sight; to look
 * after a thousand single rows would take longer than all the rest.
 */
const BLOCK = 32;

/** Counted from the oldest: new ones come on top, and the others stay in their block. */
const blocksOf = (tickets: readonly ProjectRecord[]) =>
  new Map(tickets.map(({ id }, place) => [id, Math.floor((tickets.length - place) / BLOCK)]));

/**
 * The height that a skipped block is taken to have, so that the scrollbar stays about right. With
 * auto, the browser prefers the size it last drew the block at; the estimate counts until there is
 * one. A block of 32 single rows at 38px is taken for 1216px.
 */
const skipped = (px: number) => ({ containIntrinsicBlockSize: `auto ${px}px` });

type TicketListProps = TicketViewProps & {
  /**
   * The pressed button comes along as the opener, with the status of the section that it stands
   * in.
   */
  readonly onNew: (opener: HTMLElement, status: TicketStatus) => void;
};

/**
 * Height of one row in pixels, used only to estimate blocks that are not drawn yet. If the look of
 * a row changes, this has to follow, or the scrollbar jumps more.
 */
const ROW_PX = 38;

/** Picked rows next to each other look like one, also from block to block. */
const JOINED =
  '[&:has(+ul>[data-picked]:first-child)>[data-picked]:last-child]:rounded-b-none [:has(>[data-picked]:last-child)+&>[data-picked]:first-child]:rounded-t-none';

/**
 * Draws one section per status group, each split into blocks of rows. What shows comes from the
 * looks, while parents and blocks are worked out from all tickets, so filtering does not move a
 * ticket to another block.
 */
export function TicketList({ looks, tickets, picked, canEdit, act, onNew }: TicketListProps) {
  // Maps each ticket to its parent, also for tickets that the filter leaves out.
  const parents = new Map(tickets.map(({ id, parentId }) => [id, parentId]));
  // With 100 tickets, the newest gets floor(100 / 32) = 3 and the oldest floor(1 / 32) = 0. One
  // more on top raises the length and every place by one, so the older ones keep their numbers and
  // React keeps their blocks.
  const blocks = blocksOf(tickets);
  // Shared by top rows and the parts beneath them, which differ only in the nested flag.
  const row = (ticket: TicketLook, nested = false) => (
    <TicketRow
      key={ticket.id}
      ticket={ticket}
      nested={nested}
      picked={picked.has(ticket.id)}
      canEdit={canEdit}
      act={act}
    />
  );
  return ticketStatusGroups(looks, TICKET_STATUSES).map(({ status, tickets: own }) => {
    const label = ticketStatusLabel(status);
    // Nesting comes before grouping, and only the upper ticket is asked for its block. Its parts
    // go where it goes, even if their own ids belong to another block, so no family is torn apart.
    const rows = groupBy(
      nestedTickets(own, (id) => parents.get(id)),
      ({ ticket }) => blocks.get(ticket.id),
    );
    // The count is that of the whole status group, taken before nesting. The button for a new
    // ticket needs the right to edit and a known status, since onNew takes no other.
    return (
      <ProjectSection
        key={status}
        band
        label={label}
        icon={statusMark(status)}
        count={own.length}
        action={
          canEdit &&
          isTicketStatus(status) && (
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label={`New ${label} ticket`}
              title="New ticket"
              onClick={({ currentTarget }) => onNew(currentTarget, status)}
            >
              <Plus />
            </Button>
          )
        }
      >
        <div className="py-0.5">
          {Array.from(rows, ([block, each]) => {
            // Parts come right after their ticket as rows of the same list. A ticket with two
            // parts makes three lines, so the block is estimated at 3 × 38 = 114px.
            const lines = each.flatMap(({ ticket, parts }) => [
              row(ticket),
              ...parts.map((part) => row(part, true)),
            ]);
            return (
              <ul
                key={block}
                style={skipped(ROW_PX * lines.length)}
                className={`[content-visibility:auto] ${JOINED}`}
              >
                {lines}
              </ul>
            );
          })}
        </div>
      </ProjectSection>
    );
  });
}

type TicketBoardProps = TicketViewProps & {
  /** Empty columns that the person wants to see. */
  readonly shown: readonly string[];
  /**
   * Asks for a hidden column to be shown. The board does not remember this itself: the column
   * appears once the status comes back in the shown list.
   */
  readonly onShow: (status: string) => void;
};

/** As most of them are high, with the space between. */
const CARD_PX = 110;

/**
 * Draws a column per status that has tickets or was asked for, and lists the remaining known
 * statuses at the end as buttons. Unlike the list, it does not nest: a part gets a card of its
 * own, in the column of its own status.
 */
export function TicketBoard(props: TicketBoardProps) {
  const { tickets: all, looks, picked, canEdit, act, shown, onShow } = props;
  const blocks = blocksOf(all);
  // Looked up by status below; a status without an entry has no tickets to show.
  const groups = new Map(
    ticketStatusGroups(looks, TICKET_STATUSES).map(({ status, tickets }) => [status, tickets]),
  );
  // A known status is hidden when it has no group and nobody asked for it. If only one status has
  // tickets and another is in the shown list, those two get columns and the rest land here.
  const hidden = TICKET_STATUSES.filter((each) => !groups.has(each) && !shown.includes(each));
  // Known statuses come first in their fixed order, then those that only the tickets have; the set
  // drops the repeats. An unknown status can't be among the hidden ones, so its tickets keep a
  // column. The cast only lets includes take such a string.
  const columns = [...new Set([...TICKET_STATUSES, ...groups.keys()])].filter(
    (status) => !(hidden as readonly string[]).includes(status),
  );
  return (
    <section
      aria-label="Ticket board"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
      tabIndex={0}
      className="focus-visible:-outline-offset-2 flex min-h-0 flex-1 items-start gap-1.5 overflow-auto overscroll-contain rounded-b-xl p-2"
    >
      {columns.map((status) => {
        // A column that was asked for may have no group; it is drawn empty with a count of 0.
        const tickets = groups.get(status) ?? [];
        // Names the column for assistive technology. The status is checked first, because a ticket
        // may carry one that isn't among the known ones.
        const name = isTicketStatus(status) ? projectStatus(status) : 'Other status (read only)';
        return (
          <ProjectBoardColumn
            key={status}
            aria-label={`${name} column`}
            label={ticketStatusLabel(status)}
            icon={statusMark(status)}
            count={tickets.length}
          >
            <div className="flex flex-col gap-1.5">
              {Array.from(
                groupBy(tickets, ({ id }) => blocks.get(id)),
                ([block, each]) => (
                  <ul
                    key={block}
                    style={skipped(CARD_PX * each.length)}
                    className="flex flex-col gap-1.5 [content-visibility:auto] [overflow-clip-margin:6px]"
                  >
                    {each.map((ticket) => (
                      <TicketCard
                        key={ticket.id}
                        ticket={ticket}
                        picked={picked.has(ticket.id)}
                        canEdit={canEdit}
                        act={act}
                      />
                    ))}
                  </ul>
                ),
              )}
            </div>
          </ProjectBoardColumn>
        );
      })}
      {hidden.length > 0 && (
        <section aria-label="Hidden columns" className="w-52 shrink-0 p-2">
          <h2 className="flex h-7 items-center px-1.5 font-medium text-muted-foreground text-note">
            Hidden columns
          </h2>
          {hidden.map((status) => (
            <button
              key={status}
              type="button"
              aria-label={`Show the ${projectStatus(status)} column`}
              onClick={() => onShow(status)}
              className="flex h-8 w-full items-center gap-2 rounded-md px-1.5 text-note transition-colors hover:bg-accent"
            >
              {statusMark(status)}
              <span className="flex-1 text-start">{projectStatus(status)}</span>
              <span className="text-caption text-muted-foreground">0</span>
            </button>
          ))}
        </section>
      )}
    </section>
  );
}
