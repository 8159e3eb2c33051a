/*
 * Draws the buttons of a joined call and keeps no state itself. Microphone and camera are read
 * from the client, the rest from the controller's view, and each press goes back to `voice`.
 */
import { OPENING_SHARE } from '#src/calls/controller/share-screen.ts';
import { useVoice, voice } from '#src/calls/controller/voice.ts';
import { isDeafened } from '#src/calls/controller/voice-view.ts';
import { useParticipantEvents } from '#src/calls/kit/participant-events.ts';
import type { SfuClient } from '#src/calls/media/types.ts';
import { CallControls } from '#storybook/src/components/app/call/call-controls.tsx';

export function KitControls({ meeting }: { meeting: SfuClient }) {
  useParticipantEvents(meeting, 'audioUpdate', 'videoUpdate');
  // True for the person's own choice and for a moderator's, so the button shows as on in both
  // cases. `serverDeafened` alone locks it.
  const deafened = useVoice(isDeafened);
  const { serverMuted, serverDeafened, sharing, openingShare } = useVoice((view) => view);
  // Read at each drawing; the events above bring the changes.
  const { audioEnabled, videoEnabled } = meeting.self;
  return (
    <CallControls
      mic={{
        on: audioEnabled,
        onToggle: voice.toggleMute,
        locked: serverMuted ? 'Server muted' : undefined,
      }}
      deafen={{
        on: deafened,
        onToggle: voice.toggleDeafen,
        locked: serverDeafened ? 'Server deafened' : undefined,
      }}
      camera={{ on: videoEnabled, onToggle: voice.toggleCamera }}
      share={{
        on: sharing,
        onToggle: voice.toggleShare,
        busy: openingShare ? OPENING_SHARE : undefined,
      }}
      onLeave={voice.leave}
    />
  );
}
