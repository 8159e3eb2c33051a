/** Replies of bots that are still being written. */

import { change, tellArrival } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';

/** Ends a reply, whatever it was doing: no step runs on, and nothing waits for a decision. */
export function endReply(backend: Backend, id: string, outcome: Partial<BotReply>) {
  const row = backend.tables.messages.get(id);
  if (row?.kind !== 'bot' || !isUnfinished(row)) return;
  const parts = row.data.parts.map(stopPart);
  const data = { ...row.data, ...outcome, parts, ended: backend.now() };
  backend.records.together(() => {
    change(backend, id, { data });
    const ended = { ...row, data };
    tellArrival(backend, ended);
    backend.events.replied.emit(ended);
  });
}

function stopPart(part: ReplyPart): ReplyPart {
  if (part.type === 'step' && part.status === 'running') return { ...part, status: 'stopped' };
  if (part.type === 'screen_call' && part.status !== 'done') return { ...part, status: 'error' };
  if (part.type === 'approval' && part.status === 'pending') return { ...part, status: 'refused' };
  return part;
}
