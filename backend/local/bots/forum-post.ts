/*
 * Finds the channel or thread for a message that a bot sends unasked. Outside forums that is the
 * given place itself. In a forum the title made from the text decides: the same title leads back
 * to the same post, so a change to how titles are made also splits running posts.
 */
import { DAILY_LINE } from '#backend/local/bots/jobs/jobs.ts';
import { dailySentence } from '#backend/local/bots/jobs/own-line.ts';
import { GREETING } from '#backend/local/bots/jobs/welcome-job.ts';
import { startPost } from '#backend/local/messages/threads.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';

const TITLE_LENGTH = 80;

/**
 * Where a bot speaks that wasn't spoken to. A forum shows its posts alone: there it goes on in the one that
 * it has begun for the same, or begins one.
 */
export function placeToSpeak(
  backend: Backend,
  bot: BotRow,
  placeId: string,
  text: string,
): Pick<MessageRow, 'channel_id'> & { _id?: string } {
  const { tables, now } = backend;
  if (tables.channels.get(placeId)?.type !== 'forum') return { channel_id: placeId };
  const title = titleFor(bot, text);
  // The title alone isn't enough, as a person may have begun a post of the same name. Its first
  // message must be the bot's own and still be there, and of several the last in the table wins.
  const begun = tables.threads
    .filter(({ parent_id, name, archived }) => parent_id === placeId && name === title && !archived)
    .findLast(({ starter_id }) => {
      const starter = tables.messages.get(starter_id);
      return starter?.author_id === bot.id && !starter.removed_at;
    });
  if (begun) return { channel_id: begun._id };
  const post = startPost(backend, placeId, { title, at: now() });
  // Besides the new thread it gives the id of the post's first message, which a post that goes on
  // doesn't have.
  return { channel_id: post._id, _id: post.starter_id };
}

/**
 * “Welcome new people. Say hello every evening.” is cut after the first full stop, which is then
 * stripped: “Welcome new people”. The daily line takes its title from the prompt's daily sentence,
 * if there is one.
 */
function titleFor({ prompt }: BotRow, text: string): string {
  if (text === GREETING) return 'Welcome';
  const [line = ''] = ((text === DAILY_LINE && dailySentence(prompt)) || text).split(
    /\n|(?<=[.!?])\s/,
  );
  const title = line.replace(/[\s.]+$/, '');
  // The ellipsis counts towards the limit: 80 characters stay as they are, while 81 become at most
  // 79 and the ellipsis.
  return title.length > TITLE_LENGTH ? `${title.slice(0, TITLE_LENGTH - 1).trimEnd()}…` : title;
}
