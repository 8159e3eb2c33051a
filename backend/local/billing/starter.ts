import { addCredits, personWallet } from '#backend/local/billing/credits.ts';
import { STARTER } from '#backend/local/billing/plans.ts';
import { hasEmail } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/**
 * Gives somebody their starter credit, once, if they have verified an address. Some had done so before
 * there were credits, so everybody asks here who looks at a person's balance.
 */
export function giveStarter(backend: Backend, personId: string) {
  const id = `starter/${personId}`;
  const { accounts, ledger } = backend.tables;
  const account = accounts.get(personId);
  if (!account?.email_verified || !hasEmail(account) || ledger.has(id)) return;
  const wallet = personWallet(personId);
  backend.records.together(() =>
    addCredits(backend, { id, kind: 'starter', by_id: personId, wallet, micros: STARTER }),
  );
}
