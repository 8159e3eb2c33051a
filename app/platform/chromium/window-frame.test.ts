import { expect, test } from 'vitest';
import type { Target } from '#app/platform/chromium/browser.ts';
import type { WindowState } from '#app/platform/chromium/protocol.ts';
import { createWindowFrame } from '#app/platform/chromium/window-frame.ts';

const PLACE = { left: 200, top: 100, width: 1000, height: 700 };
const SCREEN = { left: 0, top: 0, width: 1600, height: 900 };

test.each<WindowState>(['minimized', 'fullscreen'])(
  'a %s window is remembered as it was before',
  async (last) => {
    let bounds = { ...PLACE, windowState: 'normal' as WindowState };
    const browser = { send: async () => ({ windowId: 1, bounds }), tell() {} };
    const nothing = () => {};
    const frame = createWindowFrame(PLACE, {
      show: nothing,
      hide: nothing,
      minimize: nothing,
      restore: nothing,
      fullscreen: nothing,
    });
    await frame.attach({ id: 'page', browser } as unknown as Target);

    // Only the normal reading stores a place, so SCREEN never replaces 200, 100. The maximised one
    // sets what the window comes back as, and the last changes neither.
    for (const windowState of ['normal', 'maximized', last] as const) {
      bounds = { ...(windowState === 'normal' ? PLACE : SCREEN), windowState };
      await frame.look();
    }
    expect(frame.normalBounds()).toEqual({ x: 200, y: 100, width: 1000, height: 700 });
    expect(frame.maximized()).toBe(true);
  },
);
