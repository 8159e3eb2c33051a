/*
 * Checks where a step leads, as pure key arithmetic without a page. Each list is spelled as a
 * string, which `entriesOf` turns into entries. The table covers lists that loop and skip disabled
 * options, the last test one that does neither.
 */
import { expect, test } from 'vitest';
import type { ListStep } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { stepThrough } from '#weftkit/core/foundation/lists/engine/step-through.ts';

/** Letters are keys, upper case is disabled. */
const entriesOf = (keys: string) =>
  [...keys].map((key) => ({ key, value: key, label: key, disabled: key !== key.toLowerCase() }));

/**
 * From the disabled B in "aBcd", one enabled option lies before it among the stops a, c, d. A step
 * forward starts at index 0 and reaches c; a step back starts at index 1 and reaches a.
 */
const cases: { list: string; from: string | null; step: ListStep; to: string | undefined }[] = [
  { list: 'abc', from: 'a', step: 1, to: 'b' },
  { list: 'abc', from: 'c', step: 1, to: 'a' },
  { list: 'abc', from: 'a', step: -1, to: 'c' },
  { list: 'abc', from: 'b', step: 10, to: 'c' },
  { list: 'abc', from: 'c', step: 10, to: 'c' },
  { list: 'abc', from: 'b', step: 'first', to: 'a' },
  { list: 'abC', from: 'a', step: 'last', to: 'b' },
  { list: 'abc', from: null, step: 10, to: 'a' },
  { list: 'abc', from: null, step: -1, to: 'c' },
  { list: 'aBCd', from: 'a', step: 1, to: 'd' },
  { list: 'aBcd', from: 'B', step: 1, to: 'c' },
  { list: 'aBcd', from: 'B', step: -1, to: 'a' },
  { list: 'Abc', from: 'A', step: -1, to: 'c' },
  { list: 'abC', from: 'C', step: 1, to: 'a' },
  { list: 'AB', from: null, step: 1, to: undefined },
  { list: '', from: null, step: 'last', to: undefined },
];

test.each(cases)('in "$list", $step from $from leads to $to', ({ list, from, step, to }) => {
  // Although `loop` is on, a step of 10 from c stays at c: only single steps go round.
  const how = { loop: true, skipDisabled: true };
  expect(stepThrough(entriesOf(list), from, step, how)).toBe(to);
});

test('a list may end at its ends, and stop at disabled options', () => {
  const entries = entriesOf('abC');
  const step = (from: string, by: ListStep) =>
    stepThrough(entries, from, by, { loop: false, skipDisabled: false });
  // Here the disabled C is a stop like the others, and steps beyond either end stay where they
  // are.
  expect([step('b', 1), step('C', 1), step('a', -1)]).toEqual(['C', 'C', 'a']);
});
