/**
 * Lets the browser itself hold a popup at its anchor, so that the two never part while the page
 * scrolls.
 */
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { durationOf } from '#weftkit/core/foundation/motion/finished.ts';
import type { Size } from '#weftkit/core/foundation/platform/box.ts';
import { lengthOf, type PlacementSettings } from '#weftkit/core/foundation/platform/placement.ts';
import {
  isVertical,
  opposite,
  physicalAlign,
  physicalSide,
} from '#weftkit/core/foundation/platform/sides.ts';

const named = pageWide('weftkit.anchor-names@1', () => ({ count: 0 }));
/** The name of each anchor, and the popups that are held by it: a button may have a tooltip and a menu. */
const names = new WeakMap<Element, { readonly name: string; readonly popups: Set<Element> }>();

let supported: boolean | undefined;

function supportsAnchoring() {
  supported ??=
    CSS.supports('position-anchor', '--a') &&
    CSS.supports('position-try-fallbacks', 'flip-y') &&
    CSS.supports('position-visibility', 'always');
  return supported;
}

/** Whether the browser can hold this popup at this anchor from its first picture on. */
export function anchorable(anchor: HTMLElement | SVGElement, popup: HTMLElement) {
  const style = getComputedStyle(popup);
  const { width, height } = anchor.getBoundingClientRect();
  return (
    supportsAnchoring() &&
    anchor.getRootNode() === popup.getRootNode() &&
    width > 0 &&
    height > 0 &&
    // What moves is measured where it's drawn, not where it belongs.
    durationOf(style) === 0 &&
    style.transform === 'none'
  );
}

/** Gives an anchor its name for a popup, beside those that it has. */
export function nameAnchor(anchor: HTMLElement | SVGElement, popup: Element) {
  const known = names.get(anchor) ?? {
    name: `--ui-anchor-${++named.count}`,
    popups: new Set<Element>(),
  };
  names.set(anchor, known);
  known.popups.add(popup);
  const { name } = known;
  const others = namesOf(anchor);
  if (!others.includes(name)) anchor.style.setProperty('anchor-name', [...others, name].join(', '));
  return name;
}

/** Takes the name away with the last popup that it holds. */
export function unnameAnchor(anchor: HTMLElement | SVGElement, popup: Element) {
  const known = names.get(anchor);
  known?.popups.delete(popup);
  if (known?.popups.size) return;
  const others = namesOf(anchor).filter((name) => name !== known?.name);
  if (others.length) anchor.style.setProperty('anchor-name', others.join(', '));
  else anchor.style.removeProperty('anchor-name');
  if (!anchor.getAttribute('style')) anchor.removeAttribute('style');
}

/** The inline styles that place a popup of this size as `computePlacement` would. */
export function anchorStyles(name: string, popup: Size, settings: PlacementSettings) {
  const { rtl, sideOffset, alignOffset, collisionPadding: padding } = settings;
  const side = physicalSide(settings.side, rtl);
  const vertical = isVertical(side);
  const facing = opposite[side];
  const [start, end] = vertical ? ['left', 'right'] : ['top', 'bottom'];
  const length = lengthOf(popup, !vertical);
  const aligned = {
    start: `anchor(${start}) + ${alignOffset}px`,
    center: `anchor(center) + ${alignOffset - length / 2}px`,
    end: `anchor(${end}) - ${alignOffset + length}px`,
  }[physicalAlign(side, settings.align, rtl)];
  const least = `min(${padding}px, anchor(${end}))`;
  const most = `max(100% - ${length + padding}px, anchor(${start}) - ${length}px)`;
  return {
    position: 'fixed',
    'position-anchor': name,
    'position-try-fallbacks': vertical ? 'flip-y' : 'flip-x',
    'position-visibility': 'always',
    [facing]: `round(anchor(${side}), 1px)`,
    [side]: 'auto',
    [`margin-${facing}`]: `${sideOffset}px`,
    [`margin-${side}`]: `${padding}px`,
    [start]: `round(clamp(${least}, ${aligned}, ${most}), 1px)`,
    [end]: 'auto',
    [`margin-${start}`]: '0px',
    [`margin-${end}`]: '0px',
  };
}

const namesOf = ({ style }: HTMLElement | SVGElement) =>
  style
    .getPropertyValue('anchor-name')
    .split(',')
    .map((name) => name.trim())
    .filter((name) => name && name !== 'none');
