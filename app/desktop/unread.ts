/** What waits for the person, as the badge, the title bar, the tray and notifications show it. */
import type { UnreadRoom } from '#app/cloud.ts';
import type { Platform } from '#app/platform/platform.ts';
import type { Shell } from '#app/shell.ts';
import type { UnreadNotice } from '#backend/records/unread.ts';
import { createSignal } from '#common/signal.ts';
import { keepEqual } from '#realtime/keep-equal.ts';

export type Unread = ReturnType<typeof createUnread>;

export function createUnread({ desktop }: Platform, shell: Shell) {
  const read = createSignal();
  let rooms: UnreadRoom[] | undefined;
  /** What badge, menus and tray tell now. */
  let told: UnreadRoom[] | undefined;

  /** The room that the person has before their eyes. Behind another program, nobody sees what comes. */
  function openRoom() {
    const { window } = shell;
    if (!window?.visible() || window.minimized() || !window.focused()) return;
    const [, first, second, third] = shell.state.path.split('/');
    if (first !== 'channels' || !second) return;
    if (second !== 'dms') return second;
    return third && `dm:${third}`;
  }

  function counted(): UnreadRoom[] {
    const open = openRoom();
    return rooms?.filter(({ id }) => id !== open) ?? [];
  }

  function recount() {
    const waiting = keepEqual(told, counted());
    // Asked every few seconds, and mostly nothing has changed.
    if (waiting === told) return;
    told = waiting;
    const mentions = waiting.filter(({ mention }) => mention).length;
    shell.badge(mentions || (waiting.length ? 'dot' : undefined));
    shell.update({ unread: waiting.length });
    shell.refreshMenus();
  }

  return {
    /** The person has read something, and what was counted is out of date. */
    tellRead: read.emit,
    onRead: read.listen,
    /** The unread rooms, without the open one. */
    rooms: counted,
    recount,
    update(next?: UnreadRoom[]) {
      rooms = next;
      recount();
    },

    notify(notice: UnreadNotice) {
      const { notifications, notificationText } = shell.settings;
      if (notice.dnd || !notifications) return;
      if (shell.window?.focused() || !desktop.canNotify()) return;
      desktop.notify({
        title: notice.title,
        body: bodyOf(notice, notificationText),
        click() {
          shell.show();
          shell.open(notice.path);
        },
      });
    },
  };
}

function bodyOf({ dm, author, channel, text }: UnreadNotice, showText: boolean) {
  const shown = showText ? text : '';
  if (dm) return shown || 'Sent you a message';
  return shown ? `${author} in #${channel}: ${shown}` : `New message from ${author} in #${channel}`;
}
