/*
 * Draws a ticket as a row of a list or as a card on a board, from the same small parts and without
 * state. Clicks and keys go through `act`, and the selection comes back as `picked`. The
 * `data-ticket` and `data-ticket-open` attributes are more than labels: `ticketKeys` uses them to
 * move focus between tickets and to find the buttons of the current one. Both components are
 * memoized, so they skip drawing only as long as `ticket` and `act` remain the same objects.
 */
import { memo } from 'react';
import {
  projectChip,
  projectRowMeta,
  refColumn,
} from '#storybook/src/components/app/project/looks.ts';
import { ticketKeys } from '#storybook/src/components/app/project/tickets/row-actions.ts';
import {
  AssigneeButton,
  PickBox,
  StatusButton,
  TicketChips,
  type TicketPartProps,
} from '#storybook/src/components/app/project/tickets/ticket-parts.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { shortDate } from '#storybook/src/lib/format-time.ts';
import { showFocused } from '#storybook/src/lib/show-focused.ts';

type TicketRowProps = TicketPartProps & {
  /**
   * Passed in as a plain boolean, so picking one ticket draws that one again and not its
   * neighbours.
   */
  readonly picked: boolean;
  /** It is a part of the one above. */
  readonly nested?: boolean;
};

/** One ticket of a list. */
export const TicketRow = memo(({ ticket, picked, nested, canEdit, act }: TicketRowProps) => {
  // The button's label is just the reference and title, so a screen reader isn't read all the
  // chips on every step through the list.
  const { id, ref, title, status, at, parts } = ticket;
  // `data-picked` is undefined rather than false, since React would write out "false" and the
  // selectors would still match. They look for picked neighbours and flatten the corners between
  // them, so a run of picked rows looks like one block. The chips get no `onOpenChat` because they
  // stand inside the button that opens the ticket.
  return (
    <li
      data-ticket={id}
      data-picked={picked || undefined}
      className={cn(
        'group/ticket flex min-h-9.5 items-center gap-2.5 rounded-md px-2.5 [&>[data-ticket-status]]:-mx-1',
        picked
          ? 'bg-primary-soft [[data-picked]+&]:rounded-t-none has-[+[data-picked]]:rounded-b-none'
          : 'hover:bg-accent-faint',
        nested && 'ps-9',
      )}
    >
      {canEdit && <PickBox ticket={ticket} picked={picked} act={act} />}
      <span className={`${projectRowMeta} ${refColumn}`}>{ref}</span>
      <StatusButton ticket={ticket} canEdit={canEdit} act={act} />
      <button
        type="button"
        data-ticket-open=""
        aria-label={`${ref} ${title}`}
        aria-keyshortcuts="J K X"
        onClick={() => act.open(id)}
        onKeyDown={ticketKeys(id, act)}
        className="focus-visible:-outline-offset-2 flex min-h-9.5 min-w-0 flex-1 items-center gap-1.5 rounded-sm text-start"
      >
        <span
          dir="auto"
          className={cn('me-1 min-w-0 truncate', status === 'done' && 'text-muted-foreground')}
        >
          {title}
        </span>
        {parts && <span className={`${projectChip} tabular-nums`}>{parts}</span>}
        <span className="flex min-w-0 shrink-[2] items-center gap-1.5 overflow-hidden empty:hidden @max-xl:hidden [&>:has(.truncate)]:shrink">
          <TicketChips ticket={ticket} />
        </span>
      </button>
      <AssigneeButton ticket={ticket} canEdit={canEdit} act={act} />
      <time
        dateTime={new Date(at).toISOString()}
        className="min-w-11 shrink-0 text-end text-caption text-muted-foreground tabular-nums @max-md:hidden"
      >
        {shortDate(at)}
      </time>
    </li>
  );
});

/** The same ticket on a board. */
export const TicketCard = memo(({ ticket, picked, canEdit, act }: TicketRowProps) => {
  const { id, ref, title, at, bot, tags, pulls } = ticket;
  // The chips stand beside the open button here, not in it, so the bot's chip can be a button too.
  // `act.openChat` is handed over on its own and must work without `this`. The condition around
  // the chips names the three things that `TicketChips` draws; a new kind of chip has to be added
  // there as well, or a card with nothing else won't show it. Tags are checked by length because
  // an empty array counts as true and would leave an empty gap.
  return (
    <li
      data-ticket={id}
      className={cn(
        'group/ticket rounded-sm bg-slip px-3 pt-2 pb-2.25 shadow-slip',
        picked && 'ring-[1.5px] ring-primary',
      )}
    >
      <div className="flex items-center gap-2">
        <span className="flex-1 text-caption text-muted-foreground tabular-nums">{ref}</span>
        {canEdit && <PickBox ticket={ticket} picked={picked} act={act} />}
        <AssigneeButton ticket={ticket} canEdit={canEdit} act={act} />
      </div>
      <div className="-ms-1 mt-0.5 flex items-start gap-1.5">
        <StatusButton ticket={ticket} canEdit={canEdit} act={act} />
        <button
          type="button"
          data-ticket-open=""
          dir="auto"
          aria-label={`${ref} ${title}`}
          aria-keyshortcuts="J K X"
          onFocus={showFocused}
          onClick={() => act.open(id)}
          onKeyDown={ticketKeys(id, act)}
          className="wrap-anywhere min-w-0 flex-1 text-pretty rounded-xs py-0.5 text-start font-medium"
        >
          {title}
        </button>
      </div>
      {(bot || tags.length > 0 || pulls) && (
        <div className="mt-1.75 flex flex-wrap gap-1">
          <TicketChips ticket={ticket} onOpenChat={act.openChat} />
        </div>
      )}
      <p className="mt-1.75 text-caption text-muted-foreground">Created {shortDate(at)}</p>
    </li>
  );
});
