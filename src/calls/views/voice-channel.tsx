/** A voice channel in the list of channels: a press joins it, and who is in it stands below. */
import { Volume2 } from 'lucide-react';
import { AnimatePresence } from 'motion/react';
import type { Ref } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';
import { voice } from '#src/calls/controller/voice.ts';
import type { VoiceTarget } from '#src/calls/controller/voice-view.ts';
import { KitSpeaking } from '#src/calls/views/kit.tsx';
import { PersonMenu } from '#src/calls/views/person-menu.tsx';
import { useIsIn, useRoster } from '#src/calls/views/use-roster.ts';
import { useGlide } from '#src/channels/use-glide.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { ChannelKind } from '#src/workspace/regions.ts';
import {
  type CallMarks,
  VoiceRosterRow,
} from '#storybook/src/components/app/call/voice-roster-row.tsx';

export const voiceChannel: ChannelKind = {
  icon: Volume2,
  confirm: 'Joins the voice channel, where others hear you',
  // With `stay`, the channel is joined without asking for the call screen; the place changes just
  // when another server is open, and then to the channel's own server. Otherwise the join also
  // opens the call and clears whose stream is watched.
  open(channel, { stay = false } = {}) {
    if (stay && getPlace().sid !== channel.server_id) openPlace({ room: channel.server_id });
    void voice.join(targetOf(channel), stay ? {} : { callOpen: true, watching: undefined });
  },
  Below: VoiceRoster,
  // Uses the same roster as the list below, so the channel counts as busy as soon as the person is
  // connected, even before the backend lists them.
  useBusy: (channel) => useRoster(channel).length > 0,
};

/**
 * Called from handlers, so the server's name is looked up at the press and needs no subscription.
 */
function targetOf({ _id, server_id: serverId, name }: ChannelRecord): VoiceTarget {
  const server = getPlace().servers?.find((each) => each._id === serverId);
  return { serverId, serverName: server?.name ?? '', channelId: _id, channelName: name };
}

/**
 * Draws one row. It is handed to `KitSpeaking`, which can thereby draw the same rows with call
 * marks and a ref added, without knowing about menus or moderation.
 */
export type RosterRow = (
  entry: VoiceRosterEntry,
  marks?: CallMarks,
  ringRef?: Ref<HTMLElement>,
) => React.ReactNode;

/**
 * Lists who is in the channel, with a menu and a watch action per row. The rows are built by one
 * function, whether the plain list or the call kit places them.
 */
function VoiceRoster({ channel }: { channel: ChannelRecord }) {
  const entries = useRoster(channel);
  const glide = useGlide(entries.map(({ id }) => id));
  const isIn = useIsIn(channel._id);
  const me = usePlace((place) => place.me?.id);
  const moderates = usePlace((place) => can(place, 'can_moderate_voice'));

  // The marks are spread before the named props, so those win over a mark of the same name.
  // Watching is offered for live entries, and a menu for others or to moderators.
  const row: RosterRow = (entry, marks, ringRef) => {
    const { id, mute, deaf, live } = entry;
    const isMe = id === me;
    return (
      <VoiceRosterRow
        key={id}
        {...marks}
        member={toMember(entry)}
        serverMuted={mute}
        serverDeafened={deaf}
        onWatch={live ? () => void voice.watch(targetOf(channel), id) : undefined}
        ringRef={ringRef}
        menu={
          (!isMe || moderates) && (
            <PersonMenu member={entry} self={isMe} channel={channel} moderates={moderates} />
          )
        }
        transition={glide}
      />
    );
  };

  // Serves twice: as the list for somebody who isn't in this channel, and as what stands there
  // while the kit is still loading for somebody who is.
  const plain = (
    <AnimatePresence initial={false}>{entries.map((entry) => row(entry))}</AnimatePresence>
  );
  // Stands after the hooks, which have to run on each render, and leaves no empty list for
  // assistive technology to announce.
  if (!entries.length) return null;
  return (
    <ul aria-label={`In ${channel.name}`} className="pb-1">
      {isIn ? <KitSpeaking until={plain} entries={entries} row={row} /> : plain}
    </ul>
  );
}
