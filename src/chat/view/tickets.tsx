/** Tickets that were made from messages, in the chats of a project. */
import type { MessageText } from '#src/chat/view/message-menu.ts';
import { TicketChip } from '#storybook/src/components/app/message/chips.tsx';

type MessageTicket = { id: string; key: string; title: string; status: string };

/** What a project brings to its chats. It stays the same for as long as a pane shows. */
export type ChatTickets = {
  canMake(): boolean;
  make(message: MessageText): Promise<unknown>;
  /** The ticket that was made from a message, as it is now. */
  ticketOf(messageId: string): MessageTicket | undefined;
  /** The same for a row, which is drawn again when that changes. */
  useTicketOf(messageId: string): MessageTicket | undefined;
  open(ticketId: string): void;
};

type MessageTicketChipProps = { tickets: ChatTickets; messageId: string };

export function MessageTicketChip({ tickets, messageId }: MessageTicketChipProps) {
  const ticket = tickets.useTicketOf(messageId);
  if (!ticket) return null;
  const { id, key, title, status } = ticket;
  return (
    <TicketChip ticketKey={key} title={title} status={status} onOpen={() => tickets.open(id)} />
  );
}
