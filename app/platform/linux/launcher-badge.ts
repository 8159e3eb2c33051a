/*
 * Broadcasts the unread state as a D-Bus signal that names the program by its desktop file; no
 * reply is awaited, so a desktop without such a dock makes no difference.
 */
import { DESKTOP_FILE } from '#app/platform/linux/desktop-files.ts';
import type { SessionBus } from '#app/platform/linux/session-bus.ts';

const PATH = '/com/canonical/unity/launcherentry/1';
const NAME = 'com.canonical.Unity.LauncherEntry';

/** The count on the program's icon, in docks that draw one. */
export function showBadgeCount({ bus, dbus }: SessionBus, count: number) {
  const { Message, Variant } = dbus;
  // Type `x` is a 64-bit integer, which needs a BigInt. A count of 0 hides the badge.
  const state = {
    count: new Variant('x', BigInt(count)),
    'count-visible': new Variant('b', count > 0),
  };
  const app = `application://${DESKTOP_FILE}`;
  bus.send(Message.newSignal(PATH, NAME, 'Update', 'sa{sv}', [app, state]));
}
