/*
 * Hands the parts of calls to the workspace, each under the region where it is drawn. What other
 * features may ask for is under `offers`: starting a call in a conversation, which goes straight
 * to the controller.
 */
import { Mic } from 'lucide-react';
import { voice } from '#src/calls/controller/voice.ts';
import { dmTarget } from '#src/calls/controller/voice-view.ts';
import { OwnCalls } from '#src/calls/own-calls.tsx';
import { voiceSection } from '#src/calls/settings/voice-fields.tsx';
import { voiceShortcuts } from '#src/calls/settings/voice-shortcuts.tsx';
import { CallScreen, StreamScreen } from '#src/calls/views/call-screens.tsx';
import { DmCallButton } from '#src/calls/views/dm-call-button.tsx';
import { InVoice, VoiceControls } from '#src/calls/views/voice-bar.tsx';
import { voiceChannel } from '#src/calls/views/voice-channel.tsx';
import { ProblemBanner, VoicePanel } from '#src/calls/views/voice-panel.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const calls: Feature = {
  session: { calls: OwnCalls },
  aboveUserBar: { call: VoicePanel },
  banners: { call: ProblemBanner },
  userBar: { call: VoiceControls },
  userStatus: { call: InVoice },
  screens: { stream: StreamScreen, call: CallScreen },
  channelHeader: { call: DmCallButton },
  channelKinds: { voice: voiceChannel },
  settingsPages: { voice: { label: 'Voice and video', icon: Mic, group: 'You' } },
  settingsSections: { voice: voiceSection, 'voice-shortcuts': voiceShortcuts },
  offers: {
    startCall({ dmId, name, personId = '' }) {
      const isPair = personId !== '';
      // Whether a person was named decides both `pair` and `wait`. With personId 'u7' both are
      // true; without one it falls back to '', both are false, and the person passed on has an
      // empty id.
      void voice.call(dmTarget(dmId, name, isPair), { id: personId, name }, { wait: isPair });
    },
  },
};
