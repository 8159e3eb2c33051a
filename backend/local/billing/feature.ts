import {
  addCredits,
  botWallet,
  personWallet,
  projectWallet,
  returnCredits,
  serverWallet,
} from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { endLostPayments } from '#backend/local/billing/lost-rights.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { billingRoutes } from '#backend/local/billing/pages.ts';
import { planProcedures } from '#backend/local/billing/plan.ts';
import { BOUGHT_MONTHS, MICROS } from '#backend/local/billing/plans.ts';
import { usageProcedure } from '#backend/local/billing/project-usage.ts';
import { seatProcedures } from '#backend/local/billing/seats.ts';
import { endTurn } from '#backend/local/billing/turns.ts';
import { walletProcedures } from '#backend/local/billing/wallets.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

const FILLED = 60 * MICROS;

/** Whoever asks is told what holds at that moment. This is for those who only look on. */
const LOOK_MS = 5_000;

/** What bots cost, and who pays. */
export const billing: Feature = {
  seed: (backend, save) => save(() => fillWorkshop(backend)),
  start(backend) {
    const { events, clock, records, now } = backend;
    let looked = 0;
    events.replied.listen((reply) => endTurn(backend, reply));
    events.removed.listen((id) => forget(backend, id));
    events.rights.listen(() => endLostPayments(backend));
    const release = clock.watch(() => {
      // The computer's time may have been set back.
      if (Math.abs(now() - looked) < LOOK_MS) return;
      looked = now();
      records.together(() => catchUp(backend));
    });
    return {
      procedures: {
        plan: planProcedures,
        wallet: walletProcedures,
        seats: seatProcedures,
        projects: usageProcedure,
      },
      routes: billingRoutes,
      close: release,
    };
  },
};

/** The workshop's owner has paid for its bots, so that everybody can try them. */
function fillWorkshop(backend: Backend) {
  const { servers, ledger } = backend.tables;
  const workshop = servers.find(({ for_everybody }) => for_everybody);
  if (!workshop) return;
  const { _id, owner_id } = workshop;
  const id = `filled/${_id}`;
  if (ledger.has(id)) return;
  addCredits(backend, {
    id,
    kind: 'bought',
    by_id: owner_id,
    wallet: serverWallet(_id),
    micros: FILLED,
    until: monthsAfter(backend.now(), BOUGHT_MONTHS),
  });
}

/** Leaves nothing of what is gone but its entries, and gives back what nobody spent. */
function forget(backend: Backend, id: string) {
  const { subscriptions, wallets, modelKeys, orders, turns, messages } = backend.tables;
  catchUp(backend);
  for (const wallet of [serverWallet(id), projectWallet(id), botWallet(id)]) {
    returnCredits(backend, wallet);
    subscriptions.delete(wallet);
    wallets.delete(wallet);
    modelKeys.delete(wallet);
  }
  subscriptions.delete(personWallet(id));
  wallets.delete(personWallet(id));
  for (const [key, { by_id }] of orders) if (by_id === id) orders.delete(key);
  for (const replyId of turns.keys()) if (!messages.has(replyId)) turns.delete(replyId);
}
