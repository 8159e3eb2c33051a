import { type Clock, every } from '#realtime/clock.ts';
import type { Release } from '#src/lib/releases.ts';

type PulseOptions = {
  clock: Clock;
  /** Says something that the other side always answers. */
  ask: () => void;
  onDead: () => void;
};

const BEAT_MS = 15_000;
const SECOND_MS = 1000;
const SILENT_SECONDS = 3;

/** Notices when an open connection has died without closing: no event tells of that. */
export function createPulse({ clock, ask, onDead }: PulseOptions) {
  let stopBeats: Release | undefined;
  let stopCount: Release | undefined;

  /** Whatever arrived is a sign of life. */
  function heard() {
    stopCount?.();
    stopCount = undefined;
  }

  /** From here on it has a few seconds to show that it lives. */
  function doubt() {
    if (!stopBeats || stopCount) return;
    ask();
    // One by one: where it is the page that hangs, the answer is read between two of them.
    let seconds = 0;
    stopCount = every(clock, SECOND_MS, () => {
      if (++seconds === SILENT_SECONDS) onDead();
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
