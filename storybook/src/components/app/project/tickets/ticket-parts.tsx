/** The small things that a ticket shows of itself, in rows and on cards alike. */
import {
  Check,
  GitPullRequest,
  Hand,
  LoaderCircle,
  type LucideIcon,
  TriangleAlert,
  User,
} from 'lucide-react';
import { hash } from '#common/hash.ts';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { projectChip } from '#storybook/src/components/app/project/looks.ts';
import type { RowActions } from '#storybook/src/components/app/project/tickets/row-actions.ts';
import type {
  BotAtWork,
  TicketLook,
} from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';
import { isTicketStatus, ticketStatusLabel } from '#storybook/src/lib/tickets/ticket-status.ts';

export type TicketPartProps = {
  readonly ticket: TicketLook;
  readonly canEdit: boolean;
  /**
   * Has to stay the same object between renders, or the memoized rows and cards draw again.
   */
  readonly act: RowActions;
};

/** These are plain: hundreds of them stand in a list, and share the menus that they open. */
const ROUND =
  'grid size-6 shrink-0 place-items-center rounded-full transition-colors enabled:hover:bg-accent-strong aria-expanded:bg-accent-strong';

/**
 * `data-ticket-status` is what the S key looks for within the ticket before it clicks, so the
 * attribute must stay on the button itself. When the button is disabled, that click does nothing
 * either, and the key obeys the same rule as the mouse.
 */
export const StatusButton = ({ ticket, canEdit, act }: TicketPartProps) => (
  <button
    type="button"
    data-ticket-status=""
    aria-haspopup="menu"
    aria-label={`Status for ${ticket.ref}: ${ticketStatusLabel(ticket.status)}`}
    title="Status (S)"
    disabled={!canEdit || !isTicketStatus(ticket.status)}
    onClick={(press) => act.openStatus(ticket, press)}
    className={ROUND}
  >
    {statusMark(ticket.status)}
  </button>
);

/**
 * The A key finds it by `data-ticket-assignee`. An owner who isn't known shows the empty face,
 * while the label and the tooltip still carry `ownerLabel`.
 */
export const AssigneeButton = ({ ticket, canEdit, act }: TicketPartProps) => (
  <button
    type="button"
    data-ticket-assignee=""
    aria-haspopup="menu"
    aria-label={`Assignee for ${ticket.ref}: ${ticket.ownerLabel}`}
    title={`${ticket.ownerLabel}\nAssign (A)`}
    disabled={!canEdit || !isTicketStatus(ticket.status)}
    onClick={(press) => act.openAssignee(ticket, press)}
    className={ROUND}
  >
    <AssigneeFace assignee={ticket.owner} />
  </button>
);

const AssigneeFace = ({ assignee }: { readonly assignee: Assignee | undefined }) =>
  assignee ? (
    <MemberAvatar member={assignee.member} className="size-5.5" />
  ) : (
    <span className="grid size-5.5 place-items-center rounded-full border-[1.25px] border-input border-dashed text-muted-foreground">
      <User aria-hidden="true" className="size-2.75" />
    </span>
  );

/**
 * There is no `canEdit` here: rows and cards leave the box out altogether when the person can't
 * edit.
 */
type PickBoxProps = Omit<TicketPartProps, 'canEdit'> & { readonly picked: boolean };

/**
 * Shift is read from the click and passed on as `range`. An unpicked box is merely transparent
 * until hover or focus, so it stays reachable by keyboard, and it is always visible on touch
 * screens. The `after` layer makes the area to press larger than the box.
 */
export const PickBox = ({ ticket: { id, ref }, picked, act }: PickBoxProps) => (
  // biome-ignore lint/a11y/useSemanticElements: it has the look of the others, and Shift picks a range
  <button
    type="button"
    role="checkbox"
    aria-checked={picked}
    aria-label={`Select ${ref}`}
    title="Select (X)"
    onClick={({ shiftKey }) => act.pick(id, shiftKey)}
    className={cn(
      'relative grid size-4 shrink-0 place-items-center rounded-xs transition-opacity after:absolute after:-inset-1.5',
      picked
        ? 'bg-primary text-primary-foreground'
        : 'bg-card opacity-0 inset-ring-[1.25px] inset-ring-input focus-visible:opacity-100 group-hover/ticket:opacity-100 pointer-coarse:opacity-100',
    )}
  >
    {picked && <Check aria-hidden="true" className="size-3 stroke-3" />}
  </button>
);

type TicketChipsProps = {
  /**
   * Leave it out where the chips stand within a button, since one button can't hold another.
   */
  readonly ticket: TicketLook;
  /** Opens the chat of the bot that works on it. */
  readonly onOpenChat?: ((bot: BotAtWork) => void) | undefined;
};

export const TicketChips = ({ ticket: { bot, tags, pulls }, onOpenChat }: TicketChipsProps) => (
  <>
    {bot && <BotChip bot={bot} onOpenChat={onOpenChat} />}
    {tags.map(({ id, name }) => (
      <span key={id} className={projectChip}>
        <span aria-hidden="true" className={cn('size-1.75 shrink-0 rounded-full', toneOf(id))} />
        <span dir="auto" className="truncate">
          {name}
        </span>
      </span>
    ))}
    {pulls && (
      <span className={projectChip}>
        <GitPullRequest aria-hidden="true" />
        {pulls}
      </span>
    )}
  </>
);

/**
 * As a `Record` over the states, it fails to type-check when a state is added without an icon. The
 * spinner stands still for people who prefer reduced motion.
 */
const AT_WORK: Record<BotAtWork['state'], [LucideIcon, string]> = {
  working: [LoaderCircle, 'animate-spin text-primary motion-reduce:animate-none'],
  waiting: [Hand, ''],
  error: [TriangleAlert, 'text-destructive'],
};

function BotChip({ bot, onOpenChat }: { bot: BotAtWork } & Pick<TicketChipsProps, 'onOpenChat'>) {
  const { name, state, text, hasChat } = bot;
  const [Icon, look] = AT_WORK[state];
  const content = (
    <>
      <Icon aria-hidden="true" className={look} />
      <span dir="auto" className="truncate">
        {text}
      </span>
    </>
  );
  const title = `${name}: ${text}`;
  // It takes both a handler and a chat to make the chip a button; otherwise it is plain text with
  // the same look and tooltip.
  if (!onOpenChat || !hasChat) {
    return (
      <span title={title} className={projectChip}>
        {content}
      </span>
    );
  }
  return (
    <button
      type="button"
      title={`${title}. Open chat`}
      onClick={() => onOpenChat(bot)}
      className={cn(projectChip, 'inset-ring-edge transition-colors hover:bg-accent')}
    >
      {content}
    </button>
  );
}

/**
 * The class names are written out whole because Tailwind finds them by scanning the source; names
 * put together at run time would get no styles.
 */
const TONES = ['bg-primary', 'bg-online', 'bg-idle', 'bg-destructive', 'bg-pointer-line'];

/**
 * Chosen by the tag's id, so a tag keeps its colour when it is renamed. A hash of 12 gives 12 % 5
 * = 2, which is `bg-idle`. Different tags can share a colour, and adding or moving tones recolours
 * existing tags.
 */
const toneOf = (tagId: string) => TONES[hash(tagId) % TONES.length];
