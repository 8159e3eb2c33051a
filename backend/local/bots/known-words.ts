/**
 * A model thinks for minutes. What others write meanwhile, also in another reply of the same bot, isn't
 * written over before it was read.
 */
import type { OpenReply } from '#backend/local/replies/open-reply.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

/** By what was read in a reply: when others had changed it last. */
const known = new WeakMap<OpenReply, Map<string, number>>();

export function noteRead({ reply }: ToolCall, id: string, changedAt: number) {
  const read = known.get(reply) ?? new Map<string, number>();
  known.set(reply, read.set(id, changedAt));
}

/** What a reply hasn't read is known as it was when the reply began. */
export function requireKnown(at: ToolCall, id: string, changedAt: number, read: () => string) {
  const { backend, reply, replyId } = at;
  const begunAt = backend.tables.messages.get(replyId)?.created_at ?? 0;
  if (changedAt <= (known.get(reply)?.get(id) ?? begunAt)) return;
  throw new Refusal(
    409,
    'CHANGED',
    `This was changed since you have read it. Keep what others wrote. It says now:\n${read()}`,
  );
}
