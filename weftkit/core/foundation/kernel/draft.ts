import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/**
 * Lets go of a draft once the owner's own value shows what it showed, so that nothing flashes back in
 * between. An owner who changes nothing has until the next task.
 */
export function settleDraft<State extends object>(
  store: PrimitiveStore<State>,
  value: keyof State & string,
  letGo: () => void,
) {
  const before = store.get()[value];
  const settle = () => {
    leave();
    clearTimeout(timer);
    letGo();
  };
  const leave = store.subscribe(() => {
    if (store.get()[value] !== before) settle();
  });
  const timer = setTimeout(settle);
}
