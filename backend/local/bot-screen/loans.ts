/** The screens that people have lent to bots, for a while. */
import type { LoanRow } from '#backend/local/bot-screen/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { sees } from '#backend/local/shared/rights.ts';

const LOAN_MS = 30 * 60_000;

export function lend({ tables, hub, now }: Backend, botId: string, personId: string, on: boolean) {
  const id = `${personId}/${botId}`;
  if (on) {
    tables.screenLoans.set(id, { bot_id: botId, person_id: personId, until: now() + LOAN_MS });
  } else {
    tables.screenLoans.delete(id);
  }
  hub.fire(`prefs:user:${personId}`);
}

/** Those that still run, of people who can still read the bot. */
export const loans = ({ tables, now }: Backend, fits: (loan: LoanRow) => boolean): LoanRow[] =>
  tables.screenLoans.filter((loan) => {
    const bot = tables.bots.get(loan.bot_id);
    return (
      loan.until > now() &&
      bot !== undefined &&
      sees(tables, loan.person_id, bot.channel_id) &&
      fits(loan)
    );
  });

/** Drops what has run out, and what is between people and bots that have parted. */
export function dropLoans(backend: Backend, removedId?: string) {
  const { screenLoans } = backend.tables;
  const running = new Set(
    loans(backend, ({ bot_id, person_id }) => bot_id !== removedId && person_id !== removedId),
  );
  for (const [id, loan] of screenLoans) if (!running.has(loan)) screenLoans.delete(id);
}
