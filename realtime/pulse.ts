import type { Release } from '#common/releases.ts';
import { type Clock, every } from '#realtime/clock.ts';

type PulseOptions = {
  clock: Clock;
  /** Says something that the other side always answers. */
  ask: () => void;
  onDead: () => void;
};

const BEAT_MS = 15_000;
const SECOND_MS = 1000;
const SILENT_SECONDS = 3;
const MOST_SECONDS = 24;

/**
 * Notices when an open connection has died without closing: no event tells of that.
 *
 * A slow backend gets twice the time that it took last. Taken for dead again and again, it would be
 * asked for everything anew each time, and be slower still.
 */
export function createPulse({ clock, ask, onDead }: PulseOptions) {
  let stopBeats: Release | undefined;
  let stopCount: Release | undefined;
  let seconds = 0;
  let patience = SILENT_SECONDS;

  /** Whatever arrived is a sign of life. */
  function heard() {
    if (!stopCount) return;
    stopCount();
    stopCount = undefined;
    patience = seconds < SILENT_SECONDS ? SILENT_SECONDS : Math.min(2 * seconds, MOST_SECONDS);
  }

  /** From here on it has a few seconds to show that it lives. */
  function doubt() {
    if (!stopBeats || stopCount) return;
    ask();
    // One by one: where it is the page that hangs, the answer is read between two of them.
    seconds = 0;
    stopCount = every(clock, SECOND_MS, () => {
      if (++seconds === patience) onDead();
    });
  }

  return {
    heard,
    doubt,

    start() {
      stopBeats = every(clock, BEAT_MS, doubt);
    },

    stop() {
      heard();
      stopBeats?.();
      stopBeats = undefined;
    },
  };
}
