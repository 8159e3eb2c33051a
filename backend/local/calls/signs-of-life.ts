/**
 * Notices that a window is gone which couldn't say so, as when its program is killed: another connection of
 * it has ended, and since then nothing comes to the relay.
 *
 * An outage is as silent, but ends no connection here. There the call waits for the window to come back.
 */
import type { RelaySession } from '#backend/local/calls/relay/session.ts';

/** A window that has changed networks is back by then, with another line. */
const GONE_MS = 10_000;

/** What was on its way when the connection ended is still heard. */
const LATE_MS = 2_000;

export function createSignsOfLife({ heard }: Pick<RelaySession, 'heard'>, now: () => number) {
  let count = heard();
  let heardAt = now();
  let doubtedAt: number | undefined;

  function listen() {
    if (heard() === count) return;
    count = heard();
    heardAt = now();
  }

  return {
    /** Another connection of the window has ended. */
    doubt() {
      listen();
      doubtedAt = now();
    },

    /** To be asked again and again: that is how it knows when something came. */
    isGone(): boolean {
      listen();
      if (doubtedAt === undefined || heardAt > doubtedAt + LATE_MS) return false;
      return now() >= doubtedAt + GONE_MS;
    },
  };
}
