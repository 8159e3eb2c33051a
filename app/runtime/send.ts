import type { PlatformWindow } from '#app/platform/platform.ts';
import type { StoreName } from '#app/stores/index.ts';

// What the shell sends to the pages without being asked. A page that is loading or gone misses it.

export function sendStore(windows: Iterable<PlatformWindow>, name: StoreName, value: unknown) {
  for (const window of windows) window.push('store', name, value);
}

export function sendEvent(window: PlatformWindow | undefined, channel: string, data: unknown) {
  window?.push('event', channel, data);
}
