/**
 * What every feature of the shell needs of it: the shared state, the person's settings, a word to
 * the page, and the window brought forward.
 */
import type { DesktopCommand } from '#app/desktop-command.ts';
import type { AppContext } from '#app/runtime/index.ts';
import { stores } from '#app/stores/index.ts';
import type { Settings } from '#app/stores/settings.store.ts';
import type { ShellState } from '#app/stores/shell.store.ts';
import type { Release } from '#common/releases.ts';

export type Shell = ReturnType<typeof createShell>;

export function createShell() {
  let context: AppContext | undefined;

  /** Nothing before the shell is ready. */
  function update(patch: Partial<ShellState>) {
    context?.stores.update('shell', (state) => ({ ...state, ...patch }));
  }

  function send(command: DesktopCommand) {
    context?.events.emit('command', command, context.windows.main?.window);
  }

  return {
    attach(next: AppContext) {
      context = next;
    },

    get state(): ShellState {
      return context?.stores.get('shell') ?? stores.shell.initial;
    },
    update,
    onChange: (listener: (state: ShellState) => void): Release =>
      context?.stores.subscribe('shell', listener) ?? (() => {}),

    get settings(): Settings {
      if (!context) throw new Error('Settings are read after ready()');
      return context.stores.get('settings');
    },

    get window() {
      return context?.windows.main?.window;
    },
    /** Brings the main window forward, or opens it. */
    show() {
      context?.windows.open('main');
    },
    /** Whether the tray leads back to a window that was closed. */
    trayShown: () => context?.trayShown() ?? false,
    refreshMenus() {
      context?.menu.refresh();
    },
    badge(value?: number | 'dot') {
      context?.badge(value);
    },

    send,
    /** Brings the window forward first; a page that has to be loaded for it hears the command too. */
    async sendInFront(command: DesktopCommand) {
      await context?.windows.open('main');
      send(command);
    },
    /** Has the page open one of its routes. */
    open(path: string) {
      // Two slashes would begin the address of another host.
      if (path.startsWith('/') && !path.startsWith('//')) update({ link: path });
    },
  };
}
