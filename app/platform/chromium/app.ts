/** The process itself: its folders, its first and later starts, and its end. */
import { homedir } from 'node:os';
import { join } from 'node:path';
import { guarded } from '#app/guarded.ts';
import { fileOf, startCommand, VERSION } from '#app/platform/chromium/program.ts';
import { registerLinks, startAtLogin } from '#app/platform/linux/desktop-files.ts';
import type { PlatformApp, PlatformWindow, System } from '#app/platform/platform.ts';
import type { Release } from '#common/releases.ts';
import { createSignal, isHeld } from '#common/signal.ts';
import { claim, namedUserData, placeIn, usualUserData } from '#scripts/instance.mjs';

/** Longer than a window waits for its page. */
const QUIT_MS = 10_000;

const SYSTEMS: Partial<Record<NodeJS.Platform, System>> = { darwin: 'mac', win32: 'windows' };

export function createApp(hooks: {
  start(): Promise<void>;
  windows(): Iterable<PlatformWindow & { close(): Promise<void> }>;
  /** The person had a window, and has none now. */
  onWake(listener: () => void): Release;
  /** Puts away what stands under the windows. */
  stop(): Promise<void>;
  /** The same for what no longer answers. */
  kill(): void;
}) {
  const commandLine = process.argv.slice(2);
  const named = namedUserData(commandLine);
  const system = SYSTEMS[process.platform] ?? 'linux';
  const quitting = createSignal<{ hold(): void }>();
  let userData = named ?? usualUserData();
  let releaseLock: Release | undefined;
  let handLinksBack: Release | undefined;

  /** A link or a login has to find the instance of this very folder. */
  const command = () => [...startCommand(), ...(named ? [`--user-data-dir=${named}`] : [])];
  const icon = fileOf('app/public/tray.png');

  async function quit() {
    if (isHeld(quitting.emit)) return;
    const patience = setTimeout(hooks.kill, QUIT_MS);
    for (const window of [...hooks.windows()]) {
      await window.close();
      if (!window.closed()) return clearTimeout(patience);
    }
    // A start from now on is no second one any more: it waits for our end.
    releaseLock?.();
    await hooks.stop();
    app.exit(0);
  }

  const app: PlatformApp = {
    name: 'Plenora',
    version: VERSION,
    packaged: true,
    system,
    commandLine,
    ownUserData: named !== undefined,
    folder(name) {
      if (name === 'userData') return userData;
      return name === 'resources' ? fileOf('app/public') : join(homedir(), 'Downloads');
    },
    moveUserData(folder) {
      userData = folder;
    },

    async takeLock(secondStart) {
      releaseLock = await claim(placeIn(userData, 'instance'), commandLine, guarded(secondStart));
      return releaseLock !== undefined;
    },
    ready: hooks.start,

    quit,
    exit(code) {
      handLinksBack?.();
      releaseLock?.();
      process.exit(code);
    },
    onQuit: quitting.listen,
    onActivate: hooks.onWake,
    // Links that come as events are macOS's; here a second start brings them.
    onOpenUrl: () => () => {},

    registerScheme(scheme) {
      if (system !== 'linux') return;
      // A sign-in in the system's browser ends with a link to whoever began it. After that the links
      // belong to the person's usual program again.
      handLinksBack = registerLinks(scheme, command(), icon, named);
    },
    setLoginItem(open) {
      if (system === 'linux') startAtLogin(open, command(), icon, named);
    },
  };

  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);
  return app;
}
