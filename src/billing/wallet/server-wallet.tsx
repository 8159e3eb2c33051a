/*
 * Fills the page of a server's credits: the seats to give, for those who manage them, above the
 * wallet itself. Without an open server it shows nothing. The key makes a new `WalletPage` for
 * each server, so a busy state doesn't carry over to the next.
 */
import { GivenSeats } from '#src/billing/seats/seats.tsx';
import { WalletPage } from '#src/billing/wallet/wallet.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection } from '#src/workspace/regions.ts';

function ServerWallet() {
  const serverId = usePlace((place) => place.server?._id);
  if (!serverId) return null;
  return (
    <div data-setting="wallet" className="flex min-w-0 flex-col gap-6.5">
      <GivenSeats />
      <WalletPage key={serverId} walletId={`server:${serverId}`} />
    </div>
  );
}

export const serverWallet: SettingsSection = {
  page: 'server-wallet',
  View: ServerWallet,
  rows: [
    {
      anchor: 'wallet',
      label: 'Server credits',
      keywords:
        'wallet balance add buy move limit billing money seats budget project use member auto top-up invoice cancel subscription',
    },
  ],
};
