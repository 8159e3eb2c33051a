import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { neighbourOf, type Path, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';

/**
 * Gives the focus to the next row when the one that had it goes, as when somebody unmutes one place after
 * the other.
 */
export function holdFocus(page: HTMLElement): () => void {
  let path: Path = [];
  const end = on(page, 'focusin', ({ target }) => {
    path = pathOf(target instanceof Element ? target : undefined);
  });
  const watcher = new MutationObserver(() => {
    const gone = path[0]?.node;
    if (!gone || gone.isConnected || !focusIsLost()) return;
    const next = neighbourOf(path, gone);
    if (next && page.contains(next)) next.focus();
    path = [];
  });
  watcher.observe(page, { childList: true, subtree: true });
  return () => {
    end();
    watcher.disconnect();
  };
}
