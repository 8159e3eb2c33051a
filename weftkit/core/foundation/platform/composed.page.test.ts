/*
 * Checks that focus, containment and lookups follow what is shown on the page, through a shadow
 * root and its slot.
 */
import { expect, test } from 'vitest';
import {
  activeElement,
  composedClosest,
  composedContains,
  composedHops,
} from '#weftkit/core/foundation/platform/composed.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('shadow roots and slots are seen through', () => {
  // The button stays a child of the host in the document, but is shown in the slot inside the
  // form.
  const place = placeHtml('<section><div id="host"><button>Go</button></div></section>');
  const host = find(place, '#host');
  const button = find(place, 'button');
  const root = host.attachShadow({ mode: 'open' });
  root.innerHTML = '<form><slot></slot><input></form>';
  const form = find(root, 'form');
  const slot = find(root, 'slot');

  expect(composedHops(button)).toEqual([button, slot, host]);
  expect(composedContains(form, button)).toBe(true);
  // The host stands around the form, so none of its hops lies within it.
  expect(composedContains(form, host)).toBe(false);
  expect(composedContains(place, form.firstChild)).toBe(true);
  // The search starts from the button's text, which has no `closest` of its own, and finds the
  // form by way of the slot.
  expect(composedClosest(button.firstChild ?? button, 'form')).toBe(form);
  expect(composedClosest(find(root, 'input'), 'section')).toBe(place.firstElementChild);

  find(root, 'input').focus();
  expect(activeElement()).toBe(find(root, 'input'));
});
