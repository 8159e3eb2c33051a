/** The popups that are open in the page, one above the other. */
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { composedContains, composedHops } from '#weftkit/core/foundation/platform/composed.ts';
import type { Use } from '#weftkit/core/foundation/platform/shared.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';

/** Shared by every copy of the kit, so that their popups know each other. */
export const layers = pageWide('weftkit.layers@2', () => ({
  /** From the bottom up, with those that are closing. */
  stack: [] as Layer[],
  /** How many layers each document has, and what ends listening for them. */
  listening: new Map<Document, Use>(),
  pushed: 0,
  /** When the last Escape went to a layer, on the clock of `performance`. */
  escapeAt: Number.NEGATIVE_INFINITY,
  closed: undefined as HTMLElement | undefined,
  /** Elements that stay above all popups, and that no popup minds. */
  persistent: new Set<HTMLElement>(),
}));

export const activeLayers = () => layers.stack.filter(({ active }) => active);

export const topLayerIn = (doc: Document) =>
  activeLayers().findLast(({ el }) => el.ownerDocument === doc);

/** How many layers there ever were; to ask `openedSince` later. */
export const layerCount = () => layers.pushed;

/** Whether a popup is open that opened after that moment. */
export const openedSince = (count: number) => activeLayers().some(({ order }) => order > count);

/** Whether a node lies in a layer, or in one that was opened from it. */
export function layerContains(layer: Layer, node: Node, event?: Event): boolean {
  return (
    holds(layer, node, event) ||
    activeLayers().some((child) => child.parent === layer && layerContains(child, node, event))
  );
}

/** The topmost open layer that a node lies in. */
export const findLayer = (node: Node) => activeLayers().findLast((layer) => holds(layer, node));

/** The nearest modal layer that a layer belongs to. */
export function modalAround(layer: Layer | undefined): Layer | undefined {
  if (!layer || layer.freezes) return layer;
  return layer.openedOver ?? modalAround(layer.parent);
}

export const lastEscape = () => layers.escapeAt;

/** Names where the focus went when a popup closed, for one that opens in the same task. */
export function markClosed(element: HTMLElement | undefined) {
  layers.closed = element;
  setTimeout(() => {
    if (layers.closed === element) layers.closed = undefined;
  });
}

export const lastClosed = () => layers.closed;

export const persistentLayers = (doc: Document) =>
  [...layers.persistent].filter((el) => el.isConnected && el.ownerDocument === doc);

export const inPersistentLayer = (node: Node) =>
  persistentLayers(node.ownerDocument ?? document).some((el) => composedContains(el, node));

const holds = (layer: Layer, node: Node, event?: Event) =>
  composedHops(node).some((hop) => layer.contains(hop, event));
