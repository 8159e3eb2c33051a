/*
 * Writes attributes onto real elements and checks what ends up there when several writers share
 * one. The tests cover channels that take back their own writes, values that may or may not be
 * written over, and a field whose text was typed.
 */
import { expect, test } from 'vitest';
import { applyAttrs } from '#weftkit/core/foundation/kernel/write-attributes.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('a channel takes back what it wrote, and leaves others theirs', () => {
  const element = find(placeHtml('<p title="Mine" style="color: red"></p>'), 'p');
  applyAttrs(element, { hidden: '', 'data-open': '', style: 'width:10px;--size:1px' }, 'one');
  // The title is refused because no channel wrote 'Mine', so it isn't recorded for 'two' either.
  applyAttrs(element, { 'data-open': '', title: 'Theirs' }, 'two');
  expect(element.title).toBe('Mine');

  // Naming only `--size` takes back `hidden`, `data-open` and `width`; `color` was never recorded
  // for a channel and stays.
  applyAttrs(element, { style: '--size: 2px' }, 'one');
  applyAttrs(element, {}, 'two');
  expect(element.outerHTML).toBe('<p title="Mine" style="color: red; --size: 2px;"></p>');
});

test.each([
  { name: 'an id that the kit made', html: '<p id="weftkit-1">', kept: false, attribute: 'id' },
  { name: 'an id of the author', html: '<p id="pay">', kept: true, attribute: 'id' },
  {
    name: 'a label that the kit made',
    html: '<p aria-labelledby="weftkit-1 weftkit-2">',
    kept: false,
    attribute: 'aria-labelledby',
  },
  {
    name: 'a label of the author',
    html: '<p aria-labelledby="weftkit-1 pay">',
    kept: true,
    attribute: 'aria-labelledby',
  },
  { name: 'an attribute of the kit', html: '<p role="menu">', kept: false, attribute: 'role' },
])('writing over $name', ({ html, kept, attribute }) => {
  const element = find(placeHtml(html), 'p');
  const before = element.getAttribute(attribute);
  // The element has no record of any channel yet, so the name and the present value alone decide.
  // One foreign id among the labels is enough to keep them.
  applyAttrs(element, { [attribute]: 'weftkit-new' });
  expect(element.getAttribute(attribute)).toBe(kept ? before : 'weftkit-new');
});

test('a value reaches a field in which somebody typed', () => {
  const field = find(placeHtml('<input value="a">'), 'input');
  field.value = 'typed';
  // After typing, a new `value` attribute alone would leave 'typed' showing, so the property has
  // to be written too.
  applyAttrs(field, { value: 'b' });
  expect(field.value).toBe('b');
});
