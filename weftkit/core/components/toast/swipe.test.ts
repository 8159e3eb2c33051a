/*
 * Checks the geometry of toast swipes without a pointer or a page. One table covers the directions
 * that a placement and writing direction allow. The other sends a movement through axis, offset
 * and outcome, in the order of a real drag, for a toast that can leave down or right.
 */
import { expect, test } from 'vitest';
import {
  swipeAxis,
  swipeDirections,
  swipeOffset,
  swipeOutcome,
} from '#weftkit/core/components/toast/swipe.ts';

test.each([
  { at: ['bottom', 'end', false], leaves: ['down', 'right'] },
  { at: ['top', 'end', true], leaves: ['up', 'left'] },
  { at: ['bottom', 'start', false], leaves: ['down', 'left'] },
  { at: ['bottom', 'start', true], leaves: ['down', 'right'] },
  { at: ['top', 'center', false], leaves: ['up'] },
] as const)('toasts at $at leave $leaves', ({ at, leaves }) => {
  const [side, align, rtl] = at;
  expect(swipeDirections(side, align, rtl)).toEqual(leaves);
});

/** Where a toast at the bottom end is drawn, and the direction that it goes off in. */
function swipe(to: { x: number; y: number }, speed = { x: 0, y: 0 }) {
  const axis = swipeAxis(to);
  if (!axis) return undefined;
  const { x, y } = swipeOffset(to, axis, ['down', 'right']);
  return [x.toFixed(1), y.toFixed(1), swipeOutcome(to, speed, axis, ['down', 'right'])];
}

// The cases sit around the thresholds. A movement of (5, 5) is about 7.1 px long, under the slop
// of 8, so it has no axis yet. A flick of exactly 8 px doesn't count, as it must go further than
// the slop. Equal distances, as in (50, 50), go to the vertical axis. Pulling 50 px inwards moves
// the toast by only 4 × ln(1 + 50 / 4), about 10.4 px.
test.each([
  { name: 'a hand that trembles', to: { x: 5, y: 5 }, shown: undefined },
  { name: 'a slow pull', to: { x: 30, y: 9 }, shown: ['30.0', '0.0', undefined] },
  { name: 'a flick', to: { x: 30, y: 9 }, speed: 0.5, shown: ['30.0', '0.0', 'right'] },
  { name: 'a flick on the spot', to: { x: 8, y: 0 }, speed: 2, shown: ['8.0', '0.0', undefined] },
  { name: 'a flick back', to: { x: 30, y: 0 }, speed: -2, shown: ['30.0', '0.0', undefined] },
  { name: 'a long pull', to: { x: 40, y: 0 }, shown: ['40.0', '0.0', 'right'] },
  { name: 'a pull aside and down', to: { x: 50, y: 50 }, shown: ['0.0', '50.0', 'down'] },
  { name: 'a pull inwards', to: { x: -50, y: 0 }, shown: ['-10.4', '0.0', undefined] },
])('$name', ({ to, speed = 0, shown }) => {
  expect(swipe(to, { x: speed, y: 0 })).toEqual(shown);
});
