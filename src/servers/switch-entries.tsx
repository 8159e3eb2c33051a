/*
 * Lists the places a person can switch to, as items for the menu in the header: the conversations,
 * each server, and a way to add one. The servers come from the place store, and choosing an entry
 * opens its place. An entry compares its own id with the open sid to mark itself as the current
 * page, and takes its dot from the unread state.
 */
import { MessagesSquare, Plus } from 'lucide-react';
import type { ServerRecord } from '#backend/records/server.ts';
import { NotifyItems } from '#src/inbox/notify-items.tsx';
import { useMuted } from '#src/inbox/notify-prefs.ts';
import { serverLook } from '#src/servers/server-look.ts';
import { offer } from '#src/workspace/features.ts';
import { openHome, openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS } from '#src/workspace/place-store.ts';
import { useUnread, useUnreadServer } from '#src/workspace/unread.ts';
import { ServerFace } from '#storybook/src/components/app/servers/server-face.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import {
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';

/** The ways to the other servers and the conversations, in the menu of what is open. */
export function SwitchEntries() {
  // Until the list has loaded it counts as empty, so the menu can open with the other entries in
  // it.
  const servers = usePlace((place) => place.servers) ?? [];
  // When no feature offers this, the separator goes along with the entry, so the menu doesn't end
  // in a stray line.
  const addServer = offer('addServer');
  return (
    <>
      <DropdownMenuLabel>Switch server</DropdownMenuLabel>
      <ConversationsEntry />
      {servers.map((server) => (
        <ServerEntry key={server._id} server={server} />
      ))}
      {addServer && (
        <>
          <DropdownMenuSeparator />
          <DropdownMenuItem onSelect={addServer}>
            <span className="grid size-5 place-items-center">
              <Plus />
            </span>
            Create or join a server
          </DropdownMenuItem>
        </>
      )}
    </>
  );
}

function ConversationsEntry() {
  // Conversations share one sid, so this entry is current whichever of them is open.
  const open = usePlace(({ sid }) => sid === DMS);
  const unread = useUnreadConversations();
  return (
    <DropdownMenuItem aria-current={open ? 'page' : undefined} onSelect={openHome}>
      <span className="grid size-5 place-items-center">
        <MessagesSquare />
      </span>
      Direct messages
      {unread > 0 && <UnreadDot label={`${unread} unread`} className="ms-auto" />}
    </DropdownMenuItem>
  );
}

/** How many there are besides the open one. */
function useUnreadConversations(): number {
  // The open conversation is left out, since its messages are in view. With dm:a open and dm:a,
  // dm:b and boats unread, the count is 1: boats lacks the prefix and dm:a is the open one.
  const openRoom = usePlace((place) => place.openRoom);
  const unread = useUnread(
    ({ rooms }) => rooms.filter((room) => room.startsWith('dm:') && room !== openRoom).length,
  );
  // Without an unread state there is nothing to count, and zero keeps the dot away.
  return unread ?? 0;
}

function ServerEntry({ server }: { server: ServerRecord }) {
  const { _id: id, name } = server;
  const open = usePlace(({ sid }) => sid === id);
  const unread = useUnreadServer({ id, open });
  // Muting dims the face and nothing else here. Whether the dot shows is left to useUnreadServer.
  const muted = useMuted(id);
  // The entry's own menu holds the same notification items as the header's menu, so they can be
  // changed without opening the server first.
  return (
    <WithMenu menu={<NotifyItems id={id} what="server" room={id} />}>
      <DropdownMenuItem
        aria-current={open ? 'page' : undefined}
        onSelect={() => openPlace({ room: id })}
      >
        <ServerFace server={serverLook(server)} className={`size-5 ${muted ? 'opacity-50' : ''}`} />
        <span dir="auto" className="min-w-0 truncate">
          {name}
        </span>
        {unread && <UnreadDot className="ms-auto" />}
      </DropdownMenuItem>
    </WithMenu>
  );
}
