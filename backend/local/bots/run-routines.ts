/*
 * Starts the routines that are due and keeps one alarm for each, holding the next time it is to
 * run. Each run first drops alarms without a routine, then moves those that are due on to their
 * next time, and then asks the bot or notes why not. The rights of whoever set a routine up are
 * checked anew each time.
 */
import type { RoutineRow } from '#backend/local/bot-things/tables.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import { nextTime } from '#backend/local/clock/daily.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { mayAskIn } from '#backend/local/shared/bots.ts';
import { isTimedOut, placeOf, sees } from '#backend/local/shared/rights.ts';

/** Has bots do what is due by now. What came while the program was off is skipped. */
export function runRoutines(backend: Backend, pip: Pip) {
  const { tables, records, clock, now } = backend;
  for (const id of tables.alarms.keys()) {
    if (!tables.routines.has(id)) tables.alarms.delete(id);
  }
  for (const routine of tables.routines.values()) {
    const { id, time, time_zone, paused } = routine;
    const alarm = tables.alarms.get(id);
    // An alarm with another time or zone belongs to the routine as it was before a change. A new
    // or changed routine only gets its alarm now and first runs when that is due.
    const isSet = alarm?.time === time && alarm.time_zone === time_zone;
    if (isSet && alarm.due_at > now()) continue;
    records.together(() => {
      // Set before the check for a pause, so a paused routine moves on too and doesn't run at once
      // for a time that passed meanwhile.
      tables.alarms.set(id, { time, time_zone, due_at: nextTime({ time, time_zone }, now()) });
      if (!isSet || paused) return;
      const hindrance = clock.isMissed(alarm.due_at) ? 'Plenora was off then' : hindered(routine);
      if (!hindrance) start(routine);
      const last = hindrance ? `Skipped: ${hindrance}` : 'Ran';
      tables.routines.patch(id, { last });
      backend.hub.fire(`bots:key:${routine.bot_id}`);
    });
  }

  // Returns the reason to skip, or undefined if it may run.
  function hindered({ bot_id, by_id, place_id }: RoutineRow): string | undefined {
    const bot = tables.bots.get(bot_id);
    const asker = tables.accounts.get(by_id);
    if (!bot?.room || bot.paused) return 'the bot was paused';
    if (isTimedOut(backend, placeOf(tables, place_id)?.room ?? '', by_id)) {
      return 'who set it up was timed out';
    }
    const may = asker && sees(tables, by_id, place_id) && mayAskIn(tables, asker, place_id);
    return may ? undefined : 'who set it up may not ask the bot there any more';
  }

  function start({ id, bot_id, by_id, place_id, text }: RoutineRow) {
    const bot = tables.bots.get(bot_id);
    const asker = tables.accounts.get(by_id);
    if (bot && asker) pip.ask(bot, asker, { channel_id: place_id, text, request_id: id });
  }
}
