/*
 * Passes whole rules through `unwrapSelectors` and compares the resulting text, both for selectors
 * that lose their leading `:is()` and for those that must keep it.
 */
import { expect, test } from 'vitest';
import { unwrapSelectors } from '#scripts/plain-selectors.mjs';

test.each([
  { name: 'children', from: ':is(.a > *)[data-b]:first-child', to: '.a>[data-b]:first-child' },
  { name: 'children of children', from: ':is(:is(.a > *) > *)::before', to: '.a>*>:before' },
  { name: 'a group', from: ':is(:where(.a):hover .b)', to: ':where(.a):hover .b' },
  // Here it would match other elements, or weigh less.
  { name: 'no alternatives', from: ':is(.a, #b) .c', to: ':is(.a,#b) .c' },
  { name: 'nothing further in', from: '.a :is(.b .c)', to: '.a :is(.b .c)' },
  { name: 'nothing inside others', from: '.a:has(:is(.b .c))', to: '.a:has(:is(.b .c))' },
])('a selector is unwrapped: $name', ({ from, to }) => {
  // The output is minified as well, which is why `to` has no spaces around `>` and `::before`
  // comes out as `:before`.
  expect(new TextDecoder().decode(unwrapSelectors(`${from} { top: 0 }`))).toBe(`${to}{top:0}`);
});
