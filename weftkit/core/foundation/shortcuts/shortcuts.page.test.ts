/*
 * Presses real keys against fresh sets of shortcuts and records which handlers ran, in order. The
 * first test follows one set while a scope is switched and an entry removed; the second moves the
 * focus between fields. Each ends with `destroy`, which drops the set's listener on the document.
 */
import { expect, test } from 'vitest';
import { layers } from '#weftkit/core/foundation/popups/layers/layers.ts';
import { createShortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';
import { holdKey, pressKeys } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('a key press runs the latest shortcut that may run', async () => {
  const left = countLeftovers();
  // A set of its own keeps these entries out of the page-wide `shortcuts`.
  const shortcuts = createShortcuts();
  const ran: string[] = [];
  const add = (name: string, keys: string, options = {}) =>
    shortcuts.register(keys, () => ran.push(name), options);
  add('first', 'mod+k', { description: 'Search' });
  const second = add('second', 'mod+k');
  add('scoped', 'mod+k', { scope: 'editor' });
  add('never', 'mod+k', { when: () => false });
  add('repeated', 'j', { repeat: true });
  add('once', 'x');
  // Keys that resolve to nothing match no press and stay out of `list`.
  shortcuts.register(
    () => undefined,
    () => ran.push('nothing'),
  );

  await pressKeys('Control+k');
  shortcuts.setScope('editor', true);
  await pressKeys('Control+k');
  shortcuts.setScope('editor', false);
  second();
  // The second call finds the entry already gone, so it changes nothing.
  second();
  // Two repeats follow the first press, so `j` runs three times, but `x` once because it lacks
  // `repeat`.
  for (const key of ['j', 'x']) await (await holdKey(key, 2))();
  await pressKeys('Control+k', 'Control+Shift+k');
  expect(ran).toEqual(['second', 'scoped', 'repeated', 'repeated', 'repeated', 'once', 'first']);
  expect(
    shortcuts
      .list()
      .map(({ keys, ariaKeyshortcuts, description }) => [keys, ariaKeyshortcuts, description]),
  ).toEqual([
    ['mod+k', 'Control+K', 'Search'],
    ['j', 'J', undefined],
    ['x', 'X', undefined],
  ]);
  shortcuts.destroy();
  expect(left().listeners).toBe(0);
});

test('while somebody types, only keys that type nothing run shortcuts', async () => {
  const shortcuts = createShortcuts();
  const ran: string[] = [];
  for (const keys of ['j', 'mod+j', 'F6']) shortcuts.register(keys, () => ran.push(keys));
  shortcuts.register('F7', () => ran.push('F7'), { allowInInput: true });
  const place = placeHtml('<input><input type="checkbox"><p contenteditable></p>');
  for (const selector of ['input', 'p']) {
    find(place, selector).focus();
    await pressKeys('j', 'Control+j', 'F6', 'F7');
  }
  // `F6` is skipped like `j`, having no command modifier, while `allowInInput` lets `F7` through.
  // `splice(0)` also empties the record for the checkbox, which doesn't count as typing.
  expect(ran.splice(0)).toEqual(['mod+j', 'F7', 'mod+j', 'F7']);
  find(place, '[type=checkbox]').focus();
  await pressKeys('j');
  expect(ran).toEqual(['j']);
  shortcuts.destroy();
  expect(layers.stack).toEqual([]);
});
