/*
 * Checks that a line being read is found again after its row's words change: `textBelow` notes it
 * first, and `movedBy` then tells how far it went.
 */
import { expect, test } from 'vitest';
import { movedBy, textBelow } from '#weftkit/core/foundation/lists/long-list/read-text.ts';
import { placeHtml } from '#weftkit/testing/place.ts';

const HEIGHT = 20;

// In the third case "three" and "four" are gone, while "two" stands one line above its old place
// and two below, so the nearer gives -1.
test.each([
  { name: 'in the place of the next one', next: ['new', 'one', 'two', 'three'], moved: 1 },
  { name: 'where it was, whatever follows', next: ['one', 'two', 'new', 'three'], moved: 0 },
  { name: 'as the nearest of those alike', next: ['two', 'new', 'one', 'two'], moved: -1 },
  { name: 'where it was, rewritten', next: ['one', 'other', 'lines', 'now'], moved: 0 },
])('the line being read is found again $name', ({ next, moved }) => {
  const line = (text: string) => `<p style="height:${HEIGHT}px;margin:0">${text}</p>`;
  const lines = ['one', 'two', 'three', 'four'].map(line).join('');
  const row = placeHtml(`<div style="display:contents">${lines}</div>`);
  const read = textBelow(row, row.getBoundingClientRect().top + HEIGHT);
  // The elements stay, and get other words.
  for (const [at, element] of row.querySelectorAll('p').entries()) {
    (element.firstChild as Text).data = next[at] ?? '';
  }
  expect(movedBy(read, row)).toBe(moved * HEIGHT);
});
