/** Tells people who use a screen reader what became of their search. */
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

type ListChange =
  | {
      readonly type: 'results';
      readonly count: number;
      readonly query: string;
      readonly loading: boolean;
      readonly failed: boolean;
    }
  | { readonly type: 'removed'; readonly label: string };

/** How an owner puts a change into words of their own. */
export type Announcement = (change: ListChange) => string | undefined;

// Whoever still types doesn't want to hear of every letter.
const ANNOUNCE_DELAY = 500;

function describeList(change: ListChange): string {
  if (change.type === 'removed') return `${change.label} removed`;
  if (change.loading) return 'Loading';
  if (change.failed) return "Couldn't load";
  if (!change.count) return 'No results';
  return change.count === 1 ? '1 result' : `${change.count} results`;
}

export function announceRemoved(label: string, announcement: Announcement = describeList) {
  announce(announcement({ type: 'removed', label }) ?? '');
}

/** Speaks how many results there are, once typing pauses. Gives the end. */
export function announceResults(list: {
  readonly store: PrimitiveStore<object>;
  query(): string;
  count(): number;
  /** "loading" and "error" are told apart from the rest. */
  status(): string;
  /** Whether the list can be seen. */
  shown(): boolean;
  /** Whether a part of the list speaks for itself. */
  silent(): boolean;
  announcement(): Announcement | undefined;
}) {
  let lastQuery = list.query();
  let lastStatus = list.status();
  let saidLoading = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function speak() {
    const query = list.query();
    const status = list.status();
    const failed = status === 'error';
    // A failure counts also where nobody searched.
    if (!list.shown() || list.silent() || (!query.trim() && !failed)) return;
    const loading = status === 'loading';
    const announcement = list.announcement() ?? describeList;
    announce(announcement({ type: 'results', count: list.count(), query, loading, failed }) ?? '');
    saidLoading = loading;
  }

  const leave = list.store.subscribe(() => {
    const query = list.query();
    const status = list.status();
    const hasFailed = status === 'error' && lastStatus !== 'error';
    const hasLoaded = saidLoading && status !== 'loading';
    lastStatus = status;
    if (query === lastQuery && !hasLoaded && !hasFailed) return;
    lastQuery = query;
    saidLoading = false;
    clearTimeout(timer);
    timer = setTimeout(speak, ANNOUNCE_DELAY);
  });
  return () => {
    leave();
    clearTimeout(timer);
  };
}
