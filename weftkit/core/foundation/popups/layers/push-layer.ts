/** Puts popups on the stack, and listens to the page for as long as there are some. */
import { isComposing, on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';
import { activeLayers, layers, topLayerIn } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { watchPresses } from '#weftkit/core/foundation/popups/layers/outside-press.ts';

/** Puts a layer above all others. Gives what takes it off. */
export function pushLayer(layer: Layer) {
  layers.pushed++;
  layer.order = layers.pushed;
  layers.stack.push(layer);
  const leave = listenIn(layer.el.ownerDocument);
  return () => {
    const index = layers.stack.indexOf(layer);
    if (index < 0) return;
    layers.stack.splice(index, 1);
    leave();
  };
}

/** Gives an Escape to a layer, if nothing open lies above it. */
export function escapeLayer(layer: Layer, event: KeyboardEvent) {
  if (topLayerIn(layer.el.ownerDocument) !== layer || !layer.onEscape) return;
  layers.escapeAt = performance.now();
  layer.onEscape(event);
}

/** One set of listeners for all layers of a document. */
const listenIn = createShared(listen, layers.listening);

function listen(doc: Document) {
  const view = doc.defaultView;
  if (!view) return () => {};
  const ends = [
    watchPresses(view),
    on(doc, 'keydown', (event) => {
      const top = topLayerIn(doc);
      if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event) || !top) return;
      escapeLayer(top, event);
    }),
    on(
      view,
      'blur',
      (event) => {
        if (event.target !== view) return;
        for (const layer of activeLayers().toReversed()) {
          if (layer.el.ownerDocument === doc) layer.onBlur?.(event);
        }
      },
      { capture: true },
    ),
  ];
  return joinReleases(ends);
}
