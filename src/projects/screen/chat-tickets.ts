/*
 * Gives the chat what it needs to turn messages into tickets: whether it may, how to make one,
 * which ticket a message has, and how to open it.
 */
import { useMemo } from 'react';
import { MAX_TICKET_DETAIL, MAX_TICKET_TITLE } from '#backend/records/project.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import type { MessageText } from '#src/chat/view/message-menu.ts';
import type { ChatTickets } from '#src/chat/view/tickets.tsx';
import { makeTicket } from '#src/projects/changes/changes.ts';
import { getProject, useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { openTicket } from '#src/projects/where/where.ts';

/** What a message says as a ticket: its first line is the title. */
function ticketFromMessage(text: string) {
  // 'Mend lamp' alone gives a title and no detail; with a second line, the detail is the whole
  // text, first line included.
  const lines = text.trim().split('\n');
  const title = snippet(lines[0] ?? '')
    .slice(0, MAX_TICKET_TITLE)
    .trim();
  return {
    title: title || 'Ticket from chat',
    detail: lines.length > 1 ? text.trim().slice(0, MAX_TICKET_DETAIL) : '',
  };
}

const chatTickets = (groupId: string): ChatTickets => ({
  // getProject is read at the moment of the call, so the memoized object doesn't go stale;
  // useTicketOf is the one that draws anew on changes.
  canMake: () => getProject(groupId).isEditable,
  make: ({ id: messageId, text }: MessageText) =>
    makeTicket({ groupId, messageId, status: 'open', ...ticketFromMessage(text) }),
  ticketOf: (messageId) => getProject(groupId).ticketOf(messageId),
  useTicketOf: (messageId) => useProject(groupId, (project) => project.ticketOf(messageId)),
  open: (id) => moveIn(groupId, (where) => openTicket(where, id)),
});

/** The same object for as long as the project is open. */
export const useChatTickets = (groupId: string) => useMemo(() => chatTickets(groupId), [groupId]);
