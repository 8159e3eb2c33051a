/*
 * Lets a bot save and forget notes and show a plan of its steps. Notes are written through
 * notes.ts, which records each change under the calling reply, so it can be taken back with that
 * reply. The plan touches no table: it lives as a part of the reply itself.
 */
import { z } from 'zod';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import { forgetNote, MAX_NOTE, notesOf, saveNote } from '#backend/local/bot-things/notes.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool } from '#backend/local/replies/tool.ts';
import { notFound } from '#backend/local/shared/refusal.ts';

export const noteTools = {
  memory_save: botTool({
    text: 'Remembers something for later talks, such as what people prefer. One fact for each note.',
    input: z.object({ text: plainWords.max(MAX_NOTE) }),
    arg: ({ text }) => text,
    run: ({ text }, at) => `Saved as note ${saveNote(at, text).id}`,
  }),

  memory_forget: botTool({
    text: 'Forgets a note, by the id that stands before it.',
    input: z.object({ id: z.string() }),
    run({ id }, at) {
      const { tables } = at.backend;
      // Only notes that everybody who reads along here may know are searched. The id of a note
      // from a more private place gets the same answer as an unknown one.
      const note = notesOf(tables, at.bot.id, audienceOf(tables, at.placeId)).find(
        (one) => one.id === id,
      );
      if (!note) throw notFound('note');
      forgetNote(at, note);
      return `Forgot: ${note.text}`;
    },
  }),

  plan: botTool({
    text: 'Shows the plan for work of several steps, and how far it is. Call it again with all steps whenever one is done.',
    input: z.object({
      steps: z
        .array(
          z.object({
            text: plainWords.max(200),
            status: z.enum(['done', 'active', 'pending']),
          }),
        )
        .min(1)
        .max(30),
    }),
    isQuiet: true,
    run({ steps }, { reply }) {
      // The first plan is put where it already stands, so a second call replaces all steps instead
      // of adding another plan.
      const before = reply.read().parts.findIndex(({ type }) => type === 'plan');
      if (before < 0) reply.add({ type: 'plan', steps });
      else reply.put(before, { type: 'plan', steps });
      return 'It shows.';
    },
  }),
};
