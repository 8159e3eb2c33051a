/*
 * Checks the arithmetic behind the motion code with plain numbers, without a page. Tables of
 * pointer samples go through a velocity tracker, the rubber band is held against its own inverse
 * and slope, and style strings are turned into a longest running time.
 */
import { expect, test } from 'vitest';
import { durationOf } from '#weftkit/core/foundation/motion/finished.ts';
import {
  rubberBand,
  rubberBandInverse,
  rubberBandSlope,
} from '#weftkit/core/foundation/motion/rubber-band.ts';
import { createVelocityTracker } from '#weftkit/core/foundation/motion/velocity.ts';

test.each([
  { name: 'one position', samples: [[0, 0]], speed: 0 },
  {
    name: 'two positions',
    samples: [
      [0, 0],
      [10, 20],
    ],
    speed: 2,
  },
  {
    name: 'a repeated time',
    samples: [
      [0, 0],
      [10, 20],
      [10, 500],
    ],
    speed: 2,
  },
  {
    name: 'what is long past',
    samples: [
      [0, 900],
      [100, 0],
      [110, 20],
    ],
    speed: 2,
  },
  {
    name: 'a steady pointer',
    samples: [
      [0, 0],
      [10, 10],
      [20, 20],
      [30, 30],
      [40, 40],
    ],
    speed: 1,
  },
  // Its speed at the end is twice the mean.
  {
    name: 'a pointer that speeds up',
    samples: [
      [0, 0],
      [10, 1],
      [20, 4],
      [30, 9],
      [40, 16],
    ],
    speed: 0.8,
  },
  {
    name: 'a pointer that turns back',
    samples: [
      [0, -16],
      [10, -9],
      [20, -4],
      [30, -1],
      [40, 0],
    ],
    speed: 0,
  },
  {
    name: 'a last step that comes late',
    samples: [
      [0, 0],
      [4, 20],
      [16, 40],
      [52, 60],
    ],
    speed: 1,
  },
  {
    name: 'a jump',
    samples: [
      [0, 0],
      [1, 900],
    ],
    speed: 8,
  },
  {
    name: 'a jump back',
    samples: [
      [0, 0],
      [1, -900],
    ],
    speed: -8,
  },
])('$name makes $speed pixels per millisecond', ({ samples, speed }) => {
  // Each sample is a time in milliseconds and a position in pixels. The two jumps show a limit:
  // 900 pixels in 1 millisecond count as 8, either way.
  const tracker = createVelocityTracker();
  for (const [time = 0, position = 0] of samples) tracker.add(time, position);
  const end = samples.at(-1)?.[0] ?? 0;

  expect(tracker.velocity(end)).toBeCloseTo(speed, 9);
  // A pointer that has rested for 41 milliseconds has no speed left, whatever came before.
  expect(tracker.velocity(end + 41)).toBe(0);
  tracker.reset();
  expect(tracker.velocity(end)).toBe(0);
});

test('a rubber band gives way, but never by its whole size', () => {
  // 1 - 1 / 1.55 is about 0.355; zero digits allow a difference of just under half a pixel.
  expect(rubberBand(200, 200)).toBeCloseTo(0.355 * 200, 0);
  expect(rubberBandInverse(rubberBand(200, 200), 200)).toBeCloseTo(200, 9);
  expect(rubberBand(1e9, 200)).toBeLessThan(200);
  // Without a cap just below the full size, the inverse would divide by zero here.
  expect(Number.isFinite(rubberBandInverse(200, 200))).toBe(true);
  expect([rubberBand(-5, 200), rubberBandInverse(0, 200), rubberBandSlope(0, 200)]).toEqual([
    0, 0, 1,
  ]);
  // The slope has to match the rise of the band over a tiny step.
  const step = 1e-6;
  const slope = (rubberBand(50 + step, 200) - rubberBand(50, 200)) / step;
  expect(rubberBandSlope(50, 200)).toBeCloseTo(slope, 6);
});

// In the first row the only delay repeats for the second duration: 300 + 50 is 350. In the last,
// 100 - 2000 is negative, and 0 is the least.
test.each([
  { transitionDuration: '150ms, 0.3s', transitionDelay: '50ms', longest: 350 },
  { animationDuration: '200ms', animationIterationCount: 'infinite', longest: 200 },
  { animationDuration: '0.1s, 0.2s', animationIterationCount: '5, 1', longest: 500 },
  { animationDuration: 'auto', transitionDuration: '0.1s', transitionDelay: '-2s', longest: 0 },
])('styles take at most $longest ms', ({ longest, ...style }) => {
  // Fills in what a row leaves out; the row's own values are spread last and win.
  const none = { transitionDuration: '0s', transitionDelay: '0s', animationDuration: '0s' };
  const still = { ...none, animationDelay: '0s', animationIterationCount: '1' };
  expect(durationOf({ ...still, ...style })).toBe(longest);
});
