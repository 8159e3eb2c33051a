import { peopleHere } from '#src/people/people-here.tsx';
import { usePlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';
import type { ChannelButton } from '#src/workspace/regions.ts';
import { setSidePanel, useSidePanel } from '#src/workspace/side-panel.ts';
import { SearchBox } from '#storybook/src/components/app/finding/search-box.tsx';

/** Each room has a field of its own. */
export const HeaderSearch: ChannelButton = () => {
  const { room, people, channels } = usePlace(searched);
  const panel = useSidePanel();
  return (
    <SearchBox
      key={room}
      open={panel?.kind === 'search' && panel.room === room}
      people={people}
      channels={channels}
      onSearch={(query) => setSidePanel({ kind: 'search', room, query })}
    />
  );
};

const searched = (place: Place) => ({
  room: place.openRoom ?? '',
  people: peopleHere(place).map(({ display, name }) => display ?? name),
  channels: place.server?.channels.map(({ name }) => name) ?? [],
});
