import type { Clock } from '#realtime/clock.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { toError } from '#realtime/to-error.ts';
import { createReleases, type Release } from '#src/lib/releases.ts';

export type QueryState<Data> = {
  status: 'loading' | 'ready' | 'error';
  /** The last answer: it stays while a newer one is on its way, and after a failure. */
  data?: Data;
  error?: Error;
  /** A newer answer is being asked for. */
  fetching: boolean;
};

/** Gives the new data, or nothing to leave it as it is. */
export type Change<Data> = (data: Data) => Data | undefined;

/** Tells that something behind an answer has changed. */
export type Transport = {
  subscribe(topic: string, onEvent: () => void): Promise<Release>;
  /** Events may have been missed in between. */
  onReconnect(run: () => void): Release;
};

export type QueryEntry = ReturnType<typeof createQueryEntry>;

type EntryOptions = {
  fetch: () => Promise<unknown>;
  /** Read at every start, since they name the signed-in person. */
  topics: () => string[];
  transport: Transport;
  clock: Clock;
  surroundings: Surroundings;
  onError: (failure: unknown, topic: string) => void;
  /** Nobody has watched it for a while. */
  onDrop: () => void;
};

// One thing that happens often touches several topics of an answer.
const DEBOUNCE_MS = 50;
const CACHE_MS = 30_000;

export const LOADING: QueryState<never> = { status: 'loading', fetching: true };

/** One answer of the backend, kept true while somebody watches it. */
export function createQueryEntry(options: EntryOptions) {
  const { clock, surroundings, transport } = options;
  const watchers = new Set<{ notify: () => void; live: boolean }>();
  let state: QueryState<unknown> = LOADING;
  // Stands for what `data` shows now, also when a newer answer is equal to it.
  let showing = {};

  // A fetch that began in an earlier generation changes nothing any more.
  let generation = 0;
  let running: Promise<void> | undefined;
  let again = false;
  let changedMeanwhile: Change<unknown>[] = [];

  let bindings: ReturnType<typeof createReleases> | undefined;
  let cancelSoon: Release | undefined;
  let cancelDrop: Release | undefined;

  function show(next: QueryState<unknown>) {
    const same =
      next.status === state.status &&
      next.data === state.data &&
      next.error === state.error &&
      next.fetching === state.fetching;
    if (same) return;
    state = next;
    for (const watcher of [...watchers]) {
      // One watcher may release another during this round.
      if (watchers.has(watcher)) watcher.notify();
    }
  }

  async function load(mine: number) {
    let caughtUp = false;
    do {
      again = false;
      changedMeanwhile = [];
      if (state.status !== 'loading') show({ ...state, fetching: true });
      const outcome = await options.fetch().then(
        (answer) => ({ answer }),
        (failure: unknown) => ({ failure }),
      );
      if (generation !== mine) return;

      // The backend may have read its answer before these changes. They are laid over it, and it
      // is asked once more; not after that, or a busy channel would be asked without end.
      again ||= changedMeanwhile.length > 0 && !caughtUp;
      caughtUp ||= changedMeanwhile.length > 0;
      if ('answer' in outcome) {
        const data = changedMeanwhile.reduce(
          (answer, change) => change(answer) ?? answer,
          outcome.answer,
        );
        showing = {};
        show({ status: 'ready', data: keepEqual(state.data, data), fetching: again });
      } else {
        show({ ...state, status: 'error', error: toError(outcome.failure), fetching: again });
      }
    } while (again && generation === mine);
    if (generation !== mine) return;
    running = undefined;
    dropLater();
  }

  function refetch(): Promise<void> {
    if (running) again = true;
    // Begins a moment later: whom its start tells may ask again, and has to find it running.
    else running = Promise.resolve(generation).then(load);
    return running;
  }

  function refetchSoon() {
    cancelSoon?.();
    cancelSoon = clock.after(DEBOUNCE_MS, () => void refetch());
  }

  async function listen(topic: string, bound: ReturnType<typeof createReleases>) {
    try {
      bound.add(await transport.subscribe(topic, refetchSoon));
    } catch (failure) {
      options.onError(failure, topic);
    }
  }

  function start() {
    bindings = createReleases();
    void refetch();
    for (const topic of options.topics()) void listen(topic, bindings);
    bindings.add(transport.onReconnect(() => void refetch()));
    bindings.add(surroundings.on('visible', refetchSoon));
    bindings.add(
      surroundings.on('online', () => {
        if (surroundings.visible()) refetchSoon();
      }),
    );
  }

  function stop() {
    cancelSoon?.();
    bindings?.release();
    bindings = undefined;
    generation++;
    running = undefined;
  }

  function dropLater() {
    cancelDrop?.();
    if (!watchers.size) cancelDrop = clock.after(CACHE_MS, options.onDrop);
  }

  const wanted = () => [...watchers].some((watcher) => watcher.live);

  return {
    snapshot: () => state,
    refetch,
    watched: () => bindings !== undefined,

    /** A watcher that isn't `live` sees what others ask for, and asks for nothing itself. */
    watch(notify: () => void, live: boolean): Release {
      const watcher = { notify, live };
      watchers.add(watcher);
      cancelDrop?.();
      if (live && !bindings) start();

      return () => {
        if (!watchers.delete(watcher)) return;
        if (bindings && !wanted()) stop();
        dropLater();
      };
    },

    change(change: Change<unknown>) {
      if (running) changedMeanwhile.push(change);
      if (state.data === undefined) return;
      const data = change(state.data);
      if (data === undefined || data === state.data) return;
      showing = {};
      show({ ...state, data });
    },

    /** Shows what an answer will probably be. Gives what takes the guess back while it shows. */
    guess(change: Change<unknown>): Release | undefined {
      if (state.data === undefined) return;
      const data = change(state.data);
      if (data === undefined) return;
      const before = { data: state.data, showing };
      const guessed = {};
      showing = guessed;
      show({ ...state, data });

      return () => {
        if (showing !== guessed) return;
        showing = before.showing;
        show({ ...state, data: before.data });
      };
    },

    /** Another person is signed in: nothing of the former one may show. */
    forget() {
      const live = bindings !== undefined;
      stop();
      if (!watchers.size) {
        cancelDrop?.();
        options.onDrop();
        return;
      }
      showing = {};
      show(LOADING);
      if (live) start();
    },
  };
}
