/**
 * The book of all credits: each entry stands for something that happened, and never changes.
 *
 * Its lines say what goes out of which wallet and into which other one. So a wallet's balance is the
 * sum of its lines, and nothing can be lost between two.
 */
import { LogTable } from '#backend/local/storage/log-table.ts';

export type Line = {
  /** Such as "person:<id>" or "server:<id>". */
  wallet: string;
  /** The entry that brought these credits; null for what a wallet owes. */
  credit: string | null;
  micros: number;
};

/** What a bot or an app used. */
export type Use = {
  /** Who paid, also where it cost nothing. */
  wallet: string;
  /** The bot that answered, or that built the app. */
  bot_id: string;
  /** The channel, thread or conversation. */
  place_id?: string;
  project_id?: string;
  /** Whose limit it counts for: nobody's where nobody had asked. */
  asker_id?: string;
  model?: string;
  turns: number;
  tokens: number;
  /** What was charged, in micros, by what it was for. */
  ai: number;
  sandbox: number;
  hosting: number;
  visits?: number;
};

export type Entry = {
  id: string;
  at: number;
  kind: EntryKind;
  /** Who did it, or for whom it was done. */
  by_id: string;
  lines: Line[];
  /** When the credits end that it brings; without it, they don't. */
  until?: number;
  use?: Use;
};

type EntryKind =
  'starter' | 'plan' | 'seats' | 'bought' | 'topUp' | 'moved' | 'returned' | 'ended' | 'use';

/** Those of a project, whoever paid for them. */
export const usedIn = (projectId: string) => `used in ${projectId}`;

export class Ledger extends LogTable<Entry> {
  /** What is left of each credit, by wallet. */
  readonly #rests = new Map<string, Map<string | null, number>>();

  constructor() {
    super(({ lines, use }) => [
      ...new Set([
        ...lines.map(({ wallet }) => wallet),
        ...(use ? [use.wallet] : []),
        ...(use?.project_id ? [usedIn(use.project_id)] : []),
      ]),
    ]);
  }

  override set(id: string, entry: Entry) {
    super.set(id, entry);
    this.#count(entry, 1);
    return this;
  }

  override delete(id: string) {
    const entry = this.get(id);
    if (entry) this.#count(entry, -1);
    return super.delete(id);
  }

  #count({ lines }: Entry, sign: 1 | -1) {
    for (const { wallet, credit, micros } of lines) {
      const rests = this.#rests.get(wallet) ?? new Map<string | null, number>();
      const rest = (rests.get(credit) ?? 0) + sign * micros;
      if (rest) rests.set(credit, rest);
      else rests.delete(credit);
      if (rests.size) this.#rests.set(wallet, rests);
      else this.#rests.delete(wallet);
    }
  }

  balance(wallet: string): number {
    return [...(this.#rests.get(wallet)?.values() ?? [])].reduce((sum, rest) => sum + rest, 0);
  }

  /** What is left in a wallet, credit by credit: those that end first come first. */
  creditsIn(wallet: string): { credit: string; micros: number; from: Entry }[] {
    return [...(this.#rests.get(wallet) ?? [])]
      .flatMap(([credit, micros]) => {
        const from = this.get(credit ?? '');
        return credit !== null && from ? [{ credit, micros, from }] : [];
      })
      .sort((a, b) => endOf(a.from) - endOf(b.from) || a.from.at - b.from.at);
  }

  /** What a wallet has drawn beyond its credits. */
  owedBy = (wallet: string): number => 0 - (this.#rests.get(wallet)?.get(null) ?? 0);

  /** Credits whose time is over by then, and that are still somewhere. */
  endedBy(at: number): { wallet: string; credit: string; micros: number; from: Entry }[] {
    return [...this.#rests].flatMap(([wallet, rests]) =>
      [...rests].flatMap(([credit, micros]) => {
        const from = this.get(credit ?? '');
        return credit !== null && from && endOf(from) <= at
          ? [{ wallet, credit, micros, from }]
          : [];
      }),
    );
  }
}

const endOf = ({ until = Number.POSITIVE_INFINITY }: Entry) => until;

/** What was used since then, newest first. */
export function* usesSince(ledger: Ledger, group: string, since: number): Generator<Use> {
  const entries = ledger.in(group);
  for (let index = entries.length - 1; index >= 0; index--) {
    const entry = entries[index];
    if (!entry || entry.at < since) return;
    if (entry.use) yield entry.use;
  }
}

export const costOf = ({ ai, sandbox, hosting }: Use): number => ai + sandbox + hosting;
