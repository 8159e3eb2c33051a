/**
 * What a bot works through: the list in a ticket, or else each of its lines.
 *
 * People go on writing while it works. So a step goes by its words, not by the number of its line, and one
 * that was only reworded stays the same step.
 */
import type { WorkRecord } from '#backend/local/projects/tables.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

export type Step = { id: string; text: string };

const ITEM = /^\s*(?:[-*+]|\d+[.)])(?:\s+|$)(?:\[[ x]\](?:\s+|$))?/i;

/** Reading them takes a while, and a project shows those of all its bots at each change. */
const read = new WeakMap<WorkRecord, readonly Step[]>();

export function stepsOf(ticket: WorkRecord): readonly Step[] {
  const known = read.get(ticket);
  if (known) return known;
  const lines = ticket.detail.split('\n');
  const items = lines.filter((line) => ITEM.test(line));
  const times = new Map<string, number>();
  const steps = (items.length ? items : lines)
    .map((line) => snippet(line.replace(ITEM, '')))
    // Whoever writes a list leaves an empty point at its end.
    .filter(Boolean)
    .map((text) => {
      const time = (times.get(text) ?? 0) + 1;
      times.set(text, time);
      return { id: time > 1 ? `${text} (${time})` : text, text };
    });
  read.set(ticket, steps);
  return steps;
}

/** How steps are called after a change of the text, for those that were only reworded. */
export function reworded(before: readonly Step[], after: readonly Step[]): Map<string, string> {
  const ids = new Set(after.map(({ id }) => id));
  const stayed = new Set(before.filter(({ id }) => ids.has(id)).map(({ id }) => id));
  const news = placesAmong(after, stayed);
  return new Map(
    [...placesAmong(before, stayed)].flatMap(([place, old]) => {
      const next = news.get(place);
      return next && isAlike(old.text, next.text) ? [[old.id, next.id] as const] : [];
    }),
  );
}

/** Those that didn't stay, by the last one above that did and how far below it they stand. */
function placesAmong(steps: readonly Step[], stayed: ReadonlySet<string>): Map<string, Step> {
  const places = new Map<string, Step>();
  let above = '';
  let below = 0;
  for (const step of steps) {
    if (stayed.has(step.id)) {
      above = step.id;
      below = 0;
    } else {
      places.set(`${below++} ${above}`, step);
    }
  }
  return places;
}

/** Half of the longer one's letters stand at the beginning or end of both. */
function isAlike(one: string, other: string): boolean {
  const most = Math.min(one.length, other.length);
  let start = 0;
  while (start < most && one[start] === other[start]) start++;
  let end = 0;
  while (end < most - start && one.at(-1 - end) === other.at(-1 - end)) end++;
  return (start + end) * 2 >= Math.max(one.length, other.length);
}
