/**
 * Others may take away whatever has the focus: a row is deleted, a button goes with a right. The keyboard
 * then goes on beside it, unless a screen or a popup knows a better place: those are quicker.
 */
import type { Release } from '#common/releases.ts';
import { isFocusComing } from '#src/workspace/coming-focus.ts';
import { sidePanelCovers } from '#src/workspace/side-panel.ts';
import { tabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { neighbourOf, type Path, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';

/** What closes gives the focus back once it has faded. */
const WAIT_MS = 300;

export function keepFocus(): Release {
  let path: Path = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  function goOn() {
    timer = undefined;
    const gone = path[0]?.node;
    if (!gone || holdsOn(gone) || !focusIsLost()) return;
    if (isFocusComing()) return wait();
    // What only hides, as popups do, sees to the focus itself.
    const isGone = !gone.isConnected || isCovered(gone);
    const next = isGone ? (drawnAnew(path, gone) ?? neighbourOf(path)) : undefined;
    // What stood there isn't kept any longer.
    path = [];
    next?.focus({ preventScroll: true });
  }
  function wait() {
    timer ??= setTimeout(goOn, WAIT_MS);
  }
  const stop = joinReleases([
    on(document, 'focusin', ({ target }) => {
      path = pathOf(target instanceof Element ? target : undefined);
    }),
    on(
      document,
      'pointerup',
      () => {
        // Whoever has pressed beside everything doesn't want it back.
        if (hasNoFocus()) path = [];
      },
      { capture: true },
    ),
  ]);
  const watcher = new MutationObserver(() => {
    const focused = path[0]?.node;
    // Anew each time: what stood beside it may be gone by now, and isn't to be kept.
    if (focused && holdsOn(focused)) path = pathOf(focused);
    else if (focused) wait();
  });
  watcher.observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['hidden', 'data-beside'],
  });
  return () => {
    clearTimeout(timer);
    stop();
    watcher.disconnect();
  };
}

/** A whole list is another one once its rows can't be moved any more: one stays at the same row. */
function drawnAnew(path: Path, gone: Element): HTMLElement | undefined {
  const place = path.find(({ node }) => node.isConnected)?.node;
  const same = tabbables(place ?? document.body).filter(
    ({ tagName, ariaLabel, textContent }) =>
      tagName === gone.tagName && ariaLabel === gone.ariaLabel && textContent === gone.textContent,
  );
  return same.length === 1 ? same[0] : undefined;
}

/** One that is disabled may only be busy, and Tab goes on from it in any case. */
const holdsOn = (element: Element) =>
  element.isConnected && !element.closest('[hidden]') && !isCovered(element);

/** In a narrower window, a panel lies over the whole screen. */
const isCovered = (element: Element) => sidePanelCovers() && !!element.closest('[data-beside]');
