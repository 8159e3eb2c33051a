/*
 * Lists and writes the daily work of bots. Every write goes through changeThing, which keeps the
 * earlier row under the reply that caused it; without a reply id the change can't be taken back.
 */
import { homeOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import type { RoutineRow } from '#backend/local/bot-things/tables.ts';
import type { Asked, Maker } from '#backend/local/replies/asked.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';

const MAX_ROUTINES = 20;

type Plan = Pick<RoutineRow, 'text' | 'time' | 'time_zone'>;

/** What a bot does each day, oldest first, as far as all these people may know of it. */
export function routinesOf(tables: Tables, botId: string, people: readonly string[]): RoutineRow[] {
  const placed = knownTo(tables, people);
  return tables.routines
    .filter((routine) => routine.bot_id === botId && placed(routine.place_id).isKnown)
    .sort((a, b) => a.at - b.at);
}

/** Adds daily work, which is done where it was set up. */
export function addRoutine(
  { backend, bot, placeId, replyId, asker }: Maker & Pick<Asked, 'asker'>,
  plan: Plan,
): RoutineRow {
  const { tables, now } = backend;
  // Paused routines count too, and so do those in places that the asker can't read. With 19 there
  // the 20th is added, and the next one is refused before anything is written.
  if (tables.routines.filter(({ bot_id }) => bot_id === bot.id).length >= MAX_ROUTINES) {
    throw new Refusal(409, 'FULL', `A bot has at most ${MAX_ROUTINES} routines.`);
  }
  const routine = {
    ...plan,
    id: crypto.randomUUID(),
    bot_id: bot.id,
    place_id: homeOf(tables, placeId),
    at: now(),
    by_id: asker._id,
    paused: false,
  };
  changeThing(backend, 'routines', routine.id, routine, replyId);
  return routine;
}

/**
 * The whole row is written, not just the given fields, so `routine` must be freshly read: an old
 * copy would put back outdated values of all the others.
 */
export function changeRoutine(
  { backend, replyId }: Pick<Maker, 'backend' | 'replyId'>,
  routine: RoutineRow,
  fields: Partial<Plan & Pick<RoutineRow, 'by_id' | 'paused' | 'last'>>,
) {
  changeThing(backend, 'routines', routine.id, { ...routine, ...fields }, replyId);
}

export function removeRoutine(
  { backend, replyId }: Pick<Maker, 'backend' | 'replyId'>,
  { id }: RoutineRow,
) {
  changeThing(backend, 'routines', id, undefined, replyId);
}
