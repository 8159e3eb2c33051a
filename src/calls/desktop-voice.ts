/** Tells the desktop of the call, and does what it is told there: by the tray, the menus and the keys. */
import type { DesktopCommand } from '#app/desktop-command.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { isMuted } from '#src/calls/controller/voice-view.ts';
import { isRecordingKeys } from '#src/calls/settings/recording-keys.ts';
import { openVoiceSettings } from '#src/calls/voice-settings-open.ts';
import { desktop } from '#src/desktop.tsx';

function state() {
  const view = voice.get();
  const { connected, target, deafened } = view;
  return connected && target
    ? { channel: target.channelName, muted: isMuted(view), deafened }
    : null;
}

function obey(command: DesktopCommand) {
  if (command.type === 'voice-settings') return openVoiceSettings();
  // What is let go isn't held any more, wherever that is: otherwise the next call would begin with it.
  const isLetGo = 'down' in command && !command.down;
  // The keys that are being chosen mean nothing yet, and outside of a call none of them does.
  if (!isLetGo && (isRecordingKeys() || !voice.get().target)) return;
  switch (command.type) {
    case 'toggle-mute':
      return voice.toggleMute();
    case 'toggle-deafen':
      return voice.toggleDeafen();
    case 'toggle-camera':
      return void voice.toggleCamera();
    case 'disconnect':
      return voice.leave();
    case 'push-to-talk':
    case 'push-to-mute':
      return voice.hold(command.type, command.down);
  }
}

export function joinDesktop(): Release {
  const bridge = desktop();
  const releases = createReleases();
  if (!bridge) return releases.release;
  let told = state();
  const tell = () => {
    const now = keepEqual(told, state());
    if (now === told) return;
    told = now;
    bridge.setVoice(now);
  };
  bridge.setVoice(told);
  releases.add(voice.subscribe(tell));
  releases.add(bridge.onCommand(obey));
  releases.add(() => bridge.setVoice(null));
  return releases.release;
}
