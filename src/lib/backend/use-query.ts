import { useCallback, useMemo, useRef, useSyncExternalStore } from 'react';
import { keepEqual } from '#realtime/keep-equal.ts';
import type { Answer, Input, ProcedureName } from '#realtime/procedure-types.ts';
import type { QueryState } from '#realtime/query-answer.ts';
import type { QueryArguments, QueryOptions } from '#realtime/query-store.ts';
import { stableKey } from '#realtime/stable-key.ts';
import { live } from '#src/lib/backend/link.ts';

export type QueryResult<Data> = QueryState<Data> & {
  /** No answer has come yet. */
  loading: boolean;
  /** Asks again, and resolves when the answer is in. */
  refetch(): Promise<void>;
};

type PickingOptions<Name extends ProcedureName, Part> = QueryOptions & {
  /** Takes from the answer what the caller draws: it isn't drawn again when the rest changes. */
  pick?: (answer: Answer<Name>) => Part;
};

type PickingArguments<Name extends ProcedureName, Part> =
  undefined extends Input<Name>
    ? [input?: Input<Name>, options?: PickingOptions<Name, Part>]
    : [input: Input<Name>, options?: PickingOptions<Name, Part>];

/**
 * A live answer of the backend.
 *
 * It redraws the caller only when something changed that the caller reads: who reads `data` alone
 * isn't drawn again while the same answer is fetched anew.
 *
 * ```ts
 * const { data: unread } = useQuery('unread.list', undefined, {
 *   pick: ({ rooms }) => rooms.includes(room),
 * });
 * ```
 */
export function useQuery<Name extends ProcedureName, Part = Answer<Name>>(
  name: Name,
  ...[input, options]: PickingArguments<Name, Part>
): QueryResult<Part> {
  const { pick, ...asked }: PickingOptions<Name, Part> = options ?? {};
  const key = stableKey([name, input, asked.topics, asked.enabled]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for all of them
  const query = useMemo(() => live.query(name, ...([input, asked] as QueryArguments<Name>)), [key]);

  const read = useRef(new Set<PropertyKey>()).current;
  const newestPick = useRef(pick);
  newestPick.current = pick;
  const picked = useRef<unknown>(undefined);
  /** Its fields as the caller has them. */
  const look = useCallback((): QueryState<Part> => {
    const state = query.getSnapshot();
    const take = newestPick.current;
    if (!take || state.data === undefined) return state as QueryState<Part>;
    picked.current = keepEqual(picked.current, take(state.data));
    return { ...state, data: picked.current as Part };
  }, [query]);

  const state = look();
  const drawn = useRef(state);
  const redraw = useRef<unknown>(undefined);
  const getSnapshot = useCallback(() => {
    const now = look();
    const differs = (field: keyof typeof now) =>
      read.has(field) && now[field] !== drawn.current[field];
    if (FIELDS.some(differs)) redraw.current = query.getSnapshot();
    return redraw.current;
  }, [look, query, read]);
  useSyncExternalStore(query.subscribe, getSnapshot);
  drawn.current = state;

  /** The present value: some read it long after they were drawn, as when something is pressed. */
  function see<Field extends (typeof FIELDS)[number]>(field: Field) {
    read.add(field);
    return look()[field];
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
