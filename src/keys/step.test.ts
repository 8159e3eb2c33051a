/*
 * Checks `step` by a table: around both ends, from outside the list, and with nowhere else to go.
 */
import { expect, test } from 'vitest';
import { step } from '#src/keys/step.ts';

test.each([
  [['a', 'b', 'c'], 'c', 1, 'a'],
  [['a', 'b', 'c'], 'a', -1, 'c'],
  [['a', 'b', 'c'], undefined, 1, 'a'],
  [['a', 'b', 'c'], 'elsewhere', -1, 'b'],
  [['a'], 'a', 1, undefined],
  [['a'], undefined, -1, 'a'],
  [[], 'a', 1, undefined],
] as const)('in %j, from %s by %d leads to %s', (ids, open, by, next) => {
  expect(step(ids, open, by)).toBe(next);
});
