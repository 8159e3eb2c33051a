/** Makes all of the page unusable but for a few elements: no focus, no press, nothing read out. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { composedParent } from '#weftkit/core/foundation/platform/composed.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';
import { persistentLayers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { modalRegistry } from '#weftkit/core/foundation/popups/page-behind/modal-registry.ts';

const held = modalRegistry.inert;

/** Overlapping regions add up, and an element is free when the last one goes. */
const hold = createShared((element: Element) => () => element.removeAttribute('inert'), held);

// What they announce must be heard, whatever is open.
const LIVE_REGIONS = [
  '[aria-live]:not([aria-live="off"]):not([data-slot="carousel-content"])',
  '[role="status"]',
  '[role="alert"]',
  '[role="log"]',
  'output',
].join();

/** Gives the release, which can also keep one more element usable. */
export function inertOutside(usable: readonly Element[]) {
  const kept = [...usable];
  let release = applyInert(kept);
  let holds = true;
  const update = () => {
    if (!holds) return;
    // The new region first: what stays inert is never usable in between.
    const next = applyInert(kept);
    release();
    release = next;
  };
  const end = () => {
    holds = false;
    release();
  };
  const keep = (element: Element) => {
    kept.push(element);
    update();
    let keeps = true;
    return () => {
      if (!keeps) return;
      keeps = false;
      kept.splice(kept.indexOf(element), 1);
      update();
    };
  };
  return Object.assign(end, { keep });
}

/** Makes one region inert. Gives the release. */
function applyInert(usable: readonly Element[]) {
  const doc = usable[0]?.ownerDocument ?? document;
  const kept = outermost([
    ...usable,
    ...doc.querySelectorAll(LIVE_REGIONS),
    ...persistentLayers(doc),
  ]);
  const marked = new Set<Node>();
  for (const element of kept) {
    for (let node: Node | null = element; node; node = composedParent(node)) marked.add(node);
  }

  const region = new Set<Element>();
  for (const element of kept) {
    for (let node: Node | null = element; node && node !== doc.body; node = composedParent(node)) {
      for (const sibling of node.parentNode?.children ?? []) {
        if (!marked.has(sibling)) region.add(sibling);
      }
    }
  }
  const touched = [...region].filter((el) => held.has(el) || !el.hasAttribute('inert'));
  // Set each time, since the page may have taken it away meanwhile.
  for (const element of touched) element.toggleAttribute('inert', true);
  const releases = touched.map(hold);
  return joinReleases(releases);
}

const outermost = (elements: readonly Element[]) =>
  elements.filter(
    (element) => !elements.some((other) => other !== element && other.contains(element)),
  );
