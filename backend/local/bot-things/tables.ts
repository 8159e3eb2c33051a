import { Table } from '#backend/local/storage/table.ts';

/** What a bot has made, and where: nobody hears of it who can't read that place. */
type Made = {
  id: string;
  bot_id: string;
  /** A channel or conversation. What is made in a thread belongs to where the thread stands. */
  place_id: string;
  at: number;
};

export type NoteRow = Made & { text: string };

export type FileRow = Made & {
  /** Begins with "/workspace/". */
  path: string;
  size: number;
  /** Null where it was deleted for those who read this place alone, while others still have it. */
  content: string | null;
  encoding: 'utf8' | 'base64';
  /** The reply that wrote it. */
  reply_id?: string | undefined;
  /** When others had last written it before that. */
  others_at?: number;
};

/** Daily work. */
export type RoutineRow = Made & {
  /** Who set it up, and on whose word and key it runs. */
  by_id: string;
  text: string;
  /** "07:30" */
  time: string;
  /** "Europe/Vienna" */
  time_zone: string;
  paused: boolean;
  /** "Ran", or "Skipped" and why. */
  last?: string;
};

/** A folder of the bot's files, served under a host name that begins with the id. */
export type AppRow = Made & { title: string; folder: string };

/** What a reply has changed, as it was before: nothing where it wasn't there. */
export type BotChange = {
  reply_id: string;
  table: ChangedTable;
  id: string;
  before: Owned | null;
  /** When the reply first changed it; older records don't tell. */
  at?: number;
};

/** What goes with its bot, with the place it was made in, or with who set it up. */
export type Owned = { bot_id: string; place_id?: string; by_id?: string };

export type ChangedTable =
  'tools' | 'notes' | 'botFiles' | 'routines' | 'apps' | 'copies' | 'pushes';

export const thingTables = () => ({
  notes: new Table<NoteRow>(),
  botFiles: new Table<FileRow>(),
  routines: new Table<RoutineRow>(),
  apps: new Table<AppRow>(),
  /** "<reply>/<table>/<id>" */
  botChanges: new Table<BotChange>(),
});
