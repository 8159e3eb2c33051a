import { Ledger } from '#backend/local/billing/ledger.ts';
import { Table } from '#backend/local/storage/table.ts';
import type { SeatPlan } from '#backend/records/billing.ts';

/** A plan of somebody's own, or the seats of a server. It is kept under the wallet that it fills. */
export type Subscription = {
  plan: string;
  /** Who pays. */
  by_id: string;
  began_at: number;
  /** How many of its months have begun. */
  months: number;
  /** It isn't renewed. */
  ends?: boolean;
};

export type TopUpRow = {
  /** Whose card pays. */
  by_id: string;
  enabled: boolean;
  threshold: number;
  amount: number;
  monthly_limit: number;
  /** It is off since they can't turn it off any more. */
  lost?: boolean;
};

export type WalletRow = {
  top_up?: TopUpRow;
  /** What "user:<person>" and "project:<channel>" may draw in a month; null for as much as they like. */
  limits?: Record<string, number | null>;
};

/** What somebody is about to pay for. */
export type Order = {
  by_id: string;
  at: number;
  for:
    | { kind: 'plan'; plan: string }
    | { kind: 'credits'; wallet: string; micros: number }
    | { kind: 'topUp'; wallet: string; settings: Omit<TopUpRow, 'by_id'> }
    | { kind: 'seats'; server_id: string; plan: SeatPlan };
};

/** A reply that a bot is working on: what it costs is booked when it ends. */
export type Turn = {
  /** The id of its entry. A reply that is tried again has another one. */
  entry_id: string;
  wallet: string;
  /** Whose model key it runs on: a person's, or a wallet's. */
  key?: string;
  asker_id?: string;
  /** The model that answers, or would. */
  model: string;
  /** It is a model that answers, not a script. */
  thinks: boolean;
  /** What it was asked, in letters. */
  asked: number;
  began_at: number;
  /** How long it has waited for people, and since when it does. */
  waited: number;
  waits_since?: number;
};

export const billingTables = () => ({
  ledger: new Ledger(),
  subscriptions: new Table<Subscription>(),
  wallets: new Table<WalletRow>(),
  /** By the hash of the code in the page's address. */
  orders: new Table<Order>(),
  /** By reply. */
  turns: new Table<Turn>(),
});
