import { announceFocus } from '#src/workspace/coming-focus.ts';
import { hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';

/** A slow line or machine takes its time to bring what is looked for. */
const WAIT_MS = 10_000;

/** What showed there before may still be on the page, unseen. */
export const firstShown = (selector: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(selector)].find((each) => each.checkVisibility());

/**
 * Brings an element into view as soon as it is drawn, and gives it the focus unless the person is
 * elsewhere by then. Gives the release.
 */
export function focusSoon(find: () => HTMLElement | undefined): () => void {
  const until = performance.now() + WAIT_MS;
  const arrived = announceFocus();
  let frame = requestAnimationFrame(function look() {
    const element = find();
    if (!element && performance.now() < until) {
      frame = requestAnimationFrame(look);
      return;
    }
    arrived();
    if (!element) return;
    element.scrollIntoView({ block: 'nearest' });
    if (hasNoFocus()) element.focus({ preventScroll: true });
  });
  return () => {
    arrived();
    cancelAnimationFrame(frame);
  };
}
