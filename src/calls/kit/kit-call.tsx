/** Who is in the call, as people look at it. */
import { useMeeting, useVoice, voice } from '#src/calls/controller/voice.ts';
import { levelRing } from '#src/calls/kit/level-rings.ts';
import { useParticipantEvents } from '#src/calls/kit/participant-events.ts';
import { type CallPlace, placesOf, sharesIn } from '#src/calls/kit/places.ts';
import type { SfuClient } from '#src/calls/media/types.ts';
import { usePerson } from '#src/chat/lines/people.ts';
import { CallShares } from '#storybook/src/components/app/call/call-shares.tsx';
import {
  CallStage,
  CallTile,
  CallVideo,
  CallWaiting,
} from '#storybook/src/components/app/call/call-stage.tsx';

/**
 * Draws nothing until a call is joined. `Call` is a component of its own so that its hooks always
 * have a client to work with.
 */
export function KitCall() {
  const meeting = useMeeting();
  return meeting && <Call meeting={meeting} />;
}

function Call({ meeting }: { meeting: SfuClient }) {
  // `useMeeting` draws again only when the client is another one. What changes inside the same
  // client has to come by these events, and `placesOf` then reads it anew.
  useParticipantEvents(meeting, 'screenShareUpdate', 'videoUpdate');
  const target = useVoice((view) => view.target);
  const places = placesOf(meeting);
  return (
    <>
      <CallShares
        shares={sharesIn(places)}
        onWatch={(userId) => target && void voice.watch(target, userId)}
      />
      <Body places={places} meeting={meeting} />
    </>
  );
}

/** Whom the person waits for, or else who is there. */
function Body({ places, meeting }: { places: readonly CallPlace[]; meeting: SfuClient }) {
  // Takes the whole view, so any change to it draws this again.
  const { target, calling, awaited, leftBy } = useVoice((view) => view);
  const person = usePerson();
  const lookOf = ({ id, name }: { id: string; name: string }) => person(id, name);
  // The order matters. Whoever is still ringing somebody can be alone in the call, and the check
  // for a single place further down would then say "Waiting for others" instead of who is called.
  if (calling) {
    return <CallWaiting member={lookOf(calling)} title={`Calling ${calling.name}…`} ringing />;
  }
  if (awaited) {
    return <CallWaiting member={lookOf(awaited)} title={`Connecting to ${awaited.name}…`} />;
  }
  if (leftBy) {
    return (
      <CallWaiting
        member={lookOf(leftBy)}
        title={`${leftBy.name} left the call`}
        hint="Ending the call…"
      />
    );
  }
  const { customParticipantId: me, name, videoEnabled } = meeting.self;
  // The one place left is the person's own. With the camera on they go on to the stage, where they
  // see their own picture, even when nobody else is there.
  if (places.length === 1 && !videoEnabled) {
    return (
      <CallWaiting
        member={person(me, name)}
        title="Waiting for others"
        hint={
          target?.dm ? undefined : `Anyone in ${target?.serverName} can join from the channel list.`
        }
      />
    );
  }
  return <AudioStage places={places} meeting={meeting} />;
}

function AudioStage({ places, meeting }: { places: readonly CallPlace[]; meeting: SfuClient }) {
  // `Call` doesn't listen for `audioUpdate`, so a microphone that goes on or off draws only the
  // tiles again, not the list of shares.
  useParticipantEvents(meeting, 'audioUpdate', 'videoUpdate');
  const person = usePerson();
  return (
    <CallStage>
      {places.map((place, index) => {
        // The own place comes first, which is why only index 0 is mirrored, and it has no `id`,
        // hence the key 'own'. The others are keyed by place and not by person, as one person can
        // be there from several places; their tiles then share a name and a ring.
        const { customParticipantId: id, name, audioEnabled, videoEnabled, videoTrack } = place;
        const member = person(id, name);
        return (
          <CallTile
            key={'id' in place ? place.id : 'own'}
            member={member}
            muted={!audioEnabled}
            video={
              videoEnabled &&
              videoTrack && (
                <CallVideo
                  track={videoTrack}
                  label={`${member.name}'s camera`}
                  fit="cover"
                  mirror={index === 0}
                />
              )
            }
            ringRef={levelRing(id)}
          />
        );
      })}
    </CallStage>
  );
}
