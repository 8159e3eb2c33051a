import { spawn } from 'node:child_process';
import type { Companion } from '#app/platform/chromium/companion.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';
import { environment } from '#app/platform/chromium/program.ts';
import { watchColorScheme } from '#app/platform/linux/color-scheme.ts';
import { showBadgeCount } from '#app/platform/linux/launcher-badge.ts';
import type { SessionBus } from '#app/platform/linux/session-bus.ts';
import { createLinuxTray } from '#app/platform/linux/tray.ts';
import type { MenuEntry, PlatformDesktop } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

/** An address may be of any length, and the log is for people. */
const SHOWN = 200;

const OPENERS: Partial<Record<NodeJS.Platform, readonly [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

function openExternal(url: string) {
  const [program, ...words] = OPENERS[process.platform] ?? ['xdg-open'];
  const failed = (error: unknown) =>
    console.error(`[Plenora] ${url.slice(0, SHOWN)} can't be opened`, error);
  try {
    spawn(program, [...words, url], { stdio: 'ignore', detached: true, env: environment() })
      .on('error', failed)
      .unref();
  } catch (error) {
    // No program takes an address of more than some 100 KB.
    failed(error);
  }
}

export function createDesktop(
  companion: Companion,
  hooks: {
    setMenu(entries: MenuEntry[]): void;
    /** Shows a text in the page, for the person to put away. */
    alert(text: string): void;
    themeChanged(): void;
  },
) {
  const theme = createSignal();
  const clicks = new Map<string, () => void>();
  let chosen: Parameters<PlatformDesktop['setTheme']>[0] = 'system';
  let systemDark = false;
  /** Chromium takes the theme that it was started in for the system's. */
  let fixed = false;
  let bus: SessionBus | undefined;
  /** Since when nobody has touched the computer; nothing while somebody is there. */
  let awaySince: number | undefined;

  const isDark = () => (chosen === 'system' ? systemDark : chosen === 'dark');
  function changeTheme(change: () => void) {
    const before = isDark();
    change();
    hooks.themeChanged();
    if (isDark() !== before) theme.emit();
  }

  const desktop: PlatformDesktop = {
    setMenu: hooks.setMenu,
    popUp: (_entries, closed) => closed(),
    createTray: (icon, click) => bus && createLinuxTray(bus, icon, click),
    setDockBadge() {},
    setDockIcon() {},
    setBadgeCount(count) {
      if (bus) showBadgeCount(bus, count);
    },

    canNotify: () => true,
    notify({ title, body = '', click }) {
      const id = crypto.randomUUID();
      clicks.set(id, click);
      companion.call('notify', { id, title, message: body }).catch(() => clicks.delete(id));
    },
    warn: (message, detail) => hooks.alert(`${message}\n\n${detail}`),

    openExternal,
    idleMs: async () => (awaySince === undefined ? 0 : Date.now() - awaySince),
    screenAccess: () => 'granted',
    // Chromium names them in its own picker alone.
    screenSources: async () => [],
    async pickScreen() {
      const id = await companion.call('pickScreen', PAGE_ORIGIN);
      return id ? { id, name: 'Screen' } : undefined;
    },

    setTheme: (next) =>
      changeTheme(() => {
        chosen = next;
      }),
    dark: isDark,
    onTheme: theme.listen,
  };

  return {
    desktop,
    /** What the page is told to prefer; nothing leaves it to the system. */
    colorScheme() {
      if (chosen === 'system' && !fixed) return undefined;
      return isDark() ? 'dark' : 'light';
    },
    /** The theme that Chromium starts in; nothing for the system's. */
    startTheme() {
      fixed = chosen !== 'system';
      return chosen === 'system' ? undefined : chosen;
    },
    setAway(ms: number) {
      awaySince = ms ? Date.now() - ms : undefined;
    },
    clicked(id: string) {
      clicks.get(id)?.();
    },
    forget(id: string) {
      clicks.delete(id);
    },
    attachBus(session: SessionBus) {
      bus = session;
      watchColorScheme(session, (dark) =>
        changeTheme(() => {
          systemDark = dark;
        }),
      );
    },
  };
}
