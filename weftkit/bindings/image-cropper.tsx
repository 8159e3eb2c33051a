/*
 * Binds the image cropper to React: `createParts` takes a tag for each slot and returns the
 * components, so the zoom is an input while rotate and flip are buttons.
 */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { imageCropper } from '#weftkit/core/components/image-cropper/image-cropper.ts';

export const {
  Root: ImageCropper,
  Viewport: ImageCropperViewport,
  Image: ImageCropperImage,
  Selection: ImageCropperSelection,
  Grid: ImageCropperGrid,
  Handle: ImageCropperHandle,
  Zoom: ImageCropperZoom,
  Rotate: ImageCropperRotate,
  Flip: ImageCropperFlip,
} = createParts(imageCropper, {
  root: 'div',
  viewport: 'div',
  image: 'img',
  selection: 'div',
  grid: 'div',
  handle: 'div',
  zoom: 'input',
  rotate: 'button',
  flip: 'button',
});
