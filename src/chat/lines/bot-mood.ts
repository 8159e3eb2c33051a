import { isWorking } from '#backend/records/bot-reply.ts';
import type { MessageRecord } from '#backend/records/message.ts';
import type { BotMood } from '#storybook/src/lib/look/member-look.ts';

/** A working bot gives signs of life; one that is silent for longer has died on the way. */
const STALE_REPLY_MS = 180_000;

/** What a bot is doing, by a message of it. */
export function botMood(message: MessageRecord, now = Date.now()): BotMood | undefined {
  if (message.kind !== 'bot' || now > restsAfter(message)) return;
  const { status, parts } = message.data;
  if (status === 'error') return 'error';
  if (!isWorking(message.data)) return;
  if (parts.some((part) => part.type === 'approval' && part.status === 'pending')) return 'asking';
  return status === 'thinking' ? 'thinking' : 'replying';
}

/** The time after which a working reply counts as silent; Infinity for any other message. */
export function restsAfter(message: MessageRecord): number {
  if (message.kind !== 'bot' || !isWorking(message.data)) return Number.POSITIVE_INFINITY;
  return Math.max(message.data.beat ?? 0, message.created_at) + STALE_REPLY_MS;
}

export type BotMoods = ReadonlyMap<string, BotMood | undefined>;

const known = new WeakMap<readonly MessageRecord[], { moods: BotMoods; until: number }>();

/**
 * Bot id to what that bot is doing, by its newest message.
 *
 * All who draw a list share one answer, until the list is another or a bot in it has gone silent.
 */
export function botMoods(messages: readonly MessageRecord[], now = Date.now()): BotMoods {
  const shared = known.get(messages);
  if (shared && now <= shared.until) return shared.moods;

  const moods = new Map<string, BotMood | undefined>();
  let until = Number.POSITIVE_INFINITY;
  for (const message of messages) {
    if (message.kind !== 'bot') continue;
    moods.set(message.author_id, botMood(message, now));
    const rest = restsAfter(message);
    if (rest >= now) until = Math.min(until, rest);
  }
  known.set(messages, { moods, until });
  return moods;
}
