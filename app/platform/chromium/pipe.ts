/**
 * Speaks with Chromium over a pipe that nothing but this process can reach: JSON texts, each ended
 * by a zero byte. One pipe carries many sessions: the browser's own, and one for each page.
 */
import type { Readable, Writable } from 'node:stream';
import { guarded } from '#app/guarded.ts';
import type { Commands, Events } from '#app/platform/chromium/protocol.ts';
import type { Release } from '#common/releases.ts';
import { createSignal } from '#common/signal.ts';

export type Session = {
  /** Rejects when Chromium refuses, and when it ends before it answers. */
  send<Name extends keyof Commands>(
    method: Name,
    ...params: Parameters<Commands[Name]>
  ): Promise<ReturnType<Commands[Name]>>;
  /** For what needs no answer, and nothing at all once the page is gone. */
  tell<Name extends keyof Commands>(method: Name, ...params: Parameters<Commands[Name]>): void;
  on<Name extends keyof Events>(event: Name, listener: (params: Events[Name]) => void): Release;
};

type Message = {
  id?: number;
  result?: unknown;
  error?: { message: string };
  method?: string;
  params?: unknown;
  sessionId?: string;
};

const END = '\0';
const GONE = 'Target.detachedFromTarget';

export function createPipe(input: Writable, output: Readable) {
  const waiting = new Map<
    number,
    { sessionId?: string; resolve(value: never): void; reject(error: Error): void }
  >();
  /** Those who listen, by session; the browser's own has no id. */
  const events = new Map<string | undefined, ReturnType<typeof createSignal<Message>>>();
  let lastId = 0;
  let rest = '';
  let ended = false;

  function receive(message: Message) {
    if (message.id === undefined) {
      events.get(message.sessionId)?.emit(message);
      if (message.method === GONE) forget((message.params as Events[typeof GONE]).sessionId);
      return;
    }
    const asked = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) asked?.reject(new Error(message.error.message));
    else asked?.resolve(message.result as never);
  }

  /** Chromium answers nothing more that was asked of a page which is gone. */
  function forget(sessionId: string) {
    events.delete(sessionId);
    for (const [id, asked] of waiting) {
      if (asked.sessionId !== sessionId) continue;
      waiting.delete(id);
      asked.reject(new Error('The page is gone'));
    }
  }

  const hear = guarded((piece: string) => receive(JSON.parse(piece)));
  output.setEncoding('utf8').on('data', (text: string) => {
    const pieces = (rest + text).split(END);
    rest = pieces.pop() ?? '';
    for (const piece of pieces) hear(piece);
  });
  output.once('close', () => {
    ended = true;
    for (const { reject } of waiting.values()) reject(new Error('Chromium has ended'));
    waiting.clear();
  });
  // Writing to a Chromium that has just ended fails; the end of the output tells the same.
  input.on('error', () => {});

  function send<Name extends keyof Commands>(
    sessionId: string | undefined,
    method: Name,
    params: unknown,
  ) {
    const id = ++lastId;
    return new Promise<ReturnType<Commands[Name]>>((resolve, reject) => {
      if (ended) return reject(new Error('Chromium has ended'));
      waiting.set(id, { sessionId, resolve, reject });
      input.write(JSON.stringify({ id, method, params, sessionId }) + END);
    });
  }

  return {
    session: (sessionId?: string): Session => ({
      send: (method, ...[params]) => send(sessionId, method, params),
      tell: (method, ...[params]) => void send(sessionId, method, params).catch(() => {}),
      on(event, listener) {
        const heard = events.get(sessionId) ?? createSignal<Message>();
        events.set(sessionId, heard);
        const hear = guarded(listener);
        return heard.listen((message) => {
          if (message.method === event) hear(message.params as never);
        });
      },
    }),
  };
}
