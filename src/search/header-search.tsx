/*
 * Puts the search field into the channel header and suggests people and listed channels of the
 * open place. A search is handed over through the side panel's state, from which the field also
 * reads back its query.
 */
import { shownName } from '#backend/records/person.ts';
import { isListed } from '#src/channels/channel-kinds.ts';
import { live } from '#src/lib/backend/link.ts';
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
  // The query is passed on only if the panel holds a search of this very room.
  return (
    <SearchBox
      key={room}
      query={panel?.kind === 'search' && panel.room === room ? panel.query : undefined}
      people={people}
      channels={channels}
      onSearch={(query) => {
        // Asking for the same words leaves the panel's state equal, hence the refetch below. It
        // matches by room and query alone, so it covers every page asked for.
        setSidePanel({ kind: 'search', room, query });
        // Whoever asks for the same again looks for what has come since.
        live.refetch('search.messages', (asked) => asked.room === room && asked.query === query);
      }}
    />
  );
};

const searched = (place: Place) => ({
  room: place.openRoom ?? '',
  people: peopleHere(place).map(shownName),
  channels: place.server?.channels.filter(isListed).map(({ name }) => name) ?? [],
});
