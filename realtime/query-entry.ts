import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import { createQueryAnswer } from '#realtime/query-answer.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

/** Tells that something behind an answer has changed. */
export type Transport = {
  subscribe(topic: string, onEvent: () => void): Release;
  /** Events may have been missed in between. */
  onReconnect(run: () => void): Release;
  /** Nothing is heard, and nothing could be asked. */
  isDown(): boolean;
};

/** Has the backend send an answer by itself. */
export type Push = (receiver: {
  accept: (data: unknown) => void;
  /** It can't be sent any longer, or for now. */
  lost: () => void;
}) => Release;

export type QueryEntry = ReturnType<typeof createQueryEntry>;

type EntryOptions = {
  fetch: () => Promise<unknown>;
  /** Read at every start, since they name the signed-in person. */
  topics: () => string[];
  push?: Push;
  transport: Transport;
  clock: Clock;
  surroundings: Surroundings;
  /** Nobody has watched it for a while. */
  onDrop: () => void;
};

// One thing that happens often touches several topics of an answer.
const DEBOUNCE_MS = 50;
const CACHE_MS = 30_000;

/** One answer of the backend, kept true while somebody watches it. */
export function createQueryEntry(options: EntryOptions) {
  const { clock, surroundings, transport } = options;
  const watchers = createWatchers();
  let liveWatchers = 0;
  let bindings: ReturnType<typeof createReleases> | undefined;
  let pushed = false;
  let stopPushes: Release | undefined;
  /** Somebody has asked by themselves, and goes by the answer. */
  let wantsNewest = false;
  /** Takes the answer that is being sent anew. */
  let sent: ((data: unknown) => void) | undefined;
  let cancelSoon: Release | undefined;
  let anew = false;
  let cancelDrop: Release | undefined;

  const answer = createQueryAnswer({
    fetch: ask,
    onChange: watchers.notify,
    onSettled: dropLater,
  });
  const refetch = () => void answer.refetch();

  /** Asks in a moment, once for all that happens until then. */
  function soon() {
    cancelSoon?.();
    cancelSoon = clock.after(DEBOUNCE_MS, () => {
      if (anew) renew();
      // A newer answer that is pushed comes by itself.
      else if (!pushed) refetch();
      anew = false;
    });
  }

  /** Something behind the answer has changed, or may have. */
  function outdated() {
    if (bindings) soon();
  }

  /** The person or the network is back: what is under way may never be answered. */
  function back() {
    if (!surroundings.visible()) return;
    anew = true;
    soon();
  }

  function receivePushes(push: Push) {
    let stopFormer = stopPushes;
    let counts = !!stopFormer;
    const leaveFormer = () => {
      stopFormer?.();
      stopFormer = undefined;
    };
    const end = push({
      accept(data) {
        leaveFormer();
        counts = true;
        pushed = true;
        answer.accept(data);
        if (stopPushes === stopThese) sent?.(data);
      },
      lost() {
        // It is being asked for since the start.
        if (!counts) return;
        pushed = false;
        if (sent) sent(options.fetch());
        else refetch();
      },
    });
    const stopThese = () => {
      leaveFormer();
      end();
    };
    stopPushes = stopThese;
  }

  /**
   * An answer that comes beside those that the backend sends by itself would be replaced by an older one
   * still on its way. So it sends this one, too; or where it hasn't sent any yet, it begins behind it.
   */
  function ask(): Promise<unknown> {
    const { fetch, push } = options;
    const mustBeNewest = wantsNewest;
    wantsNewest = false;
    if (!push || !stopPushes || !mustBeNewest) return fetch();
    if (!pushed) {
      stopPushes();
      stopPushes = undefined;
      return fetch().finally(() => {
        if (bindings && !stopPushes) receivePushes(push);
      });
    }
    receivePushes(push);
    return new Promise((resolve) => {
      sent = (data) => {
        sent = undefined;
        resolve(data);
      };
    });
  }

  function renew() {
    // The line that it is sent over may have died without a word.
    wantsNewest = false;
    sent = undefined;
    answer.renew();
  }

  function start() {
    bindings = createReleases();
    refetch();
    for (const topic of options.topics()) bindings.add(transport.subscribe(topic, outdated));
    if (options.push) receivePushes(options.push);
    bindings.add(() => stopPushes?.());
    bindings.add(transport.onReconnect(renew));
    bindings.add(surroundings.on('visible', back));
    bindings.add(surroundings.on('online', back));
  }

  function stop() {
    cancelSoon?.();
    anew = false;
    bindings?.release();
    bindings = undefined;
    stopPushes = undefined;
    pushed = false;
    sent = undefined;
    answer.abandon();
  }

  function dropLater() {
    cancelDrop?.();
    if (watchers.size()) return;
    // While nothing can be asked, what is known is all that there is to show.
    cancelDrop = clock.after(CACHE_MS, () => (transport.isDown() ? dropLater() : options.onDrop()));
  }

  return {
    snapshot: answer.snapshot,
    change: answer.change,
    guess: answer.guess,
    outdated,
    watched: () => bindings !== undefined,

    refetch() {
      // Whoever asks wants to see it, also where nobody watches. It goes some time after it is in.
      cancelDrop?.();
      wantsNewest = true;
      return answer.refetch();
    },

    /** A watcher that isn't `live` sees what others ask for, and asks for nothing itself. */
    watch(notify: () => void, live: boolean): Release {
      cancelDrop?.();
      const leave = createReleases();
      leave.add(dropLater);
      leave.add(watchers.add(notify));
      if (live) {
        liveWatchers++;
        if (!bindings) start();
        leave.add(() => {
          if (!--liveWatchers) stop();
        });
      }
      return leave.release;
    },

    /** Nothing of the former person may show. Without `anew` it rests until the next one is there. */
    forget({ anew }: { anew: boolean }) {
      stop();
      if (watchers.size()) {
        answer.forget();
        if (liveWatchers && anew) start();
      } else {
        cancelDrop?.();
        options.onDrop();
      }
    },
  };
}
