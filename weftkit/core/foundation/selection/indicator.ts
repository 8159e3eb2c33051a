/** An indicator that lies on the active item of a list, and slides to the next one. */

import type { Orientation } from '#weftkit/core/foundation/focus/collection.ts';
import { type LayoutBox, layoutBox } from '#weftkit/core/foundation/platform/layout.ts';

export type ActivationDirection = 'none' | 'left' | 'right' | 'up' | 'down';

const SIDES = ['left', 'right', 'top', 'bottom', 'width', 'height'] as const;

/** Keeps the indicator's place current. Gives the release. */
export function bindIndicator(indicator: {
  list(): HTMLElement | undefined;
  active(): HTMLElement | undefined;
  /** Finds the list's items: one that grows, comes or goes moves the others. */
  readonly itemSelector: string;
  /** Calls `remeasure` whenever another item may be active. */
  subscribe(remeasure: () => void): () => void;
  write(box: LayoutBox | undefined): void;
}) {
  let watched = new Set<Element>();
  let bound = true;

  const update = () => {
    const list = indicator.list();
    const active = indicator.active();
    indicator.write(list && active && layoutBox(active, list));
  };
  const sizes = new ResizeObserver(update);
  const remeasure = () => {
    if (!bound) return;
    const list = indicator.list();
    const found = list?.querySelectorAll(indicator.itemSelector) ?? [];
    const next = new Set<Element>(list && [list, ...found]);
    for (const element of watched) if (!next.has(element)) sizes.unobserve(element);
    for (const element of next) if (!watched.has(element)) sizes.observe(element);
    watched = next;
    if (list) items.observe(list, { subtree: true, childList: true });
    update();
  };
  const items = new MutationObserver(remeasure);
  const leave = indicator.subscribe(remeasure);
  queueMicrotask(remeasure);

  return () => {
    bound = false;
    leave();
    items.disconnect();
    sizes.disconnect();
  };
}

/** Writes a place into the style properties that `variables` names, or takes them away. */
export function writeBox(
  { style }: HTMLElement,
  variables: Readonly<Record<keyof LayoutBox, string>>,
  box: LayoutBox | undefined,
) {
  for (const side of SIDES) {
    if (box) style.setProperty(variables[side], `${box[side]}px`);
    else style.removeProperty(variables[side]);
  }
}

/** Which way the choice moved, from the one item's place in the window to the other's. */
export function directionBetween(
  previous: DOMRect | undefined,
  next: DOMRect | undefined,
  orientation: Orientation,
): ActivationDirection {
  if (!previous || !next) return 'none';
  if (orientation === 'vertical') {
    if (previous.top === next.top) return 'none';
    return next.top > previous.top ? 'down' : 'up';
  }
  if (previous.left === next.left) return 'none';
  return next.left > previous.left ? 'right' : 'left';
}
