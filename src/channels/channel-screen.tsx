/*
 * Shows the open channel or conversation as a pane, and something else while there is none. The
 * place in the app says which channel it is and what the person may do there; the shared room
 * brings its messages. Both are turned into the props of one `ChannelPane`, where an action that
 * isn't allowed or offered is passed as undefined. Parts of the header are memoized, because the
 * room renders this again with each message.
 */
import { type ReactNode, useMemo } from 'react';
import { ChannelMark, headingOf } from '#src/channels/channel-title.tsx';
import { useShownRoom } from '#src/channels/open-room.tsx';
import { panePropsOf, partsOf } from '#src/channels/pane-parts.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import { useForum } from '#src/chat/panes/use-forum.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { useReadKey } from '#src/keys/read-key.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { openPins } from '#src/pins/pins-dialog.tsx';
import { markWelcomeStep, useWelcomeSteps } from '#src/servers/use-welcome-steps.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { offer } from '#src/workspace/features.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { setHeaderPanel } from '#src/workspace/header-panel.ts';
import { JumpOnOpen } from '#src/workspace/jump-on-open.ts';
import { landed, useLanding } from '#src/workspace/landing.ts';
import { openToWrite } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { OpenChannel } from '#src/workspace/place-store.ts';

export function ChannelScreen({ otherwise }: { otherwise: ReactNode }) {
  const channel = usePlace((place) => place.channel);
  return channel ? <OpenChannelPane channel={channel} /> : otherwise;
}

/**
 * All hooks run before the early return, also those that only matter in some channels. These are
 * switched off by their arguments instead.
 */
function OpenChannelPane({ channel }: { channel: OpenChannel }) {
  const room = useShownRoom();
  const parts = usePlace(partsOf);
  const { me, dm, rights, serverName, isFirst } = parts;
  const { leading, only } = useHeaderSlots();
  const landing = useLanding();
  // Only the first channel of a server shows the welcome steps. Elsewhere the hook gets undefined
  // in place of a server.
  const { done } = useWelcomeSteps(isFirst ? channel.server_id : undefined);
  const forum = useForum(channel, rights.timeout);
  useReadKey(channel._id, room?.jumpToPresent);
  // The room changes with each message, and these don't.
  const titleControl = useMemo(() => <ChannelMark channel={channel} />, [channel]);
  const heading = useMemo(
    () => headingOf(channel, dm, rights.channels),
    [channel, dm, rights.channels],
  );
  // Asked only in conversations; in the channels of a server the query stays off and `reachable`
  // is undefined.
  const { data: reachable } = useQuery('bots.reachable', undefined, { enabled: !!dm });
  const trailing = useMemo(() => <Entries of="channelHeader" channel={channel} />, [channel]);
  // Person and room can come later than the channel. Until both are there, nothing is drawn.
  if (!me || !room) return null;

  // A landing is a request to jump to a message, and counts only for the channel it names. Its
  // `turn` is the key, so a second one in the same channel mounts anew and jumps again. `landed`
  // reports it as done.
  return (
    <>
      {landing?.channelId === channel._id && (
        <JumpOnOpen
          key={landing.turn}
          room={room}
          channelId={channel._id}
          to={landing.to}
          onDone={() => landed(landing)}
        />
      )}
      <ChannelPane
        me={me}
        room={room}
        channel={channel}
        forum={forum}
        dm={dm?.group ? 'group' : !!dm}
        serverName={serverName}
        {...panePropsOf(parts, room, reachable)}
        onInvite={rights.invites ? offer('invitePeople') : undefined}
        onStartProject={rights.projects && offer('startProject') ? startProject : undefined}
        onTryBot={rights.bots ? () => tryBot(channel) : undefined}
        welcome={isFirst}
        welcomeDone={done}
        onShowPins={() =>
          // Beside a call, the header has no button from which their panel could hang.
          only ? openPins(channel._id) : setHeaderPanel({ panel: 'pins', channelId: channel._id })
        }
        onThread={(messageId) => startThread(room, channel, messageId)}
        titleControl={titleControl}
        heading={heading}
        leading={leading}
        trailing={only ?? trailing}
      />
    </>
  );
}

/**
 * The promise is passed on as it is, without waiting for the thread, so `openToWrite` is called
 * right within the click. The outcome of it all goes to `succeeds`.
 */
function startThread({ name }: ChatRoom, { _id: channelId }: OpenChannel, messageId: string) {
  const made = rpc.threads.create({ messageId });
  return succeeds(openToWrite(made.then((thread) => ({ room: name, channelId, thread }))));
}

/**
 * The step is marked at once, whatever comes of setting up the bot.
 */
function tryBot({ _id, server_id }: OpenChannel) {
  markWelcomeStep(server_id, 'bot');
  void succeeds(setUpBot(_id));
}

/**
 * Being async, it gives `succeeds` a promise in each case: for a feature that isn't offered, and
 * for one that throws at once.
 */
const setUpBot = async (channelId: string) => offer('setUpBot')?.(channelId);

/**
 * The feature is looked up again at the press. The check in the render only decides whether the
 * action is there.
 */
const startProject = () => offer('startProject')?.();
