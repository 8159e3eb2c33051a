/** Tells the page's styles, in custom properties, where each toast lies in the stack. */
import { shownItems, type ToastItem } from '#weftkit/core/components/toast/toast-state.ts';

/** `heights` has those that are known, by the ids of the toasts. */
export function writeLayout(
  region: HTMLElement,
  items: readonly ToastItem[],
  heights: ReadonlyMap<string, number>,
  rootOf: (toastId: string) => HTMLElement | undefined,
) {
  const shown = shownItems(items);
  let offset = 0;
  for (const { toast, index } of shown) {
    const height = heights.get(toast.id);
    const root = rootOf(toast.id);
    root?.style.setProperty('--toast-index', `${index}`);
    root?.style.setProperty('--toast-offset', `${offset}px`);
    root?.style.setProperty('--toast-height', height === undefined ? null : `${height}px`);
    offset += height ?? 0;
  }
  const front = shown[0] ? heights.get(shown[0].toast.id) : 0;
  // A toast that was only just added is measured in a moment.
  if (front !== undefined) region.style.setProperty('--toast-front-height', `${front}px`);
  region.style.setProperty('--toast-stack-height', `${offset}px`);
  region.style.setProperty('--toast-count', `${shown.length}`);
}
