/*
 * Handles bots shared through a link: handing out the code, showing what is behind it, adding a
 * copy and mailing the link. Showing, adding and mailing read the copy stored under the code, not
 * the live bot, so later changes to that bot don't show in it. For an unknown code, `template`
 * gives null, while `add` and `invite` refuse with 404.
 */
import { addRoutine } from '#backend/local/bot-things/routines.ts';
import { requireOwnBot } from '#backend/local/bots/bot-rights.ts';
import { makeBot } from '#backend/local/bots/making/make-bot.ts';
import { hasOwnRouting, shareBot } from '#backend/local/bots/sharing/shared-bots.ts';
import type { SharedRow } from '#backend/local/bots/tables.ts';
import { beginChat } from '#backend/local/bots/talking/begin-chat.ts';
import { isTimeZone } from '#backend/local/clock/daily.ts';
import { attach, makeEnvironment } from '#backend/local/environments/environments.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const sharingProcedures: Router<'bots'> = {
  share: ({ key }, call) => ({ code: shareBot(call, requireOwnBot(call, key)) }),

  template({ code }, { tables }) {
    const shared = tables.sharedBots.get(code);
    if (!shared) return null;
    const { name, face, prompt, routines, connectors = [] } = shared.copy;
    return {
      name,
      face,
      by: authorName(tables, shared.by_id),
      job: prompt,
      routing: hasOwnRouting(shared),
      connectors: connectors.map((connector) => connector.name),
      routines,
    };
  },

  add({ code, timeZone }, call) {
    const { tables, me } = call;
    const { routines, models, connectors = [], ...fields } = requireShared(call, code).copy;
    // Routines carry only a time of day, so 19:00 is 19:00 where the new owner is. A zone that
    // isn't known becomes UTC.
    const time_zone = isTimeZone(timeZone) ? timeZone : 'UTC';
    const dmId = beginChat(call);
    const { bot } = makeBot(call, requirePlace(tables, me, dmId), { ...fields, isCopy: true });
    tables.conversations.patch(dmId, { bot_id: bot.id });
    if (models) tables.botModels.set(bot.id, models);
    for (const routine of routines) {
      addRoutine({ backend: call, bot, placeId: dmId, asker: me }, { ...routine, time_zone });
    }
    if (!connectors.length) return { dmId };
    // Connectors hang on `user:` and the bot's id, the same key `shareBot` reads them from, so a
    // copy can be shared with its connectors in turn.
    const home = `user:${bot.id}`;
    const owned = { name: bot.name, server_id: '', by_id: me._id, home };
    const environment = makeEnvironment(call, { ...owned, connectors });
    attach(call, home, environment);
    return { dmId, environmentId: environment.id };
  },

  invite({ code, emails }, call) {
    const { tables, me, address, mail } = call;
    const { copy, invited } = requireShared(call, code);
    // Addresses are put in lower case and counted once. Three with one repeated in capitals give 2
    // sent and 0 skipped; the same three again give 0 and 2, as `skipped` counts those invited
    // before.
    const wanted = new Set(emails.map((email) => email.toLowerCase()));
    const fresh = [...wanted].filter((email) => !invited.includes(email));
    tables.sharedBots.patch(code, { invited: [...invited, ...fresh] });
    const text = `${authorName(tables, me._id)} shares the bot ${copy.name} with you: ${address()}/b/${code}`;
    // Mail can't be taken back, so it waits until the list of invited people is saved.
    call.records.onceSaved(() => {
      for (const email of fresh) mail(email, text);
    });
    return { sent: fresh.length, skipped: wanted.size - fresh.length };
  },
};

function requireShared({ tables }: Call, code: string): SharedRow {
  const shared = tables.sharedBots.get(code);
  if (!shared) throw new Refusal(404, 'NOT_FOUND', "This bot link doesn't work any more.");
  return shared;
}
