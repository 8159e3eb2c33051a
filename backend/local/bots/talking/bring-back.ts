import { tellConversation } from '#backend/local/people/conversations.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** A conversation that was put aside is back once somebody writes there. */
export function bringBack(backend: Backend, dmId: string) {
  const { conversations } = backend.tables;
  const conversation = conversations.get(dmId);
  if (!conversation?.archived) return;
  conversations.patch(dmId, { archived: false });
  tellConversation(backend, conversation.people);
}
