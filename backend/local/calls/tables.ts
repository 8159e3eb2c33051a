import { Table } from '#backend/local/storage/table.ts';

/** What moderators have decided about somebody's voice in a server. */
export type Silence = { server_id: string; person_id: string; mute: boolean; deaf: boolean };

export const callTables = () => ({
  /** "<server>/<person>" */
  silences: new Table<Silence>(),
});
