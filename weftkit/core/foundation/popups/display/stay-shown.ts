/**
 * Keeps an open popup shown wherever its element goes.
 *
 * The browser hides a popover that is moved, as lists do that reorder, and tells nobody. An ancestor
 * that hides takes its popups along, and the focus with them.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement, composedParent } from '#weftkit/core/foundation/platform/composed.ts';
import { isOnTop } from '#weftkit/core/foundation/popups/display/top-layer.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';

export function stayShown(
  popup: HTMLElement,
  {
    holds,
    onTop,
    show,
    onVisible,
  }: {
    /** Whether an element is part of it, as the field of a list is. */
    readonly holds: (element: Node) => boolean;
    /** What is shown above the page; nothing for a popup that stays in its place. */
    readonly onTop: HTMLElement | undefined;
    readonly show: () => void;
    /** Hears when something around hides it, and when it can be seen again. */
    readonly onVisible: (visible: boolean) => void;
  },
) {
  let visible = true;
  const doc = popup.ownerDocument;
  /** What has the focus in there: it's lost without a word when the element is moved. */
  let focused: Element | undefined;
  const noteFocus = () => {
    const element = activeElement(doc);
    focused = element && holds(element) ? element : undefined;
  };
  const keepFocus = () => {
    if (focused instanceof HTMLElement && focusIsLost(doc)) restoreFocus(focused);
  };
  noteFocus();

  const moves = new MutationObserver(() => {
    if (!popup.isConnected || !onTop || isOnTop(onTop)) return;
    show();
    keepFocus();
    watchAround();
  });
  const watchAround = () => {
    moves.disconnect();
    for (let node = onTop?.parentNode; node; node = composedParent(node)) {
      moves.observe(node, { childList: true });
    }
  };
  watchAround();

  // What isn't shown has no size.
  const sizes = new ResizeObserver(() => {
    const now = popup.checkVisibility();
    if (now === visible || !popup.isConnected) return;
    visible = now;
    onVisible(now);
    if (now) keepFocus();
  });
  sizes.observe(popup);

  return joinReleases([
    () => moves.disconnect(),
    () => sizes.disconnect(),
    on(doc, 'focusin', noteFocus),
  ]);
}
