/*
 * Checks the crop geometry with plain numbers and no DOM, on one picture of 400 by 300. Crops are
 * completed by `at` and compared as rounded `[x, y, width, height]` lists, so the expected values
 * can be worked out by hand. Turns and mirrorings are checked by asking which pixel shows at a
 * corner, which doesn't depend on how the crop stores them.
 */
import { expect, test } from 'vitest';
import {
  type CropLimits,
  complete,
  fitCrop,
  flipCrop,
  initialCrop,
  layoutOf,
  resizeCrop,
  rotateCrop,
  zoomCrop,
  zoomOf,
} from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import { resizeBox } from '#weftkit/core/foundation/direct-manipulation/resize.ts';
import { type Crop, shownSize } from '#weftkit/core/foundation/image/crop.ts';

const PHOTO = { width: 400, height: 300 };
const SQUARE: CropLimits = { aspect: 1, minWidth: 1, minHeight: 1, maxZoom: 10 };
/**
 * Without a ratio, width and height may change independently.
 */
const FREE: CropLimits = { ...SQUARE, aspect: undefined };
const at = (x: number, y: number, width: number, height: number, rest: Partial<Crop> = {}) =>
  complete({ x, y, width, height, ...rest });
const sides = ({ x, y, width, height }: Pick<Crop, 'x' | 'y' | 'width' | 'height'>) =>
  [x, y, width, height].map(Math.round);

// In the first case the width grows to 130 and the ratio of 2 makes the height 65. The extra 15 is
// shared above and below, so y is -7.5, which `Math.round` turns into -7. In the second the right
// edge stays at 100 and the least width of 10 puts x at 90.
test.each([
  { name: 'with a ratio stays centred', handle: 'e', by: [30, 0], to: [0, -7, 130, 65], aspect: 2 },
  { name: 'past its other edge stops', handle: 'w', by: [300, 0], to: [90, 0, 10, 50] },
  { name: 'moves only to the bounds', handle: 'move', by: [900, -900], to: [100, -50, 100, 50] },
  { name: 'by a corner follows both ways', handle: 'nw', by: [-20, -30], to: [-20, -30, 120, 80] },
] as const)('a box $name', ({ handle, by: [dx, dy], to, ...limits }) => {
  const bounds = { left: -100, top: -50, right: 200, bottom: 150 };
  const box = { x: 0, y: 0, width: 100, height: 50 };
  const next = resizeBox(box, handle, dx, dy, { bounds, min: { width: 10, height: 5 }, ...limits });
  expect(sides(next)).toEqual(to);
});

test('the first crop leaves some of the picture around it, or fills the frame', () => {
  // The box takes 80% of the shorter side, 240 of 300, and is centred: (400 - 240) / 2 is 80 and
  // (300 - 240) / 2 is 30. The frame takes all 300.
  expect(sides(initialCrop(PHOTO, SQUARE, 'box'))).toEqual([80, 30, 240, 240]);
  expect(sides(initialCrop(PHOTO, SQUARE, 'frame'))).toEqual([50, 0, 300, 300]);
});

test('a zoom keeps its point in place, and stops at its bounds', () => {
  const crop = at(50, 0, 300, 300);
  const near = zoomCrop(PHOTO, crop, 2, SQUARE, { x: 200, y: 150 });
  expect(sides(near)).toEqual([125, 75, 150, 150]);
  // A zoom below 1 stops at 1, where the crop is as large as the ratio allows.
  expect(sides(zoomCrop(PHOTO, near, 0.1, SQUARE))).toEqual([50, 0, 300, 300]);
  const most = zoomCrop(PHOTO, crop, 99, SQUARE);
  expect([most.width, zoomOf(PHOTO, most)]).toEqual([30, 10]);
  // Zoom 10 would make the crop 30 high, but the least height of 60 stops it earlier.
  expect(zoomCrop(PHOTO, crop, 99, { ...SQUARE, minHeight: 60 }).width).toBe(60);
});

test('a crop is moved and resized within the picture as it shows', () => {
  const turned = at(0, 0, 100, 100, { rotation: -90 });
  expect(shownSize(PHOTO, turned)).toEqual({ width: 300, height: 400 });
  // Turned, the picture shows as 300 by 400, so a crop of 100 by 100 gets no further than 200 and
  // 300.
  expect(sides(resizeCrop(PHOTO, turned, 'move', 900, 900, SQUARE))).toEqual([200, 300, 100, 100]);
  // The last argument keeps the ratio even though the limits have none: the larger pull, 60, sets
  // both sides.
  expect(sides(resizeCrop(PHOTO, turned, 'se', 60, 20, FREE, true))).toEqual([0, 0, 160, 160]);
  expect(sides(fitCrop(PHOTO, at(100, 0, 200, 100), { ...SQUARE, aspect: 2 }))).toEqual([
    100, 0, 200, 100,
  ]);
});

/** Which pixel of the picture shows at a corner of the crop, as the picture is drawn. */
function pixelAt(crop: Crop, x: number, y: number) {
  // Goes backwards from the screen to the picture: measures from the centre of the shown picture,
  // undoes the mirroring, then the rotation, and counts from the picture's own corner again.
  const shown = shownSize(PHOTO, crop);
  const mirrored = [
    (crop.x + x * crop.width - shown.width / 2) * (crop.flipX ? -1 : 1),
    (crop.y + y * crop.height - shown.height / 2) * (crop.flipY ? -1 : 1),
  ] as const;
  const angle = (-crop.rotation * Math.PI) / 180;
  const [across, down] = mirrored;
  return [
    across * Math.cos(angle) - down * Math.sin(angle) + PHOTO.width / 2,
    across * Math.sin(angle) + down * Math.cos(angle) + PHOTO.height / 2,
  ].map(Math.round);
}

test.each([
  { flipX: false, flipY: false },
  { flipX: true, flipY: false },
  { flipX: false, flipY: true },
  { flipX: true, flipY: true },
])('a turn shows the same part turned clockwise, mirrored $flipX $flipY', (flips) => {
  const crop = at(30, 20, 100, 60, flips);
  const turned = rotateCrop(PHOTO, crop, 1, FREE);
  // What was at the lower left is at the upper left now.
  expect(pixelAt(turned, 0, 0)).toEqual(pixelAt(crop, 0, 1));
  expect(pixelAt(turned, 1, 0)).toEqual(pixelAt(crop, 0, 0));
  // Compares without rounding, so turning there and back has to restore every field exactly.
  expect(rotateCrop(PHOTO, turned, -1, FREE)).toEqual(crop);
  for (const direction of ['horizontal', 'vertical'] as const) {
    const mirrored = flipCrop(PHOTO, turned, direction);
    // The upper left corner goes to the upper right in a horizontal flip, (1, 0), and to the lower
    // left in a vertical one, (0, 1).
    const across = direction === 'horizontal' ? 1 : 0;
    expect(pixelAt(mirrored, across, 1 - across)).toEqual(pixelAt(turned, 0, 0));
    expect(flipCrop(PHOTO, mirrored, direction)).toEqual(turned);
  }
});

test('a turn keeps to the ratio', () => {
  const wide = { ...SQUARE, aspect: 2 };
  // The centre (200, 150) becomes (150, 200) in the turned picture of 300 by 400. A ratio of 2
  // fits at most 300 by 150 there, so y is 200 - 75 = 125.
  const turned = rotateCrop(PHOTO, at(0, 50, 400, 200), 1, wide);
  expect(sides(turned)).toEqual([0, 125, 300, 150]);
});

// In the box the whole picture fits at a scale of 0.5, so the selection starts at 50 + 80 × 0.5 =
// 90. In the frame the selection fills the height of 150 and sets the scale, 150 / 240 = 0.625;
// the picture reaches beyond it, with its top at -30 × 0.625, about -19.
test.each([
  { mode: 'box', image: [50, 0, 200, 150], selection: [90, 15, 120, 120] },
  { mode: 'frame', image: [50, -19, 250, 188], selection: [100, 0, 150, 150] },
] as const)('lays out a $mode in its viewport', ({ mode, image, selection }) => {
  const box = { left: 50, top: 0, width: mode === 'box' ? 200 : 250, height: 150 };
  const layout = layoutOf(PHOTO, at(80, 30, 240, 240), box, mode, 1);
  const ofRect = ({ left, top, width, height }: typeof layout.image) =>
    [left, top, width, height].map(Math.round);
  expect([ofRect(layout.image), ofRect(layout.selection)]).toEqual([image, selection]);
});
