/**
 * Keeps the highlighted item in view and, in lists whose focus moves along, focused.
 *
 * An element that moves in the page loses the focus, and with it the keyboard would leave the list.
 */
import type { ListboxConfig } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import { revealInList } from '#weftkit/core/foundation/lists/engine/reveal-in-list.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

export function createFocusKeeper(
  config: ListboxConfig,
  highlighted: () => HTMLElement | undefined,
) {
  const watched = new Set<Node>();
  let moves: MutationObserver | undefined;

  const movesAlong = () => {
    const focus = typeof config.focus === 'function' ? config.focus() : config.focus;
    return focus === 'real' && (config.active?.() ?? true);
  };

  function reveal(element: HTMLElement, takesFocus = true) {
    if (takesFocus && movesAlong()) element.focus({ preventScroll: true });
    if (config.keepInView?.() ?? true) {
      revealInList(element, config.scrollRoot?.() ?? config.container?.());
    }
  }

  const misses = (element: HTMLElement) =>
    element === highlighted() && movesAlong() && !element.matches(':focus-within');

  const recover = () => {
    const element = highlighted();
    if (element?.isConnected && movesAlong() && hasNoFocus(element.ownerDocument)) reveal(element);
  };

  return {
    reveal,

    /** A new item may take the place of the one that had the focus. */
    welcome(element: HTMLElement, isCurrent: () => boolean) {
      const missed = misses(element);
      queueMicrotask(() => {
        if (!isCurrent() || !element.isConnected) return;
        const list = element.parentNode;
        if (list && !watched.has(list)) {
          moves ??= new MutationObserver(recover);
          moves.observe(list, { childList: true });
          watched.add(list);
        }
        if (missed && misses(element)) reveal(element);
      });
    },

    /** The highlighted item went for good. */
    fallBack() {
      const container = config.container?.();
      if (container && movesAlong() && hasNoFocus(container.ownerDocument)) {
        container.focus({ preventScroll: true });
      }
    },

    stopWatching() {
      moves?.disconnect();
      watched.clear();
    },
  };
}
