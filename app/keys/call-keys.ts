/** The keys by which a person controls their call from any program. */

import type { HeldKeys } from '#app/keys/held-keys.ts';
import type { Platform } from '#app/platform/platform.ts';
import type { Shell } from '#app/shell.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import { createReleases } from '#common/releases.ts';

/**
 * Pairs each setting with the message that its key sends to the page.
 */
const SHORTCUTS = [
  ['muteShortcut', 'toggle-mute'],
  ['deafenShortcut', 'toggle-deafen'],
  ['disconnectShortcut', 'disconnect'],
  ['cameraShortcut', 'toggle-camera'],
] as const;

/** Global shortcuts stay registered outside a call too, where the page ignores what they send. */
export function registerShortcuts(
  keys: Platform['keys'],
  shell: Shell,
  settings: Pick<Settings, (typeof SHORTCUTS)[number][0]>,
) {
  // Everything goes first, so a key that was changed or emptied in the settings doesn't linger.
  keys.releaseShortcuts();
  for (const [setting, type] of SHORTCUTS) {
    const accelerator = settings[setting];
    if (!accelerator) continue;
    try {
      // A taken key gives false and a malformed one throws. Either way the loop goes on, so one
      // bad setting doesn't cost the others.
      const free = keys.registerShortcut(accelerator, () => shell.send({ type }));
      if (!free) console.warn(`[Plenora] shortcut ${accelerator} is taken by another app`);
    } catch {
      console.warn(`[Plenora] ${accelerator} isn't a valid shortcut`);
    }
  }
}

/** Gives the function that matches the held keys to the settings and to the call. */
export function createPushKeys(keys: Platform['keys'], held: HeldKeys, shell: Shell) {
  // This is the JSON of an empty list, so a first run outside a call changes nothing.
  let applied = '[]';
  let releases = createReleases();

  return () => {
    const { pushToTalkShortcut, pushToMuteShortcut } = shell.settings;
    const inCall = shell.state.voice !== null;
    keys.hearShortcuts(inCall);

    const bindings = [
      { accelerator: pushToTalkShortcut, type: 'push-to-talk' as const },
      { accelerator: pushToMuteShortcut, type: 'push-to-mute' as const },
    ];
    const wanted = bindings.filter(({ accelerator }) => inCall && accelerator);
    // Leaving a call empties the list, so its end counts as a change just as an edited key does.
    // Other changes stop here and don't interrupt a key that is being held.
    const next = JSON.stringify(wanted);
    if (next === applied) return;
    // Noted before the holds are tried, so a binding that can't be parsed is warned about once per
    // change of the list.
    applied = next;

    // Giving up a hold that is down sends its "up", so the page isn't left talking or muted.
    releases.release();
    releases = createReleases();
    for (const { accelerator, type } of wanted) {
      try {
        releases.add(
          held.hold(accelerator, {
            down: () => shell.send({ type, down: true }),
            up: () => shell.send({ type, down: false }),
          }),
        );
      } catch {
        console.warn(`[Plenora] ${accelerator} isn't a key push to talk can hold`);
      }
    }
  };
}
