import type { BusyRows } from '#storybook/src/components/app/message-list/busy-rows.ts';
import type { ListRows } from '#storybook/src/components/app/message-list/list-rows.ts';

/** Beyond that a selection loses its middle rather than the list its pace. */
const MOST = 200;

const indexes = new WeakMap<ListRows, Map<string, number>>();

/** The rows that a list keeps in the page wherever it is scrolled to. */
export function keptRows(rows: ListRows, { held, selected }: BusyRows, keep?: string): number[] {
  // As a rule there are none, and thousands of rows needn't be numbered.
  if (!held.size && !selected && keep === undefined) return [];
  const known = indexes.get(rows) ?? indexRows(rows);
  const kept = new Set(
    [...held, ...(keep === undefined ? [] : [keep])].map((key) => known.get(key)),
  );
  const [one, other] = (selected ?? []).map((key) => known.get(key));
  if (one !== undefined && other !== undefined && Math.abs(one - other) < MOST) {
    for (let index = Math.min(one, other); index <= Math.max(one, other); index++) kept.add(index);
  }
  return [...kept].filter((index) => index !== undefined);
}

function indexRows(rows: ListRows) {
  const known = new Map<string, number>();
  for (let index = 0; index < rows.count; index++) known.set(rows.key(index), index);
  indexes.set(rows, known);
  return known;
}
