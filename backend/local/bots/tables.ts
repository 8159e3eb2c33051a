import { Table } from '#backend/local/storage/table.ts';

/** On the list that a bot keeps. */
export type Tool = {
  id: string;
  bot_id: string;
  name: string;
  /** Where it belongs. */
  place: string;
  /** Who has it. */
  holder: string | null;
};

/** What a reply has changed on that list, as it was before. */
type ToolChanges = { befores: { id: string; before: Tool | null }[] };

export const botTables = () => ({
  tools: new Table<Tool>(),
  /** By the reply that made them. */
  toolChanges: new Table<ToolChanges>(),
});
