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
  // The last word on each record, in the order in which they were first heard of.
  const news = new Map(changes.map(({ id, doc }) => [id, doc]));
  const messages: MessageRecord[] = [];
  let changed = false;
  for (const message of page.messages) {
    if (!news.has(message.id)) {
      messages.push(message);
      continue;
    }
    // An edit keeps its place; what was removed goes.
    const doc = news.get(message.id);
    if (doc) messages.push(doc);
    news.delete(message.id);
    changed = true;
  }

  // A channel's first message may come back after it was removed.
  const first = page.done ? Number.NEGATIVE_INFINITY : startOf(page);
  let last = page.messages.at(-1)?.created_at ?? Number.NEGATIVE_INFINITY;
  let sorted = true;
  for (const doc of news.values()) {
    if (!doc) continue;
    const at = doc.created_at;
    const inside = at >= first && at <= last;
    const next = newest && page.latest && (at >= last || !messages.length);
    if (!inside && !next) continue;
    changed = true;
    sorted &&= at >= last;
    last = Math.max(last, at);
    messages.push(doc);
  }

  if (!changed) return page;
  if (!sorted) messages.sort((a, b) => a.created_at - b.created_at);
  return { ...page, messages };
}

const startOf = ({ messages }: MessagePage) => messages[0]?.created_at ?? Number.POSITIVE_INFINITY;

/** Whoever writes again goes to the end. */
export function mergeTypers(typers: Typer[], changes: Changed<Typer>[]): Typer[] {
  return changes.reduce((list, { id, doc }) => {
    const others = list.filter((typer) => typer.id !== id);
    return doc ? [...others, doc] : others;
  }, typers);
}
