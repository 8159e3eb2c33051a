/*
 * Checks that `dropIndex` finds each place from good and bad guesses, while rows of 10 pixels
 * count how often they are measured.
 */
import { expect, test } from 'vitest';
import { dropIndex } from '#weftkit/core/foundation/drag-and-drop/reorder.ts';

test('the place under the pointer is found from anywhere, by measuring few of many', () => {
  for (const count of [0, 1, 2, 7, 300]) {
    let measured = 0;
    const rows = Array.from({ length: count }, (_, index) => ({
      getBoundingClientRect() {
        measured++;
        return { top: index * 10, height: 10 };
      },
    })) as unknown as Element[];
    for (let place = 0; place <= count; place++) {
      for (const near of [0, place - 1, place, place + 1, count, count + 5]) {
        measured = 0;
        // For place 2, `y` is 20: below the middles 5 and 15, above 25.
        expect(dropIndex(rows, place * 10, Math.max(0, near))).toBe(place);
        expect(measured).toBeLessThan(Math.abs(place - near) <= 1 ? 5 : 20);
      }
    }
  }
});
