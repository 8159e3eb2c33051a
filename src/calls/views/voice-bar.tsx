/** The person's voice in the user bar, in a call and before it. */
import { HeadphoneOff, Headphones, Mic, MicOff } from 'lucide-react';
import type { ReactNode } from 'react';
import { useVoice, voice } from '#src/calls/controller/voice.ts';
import { isDeafened, isMuted } from '#src/calls/controller/voice-view.ts';
import { VOICE_ASKS } from '#storybook/src/components/app/call/voice-asks.ts';
import { VoiceBarButton } from '#storybook/src/components/app/call/voice-button.tsx';

const { mic, hearing } = VOICE_ASKS;

/**
 * Both buttons work without a call as well: the toggles then set how the person will enter the
 * next one. The server's mute and deafening lock a button with a reason, apart from whether it
 * shows as off.
 */
export function VoiceControls() {
  const muted = useVoice(isMuted);
  const deafened = useVoice(isDeafened);
  // Outside of a call, nobody misses them.
  const inCall = useVoice(({ target }) => !!target);
  // Kept apart from the two states above, since a lock says who decided and not just what is
  // heard.
  const { serverMuted, serverDeafened } = useVoice(({ serverMuted, serverDeafened }) => ({
    serverMuted,
    serverDeafened,
  }));
  // Turning the microphone or hearing back on carries a confirmation text in every case. Turning
  // it off carries one just during a call: muted gives `mic.on`, unmuted in a call `mic.off`,
  // unmuted without a call none.
  return (
    <>
      <VoiceBarButton
        icon={muted ? MicOff : Mic}
        label={muted ? 'Unmute' : 'Mute'}
        off={muted}
        pressed={muted}
        locked={serverMuted ? 'Server muted' : undefined}
        data-agent-confirm={muted ? mic.on : inCall ? mic.off : undefined}
        onClick={voice.toggleMute}
      />
      <VoiceBarButton
        icon={deafened ? HeadphoneOff : Headphones}
        label={deafened ? 'Undeafen' : 'Deafen'}
        off={deafened}
        pressed={deafened}
        locked={serverDeafened ? 'Server deafened' : undefined}
        data-agent-confirm={deafened ? hearing.on : inCall ? hearing.off : undefined}
        onClick={voice.toggleDeafen}
      />
    </>
  );
}

/** In place of the person's status. */
export const InVoice = ({ otherwise }: { otherwise: ReactNode }) =>
  useVoice(({ connected }) => connected) ? 'In voice' : otherwise;
