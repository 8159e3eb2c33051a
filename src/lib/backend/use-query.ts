import { useCallback, useMemo, useRef, useSyncExternalStore } from 'react';
import type { Answer, ProcedureName } from '#realtime/procedure-types.ts';
import type { QueryState } from '#realtime/query-answer.ts';
import type { QueryArguments } from '#realtime/query-store.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { live } from '#src/lib/backend/link.ts';

export type QueryResult<Data> = QueryState<Data> & {
  /** No answer has come yet. */
  loading: boolean;
  /** Asks again, and resolves when the answer is in. */
  refetch(): Promise<void>;
};

/**
 * A live answer of the backend.
 *
 * It redraws the caller only when something changed that the caller reads: who reads `data` alone
 * isn't drawn again while the same answer is fetched anew.
 */
export function useQuery<Name extends ProcedureName>(
  name: Name,
  ...[input, options]: QueryArguments<Name>
): QueryResult<Answer<Name>> {
  const key = stableKey([name, input, options?.topics, options?.enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for all of them
  const query = useMemo(
    () => live.query(name, ...([input, options] as QueryArguments<Name>)),
    [key],
  );

  const state = query.getSnapshot();
  const read = useRef(new Set<PropertyKey>()).current;
  const drawn = useRef(state);
  const redraw = useRef(state);
  const getSnapshot = useCallback(() => {
    const now = query.getSnapshot();
    const differs = (field: keyof typeof now) =>
      read.has(field) && now[field] !== drawn.current[field];
    if (FIELDS.some(differs)) redraw.current = now;
    return redraw.current;
  }, [query, read]);
  useSyncExternalStore(query.subscribe, getSnapshot);
  drawn.current = state;

  /** The present value: some read it long after they were drawn, as when something is pressed. */
  function see<Field extends (typeof FIELDS)[number]>(field: Field) {
    read.add(field);
    return query.getSnapshot()[field];
  }
  return {
    get status() {
      return see('status');
    },
    get loading() {
      return this.status === 'loading';
    },
    get data() {
      return see('data');
    },
    get error() {
      return see('error');
    },
    get fetching() {
      return see('fetching');
    },
    refetch: query.refetch,
  };
}

const FIELDS = ['status', 'data', 'error', 'fetching'] as const;
