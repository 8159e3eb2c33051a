/** What bots use while they answer. */
import { bookUse } from '#backend/local/billing/book-use.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { type Payer, projectOf } from '#backend/local/billing/payers.ts';
import type { Turn } from '#backend/local/billing/tables.ts';
import { priceOfModel } from '#backend/local/bots/models/prices.ts';
import { change } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';

/** Roughly how many letters a token has. */
const TOKEN = 4;
/** How long a reply may be silent and still at work. */
const SILENCE_MS = 60_000;
/** $0.10 an hour. */
const MS_A_MICRO = 36;

type Beginning = Pick<Turn, 'model' | 'thinks' | 'asked' | 'asker_id'> & { payer: Payer };

/** Starts counting for a reply, or for one more try of it. */
export function beginTurn(
  { tables, now }: Backend,
  replyId: string,
  { payer, ...turn }: Beginning,
) {
  let tries = 1;
  while (tables.ledger.has(`${replyId}/${tries}`)) tries++;
  const entry_id = `${replyId}/${tries}`;
  tables.turns.set(replyId, { ...turn, ...payer, entry_id, began_at: now(), waited: 0 });
}

/** Nothing is counted while a bot waits for somebody to agree. */
export function restTurn({ tables, now }: Backend, replyId: string, rests: boolean) {
  const turn = tables.turns.get(replyId);
  if (!turn || rests === (turn.waits_since !== undefined)) return;
  const { waits_since = now(), ...awake } = turn;
  const next = rests
    ? { ...turn, waits_since: now() }
    : { ...awake, waited: turn.waited + now() - waits_since };
  tables.turns.set(replyId, next);
}

/** Books what a reply has cost, once it has ended. */
export function endTurn(backend: Backend, reply: MessageRow) {
  const { tables, now } = backend;
  const turn = tables.turns.get(reply._id);
  if (!turn || reply.kind !== 'bot') return;
  tables.turns.delete(reply._id);
  catchUp(backend);
  const { read, written } = countTokens(reply.data, turn);
  const price = priceOfModel(turn.model);
  const ai = turn.thinks ? 0 : Math.round((read * price.read + written * price.write) * 1.1);
  // It may have ended with the program, long ago.
  const end = turn.waits_since ?? Math.min(now(), (reply.data.beat ?? now()) + SILENCE_MS);
  const worked = Math.max(0, end - turn.began_at - turn.waited);
  const crossed = bookUse(backend, turn.entry_id, {
    wallet: turn.wallet,
    bot_id: reply.author_id,
    place_id: reply.channel_id,
    project_id: projectOf(tables, reply.channel_id),
    asker_id: turn.asker_id,
    model: turn.model,
    turns: 1,
    tokens: turn.thinks ? 0 : read + written,
    ai,
    sandbox: Math.round(worked / MS_A_MICRO),
    hosting: 0,
  });
  if (crossed) change(backend, reply._id, { data: { ...reply.data, crossed } });
}

/**
 * Counts what one answer of a model took. It runs on somebody's key, and so costs nothing here.
 *
 * `turn` is how its reply began: somebody may have stopped that a moment ago.
 */
export function countAnswer(
  backend: Backend,
  id: string,
  { turn, botId, placeId }: { turn: Turn; botId: string; placeId: string },
  tokens: number,
) {
  bookUse(backend, id, {
    wallet: turn.wallet,
    bot_id: botId,
    place_id: placeId,
    project_id: projectOf(backend.tables, placeId),
    asker_id: turn.asker_id,
    model: turn.model,
    turns: 0,
    tokens,
    ai: 0,
    sandbox: 0,
    hosting: 0,
  });
}

/** What its script has read and written. */
function countTokens({ parts }: BotReply, { asked }: Turn) {
  const letters = { read: asked, written: 0 };
  for (const part of parts) {
    if (part.type === 'text') letters.written += part.text.length;
    else if (part.type === 'step') {
      letters.written += part.arg.length;
      letters.read += part.output?.length ?? 0;
    }
  }
  return {
    read: Math.ceil(letters.read / TOKEN),
    written: Math.ceil(letters.written / TOKEN),
  };
}
