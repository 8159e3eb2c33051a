/** What an image cropper knows, and what follows from it. */
import {
  type CropLayout,
  type CropLimits,
  type CropMode,
  type CropRect,
  complete,
  type GivenCrop,
  layoutOf,
  smallest,
  zoomOf,
} from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import type { ResizeHandle } from '#weftkit/core/foundation/direct-manipulation/resize.ts';
import { type Crop, shownSize } from '#weftkit/core/foundation/image/crop.ts';
import type { ChangeDetails, CommitDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Size } from '#weftkit/core/foundation/platform/box.ts';

type CropShape = 'rectangle' | 'circle';

export const cropperOptions = {
  src: 'string',
  crop: typed<GivenCrop>('value'),
  defaultCrop: typed<GivenCrop>('value'),
  onCropChange: typed<(crop: Crop, details: ChangeDetails) => void>('callback'),
  onCropCommit: typed<(crop: Crop, details: CommitDetails) => void>('callback'),
  mode: typed<CropMode>('string'),
  /** Width over height; without one the selection has any. */
  aspectRatio: 'number',
  shape: typed<CropShape>('string'),
  minWidth: 'number',
  minHeight: 'number',
  maxZoom: 'number',
  disabled: 'boolean',
  controller: 'value',
} as const;

export type CropperOptions = OptionValues<typeof cropperOptions>;

export type CropperState = {
  src: string | undefined;
  mode: CropMode;
  shape: CropShape;
  aspectRatio: number | undefined;
  minWidth: number;
  minHeight: number;
  maxZoom: number;
  disabled: boolean;
  crop: Crop | null;
  /** The picture that the crop was made for. */
  cropFor: string | undefined;
  /** The picture's own size. */
  natural: Size | null;
  status: 'loading' | 'loaded' | 'error';
  /** Where the viewport's content lies in it. */
  box: CropRect;
  dragging: ResizeHandle | 'pan' | null;
};

// The same record stays the same crop, or each render of its owner would count as a change.
const completed = new WeakMap<GivenCrop, Crop>();

function completedOf(given: GivenCrop) {
  const crop = completed.get(given) ?? complete(given);
  completed.set(given, crop);
  return crop;
}

function settingsOf(options: CropperOptions) {
  const { aspectRatio = 0, minWidth = 1, minHeight = 1, maxZoom = 10 } = options;
  return {
    src: options.src,
    mode: options.mode === 'frame' ? ('frame' as const) : ('box' as const),
    shape: options.shape === 'circle' ? ('circle' as const) : ('rectangle' as const),
    aspectRatio: aspectRatio > 0 ? aspectRatio : undefined,
    minWidth: Math.max(1, minWidth),
    minHeight: Math.max(1, minHeight),
    maxZoom: Math.max(1, maxZoom),
    disabled: options.disabled ?? false,
  };
}

export function createCropperState(options: CropperOptions): CropperState {
  const given = options.crop ?? options.defaultCrop;
  return {
    ...settingsOf(options),
    crop: given ? completedOf(given) : null,
    cropFor: options.src,
    natural: null,
    status: 'loading',
    box: { left: 0, top: 0, width: 0, height: 0 },
    dragging: null,
  };
}

export const syncCropper = (options: CropperOptions): Partial<CropperState> => ({
  ...settingsOf(options),
  ...(options.crop && { crop: completedOf(options.crop) }),
});

/** The picture and its crop, once both are there. */
export function pictureOf({ status, natural, crop }: CropperState) {
  return status === 'loaded' && natural && crop ? { natural, crop } : undefined;
}

export const isReady = ({ status }: CropperState) => status === 'loaded';
export const isInert = (state: CropperState) => state.disabled || !isReady(state);

export const limitsOf = ({ aspectRatio, minWidth, minHeight, maxZoom }: CropperState) =>
  ({ aspect: aspectRatio, minWidth, minHeight, maxZoom }) satisfies CropLimits;

let last: { state: CropperState; layout: CropLayout | undefined } | undefined;

/** Every part asks for it on each change. Nothing while there is no picture, or no room for it. */
export function layoutIn(state: CropperState): CropLayout | undefined {
  if (last?.state !== state) last = { state, layout: makeLayout(state) };
  return last.layout;
}

function makeLayout(state: CropperState) {
  const picture = pictureOf(state);
  const { box, mode, aspectRatio } = state;
  if (!picture || !box.width || !box.height) return undefined;
  return layoutOf(picture.natural, picture.crop, box, mode, aspectRatio);
}

/** The sizes that the selection can take. */
export function sizeBounds(state: CropperState) {
  const picture = pictureOf(state);
  if (!picture) return undefined;
  const shown = shownSize(picture.natural, picture.crop);
  return { shown, least: smallest(shown, limitsOf(state)) };
}

/** What whoever renders a part gets to see. */
export function cropperState(state: CropperState) {
  const { crop, natural, status, dragging, mode, shape, disabled } = state;
  return {
    crop,
    zoom: crop && natural ? zoomOf(natural, crop) : 1,
    loading: status === 'loading',
    error: status === 'error',
    dragging: dragging !== null,
    mode,
    shape,
    disabled,
  };
}
