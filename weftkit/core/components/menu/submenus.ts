/*
 * Keeps track of a menu's submenus and ties each one to its parent. `createSubmenus` holds them by
 * id and mirrors the open one in the store's `openChild`, which `open` looks up again.
 * `joinParent` works from the submenu's side, joining and leaving that registry as the parent
 * option changes.
 */
import type { MenuApi, MenuState, Submenus } from '#weftkit/core/components/menu/menu-types.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

export function createSubmenus(store: PrimitiveStore<MenuState>): Submenus {
  const submenus = new Map<string, MenuApi>();
  const note = (id: string, open: boolean) => {
    if (open) store.set({ openChild: id });
    else if (store.get().openChild === id) store.set({ openChild: null });
  };
  return {
    join(submenu) {
      const { id } = submenu.internal;
      submenus.set(id, submenu);
      if (submenu.isOpen()) note(id, true);
      return () => {
        // Another submenu may have joined under the same id since, and a late release mustn't
        // remove it.
        if (submenus.get(id) !== submenu) return;
        submenus.delete(id);
        note(id, false);
      };
    },
    note,
    open: () => submenus.get(store.get().openChild ?? ''),
    // `every` stops at the first refusal: submenus before it stay closed, and later ones aren't
    // asked.
    close: (reason, event, except) =>
      [...submenus.values()].every(
        (submenu) =>
          submenu.internal.id === except ||
          !submenu.isOpen() ||
          submenu.hide({ reason, event, focus: false }),
      ),
    list: () => [...submenus.values()],
  };
}

/** A submenu belongs to its menu while it's in use, also to another one that takes its place. */
export function joinParent(
  { options, onOptions }: PrimitiveContext<{ readonly parent?: MenuApi | undefined }, object>,
  submenu: MenuApi,
) {
  let joined: MenuApi | undefined;
  let leave: (() => void) | undefined;
  const join = (parent: MenuApi | undefined) => {
    if (parent === joined) return;
    leave?.();
    joined = parent;
    leave = parent?.internal.submenus.join(submenu);
  };
  // Options can change while the submenu isn't in use, and joining then would leave an entry that
  // nobody removes.
  let kept = false;
  whenKept(() => {
    kept = true;
    join(options().parent);
    return () => {
      kept = false;
      join(undefined);
    };
  });
  onOptions(({ parent }) => {
    if (kept) join(parent);
  });
}
