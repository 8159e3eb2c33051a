/*
 * Lets a bot set up, change and end its daily work in routines.ts. Setting up and changing ask
 * somebody first, with the full plan in the question. Where an id is given, requireRoutine decides
 * whether the routine may be touched from here.
 */
import { z } from 'zod';
import { audienceOf } from '#backend/local/bot-things/audience.ts';
import {
  addRoutine,
  changeRoutine,
  removeRoutine,
  routinesOf,
} from '#backend/local/bot-things/routines.ts';
import { isTimeZone } from '#backend/local/clock/daily.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { notFound } from '#backend/local/shared/refusal.ts';

const timeZone = z.string().refine(isTimeZone, 'No such time zone. As in "Europe/Oslo"');

export const routineTools = {
  routine_set: botTool({
    text: 'Sets up work that you do here each day at the same time, or changes it where an id is given.',
    input: z.object({
      id: z.string().optional(),
      text: plainWords.max(2_000).describe('What to do, in full'),
      time: z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/, 'As in "07:30"'),
      time_zone: timeZone.default(() => new Intl.DateTimeFormat().resolvedOptions().timeZone),
    }),
    arg: ({ time, text }) => `${time} ${text}`,
    asks({ id, time, time_zone, text }, at) {
      // It runs as if its owner had asked for it: nobody else has words put in there. Nor may it move itself
      // to the next minute each time that it runs.
      if (id !== undefined) requireRoutine(at, id);
      return {
        what: `Do this every day at ${time} (${time_zone}), which costs each time: ${text}`,
      };
    },
    // The id is looked up again here, since the routine or the readers may have changed after the
    // question was put.
    run({ id, ...plan }, at) {
      const asker = at.by ?? at.asker;
      if (id === undefined) return `Set up as ${addRoutine({ ...at, asker }, plan).id}`;
      // Whoever asks for the change takes the routine over, as it runs on the word and key of
      // `by_id`. Text, time and zone are replaced together, while `paused` and `last` stay as they
      // were.
      changeRoutine(at, requireRoutine(at, id), { ...plan, by_id: asker._id });
      return 'Changed';
    },
  }),

  routine_remove: botTool({
    text: 'Ends daily work, by its id.',
    input: z.object({ id: z.string() }),
    run({ id }, at) {
      const routine = requireRoutine(at, id);
      removeRoutine(at, routine);
      return `Ended: ${routine.text}`;
    },
  }),
};

/**
 * A routine counts only if all who read along at this place also read the place it belongs to. One
 * set up in a private channel is therefore not found from a public one with more readers, though
 * it is the same bot's.
 */
function requireRoutine({ backend, bot, placeId }: ToolCall, id: string) {
  const { tables } = backend;
  const found = routinesOf(tables, bot.id, audienceOf(tables, placeId)).find(
    (routine) => routine.id === id,
  );
  if (!found) throw notFound('routine');
  return found;
}
