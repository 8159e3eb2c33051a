import type { Tool } from '#backend/local/bots/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

export type ToolList = ReturnType<typeof createToolList>;

/** A bot's list of tools, as one of its replies reads and changes it. */
export function createToolList({ tables, records }: Backend, botId: string, replyId: string) {
  const all = () => tables.tools.filter((tool) => tool.bot_id === botId);

  /** Remembers what stood there, so that the reply's changes can be undone. */
  function change(id: string, next: Tool | undefined) {
    const { befores = [] } = tables.toolChanges.get(replyId) ?? {};
    const before = tables.tools.get(id) ?? null;
    records.together(() => {
      tables.toolChanges.set(replyId, { befores: [...befores, { id, before }] });
      if (next) tables.tools.set(id, next);
      else tables.tools.delete(id);
    });
  }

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

/** Puts back what a reply has changed. */
export function undoToolChanges({ tables }: Backend, replyId: string) {
  for (const { id, before } of tables.toolChanges.get(replyId)?.befores.toReversed() ?? []) {
    if (before) tables.tools.set(id, before);
    else tables.tools.delete(id);
  }
  tables.toolChanges.delete(replyId);
}
