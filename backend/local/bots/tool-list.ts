import type { Tool } from '#backend/local/bots/tables.ts';
import { changeThing } from '#backend/local/minds/changes.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

export type ToolList = ReturnType<typeof createToolList>;

/** A bot's list of tools, as one of its replies reads and changes it. */
export function createToolList(backend: Backend, botId: string, replyId: string) {
  const { tables } = backend;
  const all = () => tables.tools.filter((tool) => tool.bot_id === botId);
  const change = (id: string, next: Tool | undefined) =>
    changeThing(backend, 'tools', id, next, replyId);

  return {
    all,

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
      change(id, { id, bot_id: botId, name, place: '', holder: null });
    },

    lend: (tool: Tool, holder: string | null) => change(tool.id, { ...tool, holder }),
    strike: (tool: Tool) => change(tool.id, undefined),

    describe({ name, place, holder }: Tool): string {
      if (holder) return `${name}: ${authorName(tables, holder)} has it`;
      return `${name}: free${place && `, ${place}`}`;
    },
  };
}
