/** Everything about the person's voice, in the settings and in a dialog of its own. */
import { useEffect, useRef } from 'react';
import { prettyBinding } from '#app/keys/binding.ts';
import { useMeeting, voice } from '#src/calls/controller/voice.ts';
import { LocalDevices, percent } from '#src/calls/settings/local-devices.tsx';
import { closeVoiceSettings, useVoiceSettingsOpen } from '#src/calls/voice-settings-open.ts';
import { openSettings } from '#src/settings-state.ts';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import type { SettingsSection } from '#src/workspace/regions.ts';
import {
  MicMeter,
  VoiceSettingsDialog,
  VoiceSettingsFields,
} from '#storybook/src/components/app/call/voice-settings.tsx';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/** While they don't show, the microphone isn't tested. */
function useVoiceFields(open: boolean) {
  // Preferences are read here and saved by `savePrefs`, from the fields and the device pickers
  // alike, so the page and the dialog show the same values.
  const prefs = usePrefs();
  const inCall = !!useMeeting();
  return {
    prefs,
    onChange: savePrefs,
    keybind: prettyBinding(prefs.pushToTalkShortcut, isApple()),
    // The dialog closes first, then the settings open at the row where the shortcut is recorded.
    onSetKeybind() {
      closeVoiceSettings();
      openSettings('shortcuts', 'push-to-talk');
    },
    devices: open && (
      <LocalDevices input={prefs.inputDevice} output={prefs.outputDevice} onChange={savePrefs} />
    ),
    meter: inCall && <Meter />,
  };
}

/**
 * Always open, as the page is mounted only while it shows.
 */
const VoicePage = () => <VoiceSettingsFields {...useVoiceFields(true)} anchor="voice" />;

/**
 * All rows share the anchor of the fields as a whole. They differ in the words by which they are
 * found.
 */
export const voiceSection: SettingsSection = {
  page: 'voice',
  View: VoicePage,
  rows: [
    {
      anchor: 'voice',
      label: 'Microphone and speaker',
      keywords: 'input output device',
    },
    {
      anchor: 'voice',
      label: 'Input mode',
      keywords: 'push to talk voice activity sensitivity',
    },
    { anchor: 'voice', label: 'Noise suppression', keywords: 'echo gain' },
  ],
};

/**
 * This stays mounted while the dialog is closed. Passing `open` on takes the device fields away
 * then, and with them the open microphone.
 */
export function VoiceSettings() {
  const open = useVoiceSettingsOpen();
  const fields = useVoiceFields(open);
  return (
    <VoiceSettingsDialog
      {...fields}
      open={open}
      onOpenChange={(next) => next || closeVoiceSettings()}
    />
  );
}

/** How loud the person is in their call, and from when on the others hear them. */
function Meter() {
  const bar = useRef<HTMLElement>(null);
  const mark = useRef<HTMLElement>(null);
  // The gate is asked for once, on mounting, which happens only in a call. Without a gate there is
  // nothing to stop later.
  useEffect(() => {
    let frame = 0;
    const stop = voice.gate()?.onLevel((level, open, threshold) => {
      // Several levels may come before the next frame, and only the newest is drawn. The styles
      // are set on the elements directly, so no level causes a render.
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        if (!bar.current || !mark.current) return;
        bar.current.style.width = percent(level);
        bar.current.dataset.open = String(open);
        mark.current.style.left = percent(threshold);
      });
    });
    // Listening ends first, so that no new frame is requested after the last one is cancelled.
    return () => {
      stop?.();
      cancelAnimationFrame(frame);
    };
  }, []);
  return <MicMeter barRef={bar} markRef={mark} />;
}
