import { JOBS } from '#backend/local/bots/jobs/jobs.ts';
import { GREETING } from '#backend/local/bots/jobs/welcome-job.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf, seesChannel } from '#backend/local/shared/rights.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

/**
 * Has the bots whose job it is greet whoever has just joined, where the newcomer can read it. Nobody has to
 * be allowed to ask bots for that: in a business server newcomers have no seat yet.
 */
export function greetNewcomer(backend: Backend, pip: Pip, { kind, ...joined }: MessageRow) {
  if (kind !== 'joined') return;
  const { tables } = backend;
  const newcomer = tables.accounts.get(joined.author_id);
  const room = placeOf(tables, joined.channel_id)?.room;
  if (!newcomer || !room) return;
  for (const bot of tables.bots.filter((one) => one.room === room && !one.paused)) {
    if (!JOBS.welcome.fits(bot.prompt)) continue;
    const channel = tables.channels.get(bot.channel_id);
    if (!channel || !seesChannel(tables, channel, newcomer._id)) continue;
    pip.ask(bot, newcomer, { channel_id: channel._id, text: GREETING, request_id: joined._id });
  }
}
