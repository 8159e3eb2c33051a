/** Which wallets there are, and who may do what with them. */
import { personWallet } from '#backend/local/billing/credits.ts';
import { mayManage } from '#backend/local/projects/rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { memberOf, seesChannel } from '#backend/local/shared/rights.ts';
import type { Account, ServerRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { Wallet } from '#backend/records/billing.ts';

export type OpenWallet = Pick<Wallet, 'kind' | 'name' | 'business' | 'buying' | 'controls'> & {
  id: string;
  /** The server it belongs to, or where its bot or project is. */
  server?: ServerRow;
};

/** Pays for seats and decides about the server's wallet. */
export function isBillingAdmin(server: ServerRow, personId: string): boolean {
  const { owner_id, kind } = server;
  if (owner_id === personId) return true;
  return kind === 'business' && !!memberOf(server, personId)?.roles.includes('billing_admin');
}

type FoundWallet = Pick<OpenWallet, 'id' | 'kind' | 'name' | 'server'> & {
  isSeenBy: (personId: string) => boolean;
  /** Whether somebody who sees it also decides about it. */
  isRunBy: (personId: string) => boolean;
};

/** A wallet that several people share, whoever asks. */
export function findWallet(tables: Tables, id: string): FoundWallet | undefined {
  const [, kind, key = ''] = /^(server|bot|project):(.+)$/s.exec(id) ?? [];
  if (kind === 'server') {
    const server = tables.servers.get(key);
    return (
      server && {
        ...{ id, kind, name: server.name, server },
        isSeenBy: (personId) => !!memberOf(server, personId),
        isRunBy: (personId) => isBillingAdmin(server, personId),
      }
    );
  }
  if (kind === 'bot') {
    const bot = tables.bots.get(key);
    if (!bot?.room) return;
    return {
      ...{ id, kind, name: bot.name, server: tables.servers.get(bot.room) },
      isSeenBy: (personId) => knowsBot(tables, personId, bot),
      isRunBy: (personId) => bot.by_id === personId,
    };
  }
  if (kind === 'project') {
    const channel = tables.channels.get(key);
    if (!channel?.bot_project) return;
    return {
      ...{ id, kind, name: channel.name, server: tables.servers.get(channel.server_id) },
      isSeenBy: (personId) => seesChannel(tables, channel, personId),
      isRunBy: (personId) => mayManage(tables, personId, key),
    };
  }
}

/** Whether somebody can end what fills a wallet. */
export function controlsWallet(tables: Tables, id: string, personId: string): boolean {
  if (!tables.accounts.has(personId)) return false;
  if (id === personWallet(personId)) return true;
  const wallet = findWallet(tables, id);
  return !!wallet?.isSeenBy(personId) && wallet.isRunBy(personId);
}

/** Tells the people of a server that its seats go on, or end. */
export function tellSeats({ tables, hub }: Pick<Backend, 'tables' | 'hub'>, wallet: string) {
  const server = findWallet(tables, wallet)?.server;
  if (server) hub.fire(`members:server:${server._id}`);
}

/** A wallet as this person finds it; nothing where they can't know of it. */
export function openWallet(
  { tables }: Pick<Backend, 'tables'>,
  { _id, guest }: Account,
  walletId: string,
): OpenWallet | undefined {
  const found = findWallet(tables, walletId);
  if (!found?.isSeenBy(_id)) return;
  const { id, kind, name, server } = found;
  const business = server?.kind === 'business';
  const controls = found.isRunBy(_id);
  // In a community anybody may add to a wallet who has an account.
  const buying = !guest && (!business || controls);
  return { id, kind, name, business, buying, controls, server };
}

export function requireWallet(
  call: Pick<Backend, 'tables'> & { me: Account },
  id: string,
  right?: 'buying' | 'controls',
): OpenWallet {
  const wallet = openWallet(call, call.me, id);
  if (!wallet) throw notFound('wallet');
  if (right && !wallet[right]) throw forbidden();
  return wallet;
}
