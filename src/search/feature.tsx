/*
 * Adds search to the workspace as a field in the channel header and a side panel of results. The
 * side panel's state holds the room and query, the panel shows them while they belong to the open
 * place, and a chosen hit is turned into a place to open.
 */
import type { SearchHit } from '#backend/records/found-message.ts';
import { HeaderSearch } from '#src/search/header-search.tsx';
import { SearchPanel } from '#src/search/search-panel.tsx';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { Feature, SidePanel } from '#src/workspace/regions.ts';
import { belongs, setSidePanel, useSidePanel } from '#src/workspace/side-panel.ts';

function useOpenSearch() {
  const panel = useSidePanel();
  const here = usePlace((place) => belongs(panel, place));
  return here && panel?.kind === 'search' ? panel : undefined;
}

const results: SidePanel = {
  useOpen: () => !!useOpenSearch(),
  View: function SearchResults() {
    const search = useOpenSearch();
    if (!search) return null;
    const { room, query } = search;
    const close = () => {
      setSidePanel(undefined);
      focusComposer();
    };
    // Another room or query changes the key, so the panel starts again at its first page.
    return (
      <SearchPanel
        key={`${room} ${query}`}
        room={room}
        query={query}
        onJump={(hit) => openPlace(targetOf(room, hit))}
        onClose={close}
      />
    );
  },
};

/**
 * A hit in thread t of channel c leads to channel c with t open; outside a thread, the hit's own
 * channel is used and `thread` is undefined.
 */
function targetOf(room: string, { id, created_at, channel_id, in_thread }: SearchHit) {
  return {
    room,
    channelId: in_thread?.parent_id ?? channel_id,
    thread: in_thread?.id,
    message: { id, at: created_at },
  };
}

export const search: Feature = {
  sidePanels: { search: results },
  channelHeader: { search: HeaderSearch },
};
