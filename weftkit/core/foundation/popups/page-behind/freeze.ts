/** Keeps a page behind a modal popup still, and everything usable that was opened from the popup. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { afterPaint } from '#weftkit/core/foundation/kernel/styles.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import { activeLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { inertOutside } from '#weftkit/core/foundation/popups/page-behind/inert-outside.ts';
import { lockScroll } from '#weftkit/core/foundation/popups/page-behind/scroll-lock.ts';

/** Whether a layer can be used while `modal` holds the page: opened from it, or modal itself and later. */
function isAbove(layer: Layer | undefined, modal: Layer): boolean {
  if (!layer) return false;
  if (layer === modal || (layer.freezes && layer.order > modal.order)) return true;
  return isAbove(layer.parent, modal) || isAbove(layer.openedOver, modal);
}

/**
 * Freezes the page behind a layer for as long as it's open and wants that. `usable` gives what stays so
 * besides the popup, and `onFrozen` hears what had the focus until then.
 */
export function createFreezer(
  layer: Layer,
  usable: () => readonly Element[],
  onFrozen: (focused: Element) => void,
) {
  let thaw: (() => void) | undefined;
  const freeze = () => {
    thaw = undefined;
    if (!layer.active) return;
    const focused = activeElement(layer.el.ownerDocument);
    thaw = freezePage(layer, usable());
    if (focused) onFrozen(focused);
  };
  const stop = () => {
    thaw?.();
    thaw = undefined;
  };
  return {
    thaw: stop,
    /** What the layer wants may have changed. */
    update() {
      if (!layer.freezes) stop();
      // The popup shows first: a large page takes its time to freeze.
      else if (layer.active) thaw ??= afterPaint(freeze);
    },
  };
}

function freezePage(layer: Layer, usable: readonly Element[]) {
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
  return joinReleases(releases);
}
