/*
 * Checks, against real elements, how an item gets its label and how an element finds its language.
 * Both read the DOM around them, so each test places HTML first and then changes it.
 */
import { expect, test } from 'vitest';
import { bindPageLocale, pageLocale, userLocale } from '#weftkit/core/foundation/text/locale.ts';
import { labelOf, textOf } from '#weftkit/core/foundation/text/typeahead.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('a label is what an item shows', () => {
  const item = find(
    placeHtml(`<div id="item" hidden>
      Save <b>all <i hidden>secret</i></b>
      <span aria-hidden="true">⌘S</span>
    </div>`),
    '#item',
  );
  expect(labelOf(item)).toBe('Save all');

  // Silences the item itself, which empties its text, so the label has to fall back on
  // `aria-label`.
  item.setAttribute('aria-hidden', 'true');
  item.setAttribute('aria-label', 'Everything');
  expect(textOf(item)).toBe('');
  expect(labelOf(item)).toBe('Everything');
});

test('an element speaks the language around it, once it is in the page', async () => {
  const place = placeHtml('<p lang="pt_br"><b></b></p><p lang="no such language"><i></i></p>');
  expect(pageLocale(find(place, 'b'))).toBe('pt-BR');
  expect(pageLocale(find(place, 'i'))).toBe(userLocale());

  const late = document.createElement('span');
  const told: (string | null)[] = [];
  // Bound while it's still outside the page. The language is told a microtask after it has been
  // put in, not during `append`.
  bindPageLocale(late, (locale) => told.push(locale));
  find(place, 'b').append(late);
  expect(told).toEqual([]);
  await Promise.resolve();
  expect(told).toEqual(['pt-BR']);
});
