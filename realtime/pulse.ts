import { type Clock, every } from '#realtime/clock.ts';
import type { Release } from '#src/lib/releases.ts';

type PulseOptions = {
  clock: Clock;
  /** Says something that the other side always answers. */
  ask: () => void;
  onDead: () => void;
};

const BEAT_MS = 15_000;
const SILENT_MS = 3000;

/** Notices when an open connection has died without closing: no event tells of that. */
export function createPulse({ clock, ask, onDead }: PulseOptions) {
  let stopBeats: Release | undefined;
  let cancelDeath: Release | undefined;

  /** Whatever arrived is a sign of life. */
  function heard() {
    cancelDeath?.();
    cancelDeath = undefined;
  }

  /** From here on it has a few seconds to show that it lives. */
  function doubt() {
    if (!stopBeats || cancelDeath) return;
    ask();
    cancelDeath = clock.after(SILENT_MS, onDead);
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
