/** Writes a popup's place at its anchor whenever something about it changed. */
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';
import type { Anchor, PlacementOptions } from '#weftkit/core/foundation/platform/anchor.ts';
import {
  anchorable,
  anchorStyles,
  nameAnchor,
  unnameAnchor,
} from '#weftkit/core/foundation/platform/anchoring.ts';
import type { Box, Size } from '#weftkit/core/foundation/platform/box.ts';
import { watchShadowRoots } from '#weftkit/core/foundation/platform/moves.ts';
import {
  aimOf,
  arrowOffset,
  COLLISION_PADDING,
  computeArrow,
  computePlacement,
  type PlacementResult,
  type PlacementSettings,
  transformOrigin,
} from '#weftkit/core/foundation/platform/placement.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { isVertical } from '#weftkit/core/foundation/platform/sides.ts';
import {
  fillsLayoutViewport,
  visibleViewport,
} from '#weftkit/core/foundation/platform/viewport.ts';

type Styled = HTMLElement | SVGElement;
type Placed = {
  /** All that the place follows from, and the part of it that isn't the popup itself. */
  readonly key: string;
  readonly around: string;
  readonly size: Size;
  readonly arrow: HTMLElement | undefined;
  readonly result: PlacementResult;
};

// Apart, so that a popup keeps its looks when only its place is written anew.
const PLACE = 'place';
const LOOKS = 'placement';

export function createPlacer(
  anchorOf: () => Anchor | undefined,
  popup: HTMLElement,
  optionsOf: () => PlacementOptions,
) {
  let anchor: Anchor | undefined;
  let leaveRoots = () => {};
  /** The anchor at which the browser itself holds the popup. */
  let held: Styled | undefined;
  let last: Placed | undefined;

  const rendered = () => inPixelsOf(popup, popup.getBoundingClientRect());
  /** Takes the popup over from the browser, where it is now. */
  const letGo = () => {
    if (!held) return;
    const place = fixedAt(rendered());
    applyAttrs(popup, { style: css(place) }, PLACE);
    unnameAnchor(held, popup);
    held = undefined;
  };
  const meet = (next: Anchor, viewport: Box) => {
    letGo();
    leaveRoots();
    const first = anchor === undefined;
    anchor = next;
    if (!(next instanceof Element)) return;
    leaveRoots = watchShadowRoots(next);
    if (first && isStyled(next) && fillsLayoutViewport(viewport) && anchorable(next, popup)) {
      held = next;
    }
  };

  /** Gives what writes a place. All of it is read before, so that nothing is laid out twice. */
  const prepare = (box: Box, size: Size, settings: PlacementSettings, next: Placed) => {
    const { result, arrow } = next;
    const padding = optionsOf().arrowPadding ?? 6;
    const vertical = isVertical(result.side);
    const edge = vertical ? popup.clientWidth : popup.clientHeight;
    const aim = aimOf(box, result) - (vertical ? popup.clientLeft : popup.clientTop);
    const origin = transformOrigin(box, size, result, settings.rtl);
    const sides = { 'data-side': result.side, 'data-align': result.align };
    const style = css({
      '--available-width': `${result.available.width}px`,
      '--available-height': `${result.available.height}px`,
      '--anchor-width': `${box.width}px`,
      '--anchor-height': `${box.height}px`,
      '--transform-origin': `${origin.x}px ${origin.y}px`,
      '--arrow-offset': `${arrowOffset(aim, edge, padding)}px`,
    });
    const length = (vertical ? arrow?.offsetWidth : arrow?.offsetHeight) ?? 0;
    const { start, clamped } = computeArrow(aim, edge, length, padding);

    return () => {
      const place = held ? anchorStyles(nameAnchor(held, popup), size, settings) : fixedAt(result);
      applyAttrs(popup, { style: css(place) }, PLACE);
      applyAttrs(popup, { style, ...sides }, LOOKS);
      if (!arrow) return;
      const arrowStyle = css({ position: 'absolute', [vertical ? 'left' : 'top']: `${start}px` });
      const missed = clamped ? '' : undefined;
      applyAttrs(arrow, { style: arrowStyle, ...sides, 'data-arrow-clamped': missed }, LOOKS);
    };
  };

  /** Tells whether anything changed. */
  const update = (): boolean => {
    const next = anchorOf();
    const shown = next && boxOf(next);
    if (!next || !shown) {
      // Without its anchor, the popup stays where it was.
      letGo();
      return false;
    }
    const visible = visibleViewport();
    if (next !== anchor) meet(next, visible);
    else if (held && !fillsLayoutViewport(visible)) letGo();
    const box = inPixelsOf(popup, shown);
    const viewport = inPixelsOf(popup, visible);

    const options = optionsOf();
    const arrow = typeof options.arrow === 'function' ? options.arrow() : options.arrow;
    const settings = settingsOf(options, popup);
    const size = sizeOf(popup);
    const around = keyOf(box, viewport, settings, options.arrowPadding);
    const key = around + keyOf(size, arrow?.offsetWidth, arrow?.offsetHeight);
    if (last?.key === key && last.arrow === arrow) {
      if (!held || isAt(rendered(), last.result)) return false;
      // The browser went back, a frame later, to the side where it had room before.
      letGo();
    }

    const before = last?.result;
    // A list that gets shorter stays on its side: somebody may be typing in the field above it.
    const kept = last?.around === around ? last.result : undefined;
    const result = computePlacement(box, size, viewport, {
      ...settings,
      ...(kept && { side: kept.side, inside: kept.inside }),
    });
    last = { key, around, size, arrow, result };
    const write = prepare(box, size, settings, last);
    if (before || held) {
      write();
    } else {
      // A style that animates every change must not move the popup to its first place.
      const restore = setStyle(popup, 'transition', 'none');
      write();
      popup.getBoundingClientRect();
      restore();
    }
    if (!held) return true;

    const now = rendered();
    if (isAt(now, result)) return true;
    last = { ...last, key: '' };
    // The browser may be a frame behind. Anywhere else, it has plans of its own.
    if (before && isAt(now, before)) return true;
    letGo();
    return update();
  };

  return {
    update,
    /** Whether the popup has another size by now than the one that it was placed with. */
    isResized() {
      const { width, height } = sizeOf(popup);
      return width !== last?.size.width || height !== last.size.height;
    },
    /** Whether the anchor may move without any event. */
    isRestless: () =>
      anchor !== undefined && !(anchor instanceof Element) && 'getBoundingClientRect' in anchor,
    forget() {
      last = undefined;
    },
    stop() {
      leaveRoots();
      if (held) unnameAnchor(held, popup);
      held = undefined;
    },
  };
}

const isStyled = (element: Element): element is Styled =>
  element instanceof HTMLElement || element instanceof SVGElement;

const sizeOf = ({ offsetWidth: width, offsetHeight: height }: HTMLElement): Size => ({
  width,
  height,
});

const isAt = (rendered: Box, { x, y }: PlacementResult) =>
  Math.abs(rendered.x - x) <= 1 && Math.abs(rendered.y - y) <= 1;

/** A box of the window as the popup's own styles would give it: page parts may be enlarged. */
function inPixelsOf({ currentCSSZoom: zoom = 1 }: Element, { x, y, width, height }: Box): Box {
  return { x: x / zoom, y: y / zoom, width: width / zoom, height: height / zoom };
}

/** The box of what an anchor shows; nothing while it shows nothing. */
function boxOf(anchor: Anchor): Box | undefined {
  if (!('getBoundingClientRect' in anchor)) {
    return { x: anchor.x, y: anchor.y, width: 0, height: 0 };
  }
  if (!(anchor instanceof Element)) return anchor.getBoundingClientRect();
  if (!anchor.isConnected) return undefined;
  if (anchor.getClientRects().length) return anchor.getBoundingClientRect();
  if (getComputedStyle(anchor).display !== 'contents') return undefined;
  const range = document.createRange();
  range.selectNodeContents(anchor);
  return range.getClientRects().length ? range.getBoundingClientRect() : undefined;
}

function settingsOf(options: PlacementOptions, popup: Element): PlacementSettings {
  const { side = 'bottom', align = 'start', sideOffset = 4, alignOffset = 0 } = options;
  const { collisionPadding = COLLISION_PADDING } = options;
  return { side, align, sideOffset, alignOffset, collisionPadding, rtl: isRTL(popup) };
}

const fixedAt = ({ x, y }: { readonly x: number; readonly y: number }) => ({
  position: 'fixed',
  left: `${toDevicePixel(x)}px`,
  top: `${toDevicePixel(y)}px`,
  right: 'auto',
  bottom: 'auto',
  margin: '0px',
});

const toDevicePixel = (length: number) => Math.round(length * devicePixelRatio) / devicePixelRatio;

const keyOf = (...values: unknown[]) => JSON.stringify(values);
