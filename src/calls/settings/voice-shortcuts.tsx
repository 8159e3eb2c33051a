/** The keys by which the person controls their call from any program. */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { bindingKeys } from '#app/keys/binding.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import { captureDown, captureUp, type KeyCapture } from '#src/calls/settings/capture-keys.ts';
import { setRecordingKeys } from '#src/calls/settings/recording-keys.ts';
import { desktop } from '#src/desktop.tsx';
import { savePrefs, usePrefs } from '#src/voice-prefs.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { SettingAction } from '#storybook/src/components/app/settings/setting-action.tsx';
import { SettingShortcut } from '#storybook/src/components/app/settings/setting-shortcut.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/**
 * The names of those settings that end in "Shortcut": `muteShortcut` stays, `inputMode` drops out.
 * A new setting with that ending joins by itself.
 */
type ShortcutKey = keyof {
  [Key in keyof Settings as Key extends `${string}Shortcut` ? Key : never]: true;
};

/**
 * Shortcuts that act once when pressed. The `id` names the row and is also its anchor in the
 * search, while `setting` is the preference it reads and writes.
 */
const PRESSED: readonly { id: string; label: string; setting: ShortcutKey; keywords: string }[] = [
  { id: 'mute', label: 'Toggle mute', setting: 'muteShortcut', keywords: '' },
  { id: 'deafen', label: 'Toggle deafen', setting: 'deafenShortcut', keywords: '' },
  { id: 'camera', label: 'Toggle camera', setting: 'cameraShortcut', keywords: '' },
  { id: 'disconnect', label: 'Disconnect', setting: 'disconnectShortcut', keywords: 'leave' },
];

/**
 * Choosing a key for push to talk also switches the input mode. Clearing it gives an empty string,
 * which spreads nothing, so the mode stays as it was. The status below matters only to keys that
 * are held, so it shows once one of the two is set.
 */
function VoiceShortcuts() {
  const prefs = usePrefs();
  const { pushToTalkShortcut, pushToMuteShortcut, inputMode } = prefs;
  return (
    <SettingsSection
      title="Voice, from any app"
      description="Click a shortcut and press the keys. Backspace clears it."
    >
      {PRESSED.map(({ id, label, setting }) => (
        <Shortcut
          key={id}
          id={id}
          label={label}
          value={prefs[setting]}
          onChange={(keys) => savePrefs({ [setting]: keys })}
        />
      ))}
      <Shortcut
        id="push-to-talk"
        label="Push to talk"
        hint={
          inputMode === 'push-to-talk' ? 'Hold to talk.' : 'Hold to talk. Turns push to talk on.'
        }
        value={pushToTalkShortcut}
        held
        onChange={(keys) =>
          savePrefs({ pushToTalkShortcut: keys, ...(keys && { inputMode: 'push-to-talk' }) })
        }
      />
      <Shortcut
        id="push-to-mute"
        label="Push to mute"
        hint="Hold to go silent for a moment."
        value={pushToMuteShortcut}
        held
        onChange={(keys) => savePrefs({ pushToMuteShortcut: keys })}
      />
      {(pushToTalkShortcut || pushToMuteShortcut) && <HeldKeysStatus />}
    </SettingsSection>
  );
}

type ShortcutProps = {
  id: string;
  label: string;
  hint?: string;
  /**
   * The saved combination, empty where there is none.
   */
  value: string;
  /** It counts for as long as it is held. */
  held?: boolean;
  /**
   * Also called with an empty string, when the shortcut is cleared.
   */
  onChange: (accelerator: string) => void;
};

function Shortcut({ value, held = false, onChange, ...row }: ShortcutProps) {
  const mac = isApple();
  // Kept in a ref because nothing drawn depends on it, and the next key event must see it even if
  // no render came between.
  const capture = useRef<KeyCapture>({});

  // Both key handlers end here with the capture that follows from theirs. For a held shortcut, Alt
  // going down only notes "Alt" as modifiers. Alt coming up makes it the choice, which is saved,
  // and the button loses focus.
  function read(event: KeyboardEvent<HTMLButtonElement>, next: KeyCapture) {
    // Tab stays here, and Escape closes no dialog.
    event.preventDefault();
    event.stopPropagation();
    capture.current = next;
    // An empty string is a choice too, so this compares with undefined. Escape is done without a
    // choice, and the old shortcut stays.
    if (next.chosen !== undefined) onChange(next.chosen);
    if (next.done) event.currentTarget.blur();
  }
  // Starting and stopping both drop a half-read combination, so it can't run into the next
  // recording.
  const record = (on: boolean) => {
    capture.current = {};
    setRecordingKeys(on);
  };
  // The flag is shared by the whole page. If the row vanished while recording, it would otherwise
  // stay on, and keys would go on being ignored elsewhere.
  useEffect(() => () => setRecordingKeys(false), []);

  return (
    <SettingShortcut
      {...row}
      keys={bindingKeys(value, mac)}
      onRecording={record}
      onKeyDown={(event) => read(event, captureDown(capture.current, event, { held, mac }))}
      onKeyUp={(event) => read(event, captureUp(capture.current))}
    />
  );
}

type KeysStatus = { available: boolean; permitted: boolean };

/** Whether keys can be held from other programs, and what the person can do about it. */
function HeldKeysStatus() {
  const [status, setStatus] = useState<KeysStatus>();
  useEffect(() => {
    // Counts the questions, so that only the answer to the latest one is used.
    let asked = 0;
    async function ask() {
      // If the window gains focus before the first answer is in, turn 2 begins, and a late answer
      // to turn 1 is dropped.
      const turn = ++asked;
      // Without the desktop app, or when the question fails, there is no answer and the last known
      // status stays.
      const answer = await desktop()
        ?.keysStatus()
        .catch(() => undefined);
      if (answer && turn === asked) setStatus(answer);
    }
    void ask();
    // They may come back from the system's settings.
    window.addEventListener('focus', ask);
    return () => {
      // Turns start at 1, so no answer still on its way can match this and set state after
      // unmounting.
      asked = -1;
      window.removeEventListener('focus', ask);
    };
  }, []);
  // Before the first answer nothing shows, so no warning flashes up where all is well.
  if (!status || (status.available && status.permitted)) return null;
  if (!status.available) {
    return (
      <p className="text-muted-foreground text-note">
        Push to talk works only while Plenora is focused on this computer.
      </p>
    );
  }
  // Reached only where keys can be held from other programs but the permission is lacking.
  return (
    <SettingAction
      id="held-keys"
      label="Allow in the background"
      hint="macOS asks for Accessibility so push to talk works in other apps. Restart Plenora after allowing it."
      action="Allow"
      onClick={() => desktop()?.askKeyPermission()}
    />
  );
}

/**
 * Trimmed because `more` may be empty, which would leave a space at the end.
 */
const rowOf = (anchor: string, label: string, more = '') => ({
  anchor,
  label,
  keywords: `shortcut keybind ${more}`.trim(),
});

/**
 * The anchors must equal the ids of the rows above. The voice fields also open this page at
 * "push-to-talk", by that very name.
 */
export const voiceShortcuts: Section = {
  page: 'shortcuts',
  View: VoiceShortcuts,
  // A function, so the desktop app is looked for when the section is asked about and not when this
  // module loads.
  applies: () => !!desktop(),
  rows: [
    ...PRESSED.map(({ id, label, keywords }) => rowOf(id, label, keywords)),
    rowOf('push-to-talk', 'Push to talk', 'hold'),
    rowOf('push-to-mute', 'Push to mute', 'hold'),
  ],
};
