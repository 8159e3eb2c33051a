import { type BotReply, isWorking, type ReplyPart } from '#backend/records/bot-reply.ts';
import type { MessageRecord } from '#backend/records/message.ts';

/**
 * What one end of a socket has sent or heard of the replies that bots are writing.
 *
 * A reply changes ten times a second and may hold long outputs. So parts that stay as they are go over
 * a socket once: both ends remember them, until the reply is finished.
 */
export function createSentParts() {
  const known = new Map<string, readonly ReplyPart[]>();

  /** Remembers the parts of a reply, as far as more of it is to come. Gives those from before. */
  function remember({ id }: MessageRecord, reply: BotReply) {
    const before = known.get(id);
    if (isWorking(reply)) known.set(id, reply.parts);
    else known.delete(id);
    return before;
  }

  return {
    /** For sending: null stands for what the other end has. */
    shorten(record: MessageRecord): MessageRecord {
      if (record.kind !== 'bot') return record;
      const { data } = record;
      const before = remember(record, data);
      if (!before) return record;
      const parts = data.parts.map((part, index) => (part === before[index] ? null : part));
      return { ...record, data: { ...data, parts: parts as ReplyPart[] } };
    },

    /** For what has come in. */
    complete(record: MessageRecord): MessageRecord {
      if (record.kind !== 'bot' || !Array.isArray(record.data?.parts)) return record;
      const before = known.get(record.id) ?? [];
      const parts = record.data.parts.flatMap((part, index) => part ?? before[index] ?? []);
      const data = { ...record.data, parts };
      remember(record, data);
      return { ...record, data };
    },
  };
}
