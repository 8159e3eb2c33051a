/*
 * Lets a bot change its list by a tool call. The asks step refuses where not everybody may know
 * the list, and otherwise returns the question to approve if people elsewhere would hear of the
 * change. The run step then finds the thing by name and strikes, adds or lends it.
 */
import { z } from 'zod';
import { LIST_FOLDER } from '#backend/local/bots/list-files.ts';
import { otherReaders, requireListHere } from '#backend/local/bots/list-readers.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool } from '#backend/local/replies/tool.ts';
import { notFound } from '#backend/local/shared/refusal.ts';

export const listTool = {
  its_list: botTool({
    text: `Changes the list that you keep for everybody at your home: adds a thing, takes it off, or notes who has it. Read the list in ${LIST_FOLDER}/list.txt. What you write there yourself is lost with its next change.`,
    input: z.object({
      name: plainWords.max(100),
      holder: z
        .string()
        .max(100)
        .optional()
        .describe('The account name of who has it now; empty when it is back'),
      remove: z.boolean().default(false),
    }),
    arg: ({ name }) => name,
    asks({ name, holder, remove }, at) {
      requireListHere(at);
      const readers = otherReaders(at);
      if (!readers) return;
      // No holder and an empty one differ: left out it "is on it", empty it "is back", and "ben"
      // makes it "is with ben". Removal goes before all three.
      const now = holder === undefined ? 'is on it' : holder ? `is with ${holder}` : 'is back';
      return { what: `Tell ${readers} by its list: "${name}" ${remove ? 'is off it' : now}` };
    },
    run({ name, holder, remove }, { backend, bot, replyId }) {
      const list = createToolList(backend, bot, replyId);
      const known = list.find(name);
      if (remove) {
        if (!known) throw notFound('thing');
        list.strike(known);
        return `Taken off: ${known.name}`;
      }
      const wanted = holder?.replace(/^@/, '').toLowerCase();
      const person = backend.tables.accounts.find((one) => one.name === wanted);
      if (wanted && !person) throw notFound('person');

      // "Drill" may mean the cordless one, but not when it is new.
      const isNamed = known?.name.toLowerCase() === name.toLowerCase();
      // With "Cordless drill" found for "drill", a call without a holder adds a new "drill", while
      // one with a holder lends the cordless one. The same name again, in whatever case, adds
      // nothing.
      if (!known || (holder === undefined && !isNamed)) list.add(name);
      const thing = list.find(name);
      if (!thing) throw notFound('thing');
      if (holder !== undefined) list.lend(thing, person?._id ?? null);
      return list.describe(list.find(thing.name) ?? thing);
    },
  }),
};
