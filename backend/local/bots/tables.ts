import type { BotRow } from '#backend/local/storage/rows.ts';
import { Table } from '#backend/local/storage/table.ts';
import type { ConnectorLink } from '#backend/records/environment.ts';
import type { PresetName, RoutingPolicy } from '#common/routing/policy.ts';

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

/** What a reply had changed on that list, before all changes of bots were kept alike. */
type ToolChanges = { befores: { id: string; before: Tool | null }[] };

/** What somebody has set for a bot. One that nobody has set anything for is on "Balanced". */
export type ModelSetting = {
  /** Always this one. */
  model?: string;
  preset?: PresetName;
  /** The last routing that somebody wrote for it, also while something else is in force. */
  custom?: RoutingPolicy;
};

/** When a routine is due, and by which plan: it is reckoned anew once that changes. */
type Alarm = { time: string; time_zone: string; due_at: number };

/** A bot as it was when somebody shared it. */
export type SharedRow = {
  code: string;
  bot_id: string;
  by_id: string;
  copy: Pick<BotRow, 'name' | 'face' | 'personality' | 'prompt' | 'mode'> & {
    models?: ModelSetting;
    routines: { time: string; text: string }[];
    /** Whoever adds it signs them in anew. */
    connectors?: ConnectorLink[];
  };
  /** The addresses that have had the link by mail. */
  invited: string[];
};

export const botTables = () => ({
  tools: new Table<Tool>(),
  /** By the reply that made them; nothing is added any more. */
  toolChanges: new Table<ToolChanges>(),
  /** By the code of its link. */
  sharedBots: new Table<SharedRow>(),
  /** By routine. */
  alarms: new Table<Alarm>(),
  /** By bot. */
  botModels: new Table<ModelSetting>(),
});
