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
  let cancelDown: Release | undefined;

  function setStreamDown(down: boolean) {
    cancelDown?.();
    cancelDown = undefined;
    if (isDown === down) return;
    isDown = down;
    watchers.notify();
  }

  return {
    setStreamDown,
    down: () => isDown,
    subscribe: watchers.add,

    /** Judges by how this source fares. */
    watch(source: StreamSource) {
      source.addEventListener('open', () => setStreamDown(false));
      source.addEventListener('error', () => {
        if (!isDown) cancelDown ??= clock.after(STREAM_DOWN_MS, () => setStreamDown(true));
      });
    },
  };
}

export type StreamStatus = ReturnType<typeof createStreamStatus>;
