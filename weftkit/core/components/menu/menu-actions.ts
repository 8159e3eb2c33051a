/** The actions of a menu's items while they run, and what went wrong with them. */
import { eachShortcut } from '#weftkit/core/components/menu/menu-data.ts';
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import { whenClosed } from '#weftkit/core/components/menu/when-closed.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

export function createMenuActions(
  store: PrimitiveStore<MenuState>,
): Pick<MenuApi, 'wait' | 'isPending' | 'clearError'> {
  let closes = 0;
  whenClosed(store, () => {
    closes++;
  });
  return {
    isPending: (key) => store.get().pending.includes(key),
    clearError(key) {
      if (store.get().error?.key === key) store.set({ error: null });
    },
    wait(key, work, done) {
      const began = closes;
      const settle = (error: MenuState['error'] = store.get().error) =>
        store.set({ pending: store.get().pending.filter((other) => other !== key), error });
      store.set({ pending: [...store.get().pending, key] });
      work.then(
        () => {
          settle();
          // Who closed the menu meanwhile, and maybe opened it again, doesn't wait any more.
          if (closes === began) done?.();
        },
        (reason) => settle({ key, reason }),
      );
    },
  };
}

/** Registers the shortcuts of a menu's data while its trigger is there, whether it's open or not. */
export function bindItemShortcuts(menu: MenuApi, trigger: Element) {
  const { store } = menu.internal;
  let items: MenuState['shortcutItems'];
  const releases: (() => void)[] = [];
  const release = joinReleases(releases);
  const update = () => {
    const { shortcutItems } = store.get();
    if (shortcutItems === items) return;
    items = shortcutItems;
    release();
    eachShortcut(items ?? [], (value, keys) => {
      const run = () => runShortcut(menu, value);
      releases.push(shortcuts.register(keys, run, { layer: trigger }));
    });
  };
  update();
  return joinReleases([store.subscribe(update), release]);
}

function runShortcut(menu: MenuApi, value: string) {
  const key = `shortcut:${value}`;
  if (menu.isPending(key)) return;
  menu.clearError(key);
  const result = menu.runAction(value);
  if (isPromise(result)) menu.wait(key, result);
}
