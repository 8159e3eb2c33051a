import type { Release } from '#common/releases.ts';
import type { Query } from '#realtime/query-store.ts';

/** Tells the first answer that was asked for from now on: the one at hand may be half a minute old. */
export function watchFreshAnswer<Answer>(
  query: Query<Answer | null>,
  tell: (answer: Answer) => void,
): Release {
  let state: 'asked' | 'answered' | 'over' = 'asked';

  function look() {
    const { status, data } = query.getSnapshot();
    if (state !== 'answered' || status !== 'ready' || data === undefined || data === null) return;
    stop();
    tell(data);
  }

  // From the start: a request is given up when nobody watches for its answer.
  const unsubscribe = query.subscribe(look);
  const stop = () => {
    state = 'over';
    unsubscribe();
  };

  void query.refetch().then(() => {
    if (state === 'over') return;
    // After a failure, some later answer will do.
    state = 'answered';
    look();
  });
  return stop;
}
