/**
 * Hears the keys that are held to talk, or to be silent, while the window has the focus.
 *
 * Mostly the desktop hears them in every program. Where it can't, this is what is left.
 */
import { parseBinding } from '#app/keys/binding.ts';
import { createHeldKeys } from '#app/keys/held-keys.ts';
import { hookName, KEYS } from '#app/platform/accelerator.ts';
import type { KeyHook } from '#app/platform/platform.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { isRecordingKeys } from '#src/calls/settings/recording-keys.ts';
import { desktop } from '#src/desktop.tsx';
import { getPrefs, onPrefs } from '#src/voice-prefs.ts';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/** The page's names of the keys that the desktop's hook calls otherwise. */
const MODIFIERS = new Map([
  ['ControlLeft', 'Ctrl'],
  ['ControlRight', 'CtrlRight'],
  ['MetaLeft', 'Meta'],
  ['AltLeft', 'Alt'],
  ['ShiftLeft', 'Shift'],
]);
const nameOf = (code: string) => MODIFIERS.get(code) ?? hookName(code);
const NAMES = [
  ...KEYS.map(({ code }) => hookName(code)),
  ...['Meta', 'Ctrl', 'Alt', 'Shift'].flatMap((name) => [name, `${name}Right`]),
];

export function hearHeldKeys(): Release {
  const system = isApple() ? 'mac' : 'linux';
  const releases = createReleases();
  let bindings = createReleases();
  let held = '';
  let isNeeded = false;

  /** Holds what is set, for as long as the person is in a call. */
  function follow() {
    const { pushToTalkShortcut, pushToMuteShortcut } = getPrefs();
    const isOn = isNeeded && voice.get().connected;
    const next = isOn ? `${pushToTalkShortcut} ${pushToMuteShortcut}` : '';
    if (next === held) return;
    held = next;
    bindings.release();
    bindings = createReleases();
    if (!isOn) return;
    const hold = (accelerator: string, kind: 'push-to-talk' | 'push-to-mute') =>
      parseBinding(accelerator, system) &&
      bindings.add(
        keys.hold(accelerator, {
          down: () => voice.hold(kind, true),
          up: () => voice.hold(kind, false),
        }),
      );
    hold(pushToTalkShortcut, 'push-to-talk');
    hold(pushToMuteShortcut, 'push-to-mute');
  }

  const keys = createHeldKeys({
    app: { system },
    keys: { loadHook: async () => pageHook(), trusted: () => true, hookPackage: 'a page' },
  });
  async function ask() {
    const status = await desktop()
      ?.keysStatus()
      .catch(() => undefined);
    isNeeded = !status?.available || !status.permitted;
    follow();
  }
  void ask();
  releases.add(voice.subscribe(follow));
  releases.add(onPrefs(follow));
  releases.add(() => bindings.release());
  return releases.release;
}

/** What is pressed in this window. Without the focus, nobody hears that a key is let go: all are. */
function pageHook(): KeyHook {
  const codes = Object.fromEntries(NAMES.map((name, index) => [name, index]));
  const down = new Set<number>();
  let releases = createReleases();
  return {
    codes,
    start(listener) {
      const codeOf = ({ code }: KeyboardEvent) => codes[nameOf(code)];
      const press = (event: KeyboardEvent) => {
        const code = codeOf(event);
        if (code === undefined || isRecordingKeys()) return;
        down.add(code);
        listener.down(code);
      };
      const letGo = (code: number | undefined) => {
        if (code !== undefined && down.delete(code)) listener.up(code);
      };
      const release = (event: KeyboardEvent) => letGo(codeOf(event));
      const blur = () => [...down].forEach(letGo);
      // Before anything in the page keeps them to itself.
      addEventListener('keydown', press, { capture: true });
      addEventListener('keyup', release, { capture: true });
      addEventListener('blur', blur);
      releases.add(() => {
        removeEventListener('keydown', press, { capture: true });
        removeEventListener('keyup', release, { capture: true });
        removeEventListener('blur', blur);
        down.clear();
      });
    },
    stop() {
      releases.release();
      releases = createReleases();
    },
  };
}
