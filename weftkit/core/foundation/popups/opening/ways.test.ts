/*
 * Checks the two shapes that let a pointer travel to a popup: the bridge between two boxes, and
 * the safe triangle towards a submenu. Both get plain coordinates, with y growing downwards, and
 * the clock is faked because the triangle ends after a rest.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Point } from '#weftkit/core/foundation/platform/box.ts';
import { bridgeBetween } from '#weftkit/core/foundation/popups/opening/bridge.ts';
import { createSafeArea } from '#weftkit/core/foundation/popups/opening/safe-area.ts';

const at = (x: number, y: number): Point => ({ x, y });
const box = (left: number, top: number, right: number, bottom: number) =>
  ({ left, top, right, bottom }) as DOMRect;

// With 4px of padding the trigger spans -4 to 24 across and -4 to 14 down, so (-4, 14) is exactly
// a corner and still counts. At x = 90 the upper edge of the bridge lies at about y = 25, which
// leaves (90, 10) outside.
test.each([
  { name: 'in the trigger', point: at(5, 5), on: true },
  { name: 'on the straight way', point: at(55, 45), on: true },
  { name: 'a little beside the trigger', point: at(-3, 5), on: true },
  { name: 'on its edge', point: at(-4, 14), on: true },
  { name: 'beside the way', point: at(90, 10), on: false },
  { name: 'under the trigger', point: at(5, 60), on: false },
])('the bridge to a popup further right: $name', ({ point, on }) => {
  expect(bridgeBetween(box(0, 0, 20, 10), box(100, 80, 200, 120))(point)).toBe(on);
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The safe area asks its target for nothing but this box.
 */
const submenu = { getBoundingClientRect: () => box(100, 0, 200, 100) } as Element;

// From (20, 20) the triangle reaches to (100, -8) and (100, 108). At x = 98 its lower edge is at
// about 105.8, so 104 is inside. Going back from x = 60 to 50 widens the gap from 40 to 50, more
// than the 1px allowed.
test.each([
  { name: 'across other items', way: [at(30, 25), at(60, 60)], safe: true },
  { name: 'past the corner by a little', way: [at(98, 104)], safe: true },
  { name: 'straight down', way: [at(20, 60)], safe: false },
  { name: 'and back', way: [at(60, 40), at(50, 40)], safe: false },
])('a pointer on its way to a submenu: $name', ({ way, safe }) => {
  const area = createSafeArea();
  area.start(at(20, 20), submenu);
  // Each call remembers its point for the next one, so all are fed in order and only the last
  // answer counts.
  expect(way.map((point) => area.contains(point, () => {})).at(-1)).toBe(safe);
  area.stop();
  expect(area.contains(at(60, 40), () => {})).toBe(false);
});

test('a pointer that rests on its way has arrived', () => {
  const area = createSafeArea();
  const rested: string[] = [];
  area.start(at(20, 20), submenu);
  area.contains(at(40, 30), () => rested.push('early'));
  // One millisecond short of the default rest; the next move starts the wait anew, so "early"
  // never runs.
  vi.advanceTimersByTime(299);
  area.contains(at(50, 30), () => rested.push('late'));
  vi.advanceTimersByTime(300);
  expect([rested, area.active(), area.contains(at(60, 30), () => {})]).toEqual([
    ['late'],
    false,
    false,
  ]);
});
