/*
 * Checks how a covered height is worked out from plain measures, then how it reaches elements
 * through one pair of shared viewport listeners. The zoom remembered for the window outlives a
 * call, so the order of the calls in the first test matters.
 */
import { expect, test } from 'vitest';
import { keyboardInset, trackKeyboard } from '#weftkit/core/foundation/platform/keyboard.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const full = { layoutHeight: 800, height: 800, width: 400, offsetTop: 0, scale: 1 };

test('only a keyboard makes an inset, not an enlarged page', () => {
  const inset = (measure: object) => keyboardInset(window, { ...full, ...measure });
  expect(inset({ height: 500 })).toBe(300);
  // What the visible part is shifted down by isn't covered: 800 - 120.6 - 500 leaves 179.4,
  // rounded to 179.
  expect(inset({ height: 500, offsetTop: 120.6 })).toBe(179);
  expect(inset({ height: 799.2 })).toBe(1);
  expect(inset({ height: 400, scale: 2 })).toBe(0);
  // A page that is always shown larger has keyboards, too.
  inset({ scale: 1.5 });
  expect(inset({ height: 500, scale: 1.5 })).toBe(300);
  // A full-height measure at scale 1 replaces the remembered 1.5, which would otherwise stay for
  // this window.
  inset({});
});

test('a keyboard that comes up is told to the styles, and one listener serves all', async () => {
  const place = placeHtml('<p></p><p></p>');
  const left = countLeftovers();
  const calls: string[] = [];
  const stops = [...place.querySelectorAll('p')].map((element) =>
    trackKeyboard(element, {
      before: () => calls.push('before'),
      after: () => calls.push('after'),
    }),
  );
  const { style } = find(place, 'p');
  expect(style.getPropertyValue('--keyboard-inset')).toBe('0px');
  // One for resize and one for scroll, however many elements follow.
  expect(left().listeners).toBe(2);

  const { visualViewport } = window;
  // An own property hides the inherited getter until it is deleted below.
  Object.defineProperty(visualViewport, 'height', { value: innerHeight - 250, configurable: true });
  visualViewport?.dispatchEvent(new Event('resize'));
  expect(style.getPropertyValue('--keyboard-inset')).toBe('250px');
  expect(find(place, 'p').hasAttribute('data-keyboard')).toBe(true);
  expect(calls).toEqual(['before', 'after', 'before', 'after']);
  Reflect.deleteProperty(visualViewport ?? {}, 'height');

  for (const stop of stops) stop();
  expect([left().listeners, find(place, 'p').outerHTML]).toEqual([0, '<p style=""></p>']);
});
