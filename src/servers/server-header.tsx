/*
 * Draws the top of the navigation: the face and name of the open place, a menu under the name, and
 * a dot for unread rooms elsewhere. The place store feeds it in two stages, first the record from
 * the list of servers and later the full server. The face, banner and switch entries need only the
 * first, while the items for managing or leaving the server wait for the second. Conversations
 * have no record, so they get an icon and a label of their own.
 */
import { MessagesSquare } from 'lucide-react';
import { animate } from 'motion/react';
import { useLayoutEffect, useRef } from 'react';
import { NotifyItems } from '#src/inbox/notify-items.tsx';
import { useOpenReports } from '#src/server-settings/open-reports.tsx';
import { LeaveServer } from '#src/servers/leave-server.tsx';
import { serverLook } from '#src/servers/server-look.ts';
import { SwitchEntries } from '#src/servers/switch-entries.tsx';
import { openSettings } from '#src/settings-state.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { entryOf, offer } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import {
  DMS,
  isManager,
  managesChannels,
  mayInvite,
  type OpenServer,
} from '#src/workspace/place-store.ts';
import { useUnread } from '#src/workspace/unread.ts';
import { useWindowChrome } from '#storybook/src/components/app/frame/window-chrome.ts';
import { ServerFace } from '#storybook/src/components/app/servers/server-face.tsx';
import { MenuOfName, ServerMenu } from '#storybook/src/components/app/servers/server-menu.tsx';
import { DropdownMenuSeparator } from '#storybook/src/components/ui/dropdown-menu.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { glide } from '#storybook/src/lib/motion.ts';
import { formatShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';

/** What is open, at the top of the navigation, with the ways to everything else. */
export function ServerHeader() {
  const sid = usePlace((place) => place.sid);
  // This stays undefined until the full server has loaded, and the server's own items in the menu
  // hang on it.
  const server = usePlace((place) => place.server);
  // It is known before everything in it has loaded.
  const record = usePlace(({ sid, servers }) => servers?.find(({ _id }) => _id === sid));
  // When this is set, the header doubles as a handle for dragging the window. Its buttons are
  // exempt, or a press on them would drag instead of click. Traffic lights need the wider padding
  // at the start.
  const chrome = useWindowChrome();
  // One value feeds both the news beside the name and the reports item in the menu, so the two
  // agree.
  const reports = useOpenReports();
  const banner = record?.banner;
  // The loaded server's name wins over the one in the list. For a server that is still loading the
  // list's name shows, for conversations the fixed label, and with nothing known yet the name is
  // empty.
  const name = server?.name ?? record?.name ?? (sid === DMS ? 'Direct messages' : '');
  return (
    <header
      ref={useFadeIn(sid)}
      className={`relative isolate flex shrink-0 items-start pe-2.5 ps-2 ${banner ? 'mb-1 h-32 overflow-hidden rounded-xl text-[white] [&_button_svg]:text-[white]' : 'h-12'} ${chrome ? '[-webkit-app-region:drag] [&_button]:[-webkit-app-region:no-drag]' : ''} ${chrome?.trafficLights ? 'ps-20' : ''}`}
    >
      {banner && (
        <>
          <Picture src={banner} alt="" className="absolute inset-0 -z-10 size-full object-cover" />
          <div className="absolute inset-x-0 top-0 -z-10 h-16 bg-linear-to-b from-[rgb(0_0_0/0.75)] via-[rgb(0_0_0/0.6)]" />
        </>
      )}
      <div className="flex h-12 min-w-0 flex-1 items-center gap-0.75">
        {record && (
          <ServerFace
            server={serverLook(record)}
            className={banner ? 'ring-1 ring-[rgb(255_255_255/0.5)]' : ''}
          />
        )}
        {sid === DMS && (
          <span className="grid size-6 shrink-0 place-items-center rounded-row bg-accent-strong [&_svg]:size-3.5">
            <MessagesSquare />
          </span>
        )}
        <MenuOfName id={sid} name={name} news={reports} wide={sid === DMS}>
          <SwitchEntries />
          {server && (
            <>
              <DropdownMenuSeparator />
              <ItemsOfServer server={server} reports={reports} />
            </>
          )}
        </MenuOfName>
        <NewElsewhere />
      </div>
    </header>
  );
}

/** The header of the next place is the same element, or the menu in it would lose the focus. */
function useFadeIn(sid: string | undefined) {
  const header = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each place fades in
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the next place doesn't flash at full
    // opacity before it fades in.
    if (header.current) animate(header.current, { opacity: [0, 1] }, glide);
  }, [sid]);
  return header;
}

function NewElsewhere() {
  const openRoom = usePlace((place) => place.openRoom);
  // Unread messages in the open room don't count, as the person is already there. With room a
  // open, unread rooms of just a give no dot, while a and b give one.
  const unread = useUnread(({ rooms }) => rooms.some((room) => room !== openRoom));
  return unread && <UnreadDot label="Unread messages" className="ms-auto" />;
}

/**
 * This is rendered only with a loaded server, so owner_id is at hand. The menu around it may
 * already be open by then, and these items join it.
 */
function ItemsOfServer({ server, reports }: { server: OpenServer; reports: string | undefined }) {
  const { _id: id, name, owner_id } = server;
  // Until the person is known the left side is undefined, which equals no real owner id, so nobody
  // is taken for the owner too early.
  const owner = usePlace(({ me }) => me?.id === owner_id);
  const admin = usePlace(isManager);
  const keepsChannels = usePlace(managesChannels);
  // Inviting has a check of its own, apart from managing channels. A handler ends up undefined
  // when the person lacks the right or when no feature offers the action.
  const invites = usePlace(mayInvite);
  // Gives a handler only if a settings page is registered under that name. For server-people it is
  // a function that opens the settings at that page, and without such an entry the result is
  // falsy.
  const leadsTo = (page: 'server' | 'server-people' | 'server-reports') =>
    entryOf('settingsPages', page) && (() => openSettings(page));
  return (
    <ServerMenu
      owner={owner}
      admin={admin}
      notifyItems={<NotifyItems id={id} what="server" room={id} />}
      settingsShortcut={formatShortcut('mod+shift+,')}
      onInvite={invites ? offer('invitePeople') : undefined}
      onCreateChannel={keepsChannels ? offer('createChannel') : undefined}
      onCreateCategory={keepsChannels ? offer('createCategory') : undefined}
      onSettings={leadsTo('server')}
      onPeople={leadsTo('server-people')}
      reports={reports}
      onReports={leadsTo('server-reports')}
      onLeave={() => openDialog(LeaveServer, { serverId: id, name })}
    />
  );
}
