import { setTimeout as wait } from 'node:timers/promises';
import { change } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotReply, ReplyPart } from '#backend/records/bot-reply.ts';

const STEP_MS = 600;
// Quick enough to wait for, and slow enough to stop a long one.
const PIECE_MS = 90;
const PIECE = /(?:\S+\s*){1,2}/g;

export type Desk = ReturnType<typeof createDesk>;

/** Where a bot writes its reply, part by part. Everything fails once the signal is aborted. */
export function createDesk(backend: Backend, replyId: string, signal: AbortSignal) {
  const decisions = new Map<string, (approved: boolean) => void>();

  function reply(): BotReply {
    signal.throwIfAborted();
    const row = backend.tables.messages.get(replyId);
    if (row?.kind !== 'bot' || row.removed_at) throw new Error('The reply is gone');
    return row.data;
  }

  function put(index: number, part: ReplyPart) {
    const { ...data } = reply();
    data.parts = data.parts.toSpliced(index, 1, part);
    change(backend, replyId, { data: { ...data, status: 'streaming', beat: backend.now() } });
  }

  const end = () => reply().parts.length;
  const pause = (ms: number) => wait(ms, undefined, { signal });

  return {
    pause: () => pause(STEP_MS),

    async say(text: string) {
      const index = end();
      let said = '';
      for (const piece of text.match(PIECE) ?? []) {
        said += piece;
        put(index, { type: 'text', text: said });
        await pause(PIECE_MS);
      }
    },

    /** Shows what is being done, then does it. Without an output it has failed. */
    async step(tool: string, arg: string, work: () => string | undefined): Promise<boolean> {
      const index = end();
      const step = { type: 'step', tool, arg } as const;
      put(index, { ...step, status: 'running' });
      await pause(STEP_MS);
      const output = work();
      const failed = output === undefined;
      put(index, failed ? { ...step, status: 'error' } : { ...step, status: 'done', output });
      return !failed;
    },

    /** Gives how to tick the next step off. */
    plan(texts: string[]): () => void {
      const index = end();
      let done = 0;
      const show = () =>
        put(index, {
          type: 'plan',
          steps: texts.map((text, place) => ({
            text,
            status: place < done ? 'done' : place === done ? 'active' : 'pending',
          })),
        });
      show();
      return () => {
        done++;
        show();
      };
    },

    /** Resolves once somebody has decided. */
    async ask(key: string, question: { what: string; why: string }): Promise<boolean> {
      put(end(), { type: 'approval', key, ...question, status: 'pending' });
      return new Promise((resolve, reject) => {
        decisions.set(key, resolve);
        signal.addEventListener('abort', () => reject(signal.reason), { once: true });
      });
    },

    decide: (key: string, approved: boolean) => decisions.get(key)?.(approved),

    /** Shows that it is still alive while it waits for somebody. */
    beat() {
      change(backend, replyId, { data: { ...reply(), beat: backend.now() } });
    },
  };
}
