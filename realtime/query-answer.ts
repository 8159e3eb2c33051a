import type { Release } from '#common/releases.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { toError } from '#realtime/to-error.ts';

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

export const LOADING: QueryState<never> = { status: 'loading', fetching: true };

type AnswerOptions = {
  fetch: () => Promise<unknown>;
  onChange: () => void;
  /** Nothing is being asked for any more. */
  onSettled: () => void;
};

/** What is known of one answer: fetched, sent by the backend, changed record by record or guessed. */
export function createQueryAnswer({ fetch, onChange, onSettled }: AnswerOptions) {
  let state: QueryState<unknown> = LOADING;
  // Stands for what `data` shows now, also when a newer answer is equal to it.
  let showing = {};

  // A fetch that began in an earlier generation changes nothing any more.
  let generation = 0;
  let running = false;
  const waiting: (() => void)[] = [];
  let again = false;
  let overtaken = false;
  let changedMeanwhile: Change<unknown>[] = [];

  function show(next: QueryState<unknown>) {
    const data = keepEqual(state.data, next.data);
    const same =
      next.status === state.status &&
      data === state.data &&
      next.error === state.error &&
      next.fetching === state.fetching;
    if (same) return;
    state = { ...next, data };
    onChange();
  }

  async function load(mine: number) {
    let caughtUp = false;
    while (again && generation === mine) {
      again = false;
      overtaken = false;
      changedMeanwhile = [];
      if (state.status !== 'loading') show({ ...state, fetching: true });
      const outcome = await fetch().then(
        (data) => ({ data }),
        (failure: unknown) => ({ error: toError(failure) }),
      );
      if (generation !== mine) return;

      // The backend may have read its answer before these changes. They are laid over it, and it
      // is asked once more; not after that, or a busy channel would be asked without end.
      again ||= changedMeanwhile.length > 0 && !caughtUp;
      caughtUp ||= changedMeanwhile.length > 0;
      if (overtaken) show({ ...state, fetching: again });
      else if ('error' in outcome) show({ ...state, ...outcome, status: 'error', fetching: again });
      else {
        showing = {};
        const data = changedMeanwhile.reduce(
          (answer, change) => change(answer) ?? answer,
          outcome.data,
        );
        show({ status: 'ready', data, fetching: again });
      }
    }
    if (generation !== mine) return;
    running = false;
    settle();
    onSettled();
  }

  function settle() {
    for (const resolve of waiting.splice(0)) resolve();
  }

  /** Resolves when the answer is in, or nobody wants it any more. */
  function refetch(): Promise<void> {
    again = true;
    if (!running) {
      running = true;
      // A moment later: whom its start tells may ask again, and has to find it running.
      void Promise.resolve(generation).then(load);
    }
    return new Promise((resolve) => {
      waiting.push(resolve);
    });
  }

  /** What is under way changes nothing any more. */
  function abandon() {
    generation++;
    running = false;
    settle();
  }

  return {
    snapshot: () => state,
    refetch,
    abandon,

    /** Asks without regard to what is under way: after an outage that may never be answered. */
    renew() {
      generation++;
      running = false;
      void refetch();
    },

    /** The backend sent it by itself: it is newer than anything that was asked before. */
    accept(data: unknown) {
      overtaken = true;
      showing = {};
      show({ status: 'ready', data, fetching: running });
    },

    /** Something in the answer is known to be different now. */
    change(change: Change<unknown>) {
      if (running) changedMeanwhile.push(change);
      const data = state.data === undefined ? undefined : change(state.data);
      if (data === undefined) return;
      showing = {};
      show({ ...state, data });
    },

    /** Shows what the answer will probably be. Gives what takes the guess back while it shows. */
    guess(change: Change<unknown>): Release | undefined {
      const former = { data: state.data, showing };
      const data = state.data === undefined ? undefined : change(state.data);
      if (data === undefined) return;
      const guessed = {};
      showing = guessed;
      show({ ...state, data });

      return () => {
        if (showing !== guessed) return;
        showing = former.showing;
        show({ ...state, data: former.data });
      };
    },

    forget() {
      abandon();
      showing = {};
      show(LOADING);
    },
  };
}
