import { on } from '#weftkit/core/foundation/kernel/events.ts';

// The next page should be there before the end comes into view.
const NEAR_PX = 40;

/** Asks for the next page of a list at its end: once for each length, again after a failure. */
export function createLoadMore(list: {
  count(): number;
  status(): string;
  onLoadMore(): (() => void) | undefined;
}) {
  let askedAt: number | undefined;

  function reached() {
    const load = list.onLoadMore();
    const status = list.status();
    const count = list.count();
    if (!load || status === 'loading' || (count === askedAt && status !== 'error')) return;
    askedAt = count;
    load();
  }

  return {
    /** The last option is highlighted, or in sight. */
    reached,
    /** Follows whatever scrolls inside the element, until the release. */
    bind: (element: HTMLElement) =>
      on(
        element,
        'scroll',
        ({ target }) => {
          if (!(target instanceof Element)) return;
          const { scrollHeight, scrollTop, clientHeight } = target;
          if (scrollHeight - scrollTop - clientHeight <= NEAR_PX) reached();
        },
        { capture: true, passive: true },
      ),
  };
}
