/** Which wallets there are, and who may do what with them. */
import { botWallet, projectWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { mayManage } from '#backend/local/projects/rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { memberOf, seesChannel } from '#backend/local/shared/rights.ts';
import type { Account, ServerRow } from '#backend/local/storage/rows.ts';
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

/** A wallet as this person finds it; nothing where they can't know of it. */
export function openWallet(
  { tables }: Pick<Backend, 'tables'>,
  me: Account,
  id: string,
): OpenWallet | undefined {
  const [, kind, key = ''] = /^(server|bot|project):(.+)$/s.exec(id) ?? [];
  if (kind === 'server') {
    const server = tables.servers.get(key);
    if (!server || !memberOf(server, me._id)) return;
    const controls = isBillingAdmin(server, me._id);
    return withBuying(me, { id: serverWallet(key), kind, name: server.name, controls, server });
  }
  if (kind === 'bot') {
    const bot = tables.bots.get(key);
    if (!bot?.room || !knowsBot(tables, me._id, bot)) return;
    const server = tables.servers.get(bot.room);
    const controls = bot.by_id === me._id;
    return withBuying(me, { id: botWallet(key), kind, name: bot.name, controls, server });
  }
  if (kind === 'project') {
    const channel = tables.channels.get(key);
    if (!channel?.bot_project || !seesChannel(tables, channel, me._id)) return;
    const server = tables.servers.get(channel.server_id);
    const controls = mayManage(tables, me._id, key);
    return withBuying(me, { id: projectWallet(key), kind, name: channel.name, controls, server });
  }
}

/** In a community anybody may add to a wallet who has an account. */
function withBuying(
  { guest }: Account,
  wallet: Omit<OpenWallet, 'business' | 'buying'>,
): OpenWallet {
  const business = wallet.server?.kind === 'business';
  return { ...wallet, business, buying: !guest && (!business || wallet.controls) };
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
