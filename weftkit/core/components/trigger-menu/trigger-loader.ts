import type { TriggerLoader } from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';
import type { ListData, ListDataEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { createAsyncOptions } from '#weftkit/core/foundation/lists/search/async-options.ts';

const DEBOUNCE_MS = 150;

/**
 * Gets the items for what is typed. Who answers at once is asked for every letter, since a list that
 * lags behind would offer what nobody typed; everybody else when typing pauses.
 *
 * `take` hears of late answers, and only of those to the newest query.
 */
export function createTriggerLoader(take: (items: ListData, status: 'idle' | 'error') => void) {
  let loader: TriggerLoader | undefined;
  let wanted: string | undefined;
  let isQuick = true;
  /** The first answer of a loader that turned out to be slow. */
  let first: { readonly answer: Promise<ListData>; readonly abort: () => void } | undefined;

  const options = createAsyncOptions<ListDataEntry>(
    async (query, how) => {
      if (!first) return loader?.(query, how) ?? [];
      const { answer, abort } = first;
      first = undefined;
      how.signal.addEventListener('abort', abort);
      return answer;
    },
    { debounce: DEBOUNCE_MS },
  );
  options.subscribe(() => {
    const { status, query, items } = options.getState();
    if (status !== 'loading' && query === wanted) take(status === 'error' ? [] : items, status);
  });

  const cancel = () => {
    wanted = undefined;
    options.cancel();
  };

  return {
    cancel,
    answersAtOnce: () => isQuick,

    /** Gives the items, if they are there already. */
    load(next: TriggerLoader, query: string, isNew: boolean): ListData | undefined {
      loader = next;
      if (isNew) {
        cancel();
        isQuick = true;
      }
      const asks = isQuick;
      if (asks) {
        const controller = new AbortController();
        const answer = next(query, { signal: controller.signal, page: 0 });
        if (!isPromise(answer)) return answer;
        isQuick = false;
        first = { answer, abort: () => controller.abort() };
      }
      wanted = query;
      options.setQuery(query);
      if (asks) options.reload();
      return undefined;
    },
  };
}
