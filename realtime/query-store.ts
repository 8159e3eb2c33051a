/**
 * The backend's answers as screens watch them: one entry for each procedure and input, fetched once
 * for all who watch it, and again when something behind it changes.
 */

import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { Answer, Input, InputArguments, ProcedureName } from '#realtime/procedure-types.ts';
import { type Change, LOADING, type QueryState } from '#realtime/query-answer.ts';
import {
  createQueryEntry,
  type Push,
  type QueryEntry,
  type Transport,
} from '#realtime/query-entry.ts';
import type { Client } from '#realtime/rpc.ts';
import { stableKey } from '#realtime/stable-key.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import { toError } from '#realtime/to-error.ts';

export type QueryOptions = {
  /** In place of those that the procedure has by itself. */
  topics?: string[];
  /** With false, the caller sees what others have asked for and asks for nothing. */
  enabled?: boolean;
};

export type QueryArguments<Name extends ProcedureName> =
  undefined extends Input<Name>
    ? [input?: Input<Name>, options?: QueryOptions]
    : [input: Input<Name>, options?: QueryOptions];

export type Query<Data> = {
  getSnapshot(): QueryState<Data>;
  subscribe(notify: () => void): Release;
  /** Resolves when the answer is in; a failure shows in the state alone. */
  refetch(): Promise<void>;
};

/** Changes what screens show before the backend has answered. */
type Guesses = {
  update<Name extends ProcedureName>(
    name: Name,
    input: Input<Name>,
    change: Change<Answer<Name>>,
  ): void;
};

type StoreOptions = {
  client: Client;
  transport: Transport;
  /** What fires when the answer may have changed. */
  topics: (name: ProcedureName, input: unknown) => string[];
  /** How the answer comes by itself, where the backend sends it. */
  push: (name: ProcedureName, input: unknown) => Push | undefined;
  clock: Clock;
  surroundings: Surroundings;
};

export type QueryStore = ReturnType<typeof createQueryStore>;

export function createQueryStore(options: StoreOptions) {
  const { client, topics: topicsOf, push, ...surrounding } = options;
  const entries = new Map<string, { name: ProcedureName; input: unknown; entry: QueryEntry }>();

  const keyOf = (name: ProcedureName, input: unknown) => `${name}:${stableKey(input)}:`;

  function named<Name extends ProcedureName>(name: Name, match: (input: Input<Name>) => boolean) {
    return [...entries.values()].filter(
      (held): held is { name: Name; input: Input<Name>; entry: QueryEntry } =>
        held.name === name && match(held.input as Input<Name>),
    );
  }

  return {
    query<Name extends ProcedureName>(
      name: Name,
      ...[input, { topics, enabled = true } = {}]: QueryArguments<Name>
    ): Query<Answer<Name>> {
      const key = keyOf(name, input) + stableKey(topics);
      // Looked up at each use: an entry goes when nobody has watched it for a while.
      const entryOf = () => {
        const held = entries.get(key);
        if (held) return held.entry;
        const entry = createQueryEntry({
          ...surrounding,
          fetch: () => client.call(name, ...([input] as InputArguments<Name>)),
          topics: () => topics ?? topicsOf(name, input),
          push: topics ? undefined : push(name, input),
          onDrop: () => entries.delete(key),
        });
        entries.set(key, { name, input, entry });
        return entry;
      };

      return {
        getSnapshot: () =>
          (entries.get(key)?.entry.snapshot() ?? LOADING) as QueryState<Answer<Name>>,
        subscribe: (notify) => entryOf().watch(notify, enabled),
        refetch: () => entryOf().refetch(),
      };
    },

    /** Calls the procedure. What it was guessed to change is taken back when it fails. */
    async mutate<Name extends ProcedureName>(
      name: Name,
      input: Input<Name>,
      { optimistic }: { optimistic?: (guesses: Guesses) => void } = {},
    ): Promise<Answer<Name>> {
      const changed = new Set<QueryEntry>();
      const undo: Release[] = [];
      optimistic?.({
        update(queryName, queryInput, change) {
          for (const [key, { entry }] of entries) {
            if (!key.startsWith(keyOf(queryName, queryInput))) continue;
            const takeBack = entry.guess(change as Change<unknown>);
            if (!takeBack) continue;
            undo.unshift(takeBack);
            changed.add(entry);
          }
        },
      });
      try {
        return await client.call(name, ...([input] as InputArguments<Name>));
      } catch (failure) {
        for (const takeBack of undo) takeBack();
        throw toError(failure);
      } finally {
        for (const entry of changed) if (entry.watched()) void entry.refetch();
      }
    },

    /** Changes the answers that the procedure gave, each by its input. */
    update<Name extends ProcedureName>(
      name: Name,
      change: (answer: Answer<Name>, input: Input<Name>) => Answer<Name> | undefined,
      match: (input: Input<Name>) => boolean = () => true,
    ) {
      for (const { input, entry } of named(name, match)) {
        entry.change((answer) => change(answer as Answer<Name>, input));
      }
    },

    /** Asks again for what is being watched. */
    refetch<Name extends ProcedureName>(
      name: Name,
      match: (input: Input<Name>) => boolean = () => true,
    ) {
      for (const { entry } of named(name, match)) if (entry.watched()) void entry.refetch();
    },

    /** As when a topic fires: what comes in a burst is asked for once. */
    outdate<Name extends ProcedureName>(name: Name, match: (input: Input<Name>) => boolean) {
      for (const { entry } of named(name, match)) entry.outdated();
    },

    /**
     * Another person is signed in, or nobody: every answer goes. What is being watched is asked `anew`
     * only where somebody is.
     */
    forget(how: { anew: boolean }) {
      for (const { entry } of [...entries.values()]) entry.forget(how);
    },
  };
}
