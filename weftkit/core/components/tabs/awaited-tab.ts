/**
 * Which tab is selected while nobody has chosen one.
 *
 * The default's tab may come late, with the data it shows. Until then the first tab stands in for it,
 * unless the person is quicker.
 */
import type { TabsState } from '#weftkit/core/components/tabs/tabs.ts';
import { idPart } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

export const tabId = (id: string, key: string) => `${id}-tab-${idPart(key)}`;

export function createAwaitedTab({
  id,
  store,
  defaultValue,
  isControlled,
  replace,
}: {
  readonly id: string;
  readonly store: PrimitiveStore<TabsState>;
  readonly defaultValue: string | undefined;
  readonly isControlled: () => boolean;
  /** Selects another tab when the selected one has gone. */
  readonly replace: (value: string) => void;
}) {
  let awaited = defaultValue;
  let standIn: string | undefined;
  let checked = false;

  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('value') && store.get().value !== standIn) awaited = undefined;
  });

  return {
    hasChecked: () => checked,

    /** The person picked a tab, perhaps the one that stood in. */
    choose(value: string) {
      if (value === store.get().value) awaited = undefined;
    },

    /** Tabs have come or gone. */
    check({ keys, enabled }: { keys: readonly string[]; enabled: readonly string[] }) {
      const isFirst = !checked;
      checked = true;
      if (isControlled()) {
        awaited = undefined;
        return;
      }
      if (awaited !== undefined && keys.includes(awaited)) {
        const value = awaited;
        awaited = undefined;
        standIn = undefined;
        store.set({ value });
        return;
      }

      const { value } = store.get();
      const [first] = enabled;
      if (first === undefined || (value !== null && keys.includes(value))) return;
      // Its element is there, and will be bound in a moment.
      const arrives = awaited !== undefined && value === awaited;
      if (arrives && document.getElementById(tabId(id, awaited ?? ''))) return;
      if (!isFirst) {
        replace(first);
        return;
      }
      if (awaited !== undefined) standIn = first;
      store.set({ value: first });
    },
  };
}
