import { type ReactNode, useMemo } from 'react';
import { isBelow } from '#backend/permission-names/ranks.ts';
import { ChannelMark, headingOf } from '#src/channels/channel-title.tsx';
import { useShownRoom } from '#src/channels/open-room.tsx';
import { toMentionable } from '#src/chat/lines/member-look.ts';
import { ChannelPane } from '#src/chat/panes/channel-pane.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { useReadKey } from '#src/keys/read-key.ts';
import { attempt, NOT_THROUGH } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { peopleHere } from '#src/people/people-here.tsx';
import { Entries } from '#src/workspace/entries.tsx';
import { offer, replaced } from '#src/workspace/features.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { setHeaderPanel } from '#src/workspace/header-panel.ts';
import { JumpOnOpen } from '#src/workspace/jump-on-open.ts';
import { landed, useLanding } from '#src/workspace/landing.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { can, isManager, type OpenChannel, type Place } from '#src/workspace/place-store.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

export function ChannelScreen({ otherwise }: { otherwise: ReactNode }) {
  const channel = usePlace((place) => place.channel);
  return channel ? <OpenChannelPane channel={channel} /> : otherwise;
}

function OpenChannelPane({ channel }: { channel: OpenChannel }) {
  const room = useShownRoom();
  const { me, dm, rights, people, serverName, isFirst } = usePlace(partsOf);
  const { leading } = useHeaderSlots();
  const landing = useLanding();
  useReadKey(channel._id, room?.jumpToPresent);
  // The room changes with each message, and these don't.
  const titleControl = useMemo(() => <ChannelMark channel={channel} />, [channel]);
  const heading = useMemo(
    () => headingOf(channel, dm, rights.channels),
    [channel, dm, rights.channels],
  );
  const trailing = useMemo(() => <Entries of="channelHeader" channel={channel} />, [channel]);
  if (!me || !room) return null;

  const bots = room.bots.filter(({ teammate }) => !teammate);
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
        dm={dm?.group ? 'group' : !!dm}
        serverName={serverName}
        mentionables={[
          ...people.map(toMentionable),
          ...bots.map(({ id, name }) => ({ name, bot: true as const, seed: id })),
        ]}
        profile={profileOf}
        canPin={!!dm || rights.messages}
        moderate={rights.messages ? mayModerate : undefined}
        timeout={rights.timeout}
        onInvite={rights.manages ? offer('invitePeople') : undefined}
        onStartProject={rights.projects ? startProject : undefined}
        welcome={isFirst}
        onShowPins={() => setHeaderPanel({ panel: 'pins', channelId: channel._id })}
        onThread={(messageId) => startThread(room, channel, messageId)}
        titleControl={titleControl}
        heading={heading}
        leading={leading}
        trailing={trailing}
      />
    </>
  );
}

const partsOf = (place: Place) => {
  const { me, dm, server, cid } = place;
  return {
    me,
    dm,
    people: peopleHere(place),
    serverName: server?.name,
    isFirst: !!server && server.channels.find(({ type }) => type === 'text')?._id === cid,
    rights: {
      manages: isManager(place),
      channels: can(place, 'can_manage_channels'),
      messages: can(place, 'can_manage_messages'),
      projects: can(place, 'can_create_projects'),
      timeout: server?.members.find(({ id }) => id === me?.id)?.timeout,
    },
  };
};

/** Whoever left has nobody above them any more. */
function mayModerate(authorId: string): boolean {
  const { me, server } = getPlace();
  const memberOf = (id: string | undefined) => server?.members.find((each) => each.id === id);
  const [own, author] = [memberOf(me?.id), memberOf(authorId)];
  return !author || (!!own && isBelow(author, own));
}

async function startThread(room: ChatRoom, channel: OpenChannel, messageId: string) {
  const thread = await attempt(rpc.threads.create({ messageId }), NOT_THROUGH);
  if (thread !== undefined) openPlace({ room: room.name, channelId: channel._id, thread });
}

/** None for who works for a project. */
const profileOf = ({ authorId: id, author: member }: ChatLine) =>
  id && !member.worker ? replaced('profileCards', null, { id, member }) : undefined;

const startProject = () => offer('startProject')?.();
