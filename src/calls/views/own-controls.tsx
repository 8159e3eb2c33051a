/*
 * Shows the person's own microphone, hearing, camera and screen sharing, and hands each press to
 * the voice controller. Before the connection stands, the microphone state comes from the
 * controller's view; afterwards it comes from the meeting itself.
 */
import { OPENING_SHARE } from '#src/calls/controller/share-screen.ts';
import { useMeeting, useVoice, voice } from '#src/calls/controller/voice.ts';
import { isDeafened, isMuted } from '#src/calls/controller/voice-view.ts';
import { useParticipantEvents } from '#src/calls/kit/participant-events.ts';
import { CallControls } from '#storybook/src/components/app/call/call-controls.tsx';

const NOT_YET = "Ready when you're connected";

/** What the person decides here before the others are there holds in the call. */
export function OwnControls() {
  const meeting = useMeeting();
  useParticipantEvents(meeting, 'audioUpdate', 'videoUpdate');
  const view = useVoice((all) => all);
  const { connected, serverMuted, serverDeafened, sharing, openingShare } = view;
  // A meeting may exist before the call is connected, so its self is used just from then on.
  // Without it, camera and sharing are locked with a hint, while microphone and deafen stay usable
  // unless the server has locked them.
  const self = connected ? meeting?.self : undefined;
  const locked = self ? undefined : NOT_YET;
  return (
    <CallControls
      mic={{
        on: self ? self.audioEnabled : !isMuted(view),
        onToggle: voice.toggleMute,
        locked: serverMuted ? 'Server muted' : undefined,
      }}
      deafen={{
        on: isDeafened(view),
        onToggle: voice.toggleDeafen,
        locked: serverDeafened ? 'Server deafened' : undefined,
      }}
      camera={{ on: !!self?.videoEnabled, onToggle: voice.toggleCamera, locked }}
      share={{
        on: sharing,
        onToggle: voice.toggleShare,
        locked,
        busy: openingShare ? OPENING_SHARE : undefined,
      }}
      onLeave={voice.leave}
    />
  );
}
