/**
 * A text for each item that changes whenever something changes for the item.
 *
 * Items render again only for their own text, so a list of hundreds can filter while somebody types.
 */
import { deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type {
  ListboxEngine,
  Listing,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';

export const noListing: Listing = {};

/** Keeps the state's `listing`. `selection` adds what a choice changes for an item. */
export function keepListing(
  store: PrimitiveStore<{ listing: Listing }>,
  listbox: ListboxEngine,
  selection?: {
    entry(key: string, value: unknown): string;
    /** While these stay the same, so does every `entry`. */
    inputs(): readonly unknown[];
  },
) {
  let last: { readonly inputs: readonly unknown[]; readonly listing: Listing } | undefined;
  deriveState(
    { store },
    ['listing'],
    ({ listing: current }) => {
      const inputs = [...listbox.listingInputs(), ...(selection?.inputs() ?? [])];
      if (!last || !sameValue(last.inputs, inputs)) {
        const next = listbox.listing(selection?.entry);
        last = { inputs, listing: sameEntries(current, next) ? current : next };
      }
      return { listing: last.listing };
    },
    { live: false },
  );
}

function sameEntries(a: Listing, b: Listing) {
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key]);
}
