/** The item that the person is on: it has the highlight, and the focus with it. */
import { createMenuEntries } from '#weftkit/core/components/menu/menu-entries.ts';
import type {
  MenuBase,
  MenuEntry,
  MenuState,
  Submenus,
} from '#weftkit/core/components/menu/menu-types.ts';
import { whenClosed } from '#weftkit/core/components/menu/when-closed.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';

export function createMenuFocus(
  store: PrimitiveStore<MenuState>,
  submenus: Submenus,
  popupElement: () => HTMLElement | undefined,
) {
  const entries = createMenuEntries(store);
  /** What the next opening focuses. */
  let pending = 'none';
  whenClosed(store, () => store.set({ highlighted: null }));

  const highlight: MenuBase['highlight'] = (key, { focus = true, scroll, event } = {}) => {
    const entry = entries.entryAt(key);
    const submenu = submenus.open();
    // Going to another item closes the open submenu first, and if that refuses to close, the
    // highlight stays where it was. Null or the submenu's own trigger leaves it open.
    if (submenu && key !== null && entry?.el !== submenu.triggerElement()) {
      if (!submenu.hide({ reason: 'submenu-switch', event, focus: false })) return;
    }
    // Set before the focus moves, so the `focusin` that follows finds this key already
    // highlighted.
    store.set({ highlighted: key });
    if (!focus) return;
    (entry?.el ?? popupElement())?.focus({ preventScroll: true });
    if (scroll) entry?.el.scrollIntoView({ block: 'nearest' });
  };

  /** The focused item may leave an open menu, and the keys would go nowhere. */
  const keepFocus = (key: string) => {
    if (store.get().highlighted !== key || !popupElement()?.isConnected || !focusIsLost()) return;
    highlight(entries.entryAt(key)?.key ?? null);
  };

  return {
    ...entries,
    highlight,
    register(entry: MenuEntry) {
      const remove = entries.register(entry);
      return () => {
        remove();
        // Waits a microtask, so that an item registered again at once under the same key keeps the
        // highlight. Otherwise the popup element takes the focus.
        queueMicrotask(() => keepFocus(entry.key));
      };
    },
    wantFocus(focus: string) {
      pending = focus;
    },
    runPendingFocus() {
      const focus = pending;
      // Each wish counts for one opening only.
      pending = 'none';
      if (focus === 'popup') return popupElement();
      if (focus !== 'none') {
        // Whatever isn't `last` means the first item. An empty menu has neither, so the highlight
        // is null and the popup element gets the focus.
        const entry = entries.entries().at(focus === 'last' ? -1 : 0);
        highlight(entry?.key ?? null, { scroll: true });
      }
      return undefined;
    },
  };
}
