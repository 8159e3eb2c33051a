/**
 * Where a window lies and how it stands.
 *
 * Chromium tells little about its windows, and late. What the shell asks at once is answered from
 * the last known state, which is read again whenever the page notices a change.
 */
import type { Target } from '#app/platform/chromium/browser.ts';
import type { WindowBounds, WindowState } from '#app/platform/chromium/protocol.ts';
import type { Bounds, Size, WindowOptions } from '#app/platform/platform.ts';

/** Who still pulls at the window's edge isn't disturbed. */
const PULLED_MS = 300;

type FrameEvents = {
  show(): void;
  hide(): void;
  minimize(): void;
  restore(): void;
  fullscreen(on: boolean): void;
};

export function createWindowFrame(options: WindowOptions, events: FrameEvents) {
  const { x = 0, y = 0, width, height, minWidth = 0, minHeight = 0 } = options;
  let bounds: Bounds = { x, y, width, height };
  let state: WindowState = 'normal';
  /** What a minimised window comes back as, and one that fills the screen. */
  let restored: 'normal' | 'maximized' = 'normal';
  /** A window can't be taken off the screen altogether: one that hides is minimised. */
  let hidden = false;
  let target: Target | undefined;
  let windowId = 0;
  let orders = 0;
  let growing: NodeJS.Timeout | undefined;

  function order(next: WindowBounds) {
    orders++;
    if (next.windowState) state = next.windowState;
    if (windowId) target?.browser.tell('Browser.setWindowBounds', { windowId, bounds: next });
  }

  async function find({ browser, id }: Target) {
    const found = await browser.send('Browser.getWindowForTarget', { targetId: id });
    windowId = found.windowId;
    return found.bounds;
  }

  /** Chromium's windows have no smallest size. One that was made too small grows again. */
  function keepSmallestSize(size: Size) {
    clearTimeout(growing);
    if (size.width >= minWidth && size.height >= minHeight) return;
    const enough = {
      width: Math.max(size.width, minWidth),
      height: Math.max(size.height, minHeight),
    };
    growing = setTimeout(() => order(enough), PULLED_MS);
  }

  function comeBack() {
    if (hidden) {
      hidden = false;
      events.show();
    } else events.restore();
  }

  return {
    async attach(to: Target) {
      target = to;
      const { windowState } = await find(to);
      const wanted = state;
      // Chromium opens it as the person left the last one; only a normal window can be placed.
      if (windowState !== 'normal') order({ windowState: 'normal' });
      order({ left: options.x, top: options.y, width, height });
      if (wanted !== 'normal') order({ windowState: wanted });
    },

    /** Reads how the window stands, and tells what has changed. */
    async look() {
      if (!target) return;
      const begun = orders;
      const found = await find(target);
      // Something was ordered meanwhile: this is how it stood before.
      if (begun !== orders) return;

      const { left, top, width, height, windowState } = found;
      if (windowState === 'normal') {
        bounds = { x: left, y: top, width, height };
        keepSmallestSize(bounds);
      }
      if (windowState === 'normal' || windowState === 'maximized') restored = windowState;
      const before = state;
      state = windowState;
      if (before === state) return;
      if (state === 'minimized') events.minimize();
      if (before === 'minimized') comeBack();
      if (state === 'fullscreen') events.fullscreen(true);
      if (before === 'fullscreen') events.fullscreen(false);
    },

    show() {
      if (state !== 'minimized') return;
      order({ windowState: restored });
      comeBack();
    },
    hide() {
      if (hidden) return;
      hidden = true;
      order({ windowState: 'minimized' });
      events.hide();
    },
    maximize() {
      restored = 'maximized';
      order({ windowState: 'maximized' });
    },

    visible: () => !hidden,
    minimized: () => state === 'minimized' && !hidden,
    maximized: () => restored === 'maximized',
    fullscreen: () => state === 'fullscreen',
    normalBounds: () => bounds,
  };
}
