import type { Box, Size } from '#weftkit/core/foundation/platform/box.ts';

/**
 * A part of a picture, in whole pixels of the image as it shows: turned by `rotation` first, and then
 * mirrored.
 */
export type Crop = Box & {
  /** Clockwise, in degrees; a multiple of 90. */
  readonly rotation: number;
  readonly flipX: boolean;
  readonly flipY: boolean;
};

/** The size of the image as it shows. */
export const shownSize = ({ width, height }: Size, { rotation }: Crop): Size =>
  rotation % 180 === 0 ? { width, height } : { width: height, height: width };
