/*
 * Plays the backend of a live stream in memory, with no network. Opened streams are kept in
 * `sources`, control requests are noted in `batches`, and each request takes the next queued reply
 * or else is accepted in full. A test steers it by queueing replies, choosing how new streams fare
 * and firing topics.
 */
import { type OpenSource, SOURCE_CLOSED, SOURCE_OPEN } from '#realtime/event-source.ts';
import type { LiveControl, LiveControlAnswer, LiveEvent } from '#realtime/live-protocol.ts';

type Reply = { status?: number; answer: LiveControlAnswer };

/** The other side of a live stream, which accepts everything until told otherwise. */
export function createFakeLiveBackend() {
  const sources: FakeSource[] = [];
  const batches: string[][] = [];
  const replies: (Reply | Error | Promise<Reply>)[] = [];
  let meets: 'open' | 'fail' | undefined = 'open';

  const openSource: OpenSource = (url) => {
    const source = new FakeSource(url);
    sources.push(source);
    // Put off to a microtask so that the caller holds the source and can add its listeners first.
    // `meets` is read only then, not when the stream is asked for.
    queueMicrotask(() => meets && source[meets]());
    return source;
  };

  return {
    openSource,
    sources,
    /** The operations of each request, as "+topic", "+topic after <event>" and "-id". */
    batches,

    async fetch(_: string, options?: RequestInit): Promise<Response> {
      const { operations }: LiveControl = JSON.parse(String(options?.body));
      batches.push(
        operations.map((one) => {
          if (one.kind === 'unsubscribe') return `-${one.id}`;
          return `+${one.topic}${one.lastEventId ? ` after ${one.lastEventId}` : ''}`;
        }),
      );
      const results = operations.map(({ id, kind }) => ({ id, kind, ok: true }));
      const next: Reply | Error | Promise<Reply> = replies.shift() ?? {
        answer: { accepted: true, results },
      };
      // A queued promise may stay pending, as a slow backend would; an abort then ends the wait. A
      // queued Error is thrown, as when fetch itself fails.
      const reply = await Promise.race([next, givenUp(options?.signal)]);
      if (reply instanceof Error) throw reply;
      return new Response(JSON.stringify(reply.answer), { status: reply.status ?? 200 });
    },

    /** What the next requests get. */
    replyNext: (...next: (Reply | Error | Promise<Reply>)[]) => replies.push(...next),

    refuseStreams(refuse: boolean) {
      meets = refuse ? 'fail' : 'open';
    },
    /** From now on streams wait for ever. */
    ignoreStreams() {
      meets = undefined;
    },

    // Goes to the newest stream alone, and does nothing when none was opened.
    fire(topic: string, subscriptionId = topic, eventId?: string) {
      const event: LiveEvent = { subscriptionId, topic, eventId };
      sources.at(-1)?.dispatchEvent(new MessageEvent('message', { data: JSON.stringify(event) }));
    },
  };
}

/**
 * Never resolves, so it can only end the race by rejecting.
 */
const givenUp = (signal?: AbortSignal | null) =>
  new Promise<never>((_, reject) => {
    signal?.addEventListener('abort', () => reject(signal.reason));
  });

class FakeSource extends EventTarget {
  readyState = 0;
  url: string;

  constructor(url: string) {
    super();
    this.url = url;
  }

  open() {
    // The microtask may run after the caller has closed the source, which must then stay closed.
    if (this.readyState === SOURCE_CLOSED) return;
    this.readyState = SOURCE_OPEN;
    this.dispatchEvent(new Event('open'));
  }

  fail() {
    if (this.readyState === SOURCE_CLOSED) return;
    this.dispatchEvent(new Event('error'));
  }

  close() {
    this.readyState = SOURCE_CLOSED;
  }
}
