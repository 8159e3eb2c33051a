/** The system-wide keyboard hook, started with its first listener and stopped with the last. */
import type { UiohookKeyboardEvent } from 'uiohook-napi';
import { guarded } from '#app/guarded.ts';
import type { Release } from '#common/releases.ts';

export const HOOK_PACKAGE = 'uiohook-napi';

type SystemKeys = {
  codes: Readonly<Record<string, number>>;
  /** Hears every key, also the repeats of a held one. */
  listen(
    down: (key: UiohookKeyboardEvent) => void,
    up: (key: UiohookKeyboardEvent) => void,
  ): Release;
};

let loaded: Promise<SystemKeys | undefined> | undefined;

/** Nothing where there are no keys to hear. */
export function loadSystemKeys() {
  loaded ??= load();
  return loaded;
}

async function load(): Promise<SystemKeys | undefined> {
  // It hears the keys of an X display only, and complains where there is none. Under Wayland there
  // mostly is one, but other programs type elsewhere.
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  if (process.platform === 'linux' && (!DISPLAY || WAYLAND_DISPLAY)) return;
  const hook = await import('uiohook-napi').catch(() => undefined);
  if (!hook) return;
  const { uIOhook, UiohookKey } = hook;
  let listeners = 0;

  return {
    codes: UiohookKey,
    listen(down, up) {
      let released = false;
      const [hearDown, hearUp] = [guarded(down), guarded(up)];
      uIOhook.on('keydown', hearDown);
      uIOhook.on('keyup', hearUp);
      if (!listeners++) uIOhook.start();
      return () => {
        if (released) return;
        released = true;
        uIOhook.off('keydown', hearDown);
        uIOhook.off('keyup', hearUp);
        if (!--listeners) uIOhook.stop();
      };
    },
  };
}
