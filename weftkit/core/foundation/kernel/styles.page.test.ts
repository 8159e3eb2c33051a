/*
 * Checks in a real page that inline styles can be taken back and where written rules end up.
 * Without a nonce they go into adopted sheets, with one into style elements in the head.
 */
import { expect, test } from 'vitest';
import { setStyle, writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('a style goes back to what it was, unless somebody else wrote it since', () => {
  const element = find(placeHtml('<p style="color: red !important"></p>'), 'p');
  const restore = setStyle(element, 'color', 'blue');
  const restoreWidth = setStyle(element, 'width', '10px');
  expect(element.style.color).toBe('blue');
  restore();
  // Read from the attribute, because `style.color` would give the value without its priority.
  expect(element.getAttribute('style')).toContain('color: red !important');

  element.style.width = '20px';
  // The width is now 20px and not the 10px written, so restoring leaves it alone.
  restoreWidth();
  expect(element.style.width).toBe('20px');
});

test('rules are written once for a document, below those of the page', () => {
  const element = find(placeHtml('<p data-place="test"></p>'), 'p');
  const sheets = document.adoptedStyleSheets.length;
  writeStyle(document, 'weftkit-test', '[data-place=test] { color: rgb(1, 2, 3) }');
  writeStyle(document, 'weftkit-test', '[data-place=test] { color: rgb(3, 2, 1) }');
  expect(getComputedStyle(element).color).toBe('rgb(3, 2, 1)');
  expect(document.adoptedStyleSheets).toHaveLength(sheets + 1);

  const page = document.createElement('style');
  // A bare `p` is less specific than the attribute selector, yet it wins, since rules outside any
  // layer beat layered ones.
  page.textContent = 'p { color: rgb(9, 9, 9) }';
  element.append(page);
  expect(getComputedStyle(element).color).toBe('rgb(9, 9, 9)');
});

test('a page with a nonce gets style elements that carry it', () => {
  const frame = document.createElement('iframe');
  placeHtml('').append(frame);
  const doc = frame.contentDocument;
  if (!doc) throw new Error('No document');
  // The nonce is looked up once for each document and remembered, so the meta element has to be
  // there before the first write.
  doc.head.innerHTML = '<meta property="csp-nonce" nonce="abc"><style></style>';

  writeStyle(doc, 'weftkit-one', 'p { color: red }');
  writeStyle(doc, 'weftkit-two', 'p { color: red }');
  writeStyle(doc, 'weftkit-one', 'p { color: blue }');
  const styles = Array.from(doc.querySelectorAll('style'));
  // The first style goes to the front of the head, the second after it, and the page's own stays
  // last.
  expect(styles.map(({ id, nonce }) => [id, nonce])).toEqual([
    ['weftkit-one', 'abc'],
    ['weftkit-two', 'abc'],
    ['', ''],
  ]);
  expect(styles[0]?.textContent).toContain('blue');
  expect(doc.adoptedStyleSheets).toHaveLength(0);
});
