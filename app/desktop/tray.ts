/*
 * Turns the shell's state, the unread rooms and the shared voice items into a tray icon with a
 * tooltip, a title and a menu. The set of entries is fixed; what depends on state is a function,
 * so entries change their label or hide instead of being added and removed.
 */
import { join } from 'node:path';
import type { Unread } from '#app/desktop/unread.ts';
import { inCall, voiceItems } from '#app/desktop/voice-items.ts';
import type { Platform } from '#app/platform/platform.ts';
import { defineTray, type ShellMenuItem } from '#app/runtime/index.ts';
import type { Shell } from '#app/shell.ts';

/**
 * The menu has this many room entries at most: of nine unread rooms eight are listed, while the
 * tooltip still says nine.
 */
const ROOMS = 8;

export function createTray({ app }: Platform, shell: Shell, unread: Unread) {
  // With two unread rooms, indexes 0 and 1 show and 2 to 7 hide, which is why an empty label is
  // never seen.
  const roomItem = (index: number): ShellMenuItem => ({
    label: () => unread.rooms()[index]?.title ?? '',
    visible: () => index < unread.rooms().length,
    run() {
      // Before the window comes back: its open room then leaves the list.
      const room = unread.rooms()[index];
      shell.show();
      if (room) shell.open(room.path);
    },
  });

  return defineTray({
    icon: join(app.folder('resources'), app.system === 'mac' ? 'trayTemplate.png' : 'tray.png'),
    tooltip: () => (shell.state.unread ? `Plenora: ${shell.state.unread} unread` : 'Plenora'),
    title: () => (shell.state.unread ? `${shell.state.unread}` : ''),
    window: 'main',
    items: [
      { label: 'Open Plenora', run: shell.show },
      { separator: true },
      { label: 'Unread', enabled: false, visible: () => unread.rooms().length > 0 },
      ...Array.from({ length: ROOMS }, (_, index) => roomItem(index)),
      {
        label: () => `Voice: ${shell.state.voice?.channel ?? ''}`,
        enabled: false,
        visible: inCall,
      },
      ...voiceItems(shell).map((item) => ({ ...item, visible: inCall })),
      { separator: true },
      {
        label: 'Settings…',
        run: () => shell.sendInFront({ type: 'settings', page: 'profile' }),
      },
      { label: 'Quit Plenora', run: ({ app }) => app.quit() },
    ],
  });
}
