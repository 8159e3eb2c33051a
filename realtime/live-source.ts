import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { OpenSource, StreamSource } from '#realtime/event-source.ts';
import { LiveStreamError } from '#realtime/live-protocol.ts';

type LiveSourceOptions = {
  url: string;
  openSource: OpenSource;
  clock: Clock;
  backoff: (attempt: number) => number;
  /** Whether it comes back by itself after it broke. */
  wanted: () => boolean;
  onOpen: () => void;
  onData: (data: string) => void;
  onError: (failure: unknown) => void;
};

export const streamClosed = () => new LiveStreamError('live: stream is closed.');
export const connectionEnded = () => new LiveStreamError('live: connection was lost.');

/** The event source of a live stream: one at a time, opened anew after it broke. */
export function createLiveSource(options: LiveSourceOptions) {
  let closed = false;
  let source: StreamSource | undefined;
  let opening: { done: Promise<void>; fail: (failure: Error) => void } | undefined;
  let attempts = 0;
  let cancelRetry: Release | undefined;

  function leave(reason: Error) {
    source?.close();
    source = undefined;
    opening?.fail(reason);
    opening = undefined;
  }

  function connect() {
    const mine = options.openSource(options.url);
    source = mine;
    let fail = (_: Error) => {};
    const done = new Promise<void>((resolve, reject) => {
      fail = reject;
      mine.addEventListener('open', () => {
        if (source !== mine) return;
        attempts = 0;
        options.onOpen();
        resolve();
      });
    });
    mine.addEventListener('error', (event) => {
      if (source !== mine) return;
      options.onError(event);
      leave(new LiveStreamError('live: stream failed to open.'));
      retryLater();
    });
    mine.addEventListener('message', (event) => {
      if (source === mine && event instanceof MessageEvent) options.onData(String(event.data));
    });
    return { done, fail };
  }

  /** Resolves when the stream is open; opens it if need be. */
  async function open(): Promise<void> {
    if (closed) throw streamClosed();
    cancelRetry?.();
    cancelRetry = undefined;
    opening ??= connect();
    await opening.done;
  }

  function reconnect() {
    open().catch((failure: unknown) => {
      if (!closed) options.onError(failure);
    });
  }

  function retryLater() {
    if (cancelRetry || !options.wanted()) return;
    cancelRetry = options.clock.after(options.backoff(attempts++), reconnect);
  }

  return {
    open,
    current: () => source,

    /** The backend has forgotten this connection. */
    lost(known: StreamSource | undefined) {
      if (closed || source !== known) return;
      leave(connectionEnded());
      if (options.wanted()) reconnect();
    },

    /** The machine is back: whatever waits is tried at once. */
    wake() {
      attempts = 0;
      if (cancelRetry) reconnect();
    },

    /** Nobody needs the stream for now. */
    rest() {
      cancelRetry?.();
      cancelRetry = undefined;
      leave(streamClosed());
    },

    close() {
      closed = true;
      cancelRetry?.();
      leave(streamClosed());
    },
  };
}
