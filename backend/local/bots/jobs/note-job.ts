import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { notesOf } from '#backend/local/bot-things/notes.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

const REMEMBER = /\bremember(?: that)? (.+)/is;
const KNOWN = /\bwhat (?:do|did) you remember\b/i;
const FORGET = /\bforget (?:about )?(.+?)[.!\s]*$/is;

/** Remembers what it is told to, and forgets it again. */
export const keepNotes: Skill = ({ backend: { tables }, bot, placeId, text }) => {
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
    const like = notes().filter((note) => note.text.toLowerCase().includes(gone.toLowerCase()));
    for (const { id } of like) await desk.use('memory_forget', { id });
    await desk.say(like.length ? 'Forgotten.' : `I remember nothing about “${gone}”.`);
  };
};
