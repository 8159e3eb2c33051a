import { fillList, jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import { botName } from '#backend/local/bots/making/bot-name.ts';
import { freeFace } from '#backend/local/bots/making/free-face.ts';
import { post } from '#backend/local/messages/posting.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { isPermitted, type Place } from '#backend/local/shared/rights.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';

type NewBot = Pick<BotRow, 'prompt'> &
  Partial<Pick<BotRow, 'name' | 'face' | 'personality' | 'task' | 'mode' | 'expires_at'>> & {
    /** The bot it was made from, by its name. */
    from?: string;
    /** It brings along what it does, in place of beginning with what its job speaks of. */
    isCopy?: boolean;
    /** The words that asked for it, where it wasn't made in a talk of its own. */
    request?: string;
  };

/** Makes a bot that lives in a place, and answers it with the line that tells of it there. */
export function makeBot(
  call: Call,
  { id, room, thread, channel }: Place,
  { name, from, request = '', isCopy, ...fields }: NewBot,
): { bot: BotRow; line: MessageRow } {
  const { tables, me } = call;
  if (channel && !isPermitted(tables, me, id, 'can_create_bots')) {
    throw forbidden("You can't make bots here.");
  }
  const home = thread?.parent_id ?? id;
  const botId = crypto.randomUUID();
  const bot: BotRow = {
    ...fields,
    id: botId,
    face: fields.face || freeFace(tables, room, botId),
    name: botName(tables, room, name),
    room,
    channel_id: home,
    by_id: me._id,
    by: authorName(tables, me._id),
    paused: false,
  };
  tables.bots.set(bot.id, bot);
  tellBot(call, bot);
  const line = post(call, {
    // It also answers in the threads of its home, and whoever asked for it is waiting there.
    channel_id: id,
    author_id: me._id,
    text: request,
    kind: 'spawned',
    data: { bot: bot.name, prompt: bot.prompt, ...(from && { from }) },
  });
  fillList(call, bot);
  if (!isCopy) for (const job of jobsOf(bot.prompt)) job.begin?.(call, bot);
  return { bot, line };
}
