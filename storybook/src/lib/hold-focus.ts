import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { neighbourOf, type Path, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';

/**
 * Gives the focus to the next row when the one that had it goes, as when somebody unmutes one place after
 * the other. After the last one, the page takes it, if it can.
 */
export function holdFocus(page: HTMLElement | null): (() => void) | undefined {
  if (!page) return;
  let path: Path = [];
  const end = on(page, 'focusin', ({ target }) => {
    path = pathOf(target instanceof Element ? target : undefined);
  });
  const watcher = new MutationObserver(() => {
    const gone = path[0]?.node;
    if (!gone || gone.isConnected || !focusIsLost()) return;
    const next = neighbourOf(path, gone);
    // Before the next one takes it, and is watched in its turn.
    path = [];
    (next && page.contains(next) ? next : page).focus();
  });
  watcher.observe(page, { childList: true, subtree: true });
  return () => {
    end();
    watcher.disconnect();
  };
}
