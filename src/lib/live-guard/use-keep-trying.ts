import { useEffect, useEffectEvent } from 'react';
import { createReleases, type Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { sockets, streamStatus } from '#src/lib/backend/link.ts';
import { STREAM_RETRY_MAX_MS } from '#src/lib/live-guard/guard-stream.ts';
import type { StreamStatus } from '#src/lib/live-guard/stream-status.ts';

const STREAM_RETRY_MS = 1000;

/** While a screen's list has failed to load, asks again, and at once when there is new hope. */
export function useKeepTrying(failed: boolean, retry: () => void) {
  const ask = useEffectEvent(retry);
  useEffect(() => {
    if (failed) return keepTrying(ask, { ...sockets, streamStatus });
  }, [failed]);
}

export type Surrounding = { clock: Clock; surroundings: Surroundings; streamStatus: StreamStatus };

export function keepTrying(
  retry: () => void,
  { clock, surroundings, streamStatus }: Surrounding,
): Release {
  const releases = createReleases();
  let tries = 0;
  let cancel = clock.after(STREAM_RETRY_MS, tryAgain);

  function tryAgain() {
    tries++;
    cancel = clock.after(Math.min(STREAM_RETRY_MS * 2 ** tries, STREAM_RETRY_MAX_MS), tryAgain);
    retry();
  }

  function tryNow() {
    cancel();
    tries = 0;
    tryAgain();
  }

  releases.add(() => cancel());
  releases.add(watchHope({ surroundings, streamStatus }, tryNow));
  return releases.release;
}

/** Runs when the network is back, when the person is, and when the backend can be heard again. */
export function watchHope(
  { surroundings, streamStatus }: Omit<Surrounding, 'clock'>,
  run: () => void,
): Release {
  const releases = createReleases();
  releases.add(surroundings.on('online', run));
  releases.add(surroundings.on('focus', run));
  releases.add(
    streamStatus.subscribe(() => {
      if (!streamStatus.down()) run();
    }),
  );
  return releases.release;
}
