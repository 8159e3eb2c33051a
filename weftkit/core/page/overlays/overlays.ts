import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';

/** Something to show above the page that has no place in its tree. `type` tells a host what. */
export type OverlayEntry = { readonly id: string; readonly type: string; readonly data: unknown };

export type Overlays = ReturnType<typeof createOverlays>;

let count = 0;

/** What waits for a host, which may be anywhere in the page, to be shown. */
export function createOverlays() {
  let entries: readonly OverlayEntry[] = [];
  let hosts = 0;
  const listeners = new Set<() => void>();

  function replace(next: readonly OverlayEntry[]) {
    entries = next;
    for (const listener of listeners) listener();
  }

  return {
    mount(type: string, data: unknown): string {
      count++;
      const id = `${type}-${count}`;
      replace([...entries, { id, type, data }]);
      return id;
    },

    /** Only once it has finished closing, since it's gone at once. */
    unmount(id: string) {
      const left = entries.filter((entry) => entry.id !== id);
      if (left.length < entries.length) replace(left);
    },

    /** Oldest first, and the same list until something changes. */
    entries: () => entries,

    subscribe: (listener: () => void) => join(listeners, listener),

    /** Counts a host for as long as it's mounted. */
    attachHost() {
      hosts++;
      let attached = true;
      return () => {
        if (attached) hosts--;
        attached = false;
      };
    },

    hasHost: () => hosts > 0,
  };
}

/** The one of the page. */
export const overlays = pageWide('weftkit.overlays@1', createOverlays);
