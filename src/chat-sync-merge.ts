/** Lays changed records over the answers that hold them. */
import type { MessagePage, MessageRecord } from '#backend/records/message.ts';
import type { Typer } from '#backend/records/typer.ts';

/** A record as it now is, or its id alone when it was removed. */
export type Changed<Doc> = { id: string; doc?: Doc };

/**
 * `newest` says that the page was asked without an end: what is written next belongs to it. Any other
 * page takes only what lies between its first and last message.
 */
export function mergePage(
  page: MessagePage,
  changes: Changed<MessageRecord>[],
  newest: boolean,
): MessagePage {
  // In a map a record that changes keeps its place.
  const messages = new Map(page.messages.map((message) => [message.id, message]));
  const open = newest && page.latest;
  let first = page.messages[0]?.created_at ?? Number.POSITIVE_INFINITY;
  let last = page.messages.at(-1)?.created_at ?? Number.NEGATIVE_INFINITY;
  let changed = false;
  let sorted = true;

  for (const { id, doc } of changes) {
    if (!doc) {
      changed = messages.delete(id) || changed;
      continue;
    }
    if (!messages.has(id)) {
      const at = doc.created_at;
      const inside = at >= first && at <= last;
      const next = open && (at >= last || messages.size === 0);
      if (!inside && !next) continue;
      sorted &&= at >= last;
      first = Math.min(first, at);
      last = Math.max(last, at);
    }
    messages.set(id, doc);
    changed = true;
  }

  if (!changed) return page;
  const list = [...messages.values()];
  if (!sorted) list.sort((a, b) => a.created_at - b.created_at);
  return { ...page, messages: list };
}

/** Whoever writes again goes to the end. */
export function mergeTypers(typers: Typer[], changes: Changed<Typer>[]): Typer[] {
  return changes.reduce((list, { id, doc }) => {
    const others = list.filter((typer) => typer.id !== id);
    return doc ? [...others, doc] : others;
  }, typers);
}
