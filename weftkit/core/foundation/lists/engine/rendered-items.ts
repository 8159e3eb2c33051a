/**
 * The items of a list that are in the page, in their order, and what is remembered of those that were:
 * a chosen value keeps its label when its option goes.
 */
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import { createOrder } from '#weftkit/core/foundation/kernel/order.ts';
import type { ListboxEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ItemProps } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { labelOf } from '#weftkit/core/foundation/text/typeahead.ts';

export type RenderedItem = ListboxEntry & { readonly el: HTMLElement };

type Remembered = Pick<ListboxEntry, 'label' | 'value' | 'keywords'>;

export function createRenderedItems() {
  const items = createOrder<RenderedItem>();
  const remembered = new Map<string, Remembered>();
  const pinned = new Set<string>();
  let labels = 0;
  let mounts = 0;

  function remember(key: string, label: string, value: unknown, keywords?: readonly string[]) {
    const known = remembered.get(key);
    const same = known?.label === label && (!keywords || sameValue(keywords, known.keywords ?? []));
    remembered.set(key, { label, value, keywords: keywords ?? known?.keywords });
    if (!same) labels++;
  }

  /** What the item says now, else what it said last. */
  function readLabel({ el, key }: RenderedItem, props: ItemProps) {
    const label = props.label ?? labelOf(el);
    if (label && !props.pinned) remember(key, label, props.value, props.keywords);
    return label || (remembered.get(key)?.label ?? '');
  }

  return {
    /** Takes the place of an earlier item with this key. Gives its removal, which tells if it did. */
    add(key: string, el: HTMLElement, props: () => ItemProps) {
      const item: RenderedItem = {
        key,
        el,
        get value() {
          return props().value;
        },
        get label() {
          return readLabel(item, props());
        },
        get keywords() {
          return props().keywords;
        },
        get disabled() {
          return props().disabled ?? false;
        },
        get group() {
          return props().group;
        },
        get pinned() {
          return props().pinned ?? false;
        },
      };
      mounts++;
      const leave = items.add(item);
      if (item.pinned) {
        pinned.add(key);
      } else {
        const { label = remembered.get(key)?.label ?? '', value, keywords } = props();
        remember(key, label, value, keywords);
      }
      const isCurrent = () => items.get(key) === item;
      queueMicrotask(() => {
        if (isCurrent() && el.isConnected) readLabel(item, props());
      });
      return () => {
        if (!isCurrent()) return false;
        leave();
        pinned.delete(key);
        mounts++;
        return true;
      };
    },

    list: items.list,
    get: items.get,
    size: items.size,
    element: (key: string | null) => (key === null ? undefined : items.get(key)?.el),
    pinnedCount: () => pinned.size,
    remember,
    remembered: remembered as ReadonlyMap<string, Remembered>,
    /** Grows with every label learned. */
    labels: () => labels,
    /** Grows whenever an item comes or goes. */
    mounts: () => mounts,
  };
}
