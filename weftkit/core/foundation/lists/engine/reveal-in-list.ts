import { scrollToShow } from '#weftkit/core/foundation/focus/collection.ts';

/** Scrolls the nearest scroller around an element so that it shows; `stop` is the last one asked. */
export function revealInList(element: HTMLElement, stop?: Element) {
  for (let at = element.parentElement; at; at = at === stop ? null : at.parentElement) {
    const style = getComputedStyle(at);
    const scrolls = style.overflowY === 'auto' || style.overflowY === 'scroll';
    if (!scrolls || at.scrollHeight <= at.clientHeight) continue;

    const box = element.getBoundingClientRect();
    const start = box.top - at.getBoundingClientRect().top - at.clientTop + at.scrollTop;
    const before = Number.parseFloat(style.scrollPaddingTop) || 0;
    const after = Number.parseFloat(style.scrollPaddingBottom) || 0;
    const wanted = scrollToShow(at.scrollTop, at.clientHeight, start, box.height, before, after);
    const next = Math.min(wanted, at.scrollHeight - at.clientHeight);
    if (next !== at.scrollTop) at.scrollTop = next;
    return;
  }
}
