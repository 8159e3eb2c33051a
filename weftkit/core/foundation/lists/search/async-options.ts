/** Options that are searched elsewhere while the person types: against the backend, say. */
import { join } from '#weftkit/core/foundation/kernel/store.ts';

export type AsyncOptionsState<Item = unknown> = {
  readonly query: string;
  readonly items: readonly Item[];
  readonly status: 'idle' | 'loading' | 'error';
  readonly error: unknown;
  /** Whether a further page can be had. */
  readonly hasMore: boolean;
};

type OptionsLoader<Item> = (
  query: string,
  /** `signal` fires when nobody waits for the answer any more; pages count from 0. */
  how: { readonly signal: AbortSignal; readonly page: number },
) => Promise<
  readonly Item[] | { readonly items?: readonly Item[]; readonly hasMore?: boolean | undefined }
>;

/** Whoever makes one cancels it when they go. */
export function createAsyncOptions<Item>(
  load: OptionsLoader<Item>,
  {
    debounce = 200,
    query = '',
    immediate = false,
    minLength = 0,
  }: {
    readonly debounce?: number | undefined;
    readonly query?: string | undefined;
    /** Loads for the first query at once. */
    readonly immediate?: boolean | undefined;
    /** Shorter texts find nothing. */
    readonly minLength?: number | undefined;
  } = {},
) {
  type State = AsyncOptionsState<Item>;
  let state: State = { query, items: [], status: 'idle', error: undefined, hasMore: false };
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running: AbortController | undefined;
  /** The page that `loadMore` asks for: the one after the last answer. */
  let nextPage: number | undefined;
  const listeners = new Set<() => void>();

  function set(patch: Partial<State>) {
    state = { ...state, ...patch };
    for (const listener of listeners) listener();
  }

  function stop() {
    clearTimeout(timer);
    timer = undefined;
    running?.abort();
    running = undefined;
  }

  /** Too short a text finds nothing, and nobody is asked. */
  function isTooShort(text: string) {
    if (text.trim().length >= minLength) return false;
    nextPage = undefined;
    set({ query: text, items: [], status: 'idle', error: undefined, hasMore: false });
    return true;
  }

  function loadPage(page: number) {
    stop();
    if (isTooShort(state.query)) return;
    const controller = new AbortController();
    const { signal } = controller;
    running = controller;
    nextPage = page;
    set({ status: 'loading', error: undefined });

    const settle = (patch: Partial<State>) => {
      if (signal.aborted) return;
      running = undefined;
      set(patch);
    };
    ask(state.query, page, signal).then(
      ({ items, hasMore }) => {
        if (!signal.aborted) nextPage = hasMore ? page + 1 : undefined;
        settle({ items: page ? [...state.items, ...items] : items, status: 'idle', hasMore });
      },
      (error) => settle({ status: 'error', error }),
    );
  }

  async function ask(text: string, page: number, signal: AbortSignal) {
    const answer = await load(text, { signal, page });
    if ('length' in answer) return { items: answer, hasMore: false };
    return { items: answer.items ?? [], hasMore: answer.hasMore === true };
  }

  if (immediate) loadPage(0);

  return {
    /** A new object after every change. */
    getState: () => state,
    subscribe: (listener: () => void) => join(listeners, listener),

    /** Loads for the text as soon as typing pauses. */
    setQuery(text: string) {
      if (text === state.query && (timer !== undefined || running)) return;
      stop();
      if (isTooShort(text)) return;
      nextPage = 0;
      timer = setTimeout(loadPage, debounce, 0);
      set({ query: text, status: 'loading', error: undefined });
    },
    reload: () => loadPage(0),
    /** Adds the next page. One that failed or was cancelled is asked for again. */
    loadMore() {
      if (state.status !== 'loading' && nextPage !== undefined) loadPage(nextPage);
    },
    cancel() {
      stop();
      if (state.status === 'loading') set({ status: 'idle' });
    },
  };
}
