import { Table } from '#backend/local/storage/table.ts';

/** A person lets a bot use their screen. */
export type LoanRow = { bot_id: string; person_id: string; until: number };

export const botScreenTables = () => ({
  /** "<person>/<bot>" */
  screenLoans: new Table<LoanRow>(),
});
