/** The open windows by name, each where the person left it. */
import { z } from 'zod';
import {
  type Bounds,
  LoadAborted,
  type Platform,
  type PlatformWindow,
  type WindowOptions,
} from '#app/platform/platform.ts';
import type { MainDefinition, WindowDefinition, WindowName } from '#app/runtime/index.ts';
import type { JsonFile } from '#app/runtime/json-file.ts';
import { createReleases } from '#common/releases.ts';

const MAC_LOOK: Partial<WindowOptions> = {
  titleBarStyle: 'hidden',
  trafficLightPosition: { x: 16, y: 23 },
  vibrancy: 'under-window',
  backgroundColor: '#00000000',
};

const DEFAULT_SIZE = { width: 800, height: 600 };

/** This much of a window has to lie on some display, or nobody could take hold of it. */
const GRIP = { width: 100, height: 50 };

const savedBounds = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number().positive(),
  height: z.number().positive(),
  maximized: z.boolean(),
});

const overlap = (start: number, length: number, otherStart: number, otherLength: number) =>
  Math.min(start + length, otherStart + otherLength) - Math.max(start, otherStart);

export function reachable(bounds: Bounds, workAreas: readonly Bounds[]) {
  return workAreas.some(
    (area) =>
      overlap(bounds.x, bounds.width, area.x, area.width) >= Math.min(GRIP.width, bounds.width) &&
      overlap(bounds.y, bounds.height, area.y, area.height) >= Math.min(GRIP.height, bounds.height),
  );
}

export function createWindows(
  platform: Platform,
  definitions: Record<WindowName, WindowDefinition>,
  boundsFile: JsonFile,
  created: NonNullable<MainDefinition['windowCreated']>,
) {
  const open = new Map<WindowName, PlatformWindow>();
  /** Also of windows that are closed: the last words of their pages come later. */
  const names = new WeakMap<PlatformWindow, WindowName>();
  /** Settled once the window's page is there. */
  const arrivals = new WeakMap<PlatformWindow, Promise<void>>();
  const mac = platform.app.system === 'mac';

  function addressOf(name: WindowName, query?: Record<string, string>) {
    const words = query ? `?${new URLSearchParams(query)}` : '';
    return `${platform.pages.origin}/${name}/index.html${words}`;
  }

  async function load(window: PlatformWindow, address: string) {
    try {
      await window.load(address);
    } catch (error) {
      if (window.closed()) throw new LoadAborted(address);
      // The page went there by itself in the meantime, which is as good.
      const [there] = window.address().split('#');
      if (!(error instanceof LoadAborted) || there !== address) throw error;
    }
  }

  function go(window: PlatformWindow, address: string) {
    const arrival = load(window, address);
    // Of a failure hears whoever sent it there.
    arrivals.set(
      window,
      arrival.catch(() => {}),
    );
    return arrival;
  }

  /** Where a window was left; only its size when that place is on no display any more. */
  function placeOf({ x, y, width, height }: Bounds) {
    const size = { width, height };
    return reachable({ x, y, ...size }, platform.windows.workAreas()) ? { x, y, ...size } : size;
  }

  function create(name: WindowName) {
    const { rememberBounds, titleBarOverlay, ...options } = definitions[name];
    const saved = rememberBounds ? boundsFile.get(name, savedBounds) : undefined;
    const window = platform.windows.create({
      ...DEFAULT_SIZE,
      ...(mac ? MAC_LOOK : { titleBarOverlay }),
      ...options,
      ...(saved && placeOf(saved)),
    });
    if (saved?.maximized) window.maximize();

    open.set(name, window);
    names.set(window, name);
    if (rememberBounds) {
      window.on('close', () =>
        boundsFile.set(name, { ...window.normalBounds(), maximized: window.maximized() }),
      );
    }
    const releases = createReleases();
    window.on('closed', () => {
      if (open.get(name) === window) open.delete(name);
      releases.release();
    });
    created({ name, window, onDispose: releases.add });
    return window;
  }

  return {
    all: () => open.values(),
    get: (name: WindowName) => open.get(name),
    nameOf: (window: PlatformWindow) => names.get(window),

    async open(name: WindowName, { query }: { query?: Record<string, string> } = {}) {
      const window = open.get(name);
      if (!window) return go(create(name), addressOf(name, query));
      window.show();
      if (query) return go(window, addressOf(name, query));
      // Whoever opens it may speak to its page next.
      await arrivals.get(window);
    },
  };
}
