/*
 * Plays both sides of the tray's protocol on a private bus: one connection is the program with its
 * tray, another a panel that exports a watcher. The panel learns the tray's bus name from the
 * registration, then uses it as the destination to read properties and menu and to send clicks.
 * The second test cuts the program's connection first and checks that later updates do not throw.
 */
import { expect, test, vi } from 'vitest';
import { showBadgeCount } from '#app/platform/linux/launcher-badge.ts';
import { BUS } from '#app/platform/linux/session-bus.ts';
import { openTestBus } from '#app/platform/linux/testing/test-bus.ts';
import { createLinuxTray } from '#app/platform/linux/tray.ts';
import type { MenuEntry } from '#app/platform/platform.ts';

const WATCHER = 'org.kde.StatusNotifierWatcher';

test('a panel shows the icon, its words and its menu, and what is chosen there runs', async () => {
  const { connect } = await openTestBus();
  const [app, panel] = [await connect(), await connect()];
  const registered = vi.fn();
  class Watcher extends panel.dbus.interface.Interface {
    RegisterStatusNotifierItem(name: string) {
      registered(name);
    }
  }
  Watcher.configureMembers({ methods: { RegisterStatusNotifierItem: { inSignature: 's' } } });
  // Exported before the name is requested below: the tray registers as soon as the name has an
  // owner, and the object must be there by then.
  panel.bus.export('/StatusNotifierWatcher', new Watcher(WATCHER));

  const clicked = vi.fn();
  const chosen = vi.fn();
  const tray = createLinuxTray(app, '/icons/tray.png', clicked);
  const item = (label: string, more: Partial<MenuEntry> = {}) =>
    ({ kind: 'item', label, run: () => chosen(label), ...more }) as MenuEntry;
  tray.update({
    tooltip: 'Plenora: 2 unread',
    title: '',
    entries: [
      item('Open_Plenora'),
      { kind: 'separator' },
      item('Unread', { enabled: false }),
      item('Gone', { visible: false }),
    ],
  });
  // The panel may start after the program.
  await panel.bus.requestName(WATCHER);
  // The registration follows from a `NameOwnerChanged` signal and a call back to the panel, so it
  // may come after `requestName` has resolved.
  await expect.poll(() => registered.mock.lastCall?.[0]).toBeTruthy();

  const destination = registered.mock.lastCall?.[0];
  const at = (path: string, name: string) => ({ destination, path, interface: name });
  const icon = at('/StatusNotifierItem', 'org.kde.StatusNotifierItem');
  const properties = at('/StatusNotifierItem', 'org.freedesktop.DBus.Properties');
  const [shown] = await panel.call(properties, 'GetAll', 's', icon.interface);
  expect(shown).toMatchObject({
    IconName: { value: '/icons/tray.png' },
    Menu: { value: '/MenuBar' },
    ToolTip: { value: ['', [], 'Plenora: 2 unread', ''] },
  });

  const menu = at('/MenuBar', 'com.canonical.dbusmenu');
  // Parent 0 is the root and depth -1 asks for all levels. The answer is a revision and then the
  // root as id, properties and children.
  const [, [, , children]] = await panel.call(menu, 'GetLayout', 'iias', 0, -1, []);
  const rows = children.map(({ value: [id, row] }: { value: [number, object] }) => ({ id, row }));
  // An underscore in a label marks the access key, so a literal one travels doubled.
  expect(rows).toMatchObject([
    { row: { label: { value: 'Open__Plenora' }, enabled: { value: true } } },
    { row: { type: { value: 'separator' } } },
    { row: { label: { value: 'Unread' }, enabled: { value: false } } },
    { row: { label: { value: 'Gone' }, visible: { value: false } } },
  ]);

  const nothing = new panel.dbus.Variant('s', '');
  await panel.call(menu, 'Event', 'isvu', rows[0].id, 'clicked', nothing, 0);
  await panel.call(icon, 'Activate', 'ii', 0, 0);
  // The tray's own click and the menu's choice stay apart: `Activate` adds nothing to `chosen`,
  // and the menu event adds nothing to `clicked`.
  expect(chosen).toHaveBeenCalledExactlyOnceWith('Open_Plenora');
  expect(clicked).toHaveBeenCalledOnce();

  tray.destroy();
  await expect(panel.call(icon, 'Activate', 'ii', 0, 0)).rejects.toThrow();
});

test('a bus that has ended takes the icon with it, and nothing else', async () => {
  const app = await (await openTestBus()).connect();
  const tray = createLinuxTray(app, '/icons/tray.png', () => {});
  app.bus.disconnect();
  // Waits until the lost connection shows in a failed call, so that the steps below run on a bus
  // that is gone.
  await expect(app.call(BUS, 'GetId')).rejects.toThrow('closed');
  tray.update({ tooltip: 'Plenora: 1 unread', title: '', entries: [{ kind: 'separator' }] });
  showBadgeCount(app, 1);
  tray.destroy();
});
