/*
 * Lists the bots of a room and lets people steer a bot's reply that is already stored. Both ways
 * to steer pass through requireReply, which finds the message and checks the right, and then write
 * a changed copy of the reply's data back with change. Nothing here makes a bot work: command,
 * undo and retry end in the same 501 refusal.
 */
import type { Call } from '#backend/local/shared/backend.ts';
import { authorName } from '#backend/local/shared/people.ts';
import { change } from '#backend/local/shared/posting.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { isInRoom, isPermitted, requireMessage, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';

export const bots: Router<'bots'> = {
  list({ room }, { me, tables }) {
    if (!isInRoom(tables, me._id, room)) throw notFound('place');
    // Bots whose channel the caller can't see are left out, and the room is taken off each record.
    return tables.bots
      .filter((bot) => bot.room === room && sees(tables, me._id, bot.channel_id))
      .map(({ room, ...bot }) => ({ ...bot, canEditModel: bot.by_id === me._id }));
  },

  stop({ messageId }, call) {
    const reply = requireReply(call, messageId, 'can_stop_bots');
    // A reply that has ended is left as it is, so a late or repeated stop neither fails nor
    // replaces the name in stopped.
    if (reply.status !== 'thinking' && reply.status !== 'streaming') return;
    const stopped = { by: authorName(call.tables, call.me._id) };
    change(call, messageId, { data: { ...reply, status: 'done', stopped } });
  },

  decide({ messageId, key, approve }, call) {
    const reply = requireReply(call, messageId, 'can_approve_steps');
    const by = authorName(call.tables, call.me._id);
    // Only a part still pending takes the decision, so the first one stands; an unknown key leaves
    // the parts as they were.
    const parts = reply.parts.map((part) =>
      part.type === 'approval' && part.key === key && part.status === 'pending'
        ? { ...part, status: approve ? ('approved' as const) : ('refused' as const), by }
        : part,
    );
    change(call, messageId, { data: { ...reply, parts } });
    return {};
  },

  command: noBotsWork,
  undo: noBotsWork,
  retry: noBotsWork,
};

/** What bots do here is part of the history that the community starts with. */
function noBotsWork(): never {
  throw new Refusal(501, 'NO_BOTS', "Bots can't work on this machine's own backend.");
}

/** The reply, if the person may steer it: it works for them, they made the bot, or they have the right. */
function requireReply({ me, tables }: Call, id: string, permission: PermissionName): BotReply {
  const message = requireMessage(tables, me, id);
  if (message.kind !== 'bot') throw notFound('reply');
  const isTheirs =
    message.data.for_id === me._id || tables.bots.get(message.author_id)?.by_id === me._id;
  if (!isTheirs && !isPermitted(tables, me, message.channel_id, permission)) throw forbidden();
  return message.data;
}
