import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/** Runs `forget` whenever a menu closes, whoever closed it. */
export function whenClosed(store: PrimitiveStore<{ open: boolean }>, forget: () => void) {
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('open') && !store.get().open) forget();
  });
}
