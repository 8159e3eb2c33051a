/*
 * Picks a last answer in a fixed order: a short phrase for thanks, yes or no, the help text for a
 * tool keeper, a tour for a hello to a welcoming bot, an introduction, and at the end the
 * admission that the bot follows a script. The choice falls when the skill is called, and the
 * function it returns does the writing.
 */
import { keyAndPlace, tellsOfKeys } from '#backend/local/bots/jobs/beyond-script.ts';
import { JOBS, jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import { showAround } from '#backend/local/bots/jobs/welcome-job.ts';
import { isToolKeeper } from '#backend/local/bots/keep-tools.ts';
import { type Manner, mannerOf } from '#backend/local/orders/manner.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { serverOf } from '#backend/local/shared/rights.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import { botText } from '#backend/records/bot-reply.ts';

export const HELP = [
  'I follow a script, so plain words work best. I keep a list, and notes. Try:',
  '',
  '- what is on the **list**?',
  '- **who has** the router?',
  '- **I took** the drill, or the drill **is back**',
  '- **add** a spokeshave and a plane, or **remove** them',
  '- **take stock**',
  '- how do we **look after** the tools?',
  '- **empty the list**',
  '- **vote** on the list, or **vote**: soup or bread?',
  '- **remember** that the shed is locked',
  '- what did I **miss**?',
  '- make an **invite link**, or the **channel** boats',
].join('\n');

/**
 * Counts the rows of everybody in the place, not just the bot's, so in a busy channel the full
 * explanation returns sooner.
 */
const LOOKED_BACK = 200;

/**
 * A manner without an entry, such as hello, goes on to the branches below.
 */
const SHORT: Partial<Record<Manner, string>> = {
  thanks: "You're welcome.",
  yes: 'All right.',
  no: 'All right.',
};

/** Whatever nothing else answers: it says what the bot can do, in the words of its job. */
export const answerOtherwise: Skill = (asked) => {
  const { backend, bot, placeId, text } = asked;
  const words = withoutCalls(text, bot.name);
  // If nothing is left once the calls are taken out, the message counts as a hello.
  const manner = words ? mannerOf(words) : 'hello';
  const short = SHORT[manner];
  if (short) return (desk) => desk.say(short);
  // Ends here for a tool keeper, so what follows concerns other bots alone.
  if (isToolKeeper(bot)) return (desk) => desk.say(HELP);
  if (manner === 'hello' && JOBS.welcome.fits(bot.prompt))
    return showAround({ ...asked, text: 'Welcome me' });
  const about = introduce(bot);
  if (about && (manner === 'hello' || ABOUT_IT.test(words))) {
    return (desk) => desk.say(manner === 'hello' ? `Hi! ${about}` : about);
  }
  // The explanation about keys is recognised by its own wording in earlier replies. Whoever
  // rewords it must keep the phrase that tellsOfKeys looks for, or the bot repeats it in full each
  // time.
  const hasSaid = backend.tables.messages
    .in(placeId)
    .slice(-LOOKED_BACK)
    .some(
      (row) => row.author_id === bot.id && row.kind === 'bot' && tellsOfKeys(botText(row.data)),
    );
  const honest = hasSaid
    ? 'That, too, is beyond my script.'
    : `I follow a script, and that is beyond it. With ${keyAndPlace(serverOf(backend.tables, placeId))}, a model thinks for me.`;
  return (desk) => desk.say([honest, about].filter(Boolean).join(' '));
};

/**
 * Must match the whole message: “what can you do?” does, while “help me with my taxes” doesn't, as
 * only spaces and end marks may follow “help”.
 */
const ABOUT_IT =
  /^(?:help|(?:what|how) (?:can|do|does|are|is) (?:you|it|this)\b.{0,20}|who are you)[\s.!?]*$/i;

/**
 * Never empty: without a known job the joined text is '', and the general sentence takes its
 * place.
 */
const introduce = ({ prompt }: BotRow): string =>
  jobsOf(prompt)
    .map((job) => job.tells(prompt))
    .join(' ') || 'I keep a list and notes for you: tell me what to **add**, or to **remember**.';
