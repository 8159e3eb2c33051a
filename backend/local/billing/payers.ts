/** Who pays for what a bot is about to do: decided before each turn, and kept until it ends. */
import {
  botWallet,
  personWallet,
  projectWallet,
  serverWallet,
} from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { costOf, usesSince } from '#backend/local/billing/ledger.ts';
import { monthStart } from '#backend/local/billing/months.ts';
import { giveStarter } from '#backend/local/billing/starter.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { permissionsOf, placeOf, serverOf } from '#backend/local/shared/rights.ts';
import type { Account, BotRow, ServerRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

export type Payer = {
  wallet: string;
  /** Whose model key it runs on, if there is one: a person's, or a wallet's. */
  key?: string;
};

/** Why a bot doesn't begin. `cap` is set where a plan of the person's own would help. */
export type Hindrance = { error: string; cap?: boolean };

type Wish = {
  bot: BotRow;
  placeId: string;
  asker: Account;
  /** Nobody asked for it, as for daily work. */
  unasked: boolean;
};

export const projectOf = (tables: Tables, placeId: string): string | undefined => {
  const channel = placeOf(tables, placeId)?.channel;
  return channel?.bot_project ? channel._id : undefined;
};

export function findPayer(backend: Backend, wish: Wish): Payer | Hindrance {
  const { tables, pausesBots } = backend;
  const { bot, placeId, asker, unasked } = wish;
  catchUp(backend);
  const server = serverOf(tables, placeId);
  const project = projectOf(tables, placeId);
  const isBusiness = server?.kind === 'business';
  const isOpen = (wallet: string) => unasked || !isAtLimit(backend, wallet, `user:${asker._id}`);
  const spends = server && (unasked || maySpend(server, asker));
  const shared = server && serverWallet(server._id);
  const key = keyHolder(tables, asker, {
    wallet: shared && spends && isOpen(shared) ? shared : undefined,
    isBusiness,
  });

  const own = [...(project ? [projectWallet(project)] : []), botWallet(bot.id)];
  const wallet = own.find((each) => tables.ledger.balance(each) > 0 && isOpen(each));
  if (wallet) return { wallet, key };

  if (shared && project && isAtLimit(backend, shared, `project:${project}`)) {
    return {
      error:
        "This project has used its budget for the month. Whoever controls the server's wallet can raise it.",
    };
  }
  if (shared && spends && tables.ledger.balance(shared) > 0 && isOpen(shared)) {
    return { wallet: shared, key };
  }
  if (isBusiness && shared) {
    if (!spends) return { error: "You can't spend this server's credits. An admin can let you." };
    return {
      error: isOpen(shared)
        ? "This server's wallet is empty. Bots go on once a billing admin adds credits."
        : 'You have reached your monthly limit here. A billing admin can raise it.',
    };
  }

  const payerId = (unasked && server?.owner_id) || asker._id;
  giveStarter(backend, payerId);
  const person = personWallet(payerId);
  if (pausesBots && tables.ledger.balance(person) <= 0) {
    return { error: 'Your credits are used up, so bots are paused.', cap: payerId === asker._id };
  }
  return { wallet: person, key };
}

/** Whose model key would be used there, if somebody paid. */
export function keyAt(tables: Tables, asker: Account, placeId: string): string | undefined {
  const server = serverOf(tables, placeId);
  return keyHolder(tables, asker, {
    wallet: server && serverWallet(server._id),
    isBusiness: server?.kind === 'business',
  });
}

/** A server's key goes before the person's own, and in a business server nobody else's is used. */
function keyHolder(
  { modelKeys }: Tables,
  { _id }: Account,
  { wallet, isBusiness }: { wallet: string | undefined; isBusiness: boolean },
): string | undefined {
  if (wallet && modelKeys.has(wallet)) return wallet;
  return !isBusiness && modelKeys.has(_id) ? _id : undefined;
}

const maySpend = (server: ServerRow, { _id }: Account) =>
  permissionsOf(server, _id).includes('can_spend_server_credits');

/** Whether a person or project has drawn what they may in this month. */
function isAtLimit({ tables, now }: Backend, wallet: string, subject: string): boolean {
  const limit = tables.wallets.get(wallet)?.limits?.[subject] ?? undefined;
  if (limit === undefined) return false;
  let used = 0;
  for (const use of usesSince(tables.ledger, wallet, monthStart(now()))) {
    const subjects = [`user:${use.asker_id}`, `project:${use.project_id}`];
    if (use.wallet === wallet && subjects.includes(subject)) used += costOf(use);
  }
  return used >= limit;
}
