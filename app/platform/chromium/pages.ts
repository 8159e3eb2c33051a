/** The windows and the pages in them. */
import { bearerRules } from '#app/platform/chromium/bearer-rules.ts';
import type { Browser } from '#app/platform/chromium/browser.ts';
import type { Companion } from '#app/platform/chromium/companion.ts';
import { BROWSER_KEYS } from '#app/platform/chromium/menu-keys.ts';
import { PAGE_NAMES, preparePages } from '#app/platform/chromium/page-link.ts';
import { PAGE_HOST, PAGE_ORIGIN, type PageServer } from '#app/platform/chromium/page-server.ts';
import { startPageSide } from '#app/platform/chromium/page-side.ts';
import {
  type ChromiumWindow,
  createWindow,
  type Opening,
  type WindowHost,
} from '#app/platform/chromium/window.ts';
import type {
  Bounds,
  PageTransport,
  PlatformPages,
  PlatformWindows,
  WindowOptions,
} from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

/** What the browser calls a web permission. */
const PERMISSIONS: Record<string, readonly string[]> = {
  media: ['audioCapture', 'videoCapture'],
  'display-capture': ['displayCapture'],
  notifications: ['notifications'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
};

/** What the layer's own half in the page needs. */
const LAYER_PERMISSIONS = ['idleDetection'];

export function createPages(
  browser: Browser,
  companion: Companion,
  server: PageServer,
  host: Pick<WindowHost, 'combos' | 'pressed' | 'away' | 'colorScheme' | 'lost'>,
) {
  const open = new Set<ChromiumWindow>();
  const exposed = new Map<string, (transport: PageTransport) => object>();
  const bearers = new Map<string, string>();
  let answer: WindowHost['answer'] = async () => {
    throw new Error('Nobody answers the pages yet');
  };
  let granted: readonly string[] = [];
  let rules: Promise<unknown> = Promise.resolve();
  let hasPage = false;
  let areas: Bounds[] = [];
  let first: Promise<Opening> | undefined;
  const barred = createSignal<boolean>();
  let isBarred = false;

  const windowHost: WindowHost = {
    ...host,
    begun() {
      hasPage = true;
    },
    answer: (...call) => answer(...call),
    settled: () => rules.catch(() => {}),
  };

  /** Begins every page: the layer's half of the transport, and on it what the shell exposes. */
  function pageScript() {
    const globals = [...exposed].map(
      ([name, build]) =>
        `Object.defineProperty(globalThis, ${JSON.stringify(name)}, { value: (${build})(transport) });`,
    );
    const words = [PAGE_NAMES, BROWSER_KEYS].map((each) => JSON.stringify(each));
    return `if (window === top && location.origin === ${JSON.stringify(PAGE_ORIGIN)}) {
      const transport = (${startPageSide})(${words});
      ${globals.join('\n')}
    }`;
  }

  async function openWindow(): Promise<Opening> {
    const { address, lead } = server.createOpening();
    const target = await browser.open(address);
    const prepared = Promise.all([
      preparePages(target.session, pageScript()),
      browser.bringCompanion(target),
    ]).then(() => {});
    // Only a window waits for it, and there may never be one.
    prepared.catch(() => {});
    return { ...target, lead, prepared };
  }

  function grant() {
    const root = browser.root();
    root?.tell('Browser.grantPermissions', { permissions: [] });
    const permissions = [...granted, ...LAYER_PERMISSIONS];
    root?.tell('Browser.grantPermissions', { permissions, origin: PAGE_ORIGIN });
  }

  const windows = {
    create(options: WindowOptions) {
      const window = createWindow(options, first ?? openWindow(), windowHost);
      first = undefined;
      open.add(window);
      window.on('closed', () => open.delete(window));
      return window;
    },
    workAreas: () => areas,
  } satisfies PlatformWindows;

  const pages = {
    origin: PAGE_ORIGIN,
    async serve(folder: string, headers: Record<string, string>) {
      server.serve(folder, headers);
    },
    expose(name: string, build: (transport: PageTransport) => object) {
      exposed.set(name, build);
    },
    onCall(listener: WindowHost['answer']) {
      answer = listener;
    },
    onPermission(allow: (permission: string, origin: string) => boolean) {
      granted = Object.keys(PERMISSIONS)
        .filter((name) => allow(name, PAGE_ORIGIN))
        .flatMap((name) => PERMISSIONS[name] ?? []);
      grant();
    },
    // Chromium asks the person itself when a page captures the screen.
    onScreenCapture() {},
    async setBearer(to: string, token: string | undefined) {
      if (token) bearers.set(to, token);
      else bearers.delete(to);
      const applied = applyRules();
      // Without a page there are no requests yet, and the first one is held back for the rules.
      if (hasPage) await applied;
    },
    onBarred(listener: (barred: boolean) => void) {
      if (isBarred) listener(true);
      return barred.listen(listener);
    },
  } satisfies PlatformPages;

  /** One after the other, since each takes the last one's place. */
  function applyRules() {
    rules = rules
      .catch(() => {})
      .then(() => companion.call('setRules', bearerRules(PAGE_HOST, bearers)));
    rules.catch(() => {});
    return rules;
  }

  return {
    windows,
    pages,
    open,

    /** Opens the first window before it is asked for: Chromium starts with it, and takes a while. */
    async start() {
      first = openWindow();
      const { session, onGone } = await first;
      onGone(() => {
        first = undefined;
      });
      const { screenInfos } = await session.send('Emulation.getScreenInfos');
      areas = screenInfos.map((screen) => ({
        x: screen.availLeft,
        y: screen.availTop,
        width: screen.availWidth,
        height: screen.availHeight,
      }));
    },
    /** Chromium has started, for the first time or again, and knows nothing yet. */
    equip() {
      hasPage = false;
      grant();
      applyRules();
    },
    setAreas(next: Bounds[]) {
      areas = next;
    },
    async setBarred(on: boolean) {
      const hadPage = hasPage;
      if (!on) await applyRules();
      isBarred = on;
      barred.emit(on);
      // What the pages have asked so far went out without a token.
      if (!on && hadPage) for (const window of open) window.reload();
    },
  };
}
