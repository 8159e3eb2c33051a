import { changeThing } from '#backend/local/bot-things/changes.ts';
import { saveList } from '#backend/local/bots/list-files.ts';
import type { Tool } from '#backend/local/bots/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

export type ToolList = ReturnType<typeof createToolList>;

/** A bot's list of tools, as one of its replies reads and changes it. */
export function createToolList(backend: Backend, bot: BotRow, replyId?: string) {
  const { tables } = backend;
  const all = () => tables.tools.filter((tool) => tool.bot_id === bot.id);

  function describe({ name, place, holder }: Tool): string {
    if (holder) return `${name}: ${authorName(tables, holder)} has it`;
    return place ? `${name}: free, ${place}` : name;
  }

  const save = () => saveList(backend, bot, all().map(describe));

  const change = (id: string, next: Tool | undefined) =>
    backend.records.together(() => {
      changeThing(backend, 'tools', id, next, replyId);
      save();
    });

  return {
    all,
    describe,

    /** Writes it down on the bot's computer. Each change does so by itself. */
    save,

    /** By its name, or by the one tool whose name has the words in it. */
    find(words: string): Tool | undefined {
      const searched = words.toLowerCase();
      const like = all().filter(({ name }) => name.toLowerCase().includes(searched));
      return (
        like.find(({ name }) => name.toLowerCase() === searched) ??
        (like.length === 1 ? like[0] : undefined)
      );
    },

    add(name: string) {
      const id = crypto.randomUUID();
      change(id, { id, bot_id: bot.id, name, place: '', holder: null });
    },

    /** Takes over what another list says, but for what it says itself. */
    copyFrom(others: readonly Tool[]) {
      const known = new Set(all().map(({ name }) => name));
      for (const other of others) {
        const id = crypto.randomUUID();
        if (!known.has(other.name)) tables.tools.set(id, { ...other, id, bot_id: bot.id });
      }
    },

    lend: (tool: Tool, holder: string | null) => change(tool.id, { ...tool, holder }),
    strike: (tool: Tool) => change(tool.id, undefined),
  };
}
