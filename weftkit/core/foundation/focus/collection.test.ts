/*
 * Checks the arithmetic of keyboard movement on plain numbers, strings and records, with no page
 * involved. Keys become steps and steps become indexes; the other tests cover the tab stop, the
 * keys a text field holds on to, sorting and scrolling. The tests share no state, so their order
 * doesn't matter.
 */
import { expect, test } from 'vitest';
import {
  fieldKeepsKey,
  inOrder,
  moveIndex,
  radioStep,
  rovingStop,
  scrollToShow,
  stepFor,
} from '#weftkit/core/foundation/focus/collection.ts';

test.each([
  ['ArrowRight', 'horizontal', false, 1],
  ['ArrowRight', 'horizontal', true, -1],
  ['ArrowDown', 'horizontal', false, undefined],
  ['ArrowLeft', 'vertical', false, undefined],
  ['ArrowUp', 'vertical', true, -1],
  ['ArrowLeft', 'both', true, 1],
  ['ArrowDown', 'both', true, 1],
  ['End', 'vertical', false, 'last'],
  ['a', 'horizontal', false, undefined],
] as const)('%s in a %s collection, right to left: %s, steps %s', (key, orientation, rtl, step) => {
  expect(stepFor(key, orientation, rtl)).toBe(step);
});

test('radio buttons know no first and last', () => {
  expect(radioStep('Home', false)).toBeUndefined();
});

test('an index wraps or stays within', () => {
  expect(moveIndex(4, 1, 5, true)).toBe(0);
  // The remainder of -1 by 5 is -1 in JavaScript, so the count is added before a second remainder
  // gives 4.
  expect(moveIndex(0, -1, 5, true)).toBe(4);
  expect(moveIndex(4, 1, 5, false)).toBe(4);
  expect(moveIndex(2, 'last', 5, false)).toBe(4);
});

test('the tab stop keeps its item, then prefers, then takes the first that works', () => {
  const item = (key: string, disabled: boolean, focusable = true, preferred = false) => ({
    key,
    disabled,
    focusable,
    preferred,
  });
  const items = [
    item('a', true),
    item('b', false),
    item('c', false, true, true),
    item('d', false, false),
  ];

  expect(rovingStop(items, 'a')).toBe('a');
  // The remembered d can't take the focus and is filtered out first; then the preferred c beats b,
  // which is only earlier.
  expect(rovingStop(items, 'd')).toBe('c');
  expect(rovingStop(items.slice(0, 2))).toBe('b');
  expect(rovingStop(items.slice(0, 1))).toBe('a');
  expect(rovingStop([])).toBeNull();
});

test.each([
  { key: 'ArrowRight', caret: 3, kept: false },
  { key: 'ArrowLeft', caret: 3, kept: true },
  { key: 'ArrowLeft', caret: 3, rtl: true, kept: false },
  { key: 'ArrowLeft', caret: 0, kept: false },
  { key: 'ArrowLeft', caret: 0, end: 2, kept: true },
  { key: 'ArrowUp', caret: 1, kept: false },
  { key: 'Home', caret: 0, kept: true },
])('a field of three letters keeps $key at $caret: $kept', ({ key, caret, end, rtl, kept }) => {
  // Without an `end` the selection is a bare caret; with one, as in 0 to 2, an arrow is kept
  // because it collapses the selection.
  const field = { start: caret, end: end ?? caret, length: 3, rtl: !!rtl, usesUpDown: false };
  expect(fieldKeepsKey(key, field)).toBe(kept);
});

test('values follow an order, strangers last', () => {
  // Both x and y get place 3, the length of the order, and the stable sort leaves them as they
  // came.
  expect(inOrder(['x', 'c', 'a', 'y'], ['a', 'b', 'c'])).toEqual(['a', 'c', 'x', 'y']);
});

test.each([
  { start: 50, scroll: 42, name: 'above, with its margin' },
  { start: 5, scroll: 0, name: 'above, but never before the start' },
  { start: 120, scroll: 100, name: 'in sight' },
  { start: 190, scroll: 114, name: 'below' },
])('scrolling shows an item $name', ({ start, scroll }) => {
  // The view spans 100 to 200. An item at 190 ends at 190 + 20 + 4 = 214, so the scroll becomes
  // 214 - 100 = 114.
  expect(scrollToShow(100, 100, start, 20, 8, 4)).toBe(scroll);
});
