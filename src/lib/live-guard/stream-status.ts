import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import type { StreamSource } from '#realtime/event-source.ts';

/** A stream that comes back sooner wasn't down. */
export const STREAM_DOWN_MS = 3000;

/** Whether the live stream is down, as screens show it. */
export function createStreamStatus(clock: Clock) {
  const watchers = createWatchers();
  let isDown = false;
  let wasOpen = false;
  let cancelDown: Release | undefined;

  function setStreamDown(down: boolean) {
    cancelDown?.();
    cancelDown = undefined;
    if (isDown === down) return;
    isDown = down;
    watchers.notify();
  }

  function doubt() {
    if (!isDown) cancelDown ??= clock.after(STREAM_DOWN_MS, () => setStreamDown(true));
  }

  return {
    setStreamDown,
    down: () => isDown,
    /** Also while it may come back soon. */
    doubtful: () => isDown || cancelDown !== undefined,
    subscribe: watchers.add,

    /** Judges by how this source fares. */
    watch(source: StreamSource) {
      // Where nothing gets through any more, the one that takes another's place never fails.
      if (wasOpen) doubt();
      source.addEventListener('open', () => {
        wasOpen = true;
        setStreamDown(false);
      });
      source.addEventListener('error', doubt);
    },
  };
}

export type StreamStatus = ReturnType<typeof createStreamStatus>;
