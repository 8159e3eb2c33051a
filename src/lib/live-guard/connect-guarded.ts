import type { Clock } from '#realtime/clock.ts';
import type { OpenSource } from '#realtime/event-source.ts';
import { askControl } from '#realtime/live-control.ts';
import { connectLiveStream, type LiveStream, type Subscribe } from '#realtime/live-stream.ts';
import type { Fetch } from '#realtime/rpc.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { guardStream } from '#src/lib/live-guard/guard-stream.ts';
import type { StreamStatus } from '#src/lib/live-guard/stream-status.ts';
import { trackSources } from '#src/lib/live-guard/track-sources.ts';

/**
 * Asks the backend in the page's place whether it still knows a connection, for as long as it does. Then
 * the page asks by itself.
 */
export type WatchStream = (connectionId: string) => Promise<unknown>;

type GuardedOptions = {
  /** Read whenever a stream is made. */
  url: () => string;
  openSource: OpenSource;
  fetch: Fetch;
  clock: Clock;
  surroundings: Surroundings;
  status: StreamStatus;
  watchStream?: WatchStream;
  onOpen: () => void;
  onError: (failure: unknown) => void;
};

/** The page's live stream, made anew whenever it seems dead. */
export function connectGuarded(options: GuardedOptions) {
  const { url, fetch, clock, surroundings, status, onError } = options;
  const sources = trackSources((address) => {
    const source = options.openSource(address);
    status.watch(source);
    source.addEventListener('open', options.onOpen);
    source.addEventListener('error', () => guard.broke());
    return source;
  });

  function make(): LiveStream {
    let waiting = 0;
    const stream = connectLiveStream(url(), {
      openSource: sources.openSource,
      fetch,
      clock,
      surroundings,
      keepOpen: true,
      onError(failure) {
        onError(failure);
        // A subscribe that waits tries again by itself, and so does a stream that didn't open.
        const handled = waiting > 0 || !(failure instanceof Error);
        if (!handled && !/failed to open/i.test(failure.message)) guard.suspect();
      },
    });

    async function subscribe(wish: Subscribe) {
      waiting++;
      try {
        const stop = await stream.subscribe(wish);
        // Something may have happened between the caller's reading and this.
        wish.onEvent();
        return stop;
      } finally {
        waiting--;
      }
    }
    return { ...stream, subscribe };
  }

  /** Whether the backend still knows the connection; nothing when its answer doesn't tell. */
  async function streamKnown(connectionId: string): Promise<boolean | undefined> {
    await options.watchStream?.(connectionId).catch(() => {});
    const { ok, status, answer } = await askControl(
      { url: url(), fetch, clock },
      { connectionId, operations: [{ kind: 'unsubscribe', id: 'known' }] },
    );
    if (ok) return true;
    if (status === 404 && answer?.error?.code === 'CONNECTION_NOT_FOUND') return false;
  }

  const guard = guardStream({
    make,
    alive: sources.alive,
    open: sources.open,
    known: streamKnown,
    onDown: () => status.setStreamDown(true),
    clock,
  });
  return {
    ...guard,
    rest() {
      guard.rest();
      // Nobody misses it.
      status.setStreamDown(false);
    },
  };
}
