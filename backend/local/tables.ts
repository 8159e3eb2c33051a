import { auditTables } from '#backend/local/audit/tables.ts';
import { billingTables } from '#backend/local/billing/tables.ts';
import { botScreenTables } from '#backend/local/bot-screen/tables.ts';
import { thingTables } from '#backend/local/bot-things/tables.ts';
import { botTables } from '#backend/local/bots/tables.ts';
import { callTables } from '#backend/local/calls/tables.ts';
import { environmentTables } from '#backend/local/environments/tables.ts';
import { githubTables } from '#backend/local/github/tables.ts';
import { mindTables } from '#backend/local/minds/tables.ts';
import { projectTables } from '#backend/local/projects/tables.ts';
import { publishedTables } from '#backend/local/published-apps/tables.ts';
import { reportTables } from '#backend/local/reports/tables.ts';
import { scheduleTables } from '#backend/local/schedules/tables.ts';
import { MessageTable } from '#backend/local/storage/message-table.ts';
import type {
  Account,
  Ban,
  BotRow,
  CardTextRow,
  ChannelRow,
  Conversation,
  Emoji,
  Invite,
  Prefs,
  ReadMark,
  ResetCode,
  ServerRow,
  Session,
  Thread,
  Upload,
} from '#backend/local/storage/rows.ts';
import { Table, VitalTable } from '#backend/local/storage/table.ts';
import { toolServerTables } from '#backend/local/tool-server/tables.ts';

/** Everything that is kept. Who adds a feature with tables of its own adds its line at the end. */
export const createTables = () => ({
  accounts: new VitalTable<Account>(),
  sessions: new VitalTable<Session>(),
  servers: new VitalTable<ServerRow>(),
  channels: new VitalTable<ChannelRow>(),
  threads: new VitalTable<Thread>(),
  conversations: new VitalTable<Conversation>(),
  messages: new MessageTable(),
  bots: new VitalTable<BotRow>(),
  invites: new Table<Invite>(),
  uploads: new Table<Upload>(),
  /** "<person>/<channel>" */
  reads: new Table<ReadMark>(),
  /** By surface. */
  cardTexts: new Table<CardTextRow>(),
  /** By person. */
  prefs: new Table<Prefs>(),
  /** "<server>/<person>" */
  bans: new Table<Ban>(),
  emoji: new Table<Emoji>(),
  resetCodes: new Table<ResetCode>(),
  /** The features that have brought their part of the workshop. */
  seeds: new Table<{ at: number }>(),
  ...botTables(),
  ...thingTables(),
  ...mindTables(),
  ...auditTables(),
  ...reportTables(),
  ...callTables(),
  ...botScreenTables(),
  ...billingTables(),
  ...publishedTables(),
  ...projectTables(),
  ...environmentTables(),
  ...githubTables(),
  ...toolServerTables(),
  ...scheduleTables(),
});

export type Tables = ReturnType<typeof createTables>;
