import type { Align, Side } from '#weftkit/core/foundation/platform/sides.ts';

/** What a popup stands at: an element, a point of the window, or anything that tells its box. */
export type Anchor =
  Element | { readonly x: number; readonly y: number } | { getBoundingClientRect(): DOMRect };

/** Where a popup stands at its anchor. All lengths are in pixels. */
export type PlacementOptions = {
  readonly side?: Side | undefined;
  readonly align?: Align | undefined;
  /** The gap between the anchor and the popup. */
  readonly sideOffset?: number | undefined;
  readonly alignOffset?: number | undefined;
  /** How near the popup may come to the edge of the window. */
  readonly collisionPadding?: number | undefined;
  readonly arrow?: HTMLElement | (() => HTMLElement | undefined) | undefined;
  /** How near the arrow may come to the popup's corners. */
  readonly arrowPadding?: number | undefined;
};

/** Keeps an element at its anchor, until what it gives is called. */
export type Position = (
  anchor: () => Anchor | undefined,
  element: HTMLElement,
  options: () => PlacementOptions,
) => Placed;

export type Placed = {
  (): void;
  /** The options may have changed. */
  follow(): void;
  /** Places anew, whatever was written before. */
  place(): void;
};
