/*
 * Builds the windows, the stores and the context that declared callbacks receive, all living as
 * long as the program. A changed store record is sent to all windows, so the windows are made
 * before the stores. The menus read their fields from this same context at each refresh. The tray
 * is missing until `showTray` runs; a refresh before that reaches the application menu alone.
 */
import { join } from 'node:path';
import { createHeldKeys } from '#app/keys/held-keys.ts';
import type { Platform, Tray } from '#app/platform/platform.ts';
import type { AppContext, AppDefinition } from '#app/runtime/index.ts';
import { openJsonFile } from '#app/runtime/json-file.ts';
import { applicationMenu, current, entriesOf } from '#app/runtime/menus.ts';
import { sendEvent, sendStore } from '#app/runtime/send.ts';
import { openStores } from '#app/runtime/stores.ts';
import { createWindows } from '#app/runtime/windows.ts';

/** What the app's own code is given, and what the runtime alone needs of the same things. */
export function createContext(platform: Platform, definition: AppDefinition) {
  const { app, desktop, time } = platform;
  const mac = app.system === 'mac';
  const fileOf = (name: string) =>
    openJsonFile(join(app.folder('userData'), `${name}.json`), time.now);

  const windows = createWindows(platform, definition.windows, fileOf('bounds'), (created) =>
    definition.main.windowCreated?.(created),
  );
  const stores = openStores(fileOf('stores'), (name, value) =>
    sendStore(windows.all(), name, value),
  );
  let tray: Tray | undefined;

  const context: AppContext = {
    app,
    // Outside macOS there are only counts: "dot" shows a bullet on the Mac's dock but sets the
    // count to 0 elsewhere, while 3 becomes "3" or 3.
    badge(value) {
      const count = typeof value === 'number' ? value : 0;
      if (mac) desktop.setDockBadge(value === 'dot' ? '•' : count ? `${count}` : '');
      else desktop.setBadgeCount(count);
    },
    menu: {
      refresh() {
        desktop.setMenu(applicationMenu(definition.menu.items, context));
        const { tooltip = '', title = '', items } = definition.tray;
        tray?.update({
          tooltip: current(tooltip, context),
          title: mac ? current(title, context) : '',
          entries: entriesOf(items, context),
        });
      },
    },
    trayShown: () => tray?.shown() ?? false,
    windows: {
      open: windows.open,
      // Looked up at each read, since the main window can be closed and opened again while the
      // context stays the same.
      get main() {
        const window = windows.get('main');
        return window && { window };
      },
    },
    stores,
    events: { emit: (channel, data, to) => sendEvent(to, channel, data) },
    keys: createHeldKeys(platform),
  };

  return {
    context,
    windows,
    setStore: stores.set,
    changeStore: stores.change,
    showTray() {
      const { icon, window } = definition.tray;
      tray = desktop.createTray(icon, () => {
        if (window && !mac) windows.open(window);
      });
      // The tray was created with just its icon; this refresh gives it the tooltip, title and
      // entries.
      context.menu.refresh();
    },
  };
}
