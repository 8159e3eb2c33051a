/*
 * Shows a bot's credits in two places: a short line on its card, and the whole wallet on its page
 * in the settings. The line's button closes the card and leads to that page. Both build the
 * wallet's id as "bot:" and the bot's id, so they ask for the same wallet. While the settings are
 * open the line neither asks nor shows anything.
 */
import type { RoomBot } from '#backend/records/bot.ts';
import { WalletPage } from '#src/billing/wallet/wallet.tsx';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { openSettings, useSettingsAt } from '#src/settings-state.ts';
import { usePlace } from '#src/workspace/place.ts';
import { ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useClosePopover } from '#storybook/src/components/ui/popover.tsx';
import { usd } from '#storybook/src/lib/usage/money.ts';

/** On a bot's card: what is in its wallet, and the way there. */
export function BotWalletLine({ bot: { id, name } }: { bot: RoomBot }) {
  const isInServer = usePlace((place) => place.server !== undefined);
  const isInSettings = useSettingsAt() !== undefined;
  // A failure hides the line only as long as no balance has come. After that, a failed refetch
  // leaves the last balance standing.
  const { data: wallet, error } = useQuery(
    'wallet.status',
    { walletId: `bot:${id}` },
    { enabled: !isInSettings },
  );
  const close = useClosePopover();
  // Its page says it all.
  if (isInSettings || (error && !wallet)) return null;
  return (
    <ProfileSection label="Credits">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        {/* What stands below keeps its place while this loads. */}
        <span className="min-h-(--leading-note) tabular-nums">
          {sayBalance(wallet?.balanceMicros)}
        </span>
        {isInServer && (
          <Button
            size="sm"
            variant="outline"
            aria-label={`Open the wallet of ${name}`}
            // The balance will push it along.
            className={wallet ? undefined : 'invisible'}
            onClick={() => {
              close();
              openSettings('server-bots', undefined, id);
            }}
          >
            Open wallet
          </Button>
        )}
      </div>
    </ProfileSection>
  );
}

/**
 * Tests for a number, not for truth, so that a balance of 0 is still said. While it is unknown the
 * result is false, which React renders as nothing. The minus is put before the formatted amount:
 * -5 becomes "-" and what `usd` makes of 5.
 */
const sayBalance = (balance: number | null | undefined) =>
  typeof balance === 'number' &&
  `${balance < 0 ? '-' : ''}${usd(Math.abs(balance))} in this bot's wallet`;

/** On a bot's page in the settings. */
export function BotWallet({ id }: { id: string }) {
  const room = usePlace(({ server }) => server?._id) ?? '';
  // The id may be that of a person, so the wallet appears only if the server's list of bots has
  // it. Until the list is there, nothing shows.
  const { data: isBot } = useQuery(
    'bots.list',
    { room },
    { enabled: !!room, pick: (bots) => bots.some((bot) => bot.id === id) },
  );
  return isBot ? <WalletPage walletId={`bot:${id}`} /> : null;
}
