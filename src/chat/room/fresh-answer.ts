import type { Query } from '#realtime/query-store.ts';
import type { Release } from '#src/lib/releases.ts';

/** Tells the first answer that was asked for from now on: the one at hand may be half a minute old. */
export function watchFreshAnswer<Answer>(
  query: Query<Answer | null>,
  tell: (answer: Answer) => void,
): Release {
  let unsubscribe: Release | undefined;
  let waiting = true;

  const stop = () => {
    waiting = false;
    unsubscribe?.();
  };

  function look() {
    const { status, data } = query.getSnapshot();
    if (!waiting || status !== 'ready' || data === undefined || data === null) return;
    stop();
    tell(data);
  }

  void query.refetch().then(() => {
    if (!waiting) return;
    // After a failure, some later answer will do.
    unsubscribe = query.subscribe(look);
    look();
  });
  return stop;
}
