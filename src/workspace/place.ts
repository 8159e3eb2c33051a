/** Where the person is, for the whole page. */
import { currentPath, watchAddress } from '#src/address.ts';
import { edits } from '#src/chat/edits.ts';
import { live } from '#src/lib/backend/link.ts';
import { usePicked } from '#src/lib/use-picked.ts';
import { awaited } from '#src/workspace/awaited.ts';
import { createPlaceStore, type Place } from '#src/workspace/place-store.ts';

const store = createPlaceStore({
  live,
  edits,
  awaited,
  address: { get: currentPath, watch: watchAddress },
});

/** For what is done, not drawn. */
export const getPlace = store.get;
export const watchPlace = store.subscribe;
export const retryPlace = store.retry;

/**
 * What `pick` takes of the place; its caller is drawn again only when that changes.
 *
 * ```ts
 * const name = usePlace(({ server }) => server?.name);
 * ```
 */
export const usePlace = <Part>(pick: (place: Place) => Part): Part =>
  usePicked(store.subscribe, store.get, pick);
