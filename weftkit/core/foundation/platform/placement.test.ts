/*
 * Runs the placement arithmetic on plain boxes, without a page. Most cases share one window, popup
 * and settings and change only what they are about; the later tests cover the arrow, the point a
 * popup grows from, and how sides and alignments turn with the text direction.
 */
import { expect, test } from 'vitest';
import {
  arrowOffset,
  computeArrow,
  computePlacement,
  transformOrigin,
} from '#weftkit/core/foundation/platform/placement.ts';
import { physicalAlign, physicalSide } from '#weftkit/core/foundation/platform/sides.ts';

const VIEWPORT = { x: 0, y: 0, width: 1000, height: 500 };
const SETTINGS = {
  side: 'bottom',
  align: 'start',
  sideOffset: 4,
  alignOffset: 0,
  collisionPadding: 8,
} as const;
const box = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });
const popup = { width: 200, height: 100 };

// With the padding, the room runs from 8 to 992 across and from 8 to 492 down. The flipped popup
// would end at 474 + 100 = 574 below, but fits above at 450 - 4 - 100 = 346. The 400px one
// overflows by 132 below and 212 above, so it stays. The covering one is first clamped to 392,
// then to 390, where it ends with its anchor.
test.each([
  {
    name: 'stands below its anchor',
    anchor: box(300, 100, 60, 20),
    gives: { x: 300, y: 124, side: 'bottom', available: { width: 984, height: 368 } },
  },
  {
    name: 'flips to where it fits',
    anchor: box(300, 450, 60, 20),
    gives: { x: 300, y: 346, side: 'top', available: { width: 984, height: 438 } },
  },
  {
    name: 'stays where it overflows less',
    anchor: box(300, 200, 60, 20),
    size: { width: 200, height: 400 },
    gives: { y: 224, side: 'bottom' },
  },
  {
    name: 'shifts into the window',
    anchor: box(950, 100, 40, 20),
    gives: { x: 792, side: 'bottom' },
  },
  {
    name: 'never lets go of an anchor that leaves the window',
    anchor: box(-300, 100, 40, 20),
    gives: { x: -260 },
  },
  {
    name: 'covers an anchor that leaves no room beside it',
    anchor: box(300, 10, 60, 480),
    gives: { y: 390, inside: true, available: { width: 984, height: 484 } },
  },
  {
    name: 'centers',
    anchor: box(300, 100, 60, 20),
    settings: { align: 'center', alignOffset: 5, side: 'right' },
    gives: { x: 364, y: 65, side: 'right' },
  },
  {
    name: 'begins at the right where lines do',
    anchor: box(300, 100, 60, 20),
    settings: { rtl: true },
    gives: { x: 160, align: 'start' },
  },
  {
    name: 'starts at the right where lines do',
    anchor: box(300, 100, 60, 20),
    settings: { rtl: true, side: 'start', align: 'end' },
    gives: { x: 364, y: 20, side: 'right' },
  },
] as const)('a popup $name', ({ anchor, gives, ...given }) => {
  // Cases without a size of their own take the shared popup.
  const { size = popup } = { size: undefined, ...given };
  const settings = { ...SETTINGS, ...('settings' in given ? given.settings : {}) };
  expect(computePlacement(anchor, size, VIEWPORT, settings)).toMatchObject(gives);
});

test('an arrow aims at the middle of the anchor, away from the corners', () => {
  expect(computeArrow(50, 200, 10, 6)).toEqual({ start: 45, clamped: false });
  // Centred on 3, the arrow would begin at -2; the padding of 6 holds it back, so it misses its
  // aim.
  expect(computeArrow(3, 200, 10, 6)).toEqual({ start: 6, clamped: true });
  expect(arrowOffset(199, 200, 6)).toBe(194);
});

test('a popup grows out of its anchor', () => {
  const anchor = box(300, 450, 60, 20);
  const placed = computePlacement(anchor, popup, VIEWPORT, { ...SETTINGS, align: 'center' });
  // The popup stands above, at x 230, so it grows from its bottom edge, below the anchor's middle:
  // 330 - 230 = 100.
  expect(transformOrigin(anchor, popup, placed)).toEqual({ x: 100, y: 100 });
});

test('sides and alignments follow the text only where it runs', () => {
  expect([
    physicalSide('start', true),
    physicalSide('end', true),
    physicalSide('top', true),
  ]).toEqual(['right', 'left', 'top']);
  // Beside an anchor, alignment runs down the page, where text direction changes nothing.
  expect(physicalAlign('left', 'start', true)).toBe('start');
  expect(physicalAlign('top', 'start', true)).toBe('end');
});
