/** How a crop changes, and where it stands on the screen. */
import {
  type ResizeHandle,
  resizeBox,
} from '#weftkit/core/foundation/direct-manipulation/resize.ts';
import { type Crop, shownSize } from '#weftkit/core/foundation/image/crop.ts';
import type { Box, Point, Size } from '#weftkit/core/foundation/platform/box.ts';

export type GivenCrop = Box & Partial<Crop>;

export type CropLimits = {
  /** Width over height. */
  readonly aspect?: number | undefined;
  readonly minWidth: number;
  readonly minHeight: number;
  readonly maxZoom: number;
};

/** In `box` the selection moves over the picture, in `frame` the picture moves under the selection. */
export type CropMode = 'box' | 'frame';

export type CropRect = {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
};

export type CropLayout = {
  /** Screen pixels for each pixel of the image. */
  readonly scale: number;
  readonly image: CropRect;
  readonly selection: CropRect;
};

/** Where the bounds leave no room, the upper one wins: nothing lies beyond the picture. */
const between = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high);

export const complete = ({ rotation = 0, flipX = false, flipY = false, ...box }: GivenCrop) =>
  ({ ...box, rotation, flipX, flipY }) satisfies Crop;

export const sameCrop = (a: Crop, b: Crop) =>
  a.x === b.x &&
  a.y === b.y &&
  a.width === b.width &&
  a.height === b.height &&
  a.rotation === b.rotation &&
  a.flipX === b.flipX &&
  a.flipY === b.flipY;

export const round = (crop: Crop): Crop => ({
  ...crop,
  x: Math.round(crop.x),
  y: Math.round(crop.y),
  width: Math.max(1, Math.round(crop.width)),
  height: Math.max(1, Math.round(crop.height)),
});

/** To whole pixels, without a side that would lie beyond the image by that. */
function settle(crop: Crop, shown: Size): Crop {
  const rounded = round(crop);
  const width = Math.min(rounded.width, shown.width);
  const height = Math.min(rounded.height, shown.height);
  const x = between(rounded.x, 0, shown.width - width);
  const y = between(rounded.y, 0, shown.height - height);
  return { ...rounded, x, y, width, height };
}

export function largest({ width, height }: Size, aspect?: number): Size {
  if (!aspect) return { width, height };
  const fitting = Math.min(width, height * aspect);
  return { width: fitting, height: fitting / aspect };
}

/** The only place where the least sizes and the highest zoom count. */
export function smallest(shown: Size, limits: CropLimits): Size {
  const { aspect, minWidth, minHeight, maxZoom } = limits;
  const full = largest(shown, aspect);
  let width = Math.max(full.width / maxZoom, minWidth);
  let height = Math.max(full.height / maxZoom, minHeight);
  if (aspect) {
    width = Math.max(width, height * aspect);
    height = width / aspect;
  }
  return { width: Math.min(width, full.width), height: Math.min(height, full.height) };
}

const middleOf = ({ x, y, width, height }: Box): Point => ({ x: x + width / 2, y: y + height / 2 });

/** A box of a size around a point, pushed into the image. */
export const centered = ({ width, height }: Size, { x, y }: Point, shown: Size): Box => ({
  x: between(x - width / 2, 0, Math.max(0, shown.width - width)),
  y: between(y - height / 2, 0, Math.max(0, shown.height - height)),
  width,
  height,
});

/** 1 for the whole image. */
export function zoomOf(natural: Size, crop: Crop) {
  const shown = shownSize(natural, crop);
  return Math.min(shown.width / crop.width, shown.height / crop.height);
}

export function initialCrop(natural: Size, limits: CropLimits, mode: CropMode): Crop {
  const full = largest(natural, limits.aspect);
  const least = smallest(natural, limits);
  // Beside the selection some of the picture shows, so that people see what it is.
  const inset = Math.max(0.8, least.width / full.width, least.height / full.height);
  const share = mode === 'frame' ? 1 : Math.min(1, inset);
  const size = { width: full.width * share, height: full.height * share };
  const crop = complete(centered(size, middleOf({ x: 0, y: 0, ...natural }), natural));
  return settle(crop, natural);
}

export function resizeCrop(
  natural: Size,
  crop: Crop,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  limits: CropLimits,
  keepRatio = false,
): Crop {
  const shown = shownSize(natural, crop);
  const aspect = limits.aspect ?? (keepRatio ? crop.width / crop.height : undefined);
  const box = resizeBox(crop, handle, dx, dy, {
    bounds: { left: 0, top: 0, right: shown.width, bottom: shown.height },
    min: smallest(shown, { ...limits, aspect }),
    aspect,
  });
  return settle({ ...crop, ...box }, shown);
}

/** `at` is the point that stays where it is on the screen. */
export function zoomCrop(
  natural: Size,
  crop: Crop,
  zoom: number,
  limits: CropLimits,
  at = middleOf(crop),
): Crop {
  const shown = shownSize(natural, crop);
  const aspect = limits.aspect ?? crop.width / crop.height;
  const full = largest(shown, aspect);
  const least = smallest(shown, { ...limits, aspect });
  const most = Math.max(1, Math.min(full.width / least.width, full.height / least.height));
  const level = between(zoom, 1, most);
  const width = full.width / level;
  const height = full.height / level;
  const x = at.x - (at.x - crop.x) * (width / crop.width);
  const y = at.y - (at.y - crop.y) * (height / crop.height);
  return settle({ ...crop, x, y, width, height }, shown);
}

/** The same part of the picture stays selected. */
export function flipCrop(natural: Size, crop: Crop, direction: 'horizontal' | 'vertical'): Crop {
  const shown = shownSize(natural, crop);
  return direction === 'horizontal'
    ? { ...crop, x: shown.width - crop.x - crop.width, flipX: !crop.flipX }
    : { ...crop, y: shown.height - crop.y - crop.height, flipY: !crop.flipY };
}

/** 1 turns clockwise, -1 counterclockwise. What was selected stays so, as far as the ratio allows. */
export function rotateCrop(natural: Size, crop: Crop, direction: 1 | -1, limits: CropLimits): Crop {
  const shown = shownSize(natural, crop);
  const { x, y, width, height } = crop;
  // The picture is turned before it's mirrored, and a mirror shows every turn the other way.
  const turn = crop.flipX === crop.flipY ? direction : -direction;
  const turned: Crop = {
    ...crop,
    x: direction === 1 ? shown.height - y - height : y,
    y: direction === 1 ? x : shown.width - x - width,
    width: height,
    height: width,
    rotation: (((crop.rotation + turn * 90) % 360) + 360) % 360,
  };
  if (limits.aspect) return fitCrop(natural, turned, limits);

  const room = shownSize(natural, turned);
  const least = smallest(room, limits);
  const size = {
    width: between(turned.width, least.width, room.width),
    height: between(turned.height, least.height, room.height),
  };
  return settle({ ...turned, ...centered(size, middleOf(turned), room) }, room);
}

/** Brings a crop to the ratio of the limits. */
export function fitCrop(natural: Size, crop: Crop, limits: CropLimits): Crop {
  const { aspect } = limits;
  if (!aspect || Math.abs(crop.width / aspect - crop.height) <= 1) return crop;
  const shown = shownSize(natural, crop);
  const full = largest(shown, aspect);
  const zoom = Math.min(zoomOf(natural, crop), full.width / smallest(shown, limits).width);
  const size = { width: full.width / zoom, height: full.height / zoom };
  return settle({ ...crop, ...centered(size, middleOf(crop), shown) }, shown);
}

/** Where the image and the selection stand in the viewport, whose content lies at `box`. */
export function layoutOf(
  natural: Size,
  crop: Crop,
  box: CropRect,
  mode: CropMode,
  aspect?: number,
): CropLayout {
  const shown = shownSize(natural, crop);
  if (mode === 'frame') {
    const selection = centeredIn(box, largest(box, aspect ?? crop.width / crop.height));
    const scale = selection.width / crop.width;
    const image = {
      left: selection.left - crop.x * scale,
      top: selection.top - crop.y * scale,
      width: shown.width * scale,
      height: shown.height * scale,
    };
    return { scale, image, selection };
  }
  const scale = Math.min(box.width / shown.width, box.height / shown.height);
  const image = centeredIn(box, { width: shown.width * scale, height: shown.height * scale });
  const selection = {
    left: image.left + crop.x * scale,
    top: image.top + crop.y * scale,
    width: crop.width * scale,
    height: crop.height * scale,
  };
  return { scale, image, selection };
}

const centeredIn = (box: CropRect, { width, height }: Size): CropRect => ({
  left: box.left + (box.width - width) / 2,
  top: box.top + (box.height - height) / 2,
  width,
  height,
});
