import { hookName, KEYS, parseAccelerator } from '#app/platform/accelerator.ts';
import type { KeyHook, PlatformKeys, System } from '#app/platform/platform.ts';

const HOOK_NAMES = [
  ...KEYS.map((key) => hookName(key.code)),
  ...['Meta', 'Ctrl', 'Alt', 'Shift'].flatMap((name) => [name, `${name}Right`]),
];

/** A keyboard whose keys the test presses, for the hook and for global shortcuts. */
export function createKeys(system: System) {
  const shortcuts = new Map<string, () => void>();
  let listeners: Parameters<KeyHook['start']>[0] | undefined;

  const hook: KeyHook = {
    codes: Object.fromEntries(HOOK_NAMES.map((name, index) => [name, index + 1])),
    start(next) {
      listeners = next;
    },
    stop() {
      listeners = undefined;
    },
  };
  const code = (name: string) => {
    const found = hook.codes[name];
    if (!found) throw new Error(`No key "${name}"`);
    return found;
  };

  const keys = {
    hookPackage: 'memory-keys',
    /** False: the hook can't be loaded. */
    hasHook: true,
    permitted: true,
    /** How often the system asked the person for the permission. */
    prompts: 0,
    /** Accelerators that another app holds. */
    taken: new Set<string>(),
    hearing: false,
    /** The accelerators registered now. */
    registered: () => [...shortcuts.keys()],
    hooked: () => listeners !== undefined,

    down: (name: string) => listeners?.down(code(name)),
    up: (name: string) => listeners?.up(code(name)),
    /** Presses a global shortcut. */
    shortcut(accelerator: string) {
      if (keys.hearing) shortcuts.get(accelerator)?.();
    },

    loadHook: async (): Promise<KeyHook | undefined> => (keys.hasHook ? hook : undefined),
    trusted(prompt: boolean): boolean {
      if (prompt) keys.prompts++;
      return keys.permitted;
    },
    registerShortcut(accelerator: string, run: () => void) {
      if (!parseAccelerator(accelerator, system)) throw new Error(`No accelerator: ${accelerator}`);
      if (keys.taken.has(accelerator)) return false;
      shortcuts.set(accelerator, run);
      return true;
    },
    releaseShortcuts: () => shortcuts.clear(),
    hearShortcuts(on: boolean) {
      keys.hearing = on;
    },
  } satisfies PlatformKeys & Record<string, unknown>;
  return keys;
}
