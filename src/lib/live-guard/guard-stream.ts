import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { LiveStream, Subscribe } from '#realtime/live-stream.ts';
import { STREAM_DOWN_MS } from '#src/lib/live-guard/stream-status.ts';

const STREAM_CHECK_MS = 1000;
const STREAM_KNOWN_MS = 5000;
export const STREAM_RETRY_MAX_MS = 15_000;

type GuardOptions = {
  make: () => LiveStream;
  /** Some event source lives, or is about to. */
  alive: () => boolean;
  open: () => boolean;
  /** Whether the backend still knows the connection; nothing when it didn't say. */
  known: (connectionId: string) => Promise<boolean | undefined>;
  onDown: () => void;
  clock: Clock;
};

type Entry = { wish: Subscribe; stop?: () => Promise<void> };

/**
 * Doesn't trust a live stream to heal by itself.
 *
 * While anything is subscribed, it asks the backend now and then whether it still knows the stream. Once
 * something is wrong it looks every second: a stream that is dead or suspect is replaced by a new one
 * with the same subscriptions, after ever longer waits.
 */
export function guardStream({ make, alive, open, known, onDown, clock }: GuardOptions) {
  const entries = new Map<string, Entry>();
  let stream = make();
  let closed = false;
  let suspected = false;
  let deadSince: number | undefined;
  let starts = 0;
  let askedAt = clock.now();
  let asking = false;
  let misses = 0;
  let nextCheck: { at: number; cancel: Release } | undefined;
  let resting = false;

  /** Looks after this time, unless it does so before. Each look wakes a page that nobody touches. */
  function checkIn(ms: number) {
    if (closed || resting || !entries.size) return;
    const at = clock.now() + ms;
    if (nextCheck && nextCheck.at <= at) return;
    stopChecks();
    const cancel = clock.after(ms, () => {
      nextCheck = undefined;
      check();
      checkLater();
    });
    nextCheck = { at, cancel };
  }

  function checkLater() {
    const isWell = alive() && !suspected;
    // The answer may take for as long as all is well.
    if (isWell && asking) return;
    const untilAsked = isWell ? askedAt + STREAM_KNOWN_MS - clock.now() : 0;
    checkIn(Math.max(STREAM_CHECK_MS, untilAsked));
  }

  function stopChecks() {
    nextCheck?.cancel();
    nextCheck = undefined;
  }

  function suspect() {
    suspected = true;
    checkIn(STREAM_CHECK_MS);
  }

  function check() {
    if (alive() && !suspected) {
      deadSince = undefined;
      starts = 0;
      void askWhetherKnown();
      return;
    }
    deadSince ??= clock.now();
    const wait =
      suspected && !starts ? 0 : Math.min(STREAM_DOWN_MS * 2 ** starts, STREAM_RETRY_MAX_MS);
    if (clock.now() - deadSince < wait) return;
    deadSince = clock.now();
    starts++;
    onDown();
    restart();
  }

  async function askWhetherKnown() {
    if (asking || !open() || clock.now() - askedAt < STREAM_KNOWN_MS) return;
    asking = true;
    const asked = stream;
    const answer = await known(asked.connectionId).catch(() => undefined);
    asking = false;
    if (stream === asked) askedAt = clock.now();
    checkLater();
    if (closed || stream !== asked || answer === undefined) return;
    misses = answer ? 0 : misses + 1;
    // One such answer may have crossed a reconnect of the stream itself.
    if (misses < 2) return;
    misses = 0;
    suspect();
  }

  function replace() {
    stream.close();
    stream = make();
    suspected = false;
    misses = 0;
    askedAt = clock.now();
    for (const entry of entries.values()) entry.stop = undefined;
  }

  function restart() {
    resting = false;
    replace();
    checkIn(STREAM_CHECK_MS);
    const fresh = stream;
    for (const entry of entries.values()) {
      attach(entry, fresh).catch((failure: unknown) => {
        const refused = failure instanceof Error && /forbidden/i.test(failure.message);
        if (stream === fresh && !closed && !refused) suspect();
      });
    }
  }

  const isCurrent = (entry: Entry) => entries.get(entry.wish.id) === entry;

  async function attach(entry: Entry, to: LiveStream) {
    const stop = await to.subscribe(entry.wish);
    if (stream === to && isCurrent(entry)) entry.stop = stop;
    else stop().catch(() => {});
  }

  function remove(entry: Entry) {
    if (!isCurrent(entry)) return;
    entries.delete(entry.wish.id);
    if (entries.size) return;
    stopChecks();
    deadSince = undefined;
  }

  return {
    async subscribe(wish: Subscribe) {
      if (resting) restart();
      const entry: Entry = { wish };
      entries.set(wish.id, entry);
      checkIn(STREAM_CHECK_MS);
      const first = stream;
      try {
        await attach(entry, first);
      } catch (failure) {
        // After a restart this no longer matters: the new stream has it too.
        if (stream === first) {
          remove(entry);
          throw failure;
        }
      }
      return async () => {
        if (!isCurrent(entry)) return;
        remove(entry);
        await entry.stop?.();
      };
    },

    /** Something went wrong that the stream may not recover from. */
    suspect,

    /** A source broke off. It may open again by itself. */
    broke: () => checkIn(STREAM_CHECK_MS),

    /** A new stream at once, for another account or after a long sleep. */
    renew() {
      if (!closed) restart();
    },

    /** Nobody is there whom it could serve. It goes on once somebody listens anew. */
    rest() {
      if (closed || resting) return;
      resting = true;
      stopChecks();
      replace();
    },

    close() {
      closed = true;
      stopChecks();
      entries.clear();
      stream.close();
    },
  };
}
