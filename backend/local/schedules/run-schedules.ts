/*
 * Goes through the pending requests that have come due and either hands each to its bot or notes
 * why it was left out. isOver looks for reasons that end a request for good, whyNotNow for those
 * that spoil this one occurrence, and send runs only if neither finds one. whatNext then turns
 * that verdict into a final state or the next due time, which is written to the row along with a
 * note of what happened.
 */
import type { Pip } from '#backend/local/bots/pip.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import { saidBy } from '#backend/local/projects/team.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { ScheduledRow } from '#backend/local/schedules/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { isPermitted, isTimedOut } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/tables.ts';
import { nextDay } from '#common/schedule-time.ts';

const LATE_MS = 15 * 60_000;

/** Bots of a project answer where they work: its coordinator in the project, the others in their thread. */
export const placeFor = ({ workers }: Tables, { bot_id, group_id }: ScheduledRow): string =>
  workers.get(bot_id)?.thread_id ?? group_id;

/** Sends out what is due by now, each thing once, or notes why not. */
export function runSchedules(backend: Backend, pip: Pip) {
  const { tables, records, now } = backend;
  for (const row of tables.schedules.values()) {
    // A row is due from the very millisecond of due_at.
    if (row.state !== 'pending' || row.due_at > now()) continue;
    records.together(() => {
      const over = isOver(tables, row);
      const skipped = over ?? whyNotNow(backend, row);
      const reply_id = skipped ? undefined : send(backend, pip, row);
      // `at` is the time it was due, not the time it went out, which may be up to 15 minutes
      // later.
      const last = {
        at: row.due_at,
        ...(reply_id && { reply_id }),
        ...(skipped && { skipped }),
      };
      // This has to take the row out of pending or move due_at past now, or the next run would
      // send the same occurrence again.
      tables.schedules.patch(row.id, { last, ...whatNext(backend, row, { over, skipped }) });
      tellProject(backend, row.group_id);
    });
  }
}

/** Why it will never go out again. */
function isOver(tables: Tables, row: ScheduledRow): string | undefined {
  const { bot_id, by_id, group_id, epoch } = row;
  const asker = tables.accounts.get(by_id);
  const may =
    asker &&
    mayEdit(tables, by_id, group_id) &&
    isPermitted(tables, asker, group_id, 'can_schedule_bot_work');
  if (!may) return 'Who scheduled it may not ask these bots any more.';
  if (!tables.bots.get(bot_id)?.room) return 'The bot isn’t there any more.';
  // Any difference counts, not just a higher number. A project without a row or an epoch counts as
  // 0.
  if ((tables.projects.get(group_id)?.epoch ?? 0) !== epoch) {
    return 'What the project’s bots go by has changed since.';
  }
}

function whyNotNow(backend: Backend, row: ScheduledRow): string | undefined {
  const { tables, now } = backend;
  const room = tables.channels.get(row.group_id)?.server_id ?? '';
  if (isTimedOut(backend, room, row.by_id)) return 'Who scheduled it was timed out.';
  if (tables.projects.get(row.group_id)?.paused) return 'Bot work was paused.';
  // Exactly 15 minutes late still goes out.
  if (now() - row.due_at > LATE_MS) return 'Plenora was off for more than 15 minutes.';
  if (row.unclear) return 'The clocks changed at that time.';
  // Only daily requests give way to a bot at work; one that is meant for a single time is asked
  // regardless.
  const isBusy = row.daily && saidBy(tables, row.bot_id, placeFor(tables, row)).open;
  if (isBusy) return 'The bot was still at work.';
}

function send(backend: Backend, pip: Pip, row: ScheduledRow): string | undefined {
  const { tables } = backend;
  const bot = tables.bots.get(row.bot_id);
  const asker = tables.accounts.get(row.by_id);
  if (!bot || !asker) return;
  const channel_id = placeFor(tables, row);
  pip.ask(bot, asker, { channel_id, text: row.text, request_id: row.id });
  // A daily request uses the same request_id every day, so the search runs from the end to find
  // today's message and not an earlier one.
  return tables.messages.in(channel_id).findLast(({ request_id }) => request_id === row.id)?._id;
}

/** Days that were missed are never made up for. */
function whatNext(
  { now }: Backend,
  { daily, local, time_zone, due_at }: ScheduledRow,
  { over, skipped }: { over: string | undefined; skipped: string | undefined },
): Partial<ScheduledRow> {
  // A reason from whyNotNow ends a single request, since it has no other day, while a daily one
  // goes on to its next.
  if (over || (skipped && !daily)) return { state: 'invalidated', reason: over ?? skipped };
  if (!daily) return { state: 'dispatched' };
  let next = nextDay(local, time_zone, due_at);
  // Due on the 9th at 09:30 and first looked at on the 12th at 10:00, it steps over the 10th, 11th
  // and 12th and lands on the 13th.
  while (next.at <= now()) next = nextDay(local, time_zone, next.at);
  return { due_at: next.at, unclear: !next.isClear };
}
