/** What the workshop's list of tools does for others. */
import { z } from 'zod';
import { createToolList, type ToolList } from '#backend/local/bots/tool-list.ts';
import { BOT } from '#backend/local/community/people.ts';
import type { KeptTool } from '#backend/local/environments/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { sees } from '#backend/local/shared/rights.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/**
 * Trimming comes before the length checks, so a name of nothing but spaces is refused as empty.
 */
const name = z.string().trim().min(1).max(100);

type ListTool<Input extends z.ZodRawShape = z.ZodRawShape> = {
  name: string;
  text: string;
  readOnly: boolean;
  input: Input;
  run(
    list: ToolList,
    input: z.output<z.ZodObject<Input>>,
    at: { tables: Tables; me: Account },
  ): string;
};

/** Keeps the input's type within one tool. */
const listTool = <Input extends z.ZodRawShape>(tool: ListTool<Input>) =>
  tool as unknown as ListTool;

/**
 * Joining no texts gives an empty string, which is falsy, so the sentence for an empty result
 * takes its place.
 */
const lines = (texts: string[], none: string) => texts.join('\n') || none;

/**
 * For the tools that change something: they need one definite tool. The Refusal thrown here
 * reaches the bot as an error text through serve().
 */
function found(list: ToolList, words: string) {
  const tool = list.find(words);
  if (!tool) throw new Refusal(404, 'NOT_FOUND', `No one tool is called “${words}”.`);
  return tool;
}

/**
 * Both the running server and keptListTools() read this array, so a changed name, text or input
 * shows up in both. Each run returns the text that the bot gets to read.
 */
export const LIST_TOOLS: readonly ListTool[] = [
  listTool({
    name: 'find_tool',
    text: 'Where a tool lies, and who has it',
    readOnly: true,
    input: { tool: name },
    // Looks for a part of the name and ignores case: “saw” also finds “Jigsaw”.
    run: (list, { tool }) =>
      lines(
        list
          .all()
          .filter((one) => one.name.toLowerCase().includes(tool.toLowerCase()))
          .map(list.describe),
        `Nothing on the list is called “${tool}”.`,
      ),
  }),
  listTool({
    name: 'list_lent',
    text: 'Everything that somebody has just now',
    readOnly: true,
    input: {},
    run: (list) =>
      lines(
        list
          .all()
          .filter(({ holder }) => holder)
          .map(list.describe),
        'Everything is back.',
      ),
  }),
  listTool({
    name: 'list_shelf',
    text: 'All that belongs in one place',
    readOnly: true,
    input: { place: name },
    run: (list, { place }) =>
      lines(
        list
          .all()
          .filter((one) => one.place.toLowerCase().includes(place.toLowerCase()))
          .map(list.describe),
        `Nothing belongs in “${place}”.`,
      ),
  }),
  listTool({
    name: 'lend',
    text: 'Writes down who takes a tool: whoever is signed in, or somebody else by their account name',
    readOnly: false,
    input: { tool: name, to: name.optional() },
    run(list, { tool, to }, { tables, me }) {
      const wanted = found(list, tool);
      const person = to
        ? tables.accounts.find((one) => one.name === to.replace(/^@/, '').toLowerCase())
        : me;
      // Thrown before anything is written, so an unknown name leaves the list as it was.
      if (!person) throw notFound('person');
      list.lend(wanted, person._id);
      // The tool was looked up before it was lent. The copy carries the new holder, so the reply
      // doesn't depend on lend() updating that object.
      return list.describe({ ...wanted, holder: person._id });
    },
  }),
  listTool({
    name: 'bring_back',
    text: 'Marks a tool as returned',
    readOnly: false,
    input: { tool: name },
    run(list, { tool }) {
      const wanted = found(list, tool);
      // A holder of null means that nobody has the tool, and list_lent then passes over it.
      list.lend(wanted, null);
      return list.describe({ ...wanted, holder: null });
    },
  }),
];

/** As somebody who may read the list where it is kept. */
export function openList(backend: Backend, me: Account): ToolList {
  const { tables } = backend;
  // The list belongs to a bot, found by its name in a server that is open to everybody. The name
  // alone isn't enough, as a bot in another server may share it.
  const keeper = tables.bots.find(
    ({ name: called, room }) => called === BOT.name && tables.servers.get(room)?.for_everybody,
  );
  // A missing list and one that the person may not see give the same refusal, so the answer
  // doesn't tell them apart.
  if (!keeper || !sees(tables, me._id, keeper.channel_id)) throw notFound('list');
  return createToolList(backend, keeper);
}

/** As a connector to it remembers them. */
export const keptListTools = (): KeptTool[] =>
  LIST_TOOLS.map(({ name: called, text, readOnly, input }) => ({
    name: called,
    description: text,
    ...(readOnly && { readOnly }),
    input: z.toJSONSchema(z.object(input), { io: 'input' }),
  }));
