/**
 * Keys that count for as long as they are held, whichever program has the focus.
 *
 * The system-wide hook behind them runs only while somebody watches: nobody's typing is listened to
 * otherwise.
 */
import { type KeyBinding, parseBinding } from '#app/keys/binding.ts';
import type { Modifier } from '#app/platform/accelerator.ts';
import type { KeyHook, Platform } from '#app/platform/platform.ts';
import type { Release } from '#common/releases.ts';

const MODS: Record<Modifier, readonly string[]> = {
  meta: ['Meta', 'MetaRight'],
  ctrl: ['Ctrl', 'CtrlRight'],
  alt: ['Alt', 'AltRight'],
  shift: ['Shift', 'ShiftRight'],
};

type Handlers = { down(): void; up(): void };
type Watch = { binding: KeyBinding; held: boolean; handlers: Handlers };

export type HeldKeys = ReturnType<typeof createHeldKeys>;

type Surroundings = {
  app: Pick<Platform['app'], 'system'>;
  keys: Pick<Platform['keys'], 'hookPackage' | 'loadHook' | 'trusted'>;
};

export function createHeldKeys({ app, keys }: Surroundings) {
  const watches = new Set<Watch>();
  const codesDown = new Set<number>();
  let hook: KeyHook | undefined;
  let running = false;

  const permitted = () => keys.trusted(false);
  const wanted = () => watches.size > 0 && permitted();

  async function load() {
    if (!hook) {
      const loaded = await keys.loadHook();
      // Of several loads under way the first one counts: what was started has to be what is stopped.
      hook ??= loaded;
    }
    return hook;
  }

  function isOn({ key, mods }: KeyBinding) {
    const isDown = (name: string) => {
      const code = hook?.codes[name];
      return code !== undefined && codesDown.has(code);
    };
    return mods.every((mod) => MODS[mod].some(isDown)) && (!key || isDown(key));
  }

  function check() {
    for (const watch of [...watches]) {
      const on = isOn(watch.binding);
      if (watch.held !== on) tell(watch, on);
    }
  }

  function tell(watch: Watch, on: boolean) {
    watch.held = on;
    try {
      if (on) watch.handlers.down();
      else watch.handlers.up();
    } catch (error) {
      console.error("[Plenora] a held key's handler threw", error);
    }
  }

  /** Starts or stops the hook, as the watches need it. */
  async function run() {
    if (wanted() && !(await load())) {
      console.error(`[Plenora] held keys need ${keys.hookPackage}`);
      return;
    }
    // The last watch may have gone while the hook was loading.
    const next = wanted();
    if (next === running) return;
    running = next;
    if (!next) {
      hook?.stop();
      return;
    }
    codesDown.clear();
    hook?.start({
      down(code) {
        codesDown.add(code);
        check();
      },
      up(code) {
        codesDown.delete(code);
        check();
      },
    });
  }

  return {
    hold(accelerator: string, handlers: Handlers): Release {
      const binding = parseBinding(accelerator, app.system);
      if (!binding) throw new Error(`"${accelerator}" names no key that can be held`);
      const watch = { binding, held: false, handlers };
      watches.add(watch);
      run();
      return () => {
        if (!watches.delete(watch)) return;
        if (watch.held) tell(watch, false);
        run();
      };
    },

    status: async () => ({ available: (await load()) !== undefined, permitted: permitted() }),

    askPermission() {
      keys.trusted(true);
      run();
    },
  };
}
