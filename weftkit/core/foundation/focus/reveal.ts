import { scrollToShow } from '#weftkit/core/foundation/focus/collection.ts';
import { scaleOf } from '#weftkit/core/foundation/platform/layout.ts';
import { scrolls } from '#weftkit/core/foundation/platform/scrolls.ts';

type Box = { readonly top: number; readonly height: number };

/**
 * Scrolls the nearest scroller, `from` or one around it, so that what `measure` finds in the window
 * shows; `stop` is the last one asked.
 */
export function revealBox(
  from: HTMLElement | null,
  measure: () => Box | undefined,
  stop?: Element,
) {
  for (let at = from; at; at = at === stop ? null : at.parentElement) {
    if (!scrolls(at, 'y')) continue;
    const box = measure();
    if (!box) return;
    const scale = scaleOf(at);
    const size = box.height / scale;
    const start = (box.top - at.getBoundingClientRect().top) / scale - at.clientTop + at.scrollTop;
    const style = getComputedStyle(at);
    const before = Number.parseFloat(style.scrollPaddingTop) || 0;
    const after = Number.parseFloat(style.scrollPaddingBottom) || 0;
    const wanted = scrollToShow(at.scrollTop, at.clientHeight, start, size, before, after);
    const next = Math.min(wanted, at.scrollHeight - at.clientHeight);
    if (next !== at.scrollTop) at.scrollTop = next;
    return;
  }
}
