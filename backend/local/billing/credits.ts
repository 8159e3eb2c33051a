/** Putting credits into wallets, and taking them out. */
import type { Entry, Ledger, Line } from '#backend/local/billing/ledger.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { BOUGHT_MONTHS } from '#backend/local/billing/plans.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

export const personWallet = (personId: string) => `person:${personId}`;
export const serverWallet = (serverId: string) => `server:${serverId}`;
export const botWallet = (botId: string) => `bot:${botId}`;
export const projectWallet = (channelId: string) => `project:${channelId}`;

type Adding = Pick<Entry, 'id' | 'kind' | 'by_id' | 'until'> & {
  wallet: string;
  micros: number;
  at?: number;
};

/** Adds new credits. What the wallet owes is settled first. */
export function addCredits({ tables, now }: Backend, { wallet, micros, ...entry }: Adding) {
  const lines = [
    { wallet, credit: entry.id, micros },
    ...settling(tables.ledger, wallet, [{ credit: entry.id, micros }]),
  ];
  tables.ledger.set(entry.id, { at: now(), ...entry, lines });
}

/** Adds credits that somebody buys just now. */
export function buy(backend: Backend, purchase: Omit<Adding, 'until' | 'at'>) {
  addCredits(backend, { ...purchase, until: monthsAfter(backend.now(), BOUGHT_MONTHS) });
}

/** Pays what a wallet owes out of what comes in. */
function settling(ledger: Ledger, wallet: string, coming: Omit<Line, 'wallet'>[]): Line[] {
  let owed = ledger.owedBy(wallet);
  return coming.flatMap(({ credit, micros }) => {
    const paid = Math.min(owed, micros);
    owed -= paid;
    if (!paid) return [];
    return [
      { wallet, credit, micros: -paid },
      { wallet, credit: null, micros: paid },
    ];
  });
}

/** The lines that take so much out of a wallet, as far as it has that. */
export function drawing(
  ledger: Ledger,
  wallet: string,
  micros: number,
  fits: (from: Entry) => boolean = () => true,
): Line[] {
  let left = micros;
  return ledger.creditsIn(wallet).flatMap(({ credit, micros: rest, from }) => {
    const taken = fits(from) ? Math.min(left, rest) : 0;
    left -= taken;
    return taken ? [{ wallet, credit, micros: -taken }] : [];
  });
}

/** The same credits, put into another wallet. */
export function passing(ledger: Ledger, taken: readonly Line[], wallet: string): Line[] {
  const coming = taken.map(({ credit, micros }) => ({ credit, micros: -micros }));
  return [
    ...taken,
    ...coming.map((line) => ({ wallet, ...line })),
    ...settling(ledger, wallet, coming),
  ];
}

/** Gives what is left in a wallet that ends back to whoever added it. */
export function returnCredits({ tables, now }: Backend, wallet: string) {
  const { ledger, accounts } = tables;
  const lines = ledger.creditsIn(wallet).flatMap(({ credit, micros, from }) => {
    const out = { wallet, credit, micros: -micros };
    if (!accounts.has(from.by_id)) return [out];
    return [out, { wallet: personWallet(from.by_id), credit, micros }];
  });
  if (!lines.length) return;
  const id = `returned/${wallet}/${now()}`;
  ledger.set(id, { id, at: now(), kind: 'returned', by_id: '', lines });
}

export const sumOf = (lines: readonly Pick<Line, 'micros'>[]): number =>
  lines.reduce((sum, { micros }) => sum + micros, 0);
