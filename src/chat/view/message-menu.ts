/** What the menu of a message offers, by who wrote it and what it is. */
import { botText, isWorking } from '#backend/records/bot-reply.ts';
import { readWords } from '#common/texts/chat-dialect/snippet.ts';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { attempt, sayError, succeeds } from '#src/lib/backend/failures.ts';
import type { MessageMenuItem } from '#storybook/src/components/app/message/message-menu.tsx';
import { copyText } from '#storybook/src/lib/copy-text.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * False for a line without a reply, so what depends on it, such as Stop and the "Working for" note
 * in the row, can only show on a line that has one.
 */
export const isActive = ({ reply }: ChatLine) => !!reply && isWorking(reply);

/** Nothing where there is nothing to stop, or it isn't the person's to stop. */
export const stopOf = (line: ChatLine, act: ViewActions): (() => void) | undefined =>
  isActive(line) && line.reply && act.canStop(line.authorId, line.reply)
    ? () => void attempt(act.stop(line.id))
    : undefined;

/**
 * Being one's own isn't enough: a reply, a forwarded message, a poll or a join line can't be
 * edited even where mine is set. The menu and the row's toolbar both ask here, so a new exception
 * belongs in this one place.
 */
export const canEdit = ({ mine, reply, forwarded, poll, joined }: ChatLine) =>
  mine && !reply && !forwarded && !poll && !joined;

/** The words of a line; a bot's stand in the parts of its reply. */
export const wordsOf = ({ reply, text }: ChatLine): string => (reply ? botText(reply) : text);

export type MessageText = { id: string; text: string };

/**
 * Entries that don't apply become false or undefined and are dropped at the end, so the order
 * written here is the order in the menu. A plain message of somebody else, with none of the
 * optional actions given, leaves Reply, Mark unread and Copy text.
 */
export function menuOf(line: ChatLine, act: ViewActions): MessageMenuItem[] {
  const { id, mine, pinned, thread, author, authorId } = line;
  const { pin, pinHint, openThread, forward, report, moderate } = act;
  const stop = stopOf(line, act);
  const items: (MessageMenuItem | false | undefined)[] = [
    stop && { label: 'Stop', onSelect: stop },
    { label: 'Reply', onSelect: () => act.reply(line) },
    ticketItem(line, act),
    canEdit(line) && { label: 'Edit', onSelect: () => act.startEdit(id) },
    pin && {
      label: pinned ? 'Unpin message' : 'Pin message',
      confirm: pinned ? 'Unpins this message for everybody' : 'Pins this message for everybody',
      onSelect: () => void togglePin(line, pin),
    },
    !pin && pinHint !== undefined && { label: pinHint, disabled: true, onSelect: () => {} },
    openThread && {
      label: thread ? 'Open thread' : 'Create thread',
      ...(!thread && { confirm: 'Starts a thread here as you' }),
      onSelect: () => openThread(id),
    },
    forward && { label: 'Forward', onSelect: () => forward(line) },
    !mine && { label: 'Mark unread', onSelect: () => void markUnread(line, act) },
    { label: 'Copy text', onSelect: () => void copyLine(line) },
    report &&
      !mine && {
        label: 'Report',
        onSelect: () => report({ id, authorId, name: author.name }),
      },
    (mine || moderate?.(authorId)) && {
      label: 'Delete',
      destructive: true,
      onSelect: (shiftHeld) => act.askDelete(line, shiftHeld),
    },
  ];
  // The arrow is one from which TypeScript infers a type predicate; filter(Boolean) would leave
  // false and undefined in the type.
  return items.filter((item) => !!item);
}

/**
 * An existing ticket comes before making one: it can be opened even where canMake says no.
 */
function ticketItem(line: ChatLine, { tickets }: ViewActions): MessageMenuItem | undefined {
  const ticket = tickets?.ticketOf(line.id);
  if (ticket) {
    return { label: `Open ticket ${ticket.key}`, onSelect: () => tickets?.open(ticket.id) };
  }
  // The optional call can only be truthy when tickets is set, so below this line it is known to be
  // there.
  if (!tickets?.canMake()) return;
  return {
    label: 'Make a ticket',
    confirm: 'Makes a ticket of this message as you',
    onSelect: () => void makeTicket(line, tickets),
  };
}

async function makeTicket(line: ChatLine, { make }: NonNullable<ViewActions['tickets']>) {
  // The fallback needs || and not ??, because a line without words of its own gives an empty
  // string, which has to fall through to the forwarded text.
  const text = wordsOf(line) || line.forwarded?.text || '';
  if (await succeeds(make({ id: line.id, text }))) toast('Ticket made');
}

/**
 * Here pinned is the state that the menu was built with. If it is true, pin is called with false,
 * and both toasts speak of unpinning.
 */
async function togglePin(
  { id, pinned }: ChatLine,
  pin: NonNullable<ViewActions['pin']>,
): Promise<void> {
  try {
    await pin(id, !pinned);
    toast(pinned ? 'Unpinned' : 'Pinned');
  } catch (error) {
    toast.error(sayError(error, `Couldn't ${pinned ? 'unpin' : 'pin'} that.`));
  }
}

async function markUnread({ id }: ChatLine, act: ViewActions) {
  try {
    await act.markUnread(id);
    toast('Marked unread');
  } catch (error) {
    toast.error(sayError(error));
  }
}

async function copyLine(line: ChatLine) {
  try {
    // A forwarded message without words of its own copies the forwarded text, as it does for a
    // ticket.
    await copyText(readWords(wordsOf(line) || line.forwarded?.text || ''));
    toast('Copied');
  } catch {
    toast.error("Couldn't copy. Select the text, or try again.");
  }
}

/**
 * Failures end in a toast here and aren't thrown on, so callers can drop the promise with void.
 */
export async function reactTo(act: ViewActions, id: string, emoji: string) {
  try {
    await act.react(id, emoji);
  } catch (error) {
    toast.error(sayError(error, "Couldn't add your reaction."));
  }
}
