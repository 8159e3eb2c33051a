import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What people answered when they asked a bot: the reply does that to these messages. */
export function answeredMessages(
  { messages }: Tables,
  reply: MessageRow | undefined,
): MessageRow[] {
  const { earlier_ids = [], request_id = '' } = reply ?? {};
  return [...earlier_ids, request_id].flatMap((id) => {
    const answered = messages.get(messages.get(id)?.reply_to ?? '');
    return answered && !answered.removed_at ? answered : [];
  });
}
