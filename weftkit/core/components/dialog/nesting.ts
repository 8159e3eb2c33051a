/** Dialogs that were opened from dialogs: each knows how many lie above it, and closes them first. */
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';

/** A dialog as the one beneath it sees it. */
type Nested = {
  readonly close: (reason: string) => void;
  readonly stack: () => number;
  add(inner: Nested): void;
  remove(inner: Nested): void;
};

const dialogs = new WeakMap<Layer, Nested>();

export function createNesting(
  store: PrimitiveStore<{ nested: boolean; stack: number }>,
  close: (reason: string) => void,
) {
  const inner = new Set<Nested>();
  let outer: Nested | undefined;

  const update = () => {
    const stack = inner.size ? 1 + Math.max(...[...inner].map((dialog) => dialog.stack())) : 0;
    if (stack === store.get().stack) return;
    store.set({ stack });
    // Whoever lies beneath counts anew.
    outer?.add(own);
  };
  const own: Nested = {
    close,
    stack: () => store.get().stack,
    add(dialog) {
      inner.add(dialog);
      update();
    },
    remove(dialog) {
      inner.delete(dialog);
      update();
    },
  };

  /** Also where it's taken out of the page while it's open. */
  const leave = () => {
    outer?.remove(own);
    outer = undefined;
  };

  return {
    leave,
    /** Joins the dialog that the layer was opened from. Gives what ends the showing. */
    show(layer: Layer) {
      dialogs.set(layer, own);
      outer = dialogAround(layer);
      outer?.add(own);
      store.set({ nested: outer !== undefined });
      return () => {
        dialogs.delete(layer);
      };
    },
    close() {
      for (const dialog of inner) dialog.close('parent-close');
      leave();
    },
  };
}

function dialogAround({ parent }: Layer): Nested | undefined {
  return parent && (dialogs.get(parent) ?? dialogAround(parent));
}
