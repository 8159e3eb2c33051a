import type { MenuEntry, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import { createOrder } from '#weftkit/core/foundation/kernel/order.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/**
 * The items of a menu in the order of the document. The highlighted one is marked straight on its
 * element: the pointer passes over many, and none of them is rendered for it.
 */
export function createMenuEntries(store: PrimitiveStore<MenuState>) {
  const order = createOrder<MenuEntry>();
  const byElement = new Map<Element, MenuEntry>();
  let marked: Element | undefined;

  const entryAt = (key: string | null) => {
    const entry = key === null ? undefined : order.get(key);
    return entry?.el.isConnected ? entry : undefined;
  };
  const mark = () => {
    const next = entryAt(store.get().highlighted)?.el;
    if (next === marked) return;
    marked?.removeAttribute('data-highlighted');
    next?.setAttribute('data-highlighted', '');
    marked = next;
  };
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('highlighted')) mark();
  });

  return {
    register(entry: MenuEntry) {
      const remove = order.add(entry);
      byElement.set(entry.el, entry);
      mark();
      return () => {
        remove();
        if (byElement.get(entry.el) === entry) byElement.delete(entry.el);
        mark();
      };
    },
    entries: order.list,
    entryAt,
    entryOf: (element: Element | null | undefined) =>
      element ? byElement.get(element) : undefined,
  };
}
