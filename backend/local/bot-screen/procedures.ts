/*
 * Lets people lend their screen, fetch, take and answer the calls that wait for it, and report
 * what was picked on it. Each handler works with the caller's own identity, so no input can name
 * another person's screen.
 */
import { lend, loans } from '#backend/local/bot-screen/loans.ts';
import { tellChanges } from '#backend/local/bot-screen/tell-changes.ts';
import type { ScreenCalls } from '#backend/local/bot-screen/waiting-calls.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { requirePlace, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const screenProcedures = (calls: ScreenCalls): Router<'bots'> => ({
  lendScreen({ key, on }, call) {
    const { tables, me } = call;
    const bot = tables.bots.get(key);
    if (!bot || !sees(tables, me._id, bot.channel_id)) throw notFound('bot');
    lend(call, key, me._id, on);
    // Deleting the loan only stops new calls. Those already waiting have to be failed here.
    if (!on) calls.takeBack(me._id, key);
  },

  lentScreens: (_, call) =>
    loans(call, ({ person_id }) => person_id === call.me._id).map(({ bot_id: key, until }) => ({
      key,
      until,
    })),

  screenCalls: (_, { me }) => calls.of(me._id),
  takeScreenCall: ({ id, window }, { me }) => calls.take(me._id, id, window),
  screen: ({ id, output }, { me }) => calls.answer(me._id, id, output),

  screenChanged({ channelId, changes }, call) {
    tellChanges(call, requirePlace(call.tables, call.me, channelId), changes);
  },
});
