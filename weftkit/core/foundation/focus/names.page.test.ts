/*
 * Checks names, roles and spoken announcements on real elements in a page. Each name is compared
 * twice, with the expected text and with what `heard` reports, so the kit's own computation can't
 * drift from it unnoticed. The announcement test depends on the order of its calls, since later
 * texts replace pending ones.
 */
import { expect, test } from 'vitest';
import { accessibleName, roleOf } from '#weftkit/core/foundation/focus/accessible-name.ts';
import { announce, prepareAnnouncements } from '#weftkit/core/foundation/focus/announce.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

test.each([
  [
    'Save all',
    '<button id="it"><svg><title>Save</title></svg><span style="display: block">all</span></button>',
  ],
  [
    'Total 12 €',
    '<p id="a" hidden>Total <b hidden>12</b></p><i id="b" aria-label="€">x</i><div id="it" role="group" aria-labelledby="a gone b"></div>',
  ],
  ['Mute sounds', '<label>Mute <input id="it" type="checkbox"> sounds</label>'],
  ['Plum', '<a id="it" href="#x"><img alt="Plum"></a>'],
  ['Reply', '<button id="it" aria-label="Reply">x</button>'],
  [
    'Cut Ctrl X',
    '<div id="it" role="menuitem">Cut<kbd style="display: inline-flex">Ctrl</kbd><kbd style="display: inline-flex">X</kbd><i aria-hidden="true">!</i></div>',
  ],
  ['More', '<button id="it" title="More"><svg></svg></button>'],
  ['', '<div id="it">Only text</div>'],
])('an element is called "%s", as the browser calls it', async (name, html) => {
  const element = find(placeHtml(html), '#it');
  expect(accessibleName(element)).toBe(name);
  // A plain `div` may yield no name at all, which counts as an empty one here.
  expect((await heard(element))?.name ?? '').toBe(name);
});

test('a written role wins over the one of the tag', () => {
  const place = placeHtml(
    '<a href="#x" role="tab button"></a><a></a><input type="checkbox" switch>',
  );
  // Only the first word of `role` counts, a link needs `href`, and the switch selector has to come
  // before the plain checkbox one, which matches too.
  expect([...place.children].map(roleOf)).toEqual(['tab', '', 'switch']);
});

test('announcements are spoken, also twice, the last of several', async () => {
  const said = hearAnnouncements();
  prepareAnnouncements(document);
  announce('1 result');
  announce('No results');
  announce('Connection lost', { priority: 'assertive' });
  announce('');
  // The second polite text cancels the timer of the first, while the assertive one has its own.
  // The empty text returns early and cancels nothing.
  await expect.poll(() => said.toSorted()).toEqual(['Connection lost', 'No results']);

  announce('No results');
  await expect.poll(() => said).toHaveLength(3);
  // Repeated calls reuse the two regions of the document.
  expect(document.querySelectorAll('[data-weftkit-announcer]')).toHaveLength(2);
});
