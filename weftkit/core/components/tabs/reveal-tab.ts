import { scrollToShow } from '#weftkit/core/foundation/focus/collection.ts';
import { layoutBox } from '#weftkit/core/foundation/platform/layout.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

/** Scrolls a row or column of tabs just as far as it takes to see one of them. */
export function revealTab(list: HTMLElement, tab: HTMLElement) {
  const { clientWidth, clientHeight, scrollWidth, scrollHeight } = list;
  if (scrollWidth <= clientWidth && scrollHeight <= clientHeight) return;
  const { left, top, width, height } = layoutBox(tab, list);

  // From right to left, a list scrolls to numbers below zero.
  const rtl = isRTL(list);
  const direction = rtl ? -1 : 1;
  const start = rtl ? clientWidth - left - width : left;
  const scrollLeft =
    direction * scrollToShow(direction * list.scrollLeft, clientWidth, start, width);
  const scrollTop = scrollToShow(list.scrollTop, clientHeight, top, height);
  if (scrollLeft !== list.scrollLeft) list.scrollLeft = scrollLeft;
  if (scrollTop !== list.scrollTop) list.scrollTop = scrollTop;
}
