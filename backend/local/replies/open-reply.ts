import { setTimeout as wait } from 'node:timers/promises';
import { change } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';

export type OpenReply = ReturnType<typeof openReply>;

/** A reply that is being written. Everything fails once the signal is aborted. */
export function openReply(backend: Backend, replyId: string, signal: AbortSignal) {
  function read(): BotReply {
    signal.throwIfAborted();
    const row = backend.tables.messages.get(replyId);
    if (row?.kind !== 'bot' || row.removed_at) throw new Error('The reply is gone');
    return row.data;
  }

  function put(index: number, part: ReplyPart) {
    const data = read();
    const parts = data.parts.toSpliced(index, 1, part);
    change(backend, replyId, {
      data: { ...data, parts, status: 'streaming', beat: backend.now() },
    });
  }

  return {
    read,
    put,

    /** Answers where it stands, for `put`. */
    add(part: ReplyPart): number {
      const index = read().parts.length;
      put(index, part);
      return index;
    },

    /** Takes back all parts from there on. */
    cut(index: number) {
      const data = read();
      change(backend, replyId, { data: { ...data, parts: data.parts.slice(0, index) } });
    },

    /** Shows that it is still alive while it waits for somebody. */
    beat() {
      change(backend, replyId, { data: { ...read(), beat: backend.now() } });
    },

    pause: (ms: number) => wait(ms, undefined, { signal }),
  };
}
