/*
 * Builds the billing feature that the workspace takes in: two settings pages, the sections that
 * fill them, and the parts for a member's details and a bot's card. It holds no state itself; the
 * views come from the plan, seats and wallet modules.
 */
import { Gauge, Wallet } from 'lucide-react';
import { plan } from '#src/billing/plan/plan.tsx';
import { business, MemberSeat, ownSeat } from '#src/billing/seats/seats.tsx';
import { BotWallet, BotWalletLine } from '#src/billing/wallet/bot-wallet.tsx';
import { serverWallet } from '#src/billing/wallet/server-wallet.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/** What bots cost, and who pays for them. */
export const billing: Feature = {
  settingsPages: {
    plan: { label: 'Plan & usage', icon: Gauge, group: 'You' },
    'server-wallet': {
      // Any other kind, or no open server, reads Credits.
      label: ({ server }) => (server?.kind === 'business' ? 'Billing' : 'Credits'),
      icon: Wallet,
      group: 'server',
    },
  },
  settingsSections: {
    plan,
    'server-business': business,
    'server-seats': ownSeat,
    'server-wallet': serverWallet,
  },
  memberDetails: { seat: MemberSeat, wallet: BotWallet },
  botCard: { wallet: BotWalletLine },
};
