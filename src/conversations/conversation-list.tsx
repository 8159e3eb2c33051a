/*
 * Fills the navigation with the person's conversations while the place is the one for direct
 * messages, and leaves it to other content elsewhere. The list takes its data from the shared
 * place and hands each conversation to a row, which follows its own unread, muted and active
 * state. Searching, new chats and the menus come from other features through offers and entries.
 */
import type { ReactNode } from 'react';
import type { DmRecord } from '#backend/records/dm.ts';
import { dmMember } from '#src/chat/lines/member-look.ts';
import { useMuted } from '#src/inbox/notify-prefs.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { offer } from '#src/workspace/features.ts';
import { openHome, openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { useUnreadConversation } from '#src/workspace/unread.ts';
import { useRowInView } from '#src/workspace/use-row-in-view.ts';
import { DmList, DmRow } from '#storybook/src/components/app/conversations/dm-list.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import { useSidebar } from '#storybook/src/components/ui/sidebar/sidebar-provider.tsx';
import { formatShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';

/** In place of what else fills the navigation, while no server is open. */
export function Conversations({ otherwise }: { otherwise: ReactNode }) {
  const shown = usePlace(({ sid }) => sid === DMS);
  return shown ? <ConversationList /> : otherwise;
}

function ConversationList() {
  const dms = usePlace((place) => place.dms);
  // No conversation id in the place means that the friends page is open.
  const atFriends = usePlace(({ cid }) => cid === undefined);
  // Servers that haven't loaded count as there, so the label turns to "Home" only once the list is
  // known to be empty.
  const hasServer = usePlace(({ servers }) => servers?.length !== 0);
  const { setOpenMobile } = useSidebar();
  /** In a narrow window the list lies over what it leads to. */
  const leaveFor = (next: () => void) => () => {
    // Closes the list before moving on, as it would otherwise keep covering the page that opens.
    setOpenMobile(false);
    next();
  };
  // May be missing when no feature offers it; then no handler is passed either.
  const find = offer('openSwitcher');
  return (
    <DmList
      dms={dms}
      row={(dm) => <Conversation dm={dm} />}
      findKeys={formatShortcut('mod+k')}
      friendsLabel={hasServer ? 'Friends' : 'Home'}
      atFriends={atFriends}
      onFriends={leaveFor(openHome)}
      onFind={find && leaveFor(find)}
      onNew={offer('newChat')}
    >
      <Entries of="belowConversations" />
    </DmList>
  );
}

/** It alone is drawn when something in it is new. */
function Conversation({ dm }: { dm: DmRecord }) {
  const { id, mark } = dm;
  // The room that a press on the row opens. A click made from the keyboard has a detail of 0, so
  // it opens the room with write set to false, while one with the pointer sets it to true.
  const room = `dm:${id}`;
  const active = usePlace(({ cid }) => cid === id);
  // Also told whether the conversation is open, not just which one it is.
  const unread = useUnreadConversation({ id, open: active });
  const muted = useMuted(id);
  const row = useRowInView(active);
  return (
    <WithMenu menu={<Entries of="conversationMenu" dm={dm} />}>
      <DmRow
        ref={row}
        member={dmMember(dm)}
        mark={mark}
        active={active}
        unread={unread}
        muted={muted}
        onClick={({ detail }) => openPlace({ room }, { write: detail > 0 })}
      />
    </WithMenu>
  );
}
