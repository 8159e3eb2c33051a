/*
 * Shows a person what bots have been doing and how they are set up, put together on each call from
 * the tables without writing to them. Recent messages become turns through turnOf, and bots that
 * the caller knows become entries through activeBot. Both name places through nameOf, as the
 * caller would see them.
 */
import { routinesOf } from '#backend/local/bot-things/routines.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import { nextTime } from '#backend/local/clock/daily.ts';
import { conversationName } from '#backend/local/people/conversations.ts';
import { authorName } from '#backend/local/people/people.ts';
import { hopsOf, MAX_HOPS } from '#backend/local/projects/hops.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { placeOf, placesOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { ActiveBot, BotTurn } from '#backend/records/bot-activity.ts';
import { botText } from '#backend/records/bot-reply.ts';

export const debug: Router<'debug'> = {
  activity({ limit }, call) {
    const { tables, me } = call;
    // Each place gives its last `limit` messages before those of people are dropped. With a limit
    // of 10 and three places, up to 30 messages are sorted newest first and cut to 10 turns; fewer
    // come out where people wrote most of them.
    const turns = placesOf(tables, me._id)
      .flatMap(({ id }) => tables.messages.in(id).slice(-limit))
      .sort((a, b) => b.created_at - a.created_at)
      .flatMap((message) => turnOf(call, message) ?? [])
      .slice(0, limit);
    const bots = tables.bots
      .filter((bot) => bot.room !== '' && knowsBot(tables, me._id, bot))
      .map((bot) => activeBot(call, bot));
    // No bots here weigh whether to speak.
    return { max_hops: MAX_HOPS, bots, turns, decisions: [] };
  },
};

/**
 * Gives nothing for messages of people and for removed ones, which the caller's flatMap then
 * leaves out.
 */
function turnOf(call: Call, row: MessageRow): BotTurn | undefined {
  if (row.kind !== 'bot' || row.removed_at) return;
  const { status, parts, error, for: asker } = row.data;
  // Another bot is looked for only where the reply names no asker. If one is found, the turn
  // counts as an order from that bot.
  const told = asker === undefined ? toldBy(call, row) : undefined;
  return {
    id: row._id,
    at: row.created_at,
    bot: authorName(call.tables, row.author_id),
    where: nameOf(call, row.channel_id),
    kind: told ? 'order' : 'turn',
    for: told ?? asker ?? '',
    hops: hopsOf(call.tables, row.author_id),
    limited: false,
    status,
    error,
    text: botText(row.data) || undefined,
    tools: parts.flatMap((part) =>
      part.type === 'step'
        ? { status: part.status, tool: part.tool, arg: part.arg, output: part.output }
        : [],
    ),
    approvals: parts.flatMap((part) =>
      part.type === 'approval' ? { status: part.status, what: part.what } : [],
    ),
  };
}

/** The bot whose thread another one has written in. */
function toldBy({ tables }: Call, { channel_id, author_id }: MessageRow): string | undefined {
  // A thread belongs to the worker whose row names it. If worker A has the thread and B replies
  // there, B was told by A; A's own replies there were told by nobody.
  const worker = tables.workers.find(({ thread_id }) => thread_id === channel_id);
  return worker && worker.bot_id !== author_id ? authorName(tables, worker.bot_id) : undefined;
}

function activeBot(call: Call, bot: BotRow): ActiveBot {
  const { tables, me, now } = call;
  // Rows of workers are kept by bot id. The worker's group leads to the project, and its
  // coordinator is shown as the lead.
  const project = tables.projects.get(tables.workers.get(bot.id)?.group_id ?? '');
  return {
    key: bot.id,
    name: bot.name,
    role: bot.worker ?? (bot.expires_at ? 'quick' : 'staying'),
    lead: tables.bots.get(project?.coordinator_id ?? '')?.name,
    where: nameOf(call, bot.channel_id),
    model: routingOf(tables, bot).model,
    paused: bot.paused,
    ready: true,
    owes_report: false,
    routines: routinesOf(tables, bot.id, [me._id]).map((routine) => ({
      text: routine.text,
      due_at: nextTime(routine, now()),
      paused: routine.paused,
      last: routine.last,
    })),
    pull_requests: [],
  };
}

/**
 * A conversation is named from the caller's side, so the same one can read differently to each
 * person in it. A thread's own name goes before that of its channel.
 */
function nameOf({ tables, me }: Call, placeId: string): string {
  const { channel, conversation, thread } = placeOf(tables, placeId) ?? {};
  if (conversation) return conversationName(tables, conversation, me._id);
  return thread?.name ?? channel?.name ?? 'elsewhere';
}
