import type { MenuEntry, PlatformDesktop, ScreenSource, Tray } from '#app/platform/platform.ts';
import { createSignal } from '#common/signal.ts';

type Notification = Parameters<PlatformDesktop['notify']>[0];

/** Chooses an entry as a person does, by the labels that lead to it. */
export function choose(entries: readonly MenuEntry[], ...labels: string[]) {
  const [label, ...rest] = labels;
  const entry = entries.find((each) => 'label' in each && each.label === label);
  if (!entry) throw new Error(`No entry "${label}"`);
  if (entry.kind === 'menu') {
    choose(entry.entries, ...rest);
  } else if (entry.kind === 'item' && entry.visible !== false && entry.enabled !== false) {
    entry.run?.();
  } else {
    throw new Error(`"${label}" can't be chosen`);
  }
}

type MemoryTray = { icon: string; click(): void } & Parameters<Tray['update']>[0];

/** What stands around the windows; a test sets the plain fields and reads what the shell did. */
export function createDesktop() {
  const theme = createSignal();

  const desktop = {
    menu: [] as MenuEntry[],
    /** The menu at the pointer, while one is open. */
    popup: undefined as
      | { entries: MenuEntry[]; choose(label: string): void; close(): void }
      | undefined,
    tray: undefined as MemoryTray | undefined,
    dockBadge: '',
    dockIcon: '',
    badgeCount: 0,
    notifies: true,
    /** Whether the desktop has a place for trays. */
    showsTray: true,
    notifications: [] as Notification[],
    warnings: [] as { message: string; detail: string }[],
    /** Addresses that were opened in the system. */
    opened: [] as string[],
    idle: 0,
    access: 'granted',
    sources: [] as ScreenSource[],
    theme: 'system' as Parameters<PlatformDesktop['setTheme']>[0],

    setMenu(entries: MenuEntry[]) {
      desktop.menu = entries;
    },
    popUp(entries: MenuEntry[], closed: () => void) {
      const close = () => {
        desktop.popup = undefined;
        closed();
      };
      desktop.popup = {
        entries,
        close,
        // The menu goes first, then the choice counts: the order of real menus.
        choose(label) {
          close();
          choose(entries, label);
        },
      };
    },
    createTray(icon: string, click: () => void): Tray {
      const tray: MemoryTray = { icon, click, tooltip: '', title: '', entries: [] };
      desktop.tray = tray;
      return {
        update: (state) => Object.assign(tray, state),
        shown: () => desktop.showsTray,
        destroy() {
          if (desktop.tray === tray) desktop.tray = undefined;
        },
      };
    },
    setDockBadge(text: string) {
      desktop.dockBadge = text;
    },
    setDockIcon(path: string) {
      desktop.dockIcon = path;
    },
    setBadgeCount(count: number) {
      desktop.badgeCount = count;
    },
    canNotify: (): boolean => desktop.notifies,
    notify(notification: Notification) {
      desktop.notifications.push(notification);
    },
    warn(message: string, detail: string) {
      desktop.warnings.push({ message, detail });
    },
    openExternal(url: string) {
      desktop.opened.push(url);
    },
    idleMs: async (): Promise<number> => desktop.idle,
    screenAccess: (): string => desktop.access,
    screenSources: async (): Promise<ScreenSource[]> => desktop.sources,
    setTheme(next: 'system' | 'light' | 'dark') {
      const before = desktop.dark();
      desktop.theme = next;
      if (desktop.dark() !== before) theme.emit();
    },
    dark: (): boolean => desktop.theme === 'dark',
    onTheme: (listener: () => void) => theme.listen(listener),
  } satisfies PlatformDesktop & Record<string, unknown>;
  return desktop;
}
