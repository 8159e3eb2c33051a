/*
 * Runs registered shortcuts by comparing key presses from the system-wide hook with a map.
 * Listening begins once hearing is switched on and the map has an entry, whichever comes last, and
 * ends when hearing is switched off or the map stays empty. The same hook can also be handed to a
 * caller, whose listeners start and stop apart from the shortcuts.
 */
import {
  type Accelerator,
  hookName,
  MODIFIERS,
  parseAccelerator,
} from '#app/platform/accelerator.ts';
import { HOOK_PACKAGE, loadSystemKeys } from '#app/platform/chromium/key-hook.ts';
import { comboOf } from '#app/platform/chromium/menu-keys.ts';
import type { KeyHook, PlatformKeys, System } from '#app/platform/platform.ts';
import type { Release } from '#common/releases.ts';

export function createKeys(system: System) {
  const shortcuts = new Map<string, { accelerator: Accelerator; run(): void }>();
  let hearing = false;
  let release: Release | undefined;

  /** Runs a shortcut once for each press, however long the key is held. */
  async function follow() {
    const keys = hearing && shortcuts.size ? await loadSystemKeys() : undefined;
    // Hearing may have been switched off during the await, or another call may have begun
    // listening; a second listener would overwrite the first one's release.
    if (!keys || !hearing || release) return;
    const held = new Set<number>();
    release = keys.listen(
      (key) => {
        // Repeats of a held key stop here until its release takes it out of the set.
        if (held.has(key.keycode)) return;
        held.add(key.keycode);
        const pressed = {
          meta: key.metaKey,
          ctrl: key.ctrlKey,
          alt: key.altKey,
          shift: key.shiftKey,
        };
        // Modifiers must match exactly: a shortcut with ctrl and shift doesn't run while alt is
        // held too.
        for (const { accelerator, run } of shortcuts.values()) {
          const { code, mods } = accelerator;
          const isIt =
            keys.codes[hookName(code)] === key.keycode &&
            MODIFIERS.every((mod) => mods.has(mod) === pressed[mod]);
          if (isIt) run();
        }
      },
      (key) => held.delete(key.keycode),
    );
  }

  function rest() {
    release?.();
    release = undefined;
  }

  return {
    hookPackage: HOOK_PACKAGE,

    async loadHook(): Promise<KeyHook | undefined> {
      const keys = await loadSystemKeys();
      if (!keys) return;
      let stop: Release | undefined;
      return {
        codes: keys.codes,
        start({ down, up }) {
          // A second start without a stop keeps the first listeners and ignores the new ones.
          stop ??= keys.listen(
            (key) => down(key.keycode),
            (key) => up(key.keycode),
          );
        },
        stop() {
          stop?.();
          stop = undefined;
        },
      };
    },

    // macOS asks by itself when the hook starts.
    trusted: () => true,

    registerShortcut(text: string, run: () => void) {
      const accelerator = parseAccelerator(text, system);
      if (!accelerator) throw new Error(`"${text}" is no accelerator`);
      // Registering the same combination again replaces what it runs.
      shortcuts.set(comboOf(accelerator), { accelerator, run });
      // While the hook is already heard this changes nothing, since each press reads the map anew.
      follow();
      return true;
    },
    releaseShortcuts() {
      shortcuts.clear();
      // Mostly others are registered at once, and the hook goes on for them.
      queueMicrotask(() => {
        if (!shortcuts.size) rest();
      });
    },
    hearShortcuts(on: boolean) {
      if (hearing === on) return;
      hearing = on;
      if (on) follow();
      else rest();
    },

    combos: () => [...shortcuts.keys()],
    /** Whether that combination reaches a shortcut already, whoever has the focus. */
    hears: (combo: string) => release !== undefined && shortcuts.has(combo),
  } satisfies PlatformKeys & Record<string, unknown>;
}
