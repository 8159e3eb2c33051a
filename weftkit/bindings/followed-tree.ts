/**
 * Hides a popup together with the part of the page that it belongs to.
 *
 * React keeps a subtree that it hides, and hides its elements by a style. What it rendered elsewhere, or
 * what is shown above the page, would stay.
 */
import { hideFromTop } from '#weftkit/core/foundation/popups/top-layer.ts';

export function createFollowedTree() {
  const elements = new Set<HTMLElement>();
  let shown = false;
  let restore: (() => void) | undefined;

  const hide = () => {
    if (shown || restore) return;
    const restores = [...elements].filter((element) => element.isConnected).map(hideElement);
    restore = () => {
      for (const run of restores) run();
    };
  };
  return {
    /** Takes its elements by their refs, which leave before it's known whether they only hide. */
    ref(element: HTMLElement | null) {
      for (const known of elements) if (!known.isConnected) elements.delete(known);
      if (element) elements.add(element);
    },
    /** The subtree is shown. What it gives tells that it isn't any more. */
    show() {
      shown = true;
      restore?.();
      restore = undefined;
      return () => {
        shown = false;
        // It may be shown again before this task ends.
        queueMicrotask(hide);
      };
    },
  };
}

function hideElement(element: HTMLElement) {
  const { activeElement } = element.ownerDocument;
  if (activeElement instanceof HTMLElement && element.contains(activeElement)) activeElement.blur();
  for (const popup of element.querySelectorAll<HTMLElement>('[popover]')) hideFromTop(popup);
  hideFromTop(element);

  const { style } = element;
  const display = style.getPropertyValue('display');
  const priority = style.getPropertyPriority('display');
  if (display === 'none') return () => {};
  style.setProperty('display', 'none', 'important');
  return () => style.setProperty('display', display, priority);
}
