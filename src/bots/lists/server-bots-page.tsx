/*
 * Shows the open server's bots in the settings, as a list or as one opened bot. Both views read
 * the same query through useServerBots, so the opened bot is found in the data the list uses.
 * Which of them shows is decided by the id given to openSettings: the list passes one on opening,
 * and the back button leaves it out.
 */
import type { ReactNode } from 'react';
import { succeeds } from '#src/lib/backend/failures.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { offer, replaced } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { BackButton } from '#storybook/src/components/app/settings/back-button.tsx';
import { SettingsBots } from '#storybook/src/components/app/settings/settings-bots.tsx';

function useServerBots() {
  // Outside a server the room is empty, which turns the query off instead of asking for the bots
  // of no room.
  const room = usePlace(({ server }) => server?._id ?? '');
  return useQuery(
    'bots.list',
    { room },
    { enabled: !!room, pick: (all) => all.filter(({ teammate }) => !teammate) },
  );
}

/** The bots of the open server. */
export function ServerBotsPage() {
  // Teammates are filtered out by the hook, so they neither appear here nor can be opened by id
  // below.
  const here = useServerBots();
  const retry = useRetry(here);
  const canMake = usePlace((place) => can(place, 'can_create_bots'));
  // Without a server there is no channel to offer either; making a bot needs the channel, the
  // right and the setup feature, or onMake stays undefined.
  const channelId = usePlace((place) => (place.server ? place.channel?._id : undefined));
  const setUpBot = offer('setUpBot');
  if (!here.data) return retry.failed && <LoadFailedLine what="the bots" {...retry} />;
  return (
    <SettingsBots
      anchor="server-bots"
      description="The bots in this server. Open one to see its card."
      bots={here.data.map(({ id, name, prompt, model, paused }) => ({
        id,
        member: { name, bot: true, seed: id },
        where: prompt,
        model: model?.split('/').at(-1),
        paused,
      }))}
      onOpen={(id) => openSettings('server-bots', undefined, id)}
      canMake={canMake}
      onMake={
        canMake && channelId && setUpBot
          ? () => {
              // The settings close first, so that they don't cover what setting up a bot opens.
              closeSettings();
              void succeeds(setUpBot(channelId));
            }
          : undefined
      }
    />
  );
}

/** One of them, in place of the list. */
export function OpenedBot({ id, otherwise }: { id: string; otherwise: ReactNode }) {
  const { data: bots } = useServerBots();
  // Undefined both while the list loads and for an id that is not in it; either way the given
  // fallback shows.
  const name = bots?.find((bot) => bot.id === id)?.name;
  if (name === undefined) return otherwise;
  // The back button names the row it came from as `bot-` plus the id. Entries is keyed by the id,
  // so its state is not carried over from one bot to another.
  return (
    <>
      <BackButton onClick={() => openSettings('server-bots', `bot-${id}`)}>
        Back to the bots
      </BackButton>
      <div className="w-full max-w-106 overflow-hidden rounded-xl bg-card inset-ring inset-ring-border">
        {replaced('profileCards', null, { id, member: { name, bot: true, seed: id } })}
      </div>
      <Entries key={id} of="memberDetails" id={id} />
    </>
  );
}
