import type { Doc } from 'yjs';
import { editTicket, recordsOf } from '#backend/local/projects/work-records.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { MAX_TICKET_DETAIL } from '#backend/records/project.ts';
import { nodeIn } from '#common/card-text/card-document.ts';
import { showsCardText, writeCardText } from '#common/card-text/card-text.ts';
import { createSavedTexts, noteSaved } from '#common/card-text/saved-texts.ts';

/** Puts what somebody wrote in a ticket's shared text into its description, in their name. */
export function saveCardText(backend: Backend, surface: string, doc: Doc, by: string) {
  const [, groupId = '', key] = surface.split(':');
  const ticket = recordsOf(backend.tables, groupId).find((record) => record.key === key);
  if (ticket?.kind !== 'goal') return;
  const { detail: stored } = ticket;
  const node = nodeIn(doc);
  // What a bot, say, has written there alone meanwhile isn't replaced.
  if (showsCardText(node, stored) || !createSavedTexts(doc, stored).has(stored)) return;
  const detail = writeCardText(node, stored).slice(0, MAX_TICKET_DETAIL);
  backend.records.together(() => editTicket(backend, ticket, { detail }, by));
  noteSaved(doc, detail);
}
