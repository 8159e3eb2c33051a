import type { FileRow } from '#backend/local/bot-things/tables.ts';
import { Table } from '#backend/local/storage/table.ts';

/** An app of a bot that stands under a name of its own, for everybody. */
export type PublishedRow = {
  bot_id: string;
  /** The served folder. */
  app_id: string;
  slug: string;
  by_id: string;
  at: number;
  /** A business server that it belongs to; without one it is its publisher's. */
  server_id?: string;
  domains: { id: string; hostname: string; active: boolean }[];
  /** Only people with a verified address at one of these get in. */
  protected?: string[];
};

/** What is left of an app whose bot has gone, as it was then. */
type KeptFile = Pick<FileRow, 'path' | 'content' | 'encoding'> & { bot_id: string };

/** Somebody whom a protected app has let in. */
type Guest = { bot_id: string; person_id: string; until: number };

export const publishedTables = () => ({
  /** By bot: each publishes one. */
  publishedApps: new Table<PublishedRow>(),
  keptFiles: new Table<KeptFile>(),
  /** By the hash of what their browser keeps. */
  appGuests: new Table<Guest>(),
});
