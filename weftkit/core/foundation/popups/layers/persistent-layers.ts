/** Elements above all popups, such as a region for toasts: they can be used whatever is open. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';
import { raise } from '#weftkit/core/foundation/popups/display/top-layer.ts';
import {
  activeLayers,
  inPersistentLayer,
  layers,
  persistentLayers,
} from '#weftkit/core/foundation/popups/layers/layers.ts';

export function bindPersistentLayer(element: HTMLElement) {
  layers.persistent.add(element);
  const releases = activeLayers().map((layer) => layer.keep?.(element));
  releases.push(keepRaised(element.ownerDocument), () => layers.persistent.delete(element));
  return joinReleases(releases);
}

/** Whatever is shown last is on top, so they are shown again after each popup. */
const keepRaised = createShared((doc: Document) =>
  on(
    doc,
    'toggle',
    (event) => {
      const { target } = event;
      if (!(event instanceof ToggleEvent) || event.newState !== 'open') return;
      if (!(target instanceof HTMLElement) || !target.popover || inPersistentLayer(target)) return;
      for (const element of persistentLayers(doc)) raise(element);
    },
    { capture: true },
  ),
);
