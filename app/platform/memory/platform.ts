/**
 * A desktop in memory, for tests of the shell. It is a `Platform` with more to it: each part also
 * holds what the shell did (`desktop.notifications`, `windows.open`) and does what a person, a page
 * or the system would do (`time.advance`, `keys.down`, `desktop.tray.click`).
 */
import { createApp, type MemoryAppOptions } from '#app/platform/memory/app.ts';
import { createDesktop } from '#app/platform/memory/desktop.ts';
import { createKeys } from '#app/platform/memory/keys.ts';
import { createSecrets } from '#app/platform/memory/secrets.ts';
import { createTime } from '#app/platform/memory/time.ts';
import { createUpdater } from '#app/platform/memory/updater.ts';
import { createWindows } from '#app/platform/memory/windows.ts';
import type { Platform } from '#app/platform/platform.ts';

export function createMemoryPlatform(options: MemoryAppOptions) {
  const { windows, pages } = createWindows();
  const app = createApp(options, windows.open);
  return {
    time: createTime(),
    app,
    windows,
    pages,
    desktop: createDesktop(),
    keys: createKeys(app.system),
    secrets: createSecrets(),
    updater: app.packaged && app.system === 'mac' ? createUpdater() : undefined,
  } satisfies Platform;
}
