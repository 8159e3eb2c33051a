/*
 * The header's menu button appears only if the open place gives this person a reason to use it and
 * some feature has filled the matching entry. The menu itself then draws whatever stands under
 * `channelOptions`.
 */
import { Ellipsis } from 'lucide-react';
import { Entries } from '#src/workspace/entries.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { usePlace } from '#src/workspace/place.ts';
import { managesChannels, mayHandOver } from '#src/workspace/place-store.ts';
import type { ChannelButton } from '#src/workspace/regions.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

/** The menu behind "…", where it has something for this person. */
export const HeaderOptions: ChannelButton = ({ channel }) => {
  const dm = usePlace((place) => place.dm);
  const manages = usePlace(managesChannels);
  // Group chats and chats with a bot don't count as a person, so the `person` entry alone gives
  // them no menu.
  const isPerson = dm && !dm.group && !dm.bot;
  const handsOver = usePlace((place) => mayHandOver(place, channel));
  const filled = (name: string) => entriesOf('channelOptions').some((each) => each.name === name);
  // A right and its entry are needed together. Someone who manages channels while nothing fills
  // `manage` would otherwise get a button that opens on nothing for them.
  const useful =
    (manages && filled('manage')) ||
    (isPerson && filled('person')) ||
    (handsOver && filled('project'));
  // This return has to stay below the `usePlace` calls, as React needs the same hooks to run on
  // each render.
  if (!useful) return null;

  const label = dm ? 'Chat options' : 'Channel options';
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon" label={label} />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <Entries of="channelOptions" channel={channel} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
};

export const HeaderTrailing: ChannelButton = () => useHeaderSlots().trailing;
