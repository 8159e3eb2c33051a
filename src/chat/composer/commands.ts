/** What can be typed with a slash. */
import { mayMakeBots } from '#src/bots/may-make-bots.ts';
import { getPlace } from '#src/workspace/place.ts';

type ComposerCommand = {
  usage: string;
  hint: string;
  /** One that ends in a blank waits for more words. */
  insert: string;
};

const COMMANDS: readonly ComposerCommand[] = [
  {
    usage: '/bot',
    hint: 'Set up a bot that stays, by chatting with a setup bot',
    insert: '/bot',
  },
  { usage: '/bot <job>', hint: 'Start a quick bot for one job', insert: '/bot ' },
  { usage: '/bot fast <job>', hint: 'A bot that answers quickly', insert: '/bot fast ' },
  {
    usage: '/bot expert <job>',
    hint: 'A bot that thinks longest, for hard builds',
    insert: '/bot expert ',
  },
  { usage: '/poll', hint: 'Start a poll people vote on by clicking', insert: '/poll' },
  {
    usage: '/catchup',
    hint: 'Summarize the recent conversation, just for you',
    insert: '/catchup',
  },
  {
    usage: '/brief',
    hint: "What's going on in this server, as bots see it, just for you",
    insert: '/brief',
  },
  {
    usage: '/brief refresh',
    hint: "Rewrite the server brief from what's new",
    insert: '/brief refresh',
  },
];

/** Those that begin like the typed word. Bots are offered only where they can be made. */
export function commandsFor(word: string): readonly ComposerCommand[] {
  const wanted = word.toLowerCase().replace(/^\/setup/, '/bot');
  const makesBots = mayMakeBots(getPlace());
  return COMMANDS.filter(
    ({ usage }) => usage.startsWith(wanted) && (makesBots || !usage.startsWith('/bot')),
  );
}

/** A choice that is carried out at once: nothing is left to write. */
export const isRunnable = (insert: string) => insert.startsWith('/') && !insert.endsWith(' ');
