/** The icon in the desktop's panel: the service `org.kde.StatusNotifierItem`. */
import { createMenuService } from '#app/platform/linux/menu-service.ts';
import { BUS, type SessionBus } from '#app/platform/linux/session-bus.ts';
import type { Tray } from '#app/platform/platform.ts';

const ITEM_PATH = '/StatusNotifierItem';
const MENU_PATH = '/MenuBar';
const WATCHER = 'org.kde.StatusNotifierWatcher';
const watcher = { destination: WATCHER, path: '/StatusNotifierWatcher', interface: WATCHER };

export function createLinuxTray(session: SessionBus, icon: string, click: () => void): Tray {
  const { bus, dbus, call, onSignal } = session;
  const { menu, update } = createMenuService(session);

  // The library answers property reads from these fields, so assigning to one changes what a panel
  // reads next. A panel hears of the change only through a signal.
  class Item extends dbus.interface.Interface {
    Category = 'Communications';
    Id = 'plenora';
    Title = 'Plenora';
    Status = 'Active';
    WindowId = 0;
    IconName = icon;
    ItemIsMenu = false;
    Menu = MENU_PATH;
    ToolTip = ['', [], 'Plenora', ''];

    /**
     * The panel sends the pointer's position as two integers, which are not needed here.
     */
    Activate() {
      click();
    }
    SecondaryActivate() {
      click();
    }
    ContextMenu() {}
    Scroll() {}
    NewToolTip() {}
  }
  // The signatures must match the values in the fields above. Listing `NewToolTip` as a signal
  // makes a call to it send the signal, though its body is empty.
  Item.configureMembers({
    properties: {
      Category: { signature: 's', access: 'read' },
      Id: { signature: 's', access: 'read' },
      Title: { signature: 's', access: 'read' },
      Status: { signature: 's', access: 'read' },
      WindowId: { signature: 'i', access: 'read' },
      IconName: { signature: 's', access: 'read' },
      ItemIsMenu: { signature: 'b', access: 'read' },
      Menu: { signature: 'o', access: 'read' },
      ToolTip: { signature: '(sa(iiay)ss)', access: 'read' },
    },
    methods: {
      Activate: { inSignature: 'ii' },
      SecondaryActivate: { inSignature: 'ii' },
      ContextMenu: { inSignature: 'ii' },
      Scroll: { inSignature: 'is' },
    },
    signals: { NewToolTip: { signature: '' } },
  });
  const item = new Item('org.kde.StatusNotifierItem');

  const name = `org.kde.StatusNotifierItem-${process.pid}-1`;
  // Fails where no panel takes icons; one that starts later is heard of below.
  let shown = false;
  const register = () =>
    void call(watcher, 'RegisterStatusNotifierItem', 's', name).then(
      () => {
        shown = true;
      },
      () => {},
    );

  bus.export(ITEM_PATH, item);
  bus.export(MENU_PATH, menu);
  // Registering waits for the name, because the panel uses it to find the item. Both objects are
  // exported before that, so they are there when the panel asks.
  bus.requestName(name).then(register, () => {});
  const release = onSignal(BUS, 'NameOwnerChanged', (changed, _before, now) => {
    if (changed !== WATCHER) return;
    // A new watcher knows nothing of earlier registrations. When it leaves, `now` is empty and
    // `shown` stays false; when one arrives, `shown` turns true only after it accepts the item.
    shown = false;
    if (now) register();
  });

  return {
    shown: () => shown,
    update({ tooltip, entries }) {
      update(entries);
      // The third slot holds the text. The menu is updated above in either case, but an unchanged
      // text sends no signal.
      if (tooltip === item.ToolTip[2]) return;
      item.ToolTip = ['', [], tooltip, ''];
      item.NewToolTip();
    },
    destroy() {
      release();
      bus.unexport(ITEM_PATH, item);
      bus.unexport(MENU_PATH, menu);
      // The name can't be given back on a bus that has ended, and that must not surface as an
      // unhandled rejection.
      bus.releaseName(name).catch(() => {});
    },
  };
}
