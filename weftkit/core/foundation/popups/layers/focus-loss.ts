import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import { inPersistentLayer, layerContains } from '#weftkit/core/foundation/popups/layers/layers.ts';

/** Tells when the focus leaves a layer and all that was opened from it. */
export function watchFocusLoss(layer: Layer, onLoss: (event: FocusEvent) => void) {
  const doc = layer.el.ownerDocument;
  let pressedInside = false;
  const holds = (event: Event, press?: Event) => {
    const target = event.composedPath()[0];
    if (!(target instanceof Node)) return false;
    // Whoever looks at a toast comes back.
    return inPersistentLayer(target) || layerContains(layer, target, press);
  };
  const ends = [
    // A press inside may focus something outside, as that on a label does.
    on(doc, 'mousedown', (event) => {
      pressedInside = holds(event, event);
      setTimeout(() => {
        pressedInside = false;
      });
    }),
    on(doc, 'focusin', (event) => {
      if (!pressedInside && !holds(event)) onLoss(event);
    }),
  ];
  return joinReleases(ends);
}
