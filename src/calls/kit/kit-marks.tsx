/** What a call shows outside of its own view: the camera's button, and who speaks in the list. */
import { Video, VideoOff } from 'lucide-react';
import { AnimatePresence } from 'motion/react';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';
import { useMeeting, useVoice, voice } from '#src/calls/controller/voice.ts';
import { levelRing } from '#src/calls/kit/level-rings.ts';
import { useParticipantEvents } from '#src/calls/kit/participant-events.ts';
import { placesOf } from '#src/calls/kit/places.ts';
import type { SfuClient } from '#src/calls/media/types.ts';
import type { RosterRow } from '#src/calls/views/voice-channel.tsx';
import { VOICE_ASKS } from '#storybook/src/components/app/call/voice-asks.ts';
import { VoiceCardButton } from '#storybook/src/components/app/call/voice-button.tsx';

/**
 * Without a joined call there is no camera to turn on, so no button either.
 */
export function KitCamera() {
  const meeting = useMeeting();
  return meeting && <CameraButton meeting={meeting} />;
}

function CameraButton({ meeting }: { meeting: SfuClient }) {
  useParticipantEvents(meeting, 'videoUpdate');
  // Icon, label, pressed state and the question to confirm all follow from this one value, so they
  // can't disagree.
  const on = meeting.self.videoEnabled;
  return (
    <VoiceCardButton
      icon={on ? Video : VideoOff}
      label={on ? 'Turn off camera' : 'Turn on camera'}
      pressed={on}
      data-agent-confirm={VOICE_ASKS.camera[on ? 'off' : 'on']}
      onClick={voice.toggleCamera}
    />
  );
}

type KitSpeakingProps = { entries: readonly VoiceRosterEntry[]; row: RosterRow };

/** The rows of a voice channel, for those who are in it. */
export function KitSpeaking(props: KitSpeakingProps) {
  // Only a joined client knows who speaks or has a camera on, so nothing is drawn here before
  // that.
  const meeting = useMeeting();
  return meeting && <Speaking meeting={meeting} {...props} />;
}

function Speaking({ meeting, entries, row }: KitSpeakingProps & { meeting: SfuClient }) {
  useParticipantEvents(meeting, 'audioUpdate', 'videoUpdate');
  // The person's own choice alone. The view knows nothing of how others have set theirs, so it can
  // only mark the own row.
  const deafened = useVoice((view) => view.deafened);
  // Of somebody's places the last one counts, but the person's own before all.
  const [own, ...others] = placesOf(meeting);
  // A later entry of a `Map` replaces an earlier one with the same key, so the own place is put
  // last. If the person is also in the call from a second device, [phone, own] under one id leaves
  // `own`.
  const places = new Map([...others, own].map((place) => [place?.customParticipantId, place]));
  return (
    <AnimatePresence initial={false}>
      {entries.map((entry) => {
        const place = places.get(entry.id);
        // What the roster's entry says already, by `mute` or `deaf`, isn't marked a second time.
        // Somebody who is listed but has no place in the client yet gets no marks at all, rather
        // than counting as muted.
        const marks = {
          camera: !!place?.videoEnabled,
          deafened: place === own && deafened && !entry.deaf,
          muted: !!place && !place.audioEnabled && !entry.mute && !entry.deaf,
        };
        return row(entry, marks, levelRing(entry.id));
      })}
    </AnimatePresence>
  );
}
