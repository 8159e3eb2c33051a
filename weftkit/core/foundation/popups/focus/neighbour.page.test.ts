/*
 * Checks who takes over from an element that was disabled, hidden, removed or replaced. Each test
 * builds a small page and takes a path with `pathOf` while the element still stands. Then it
 * changes the page and asks `neighbourOf`, which has to work from that path, since a removed
 * element no longer knows its siblings.
 */
import { expect, onTestFinished, test } from 'vitest';
import { registerPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { neighbourOf, pathOf } from '#weftkit/core/foundation/popups/focus/neighbour.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

/**
 * The button keeps its parents when its row is removed, so the path breaks at the `li`, not at the
 * button.
 */
const row = (id: string) => `<li id="row-${id}"><b><button id="${id}"></button></b></li>`;

test.each([
  { name: 'one that can no longer be used: the next', change: 'b:disabled', found: 'c' },
  { name: 'the last one, hidden: the one before', change: 'c:hidden', found: 'b' },
  { name: 'a deleted row: the next', change: 'row-b:remove', found: 'c', strict: 'c' },
  { name: 'the last row: the one before', change: 'row-c:remove', found: 'b', strict: 'b' },
  {
    name: 'the only ones: what follows the list',
    change: 'list:empty',
    found: 'after',
  },
  { name: 'a row that is being replaced', change: 'row-b:replace', found: 'c', strict: undefined },
])('in place of $name', ({ change, found, ...rest }) => {
  const place = placeHtml(`<button id="before"></button>
    <ul id="list">${row('a')}${row('b')}${row('c')}</ul>
    <div id="popup"><button id="inside"></button></div><button id="after"></button>`);
  const [id = '', what] = change.split(':');
  const changed = find(place, `#${id}`);
  // `row-b` gives `b`, so the path starts at the button even where the whole row changes.
  const path = pathOf(find(place, id === 'list' ? '#b' : `#${id.at(-1)}`));
  if (what === 'remove') changed.remove();
  else if (what === 'empty') changed.replaceChildren();
  else if (what === 'replace') changed.replaceWith(document.createElement('li'));
  else changed.setAttribute(what ?? '', '');

  const popup = find(place, '#popup');
  expect(neighbourOf(path, popup)?.id).toBe(found);
  // Asks for the key, not its value: the replaced row expects undefined, since a new `li` fills
  // the gap.
  if ('strict' in rest) expect(neighbourOf(path, popup, true)?.id).toBe(rest.strict);
});

test('a notice takes the place of nothing', () => {
  const place = placeHtml(`<button id="a"></button><button id="b"></button>
    <ol><button id="undo"></button></ol>`);
  onTestFinished(bindPersistentLayer(find(place, 'ol')));
  const path = pathOf(find(place, '#b'));
  find(place, '#b').remove();
  // `undo` comes after the gap, but a persistent layer holds it, so the search turns back to `a`.
  expect(neighbourOf(path)?.id).toBe('a');
});

test.each([
  { gone: 'a', found: 'b' },
  { gone: 'b', found: 'a' },
])('$found takes the place of $gone, which goes with its popup', ({ gone, found }) => {
  const place = placeHtml(`<button id="a"></button><button id="b"></button>`);
  const popup = document.createElement('div');
  find(place, `#${gone}`).after(popup);
  // Registered before the path is taken, so `pathOf` looks past the popup to the other button.
  // Otherwise the popup would be noted as a sibling, and the strict search would fail once it's
  // gone.
  onTestFinished(registerPopupElement(popup));
  const path = pathOf(find(place, `#${gone}`));
  find(place, `#${gone}`).remove();
  popup.remove();
  expect(neighbourOf(path, popup, true)?.id).toBe(found);
});
