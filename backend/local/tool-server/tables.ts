import { Table } from '#backend/local/storage/table.ts';

export const toolServerTables = () => ({
  /** Who is behind a token, by its hash: nobody reads the token itself here. */
  listTokens: new Table<{ person_id: string }>(),
});
