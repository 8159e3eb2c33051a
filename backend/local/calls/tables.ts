import { Table } from '#backend/local/storage/table.ts';

/** What moderators have decided about somebody's voice in a server. */
export type Silence = { server_id: string; person_id: string; mute: boolean; deaf: boolean };

/** Somebody calls the others of a conversation. */
export type Ring = {
  by: string;
  at: number;
  /** Whose devices ring. */
  waiting: readonly string[];
  /** The other one was calling, too. */
  isMutual?: true;
};

export const callTables = () => ({
  /** By conversation. */
  rings: new Table<Ring>(),
  /** "<server>/<person>" */
  silences: new Table<Silence>(),
});
