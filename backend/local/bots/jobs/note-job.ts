/*
 * Keeps notes that people dictate to a bot, and answers questions from them. `keepNotes` handles
 * the orders to remember, to forget and to tell what is known, while `recall` looks for notes that
 * share words with a question. Both read the notes through `notesOf` with the audience of the
 * place, and return nothing when the message isn't for them. Saving and forgetting go through the
 * desk's tools and not straight to the tables.
 */
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { notesOf } from '#backend/local/bot-things/notes.ts';
import { mannerOf } from '#backend/local/orders/manner.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { plainLetters } from '#common/search/plain-letters.ts';

/** "I forget my keys" and "do you remember me?" ask for nothing of the kind. */
const TOLD =
  "(?<!\\b(?:i|we|they|people|(?:do|did) you|not|don't|didn't|can't|couldn't|always|never) )";
const REMEMBER = new RegExp(
  `(?:${TOLD}\\bremember|\\b(?:don't|do not) forget)(?: that)? (.+)`,
  'is',
);
const KNOWN = /\bwhat (?:do|did) you remember\b/i;
const FORGET = new RegExp(`${TOLD}\\bforget (?:about )?(.+?)[.!\\s]*$`, 'is');

/** Remembers what it is told to, and forgets it again. */
export const keepNotes: Skill = ({ backend: { tables }, bot, placeId, text: written }) => {
  // The patterns are written with straight apostrophes, so “don’t forget” with a curly one would
  // slip past them.
  const text = written.replaceAll('’', "'");
  const notes = () => notesOf(tables, bot.id, audienceOf(tables, placeId));
  const [, told] = KNOWN.test(text) ? [] : (REMEMBER.exec(text) ?? []);
  const [, gone = ''] = FORGET.exec(text) ?? [];
  if (KNOWN.test(text)) {
    return (desk) =>
      desk.say(
        notes()
          .map((note) => `- ${note.text}`)
          .join('\n') || 'Nothing yet. Say **remember**, and what.',
      );
  }
  if (told) {
    return async (desk) => {
      const saved = await desk.use('memory_save', { text: told.trim() });
      await desk.say(saved.failed ? saved.text : "I'll remember that.");
    };
  }
  if (!gone) return;
  return async (desk) => {
    // Each note that contains the words goes, not just the best match. They are gathered before
    // the first one is removed.
    const like = notes().filter((note) => note.text.toLowerCase().includes(gone.toLowerCase()));
    for (const { id } of like) await desk.use('memory_forget', { id });
    await desk.say(like.length ? 'Forgotten.' : `I remember nothing about “${gone}”.`);
  };
};

const MOST_TOLD = 3;
const LONG_ENOUGH = 4;

/** Answers a question by the notes that speak of the same. */
export const recall: Skill = ({ backend: { tables }, bot, placeId, text }) => {
  const words = withoutCalls(text, bot.name);
  if (mannerOf(words) !== 'question') return;
  // “Are dogs allowed?” leaves “dogs” and “allowed”: “are” is too short. A note saying “dogs are
  // allowed on Sundays” then fits twice and goes before notes that fit once.
  const searched = plainLetters(words)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length >= LONG_ENOUGH && !ASKING.test(word));
  const found = notesOf(tables, bot.id, audienceOf(tables, placeId))
    .map((note) => ({
      note,
      fits: searched.filter((word) => plainLetters(note.text).includes(word)),
    }))
    .filter(({ fits }) => fits.length)
    .sort((a, b) => b.fits.length - a.fits.length)
    .slice(0, MOST_TOLD);
  if (!found.length) return;
  return (desk) => desk.say(found.map(({ note }) => `- ${note.text}`).join('\n'));
};

/**
 * Long enough to be searched for, but found in so many questions that they would match notes about
 * something else. It may stand below `recall`, which reads it only when called.
 */
const ASKING =
  /^(?:what|when|where|which|whose|does|have|that|this|with|from|about|there|they|your|know|tell)$/;
