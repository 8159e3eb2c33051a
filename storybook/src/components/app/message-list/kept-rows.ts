import { type ListRows, ROW } from '#storybook/src/components/app/message-list/list-rows.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/** Beyond that a selection loses its middle rather than the list its pace. */
const MOST = 200;

const OPEN = '[aria-haspopup][aria-expanded="true"]';

type List = { rows: ListRows; scroller: Element | null; keep: string | undefined };

const indexes = new WeakMap<ListRows, Map<string, number>>();

/** The rows that a list keeps in the page wherever it is scrolled to. */
export function keptRows({ rows, scroller, keep }: List): number[] {
  const indexOf = (key: string) => {
    const known = indexes.get(rows) ?? indexRows(rows);
    return known.get(key) ?? -1;
  };
  const busy = scroller ? busyRows(scroller, indexOf) : [];
  const wanted = keep === undefined ? -1 : indexOf(keep);
  return wanted < 0 ? busy : [...busy, wanted];
}

function indexRows(rows: ListRows) {
  const known = new Map<string, number>();
  for (let index = 0; index < rows.count; index++) known.set(rows.key(index), index);
  indexes.set(rows, known);
  return known;
}

/**
 * The rows that somebody is busy with: they hold the focus or an open popup, or lie in a selection.
 * Taken out of the page, all of that would be lost.
 */
function busyRows(scroller: Element, indexOf: (key: string) => number): number[] {
  const rowOf = (node: Node | null | undefined) => {
    const element = node instanceof Element ? node : node?.parentElement;
    const row = element?.closest(`[${ROW}]`);
    return row && scroller.contains(row) ? indexOf(row.getAttribute(ROW) ?? '') : -1;
  };
  const rows = new Set([rowOf(activeElement())]);
  for (const opener of scroller.querySelectorAll(OPEN)) rows.add(rowOf(opener));

  const selection = getSelection();
  if (selection && !selection.isCollapsed) {
    const one = rowOf(selection.anchorNode);
    const other = rowOf(selection.focusNode);
    const [first, last] = [Math.min(one, other), Math.max(one, other)];
    if (first >= 0 && last - first < MOST) {
      for (let index = first; index <= last; index++) rows.add(index);
    }
  }
  rows.delete(-1);
  return [...rows];
}
