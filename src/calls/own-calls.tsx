/** What goes on whatever screen shows: the person's call, its keys, and who rings them. */
import { useEffect } from 'react';
import { createReleases } from '#common/releases.ts';
import { systemClock } from '#realtime/clock.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { type CallPerson, dmTarget } from '#src/calls/controller/voice-view.ts';
import { joinDesktop } from '#src/calls/desktop-voice.ts';
import { hearHeldKeys } from '#src/calls/held-page-keys.ts';
import { VoiceSettings } from '#src/calls/settings/voice-fields.tsx';
import { uncoverPlaces } from '#src/calls/views/call-chat.ts';
import { notifyRings } from '#src/calls/views/incoming-calls.ts';
import { loadKitWithCalls } from '#src/calls/views/kit.tsx';
import { closeVoiceSettings } from '#src/calls/voice-settings-open.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { playCue } from '#src/sounds/play-cue.ts';
import { focusCall } from '#src/workspace/focus-composer.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { leaving } from '#src/workspace/place-keeper.ts';

/**
 * Mounted once around everything else, it ties the call's listeners to its own lifetime. Ringing
 * has an effect of its own, so that a change of status doesn't restart the rest.
 */
export function OwnCalls() {
  useEffect(() => {
    const releases = createReleases();
    // What each start returns is kept, and unmounting releases it.
    for (const start of [voice.start, loadKitWithCalls, joinDesktop, hearHeldKeys, uncoverPlaces]) {
      releases.add(start());
    }
    releases.add(leaving.listen(leaveCallIn));
    // Handed over, not called: the settings close when this unmounts.
    releases.add(closeVoiceSettings);
    return releases.release;
  }, []);
  // Before it is known who they are, they may not want to be disturbed.
  const quiet = usePlace(({ me }) => !me || me.status === 'dnd');
  // Turning quiet runs the cleanup from `notifyRings`, and turning back starts it afresh.
  useEffect(() => (quiet ? undefined : ringHere()), [quiet]);
  return <VoiceSettings />;
}

/** Later, they would be told that somebody has taken them out of it. */
function leaveCallIn(placeId: string) {
  // The id may be that of a server or of a single channel, so both are compared. Without a call,
  // neither matches.
  const { target } = voice.get();
  if (target?.serverId === placeId || target?.channelId === placeId) voice.leave();
}

const ringHere = () =>
  notifyRings({
    live,
    rpc,
    clock: systemClock,
    cue: playCue,
    // Only a direct conversation counts as current. In a server's voice channel this is undefined.
    current() {
      const { target } = voice.get();
      return target?.dm ? target.channelId : undefined;
    },
    watchCurrent: voice.subscribe,
    lookOf: (from, dmId) => toMember(recordOf(from, dmId)),
    // The room opens first, then the call is answered in it. The focus moves without waiting for
    // the answer to finish. A conversation that isn't in the list counts as one between two, under
    // the caller's name.
    onAnswer(dmId, from) {
      const dm = getPlace().dms?.find(({ id }) => id === dmId);
      openPlace({ room: `dm:${dmId}` });
      const name = dm?.group ? dm.user.name : from.name;
      void voice.answer(dmTarget(dmId, name, !dm?.group), from);
      focusCall();
    },
  });

/** With their picture, where the conversation tells it. */
function recordOf(from: CallPerson, dmId: string) {
  // A group is searched by its members, any other conversation by its one other person. Whoever
  // isn't found there is shown as the ring described them.
  const dm = getPlace().dms?.find(({ id }) => id === dmId);
  const people = dm?.group?.members ?? (dm ? [dm.user] : []);
  return people.find(({ id }) => id === from.id) ?? from;
}
