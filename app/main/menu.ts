/*
 * Describes the app's menus as one list of items, each with the menu it belongs to. Most items
 * send a command to the page through the shell; Back and Forward act on the window itself, and
 * signing out is left to the caller. Nothing is done while the list is built, only when an item is
 * chosen.
 */
import { voiceItems } from '#app/desktop/voice-items.ts';
import type { DesktopCommand } from '#app/desktop-command.ts';
import { defineMenu, type ShellMenuItem } from '#app/runtime/index.ts';
import type { Shell } from '#app/shell.ts';

export function createMenu(shell: Shell, signOut: () => void) {
  // Makes an item whose whole effect is one command to the page. Without an accelerator that field
  // is undefined, and the item has no key.
  const tell = (menu: string, label: string, command: DesktopCommand, accelerator?: string) => ({
    menu,
    label,
    accelerator,
    run: () => shell.sendInFront(command),
  });

  /** The page hears these keys by itself; the menu only shows them, and plays them when chosen. */
  const key = (
    label: string,
    accelerator: string,
    pressed: Omit<Extract<DesktopCommand, { type: 'key' }>, 'type'>,
  ): ShellMenuItem => ({
    ...tell('Go', label, { type: 'key', ...pressed }, accelerator),
    registerAccelerator: false,
  });

  return defineMenu({
    items: [
      tell('App', 'Settings…', { type: 'settings', page: 'profile' }, 'CmdOrCtrl+,'),
      tell('App', 'Server Settings…', { type: 'settings', page: 'server' }, 'CmdOrCtrl+Shift+,'),
      { menu: 'App', label: 'Sign Out', run: signOut },

      {
        menu: 'View',
        label: 'Back',
        accelerator: 'CmdOrCtrl+[',
        // Looks the window up when chosen, so the item also works for a window created later, and
        // does nothing while there is none.
        run: () => shell.window?.goBack(),
      },
      {
        menu: 'View',
        label: 'Forward',
        accelerator: 'CmdOrCtrl+]',
        run: () => shell.window?.goForward(),
      },
      {
        menu: 'View',
        label: 'Agent Activity',
        accelerator: 'CmdOrCtrl+Alt+D',
        // Needs both calls: the first brings the window forward, the second gives the page its
        // route.
        run() {
          shell.show();
          shell.open('/dev');
        },
      },

      key('Quick Switcher…', 'CmdOrCtrl+K', { key: 'k', mod: true }),
      key('Search…', 'CmdOrCtrl+F', { key: 'f', mod: true }),
      { menu: 'Go', separator: true },
      key('Previous Channel', 'Alt+Up', { key: 'ArrowUp', alt: true }),
      key('Next Channel', 'Alt+Down', { key: 'ArrowDown', alt: true }),
      key('Previous Unread', 'Alt+Shift+Up', { key: 'ArrowUp', alt: true, shift: true }),
      key('Next Unread', 'Alt+Shift+Down', { key: 'ArrowDown', alt: true, shift: true }),

      ...voiceItems(shell).map((item) => ({ ...item, menu: 'Voice' })),
      { menu: 'Voice', separator: true },
      tell('Voice', 'Voice Settings…', { type: 'voice-settings' }),
      tell('Voice', 'Shortcuts…', { type: 'settings', page: 'shortcuts' }),
    ],
  });
}
