import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import { change } from '#backend/local/messages/posting.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { isOverlaid, undoChanges } from '#backend/local/minds/changes.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { isInRoom, isPermitted, requireMessage, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';

type ReplyRow = MessageRow & { kind: 'bot' };

export const botProcedures = (pip: Pip): Router<'bots'> => ({
  list({ room }, { me, tables }) {
    if (!isInRoom(tables, me._id, room)) throw notFound('place');
    return tables.bots
      .filter((bot) => bot.room === room && sees(tables, me._id, bot.channel_id))
      .map((bot) => ({
        ...publicFields(bot),
        // It answers in the threads of its channel, too.
        groups: tables.threads
          .filter(({ parent_id }) => parent_id === bot.channel_id)
          .map(({ _id }) => _id),
        model: routingOf(tables, bot).model,
        canEditModel: mayChangeBot({ tables, me }, bot),
      }));
  },

  stop({ messageId }, call) {
    const row = requireReply(call, messageId);
    requireSteering(call, row, 'can_stop_bots');
    pip.stop(messageId, authorName(call.tables, call.me._id));
  },

  stepAccess({ messageId }, call) {
    const row = requireReply(call, messageId);
    if (steers(call, row, 'can_approve_steps')) return { waitingFor: null };
    const { for_id, for: asker } = row.data;
    const maker = call.tables.bots.get(row.author_id);
    const names = [asker, maker?.by_id === for_id ? undefined : maker?.by];
    return { waitingFor: names.filter(Boolean).join(' or ') || 'an admin' };
  },

  decide({ messageId, key, approve }, call) {
    const row = requireReply(call, messageId);
    requireSteering(call, row, 'can_approve_steps');
    const { parts } = row.data;
    const index = parts.findIndex(
      (part) => part.type === 'approval' && part.key === key && part.status === 'pending',
    );
    const part = parts[index];
    // Somebody else was faster.
    if (part?.type !== 'approval') return {};
    const by = authorName(call.tables, call.me._id);
    const decided = { ...part, status: approve ? ('approved' as const) : ('refused' as const), by };
    change(call, messageId, { data: { ...row.data, parts: parts.with(index, decided) } });
    pip.decide(messageId, key, approve ? call.me : undefined);
    return {};
  },

  undo({ messageId }, call) {
    const row = requireReply(call, messageId);
    requireSteering(call, row);
    if (row.data.undo !== 'ready') return;
    if (isOverlaid(call.tables, row)) {
      throw new Refusal(409, 'NOT_LAST', 'Undo the newer changes first.');
    }
    undoChanges(call, messageId);
    change(call, messageId, { data: { ...row.data, undo: 'done' } });
  },

  retry({ messageId }, call) {
    const row = requireReply(call, messageId);
    requireWritable(call, row.channel_id);
    if (!isPermitted(call.tables, call.me, row.channel_id, 'can_ask_bots')) throw forbidden();
    if (row.data.status === 'error') pip.retry(row, call.me);
  },

  command() {
    throw new Refusal(501, 'NO_BOTS', "Bots can't be made on this machine's own backend.");
  },
});

const publicFields = ({ room: _, ...bot }: BotRow) => bot;

function requireReply({ me, tables }: Call, id: string): ReplyRow {
  const row = requireMessage(tables, me, id);
  if (row.kind !== 'bot') throw notFound('reply');
  return row;
}

/** Whether the reply is the person's to steer: it works for them, they made the bot, or they may. */
function steers({ me, tables }: Call, row: ReplyRow, permission?: PermissionName): boolean {
  return (
    row.data.for_id === me._id ||
    tables.bots.get(row.author_id)?.by_id === me._id ||
    (permission !== undefined && isPermitted(tables, me, row.channel_id, permission))
  );
}

function requireSteering(call: Call, row: ReplyRow, permission?: PermissionName) {
  if (!steers(call, row, permission)) throw forbidden();
}
