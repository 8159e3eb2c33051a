/**
 * What a project's coordinator understands without a model. Most of what people write isn't for it: they
 * talk with each other.
 */
import { readOrder } from '#backend/local/orders/order.ts';
import { saidTo } from '#backend/local/orders/said-to.ts';
import { workAsked } from '#backend/local/orders/work-asked.ts';
import { handedOver } from '#backend/local/projects/hand-over.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import { mentions } from '#common/texts/mentions.ts';

export type Wish =
  | { kind: 'tickets' | 'suggest'; titles: string[] }
  | { kind: 'listen' | 'start'; name: string }
  | { kind: 'handed'; link: string };

/** Reads words that are said to it. */
export function readWish(words: string): Wish | undefined {
  const link = handedOver(words);
  if (link) return { kind: 'handed', link };
  const [first = '', ...others] = words.trim().split('\n');
  const { verb, what = '' } = readOrder(first) ?? {};
  const list = listIn(others.join('\n'));
  if (verb === 'suggest' && (list.length || what)) {
    return { kind: 'suggest', titles: list.length ? list : [what] };
  }
  const [, channel] = /^to\s+#?([\p{L}\p{N}_-]+)/iu.exec(what) ?? [];
  if (verb === 'listen' && channel) return { kind: 'listen', name: channel };
  const work = workAsked(words);
  if (!work) return;
  return 'list' in work
    ? { kind: 'tickets', titles: work.list }
    : { kind: 'start', name: work.start };
}

/** The points of a text that is nothing but a list, under a line that says what it is. */
export function listIn(text: string): string[] {
  const work = workAsked(text);
  return work && 'list' in work ? work.list : [];
}

/** What somebody writes in its own chat needn't name it. */
export const wordsFor = (name: string, text: string): string => saidTo(name, text) ?? text;

/** Whether it answers in its own chat, among people who also talk with each other. */
export const isForCoordinator = (name: string, text: string): boolean =>
  saidTo(name, text) !== undefined || mentions(name, text) || readWish(text) !== undefined;

/** What it may suggest of all that people say elsewhere, where nobody speaks to it. */
export function overheardWish(text: string): string | undefined {
  const wish = readWish(text);
  if (wish?.kind === 'start') return wish.name;
}

/**
 * Whether it is at work only because of what people said to each other in a channel that its project
 * listens to. It may suggest something then, and begins nothing.
 */
export function hasOverheard({ tables }: Backend, { name }: BotRow, replyId: string): boolean {
  const { channel_id, request_id = '', earlier_ids = [] } = tables.messages.get(replyId) ?? {};
  const asked = [...earlier_ids, request_id].flatMap((id) => tables.messages.get(id) ?? []);
  const isOverheard = (message: (typeof asked)[number]) =>
    message.channel_id !== channel_id && saidTo(name, message.text) === undefined;
  return asked.length > 0 && asked.every(isOverheard);
}
