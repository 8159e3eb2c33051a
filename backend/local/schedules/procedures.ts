import { authorName } from '#backend/local/people/people.ts';
import { mayEdit, requireGroup, requireProject } from '#backend/local/projects/rights.ts';
import { workersIn } from '#backend/local/projects/team.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { placeFor } from '#backend/local/schedules/run-schedules.ts';
import type { ScheduledRow } from '#backend/local/schedules/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { isPermitted } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { ScheduleOutcome, ScheduleRow } from '#backend/records/schedule.ts';
import { labelOf, resolveGroupSchedule, type ScheduleTime } from '#common/schedule-time.ts';

const MOST_PENDING = 100;
const MOST_PAST = 50;

export const scheduleProcedures: Router<'groups'> = {
  schedules({ groupId }, call) {
    requireGroup(call, groupId);
    const { tables } = call;
    const { paused = false, epoch = 0 } = tables.projects.get(groupId) ?? {};
    const may = maySchedule(call, groupId);
    const rows = tables.schedules.filter(({ group_id }) => group_id === groupId);
    const pending = rows.filter(isPending).sort((a, b) => a.due_at - b.due_at);
    const past = rows.filter((row) => !isPending(row)).sort((a, b) => b.due_at - a.due_at);
    return {
      canCreate: may && !paused,
      paused,
      epoch,
      bots: botsOf(tables, groupId).map(({ id, name }) => ({ id, name })),
      rows: [...pending, ...past.slice(0, MOST_PAST)].map((row) => toldRow(call, row, may)),
    };
  },

  schedule({ groupId, botId, text, localDateTime, timeZone, ...wish }, call) {
    const { paused, epoch = 0 } = requireProject(call, groupId);
    if (!maySchedule(call, groupId)) throw forbidden();
    const { tables, me, now } = call;
    const mine = tables.schedules.filter(({ group_id }) => group_id === groupId);
    if (mine.some(({ key, by_id }) => key === wish.requestKey && by_id === me._id)) return;
    if (paused) throw new Refusal(409, 'PAUSED', 'Bot work of this project is paused.');
    if (epoch !== wish.expectedEpoch) {
      throw new Refusal(
        409,
        'CONTEXT_CHANGED',
        'What this project’s bots go by has just changed. Look at your request, then save it again.',
      );
    }
    if (!text.trim()) throw new Refusal(400, 'EMPTY', 'Say what the bot is to do.');
    if (!botsOf(tables, groupId).some(({ id }) => id === botId)) throw notFound('bot');
    if (mine.filter(isPending).length >= MOST_PENDING) {
      throw new Refusal(409, 'FULL', `At most ${MOST_PENDING} requests can wait in a project.`);
    }
    const id = crypto.randomUUID();
    tables.schedules.set(id, {
      id,
      group_id: groupId,
      bot_id: botId,
      by_id: me._id,
      text,
      local: localDateTime,
      time_zone: timeZone,
      daily: wish.daily ?? false,
      due_at: readTime(localDateTime, timeZone, now()).at,
      key: wish.requestKey,
      epoch,
      at: now(),
      state: 'pending',
    });
    tellProject(call, groupId);
  },

  cancelScheduled({ groupId, id }, call) {
    const row = requireRow(call, groupId, id);
    const { tables, me } = call;
    if (!mayCancel(call, row, maySchedule(call, groupId))) throw forbidden();
    if (!isPending(row)) return 'left';
    const reason = `Canceled by ${authorName(tables, me._id)}.`;
    tables.schedules.patch(id, { state: 'invalidated', reason });
    tellProject(call, groupId);
    return 'canceled';
  },

  scheduleReply({ groupId, id, replyId, occurrenceAt }, call) {
    const row = requireRow(call, groupId, id);
    const { tables, me } = call;
    const reply = tables.messages.get(replyId);
    const isIt = row.last?.reply_id === replyId && row.last.at === occurrenceAt;
    if (!isIt || !reply || reply.removed_at) return null;
    const place = reply.channel_id;
    return {
      viewerId: me._id,
      room: tables.channels.get(groupId)?.server_id ?? '',
      channelId: groupId,
      ...(place !== groupId && { thread: place }),
      message: { id: replyId, at: reply.created_at },
    };
  },
};

const isPending = ({ state }: ScheduledRow) => state === 'pending';

const maySchedule = ({ tables, me }: Call, groupId: string): boolean =>
  mayEdit(tables, me._id, groupId) && isPermitted(tables, me, groupId, 'can_schedule_bot_work');

const mayCancel = ({ me }: Call, { by_id }: ScheduledRow, may: boolean) => may || by_id === me._id;

function requireRow(call: Call, groupId: string, id: string): ScheduledRow {
  requireGroup(call, groupId);
  const row = call.tables.schedules.get(id);
  if (row?.group_id !== groupId) throw notFound('request');
  return row;
}

function readTime(local: string, timeZone: string, now: number): ScheduleTime {
  try {
    return resolveGroupSchedule(local, timeZone, now);
  } catch (failure) {
    throw new Refusal(400, 'BAD_TIME', (failure as Error).message);
  }
}

/** The coordinator, and those at work in threads that are still open. */
function botsOf(tables: Tables, groupId: string): BotRow[] {
  const open = workersIn(tables, groupId).filter(
    ({ thread_id }) => !tables.threads.get(thread_id)?.archived,
  );
  const ids = [tables.projects.get(groupId)?.coordinator_id, ...open.map(({ bot_id }) => bot_id)];
  return ids.flatMap((id) => {
    const bot = tables.bots.get(id ?? '');
    return bot?.room ? [bot] : [];
  });
}

function toldRow(call: Call, row: ScheduledRow, may: boolean): ScheduleRow {
  const { tables } = call;
  const { id, bot_id, text, daily, state, reason, time_zone, due_at, last } = row;
  const outcome = outcomeOf(tables, row);
  return {
    id,
    target: authorName(tables, bot_id),
    ...(daily && { repeat: 'daily' }),
    state,
    resolved: labelOf(due_at, time_zone),
    timeZone: time_zone,
    ...(daily &&
      last && {
        lastAt: last.at,
        lastState: last.skipped ? 'skipped' : 'dispatched',
        ...(last.skipped && { lastReason: last.skipped }),
      }),
    ...(outcome && { outcome }),
    text,
    ...(reason && { reason }),
    canCancel: isPending(row) && mayCancel(call, row, may),
  };
}

function outcomeOf(tables: Tables, row: ScheduledRow): ScheduleOutcome | undefined {
  const { last } = row;
  if (!last || last.skipped) return;
  const reply = tables.messages.get(last.reply_id ?? '');
  const isThere =
    reply?.kind === 'bot' && !reply.removed_at && reply.channel_id === placeFor(tables, row);
  if (!isThere) return { state: 'unavailable' };
  const { status, stopped, parts } = reply.data;
  const asks = parts.some((part) => part.type === 'approval' && part.status === 'pending');
  const open = asks ? 'needs_decision' : 'running';
  const ended = stopped ? 'stopped' : 'finished';
  return {
    state: status === 'error' ? 'error' : status === 'done' ? ended : open,
    replyId: reply._id,
    occurrenceAt: last.at,
  };
}
