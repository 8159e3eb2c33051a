import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveFromOptions } from '#weftkit/core/foundation/kernel/derive.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';

/**
 * What follows from a change of `watched`, whoever made it. `derive` gets the new state and the old
 * value; it may be asked twice about one change, so it has to give the same answer then.
 *
 * What new options bring along is there in their own render: a part that is to leave slowly would
 * otherwise be gone for a moment.
 */
export function deriveChange<
  State extends object,
  Watched extends keyof State & string,
  Key extends keyof State & string,
>(
  context: Pick<PrimitiveContext<object, State>, 'store' | 'options'>,
  watched: Watched,
  keys: readonly Key[],
  derive: (state: State, previous: State[Watched]) => Pick<State, Key>,
) {
  const { store } = context;
  let last = store.get()[watched];

  deriveFromOptions(context, keys, (patch, state) => {
    const next = { ...state, ...patch };
    const previous = state[watched];
    return sameValue(next[watched], previous) ? undefined : derive(next, previous);
  });
  store.subscribe(() => {
    const state = store.get();
    const previous = last;
    if (sameValue(state[watched], previous)) return;
    last = state[watched];
    store.set(derive(state, previous) as Partial<State>);
  });
}
