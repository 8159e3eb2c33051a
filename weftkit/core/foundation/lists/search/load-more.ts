import { on } from '#weftkit/core/foundation/kernel/events.ts';

// The next page should be there before the end comes into view.
const NEAR_PX = 40;

/**
 * Asks for the next page of a list at its end: once for each length, again after a failure or when the
 * list opens again.
 */
export function createLoadMore(list: {
  count(): number;
  /** The first page of another search is mostly as long as that of the last one. */
  query?(): string;
  status(): string;
  onLoadMore(): (() => void) | undefined;
}) {
  let askedAt: string | undefined;

  function reached() {
    const load = list.onLoadMore();
    const status = list.status();
    const at = `${list.count()} ${list.query?.()}`;
    if (!load || status === 'loading' || (at === askedAt && status !== 'error')) return;
    askedAt = at;
    load();
  }

  return {
    /** The last option is highlighted, or in sight. */
    reached,
    /** What was asked for may have been given up as the list closed, or the owner began anew. */
    restart() {
      askedAt = undefined;
    },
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
