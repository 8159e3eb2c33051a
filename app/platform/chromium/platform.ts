/** The desktop as the Chromium of this machine gives it, with what the system has around it. */
import { createFewTimes } from '#app/few-times.ts';
import { guarded } from '#app/guarded.ts';
import { createApp } from '#app/platform/chromium/app.ts';
import { createBrowser } from '#app/platform/chromium/browser.ts';
import { createCompanion } from '#app/platform/chromium/companion.ts';
import { createDesktop } from '#app/platform/chromium/desktop.ts';
import { createKeys } from '#app/platform/chromium/keys.ts';
import { menuKeys } from '#app/platform/chromium/menu-keys.ts';
import { createPageServer, PAGE_HOST } from '#app/platform/chromium/page-server.ts';
import { createPages } from '#app/platform/chromium/pages.ts';
import { profileIn } from '#app/platform/chromium/profile.ts';
import { createSecrets } from '#app/platform/chromium/secrets.ts';
import { secretServiceKey } from '#app/platform/linux/secret-service.ts';
import {
  connectSessionBus,
  leaveDeafBus,
  type SessionBus,
} from '#app/platform/linux/session-bus.ts';
import type { Platform } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';
import { systemClock } from '#realtime/clock.ts';
import { findChromium } from '#scripts/setup.mjs';

/** A Chromium that ends again and again stays away until the next start. */
const WAKES = 3;
const WAKES_MS = 60_000;

const hasDisplay = () =>
  process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

export function createChromiumPlatform(): Platform {
  let port = 0;
  let profile = '';
  let combos = new Map<string, () => void>();

  let bus: SessionBus | undefined;
  const server = createPageServer();
  const woken = createSignal();
  const mayWake = createFewTimes(WAKES, WAKES_MS, Date.now);
  const companion = createCompanion(
    (word) => {
      if (word.clicked) clicked(word.clicked);
      if (word.closed) forget(word.closed);
      if (word.displays) setAreas(word.displays);
    },
    guarded((barred) => setBarred(barred)),
  );
  const browser = createBrowser(
    companion,
    () => ({
      program: findChromium() ?? 'chromium',
      profile,
      invisible: !hasDisplay(),
      flags: [
        // What lies below the host would count as the app's own page, and get the account's token.
        `--host-resolver-rules=MAP ${PAGE_HOST} 127.0.0.1:${port},MAP *.${PAGE_HOST} ~NOTFOUND`,
        ...app.commandLine.filter((word) => /^--(?!user-data-dir)/.test(word)),
      ],
      startTheme: () => startTheme(),
    }),
    () => equip(),
  );
  const { windows, pages, open, start, equip, setAreas, setBarred } = createPages(
    browser,
    companion,
    server,
    {
      combos: () => ({ typed: [...combos.keys()], placed: keys.combos() }),
      pressed(combo) {
        // The system-wide hook has heard it too.
        if (!keys.hears(combo)) combos.get(combo)?.();
      },
      away: (ms) => setAway(ms),
      colorScheme: () => colorScheme(),
      lost() {
        if (mayWake()) woken.emit();
      },
    },
  );
  const { desktop, setAway, colorScheme, startTheme, clicked, forget, attachBus } = createDesktop(
    companion,
    {
      setMenu(entries) {
        const before = [...combos.keys()].join();
        combos = menuKeys(entries, app.system, app.quit);
        if ([...combos.keys()].join() === before) return;
        for (const window of open) window.tellCombos();
      },
      alert(text) {
        const [window] = open;
        window?.alert(text);
      },
      themeChanged() {
        for (const window of open) window.applyLook();
      },
    },
  );

  const app = createApp({
    async start() {
      if (!hasDisplay()) console.log('There is no display: Plenora runs with an invisible window.');
      port = await server.listen();
      profile = profileIn(app.folder('userData'));
      await leaveDeafBus();
      const started = start();
      // It may fail before anybody waits for it, below.
      started.catch(() => {});
      // Node.js reads its network code at the first use, and now there is time for that.
      new Headers();
      bus = await connectSessionBus();
      if (bus) attachBus(bus);
      // Nobody waits for it here: the person may have to unlock the key store, and need the window.
      secrets.open();
      await started;
    },
    windows: () => open,
    onWake: woken.listen,
    stop: browser.close,
    kill: browser.kill,
  });
  const keys = createKeys(app.system);
  const secrets = createSecrets(
    () => app.folder('userData'),
    async (fresh, asking) => bus && secretServiceKey(bus, fresh, asking),
  );

  return {
    time: systemClock,
    app,
    windows,
    pages,
    desktop,
    keys,
    secrets,
  };
}
