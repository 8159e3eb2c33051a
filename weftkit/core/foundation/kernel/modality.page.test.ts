/*
 * Makes gestures in a browser page and checks what is told of them: the source of an event,
 * whether focus came from the keyboard, and the modality that an element shows. Each test places
 * its own markup and compares the answers in order. The order of the gestures matters, since an
 * answer can depend on the input before it.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  isFocusFromKeyboard,
  restoreFocus,
  sourceOf,
  trackModality,
} from '#weftkit/core/foundation/kernel/modality.ts';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

test('a click tells what the person pressed with, and so does a release', async () => {
  const button = find(placeHtml('<button>Save</button>'), 'button');
  const sources: string[] = [];
  const released: string[] = [];
  button.addEventListener('click', (event) => sources.push(sourceOf(event)));
  button.addEventListener('pointerup', (event) => released.push(sourceOf(event)));
  sourceOf();

  await press(button);
  await press(button, { by: 'touch' });
  await press(button, { by: 'pen' });
  await pressKeys('Enter', 'Space');
  button.click();
  expect(sources).toEqual(['mouse', 'touch', 'pen', 'keyboard', 'keyboard', 'programmatic']);
  // Enter and Space click the button without a pointer, as `click()` does, so six clicks come with
  // only three releases.
  expect(released).toEqual(['mouse', 'touch', 'pen']);
});

test('only the keyboard brings keyboard focus, not a modifier and not the kit', async () => {
  const page = placeHtml('<button>One</button><button>Two</button>');
  const [one, two] = page.querySelectorAll('button');
  if (!one || !two) throw new Error('No buttons');
  const seen: boolean[] = [];
  page.addEventListener('focusin', () => seen.push(isFocusFromKeyboard()));

  await press(one);
  await pressKeys('Shift');
  two.focus();
  await userEvent.tab({ shift: true });
  restoreFocus(two);
  // In order: the press on One, the script's focus on Two after Shift, Shift+Tab back to One, and
  // the restored focus on Two, which stays false although a key came last.
  expect(seen).toEqual([false, false, true, false]);
});

test('an element shows what its person uses, and a trembling hand changes nothing', async () => {
  const area = find(
    placeHtml('<div tabindex="0" style="width: 200px; height: 90px"></div>'),
    'div',
  );
  const release = trackModality(area, 'pointer');
  const modality = () => area.dataset.modality;
  const { x, y } = area.getBoundingClientRect();

  await hover({ x: x + 50, y: y + 50 });
  area.focus();
  await pressKeys('Control', 'a');
  expect(modality()).toBe('keyboard');
  // Two pixels from the last place keep `keyboard`; the next move, eight further, brings
  // `pointer`.
  await hover({ x: x + 52, y: y + 50 });
  expect(modality()).toBe('keyboard');
  await hover({ x: x + 60, y: y + 50 });
  expect(modality()).toBe('pointer');
  release();
  expect(modality()).toBeUndefined();
});
