/** What a project's coordinator does without a model. */
import { textOf } from '#backend/local/messages/message-records.ts';
import { chatAt } from '#backend/local/projects/hand-over.ts';
import {
  hasOverheard,
  listIn,
  overheardWish,
  readWish,
  wordsFor,
} from '#backend/local/projects/wishes.ts';
import { recordsOf } from '#backend/local/projects/work-records.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { plainLetters } from '#common/search/plain-letters.ts';

/**
 * Both limits are applied in `makeAll`: of a list with 60 lines, the first 50 are recorded, and
 * the answer counts those.
 */
const MOST_ITEMS = 50;
const TITLE_LENGTH = 200;

const HELP = [
  'I follow a script, so plain words work best. Try:',
  '',
  '- a **list**: each of its lines becomes a ticket',
  '- **suggest** a poster for the tram stop',
  '- **start** the poster, and a bot works on it in a thread',
  '- **listen to** #general',
  '',
  'Or give a ticket to a bot.',
].join('\n');

/**
 * Works in two steps: the outer function decides from the text what is wanted, and the function it
 * returns acts through the desk. For a bot that isn't a coordinator it returns nothing.
 */
export const coordinate: Skill = ({ backend, bot, asker, text, replyId }) => {
  if (bot.worker !== 'coordinator') return;
  // This comes before any wish is read, so words that were only overheard can become a suggestion
  // but never start a bot or make a ticket.
  if (hasOverheard(backend, bot, replyId)) {
    return (desk) => suggest(desk, [overheardWish(text) ?? text]);
  }
  const wish = readWish(wordsFor(bot.name, text));
  return async (desk) => {
    if (!wish) return desk.say(HELP);
    switch (wish.kind) {
      case 'tickets': {
        const made = await makeAll(desk, 'ticket', wish.titles);
        return desk.say(
          made === 1 ? 'A ticket is on the list.' : `${made} tickets are on the list.`,
        );
      }
      case 'handed': {
        // Has to come first: if the tool refuses, the turn ends here and the chat's rows are never
        // read for lists.
        const { text: said, failed } = await desk.use('group_read', { link: wish.link });
        if (failed) return desk.say(said);
        const known = recordsOf(backend.tables, bot.channel_id).map(({ title }) => title);
        const items = chatAt(backend.tables, asker, wish.link).flatMap((row) =>
          listIn(textOf(row)),
        );
        // Titles that the project already has are left out, so handing over the same chat twice
        // adds nothing new. Lines are cut to the title length before they are compared, because
        // the recorded titles were cut as well.
        const made = await makeAll(desk, 'ticket', without(known, items));
        return desk.say(
          made
            ? `I have read it, and put ${made === 1 ? 'a ticket' : `${made} tickets`} on the list.`
            : 'I have read it. There is no new list in it: tell me what to do first.',
        );
      }
      case 'suggest':
        return suggest(desk, wish.titles);
      case 'listen': {
        const { text: said, failed } = await desk.use('project_listen', { channel: wish.name });
        return desk.say(
          failed
            ? said
            : `From now on I read #${wish.name}. Call me ${bot.name} there, and I do it here. What I only overhear, I may suggest.`,
        );
      }
      case 'start': {
        // The leading article goes, so "the poster" is looked for as "poster" and can be found
        // inside a longer title.
        const wanted = plainLetters(wish.name.replace(/^(?:the|a)\s+/i, ''));
        const ticket = backend.tables.work.find(
          ({ group_id, kind, status, title }) =>
            group_id === bot.channel_id &&
            kind === 'goal' &&
            status !== 'done' &&
            plainLetters(title).includes(wanted),
        );
        // The first goal that matches and isn't done lends its title and key. Without one, the
        // words of the wish become the title and no ticket is passed.
        const { text: said, failed } = await desk.use('team_start', {
          title: (ticket?.title ?? wish.name).slice(0, TITLE_LENGTH),
          ...(ticket && { ticket: ticket.key }),
        });
        return desk.say(failed ? said : 'It has begun.');
      }
    }
  };
};

async function suggest(desk: Desk, titles: string[]) {
  await makeAll(desk, 'suggestion', titles);
  await desk.say('Start it whenever you like.');
}

/** The same line twice is one thing to do. */
const without = (known: readonly string[], items: readonly string[]) =>
  [...new Set(items.map((item) => item.slice(0, TITLE_LENGTH)))].filter(
    (item) => !known.includes(item),
  );

/**
 * Records one title after the other. A refused one doesn't stop the rest, it just isn't counted,
 * so the result can be lower than the number of titles, down to 0.
 */
async function makeAll(desk: Desk, kind: string, titles: string[]): Promise<number> {
  let made = 0;
  for (const title of titles.slice(0, MOST_ITEMS)) {
    const { failed } = await desk.use('project_record', {
      kind,
      title: title.slice(0, TITLE_LENGTH),
    });
    if (!failed) made++;
  }
  return made;
}
