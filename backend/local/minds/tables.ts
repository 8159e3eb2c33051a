import { Table } from '#backend/local/storage/table.ts';

/** What somebody's bots may think with. */
type ModelKey = {
  /** Whose it is, where it stands for a wallet. */
  by_id?: string;
  sealed: string;
  /** Its last characters. */
  hint: string;
  at: number;
};

/** What one answer of a model took, for billing. */
type ModelUse = {
  at: number;
  reply_id: string;
  model: string;
  /** Whose key it was. */
  payer_id: string;
  /** Those read anew, those written to the service's cache, and those read from it. */
  input: number;
  cached: number;
  reused: number;
  output: number;
};

export const mindTables = () => ({
  /** By person, or by the wallet of a server. */
  modelKeys: new Table<ModelKey>(),
  modelUses: new Table<ModelUse>(),
});
