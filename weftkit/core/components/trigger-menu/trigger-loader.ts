import {
  isLoader,
  type TriggerItem,
  type TriggerItems,
} from '#weftkit/core/components/trigger-menu/trigger-rules.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';
import type { ListData, ListDataEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { createAsyncOptions } from '#weftkit/core/foundation/lists/search/async-options.ts';

const DEBOUNCE_MS = 150;

/**
 * Gets the items of a level. `take` hears only answers to the newest query.
 *
 * Who answers at once is asked for every letter, since a list that lags behind would offer what nobody
 * typed; everybody else when typing pauses.
 */
export function createTriggerLoader(
  take: (items: ListData, status: 'idle' | 'loading' | 'error') => void,
) {
  let items: TriggerItems | undefined;
  let wanted: string | undefined;
  let isQuick = false;

  const options = createAsyncOptions<ListDataEntry | TriggerItem>(
    async (query, how) => {
      if (!isLoader(items)) return [];
      const answer = items(query, how);
      isQuick = !isPromise(answer);
      return answer;
    },
    { debounce: DEBOUNCE_MS },
  );
  options.subscribe(() => {
    const state = options.getState();
    if (state.status === 'loading' || state.query !== wanted) return;
    take(state.status === 'error' ? [] : (state.items as ListData), state.status);
  });

  const cancel = () => {
    wanted = undefined;
    options.cancel();
  };

  return {
    cancel,
    load(next: TriggerItems, query: string, isNew: boolean) {
      if (isNew) {
        cancel();
        isQuick = false;
      }
      items = next;
      if (!isQuick) take([], 'loading');
      wanted = query;
      options.setQuery(query);
      if (isNew || isQuick) options.reload();
    },
  };
}
