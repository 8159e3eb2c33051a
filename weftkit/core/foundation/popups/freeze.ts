/** Keeps a page behind a modal popup still, and everything usable that was opened from the popup. */
import { inertOutside } from '#weftkit/core/foundation/popups/inert-outside.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layer.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers.ts';
import { lockScroll } from '#weftkit/core/foundation/popups/scroll-lock.ts';

/** Whether a layer can be used while `modal` holds the page: opened from it, or modal itself and later. */
function isAbove(layer: Layer, modal: Layer) {
  for (let at: Layer | undefined = layer; at; at = at.parent) {
    if (at === modal || (at.freezes && at.order > modal.order)) return true;
  }
  return false;
}

/** Freezes the page until the release. `usable` stays so, besides the popup. */
export function freezePage(layer: Layer, usable: readonly Element[]) {
  const above = activeLayers().filter((other) => isAbove(other, layer));
  const unlock = lockScroll(layer.el.ownerDocument, layer.el);
  const region = inertOutside([
    ...layer.parts,
    ...usable,
    ...above.flatMap(({ parts }) => [...parts]),
  ]);
  layer.keep = region.keep;
  return () => {
    layer.keep = undefined;
    region();
    unlock();
  };
}

/** Takes parts of a layer out of what it and those beneath it hold inert. Gives the way back. */
export function keepUsable(layer: Layer, parts = layer.parts) {
  const releases = activeLayers().flatMap((modal) =>
    isAbove(layer, modal) ? parts.map((part) => modal.keep?.(part)) : [],
  );
  return () => {
    for (const release of releases.splice(0)) release?.();
  };
}
