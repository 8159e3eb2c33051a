/*
 * Places small pieces of HTML and compares the stops that the functions find with the ones
 * expected, by id and in order. One test also presses Tab through the same elements, so the
 * computed order is held against the browser's own. The last test changes the content of a bound
 * element step by step and waits for its `tabindex` to follow.
 */
import { expect, test } from 'vitest';
import {
  composedTabbables,
  nextTabbable,
  positiveTabStops,
  tabbables,
} from '#weftkit/core/foundation/focus/tab-order.ts';
import { bindTabStop } from '#weftkit/core/foundation/focus/tab-stop.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

const ids = (elements: readonly Element[]) => elements.map(({ id }) => id).join(' ');

// In the radio case `a` yields to the checked `b`. In the form, `c` and `d` both stay, since
// neither is checked, and `e` has no name and so is a group by itself.
test.each([
  {
    name: 'what is hidden, disabled or inert is none',
    html: `
      <input type="hidden" id="a"><button disabled id="b"></button>
      <fieldset disabled><button id="c"></button></fieldset>
      <div inert><button id="d"></button></div>
      <button style="visibility: hidden" id="e"></button>
      <div hidden><a href="#" id="f">f</a></div><div tabindex="-1" id="g"></div>
      <button id="stop"></button>`,
    stops: 'stop',
  },
  {
    name: 'of radio buttons, the checked one is',
    html: `
      <input type="radio" name="r" id="a"><input type="radio" name="r" checked id="b">
      <form><input type="radio" name="r" id="c"><input type="radio" name="r" id="d"></form>
      <input type="radio" id="e">`,
    stops: 'b c d e',
  },
  {
    name: 'a checked radio button that is disabled leaves it to the others',
    html: `
      <input type="radio" name="r" id="a"><input type="radio" name="r" checked disabled id="b">`,
    stops: 'a',
  },
])('tab stops: $name', ({ html, stops }) => {
  expect(ids(tabbables(placeHtml(html)))).toBe(stops);
});

test('shadow roots keep their own order, as the browser does', async () => {
  const place = placeHtml(`
    <button id="before"></button>
    <div id="host"><button id="light" slot="light"></button></div>
    <div id="skipped" tabindex="-1"></div>
    <button id="after" tabindex="0"></button>`);
  // Only the tree inside the host is sorted by index: `one` (1), `two` (2), then `plain` and the
  // slotted `light` as they stand. Outside, the host keeps its place between `before` and `after`.
  find(place, '#host').attachShadow({ mode: 'open' }).innerHTML = `
    <button id="plain"></button><button id="two" tabindex="2"></button>
    <slot name="light"></slot><button id="one" tabindex="1"></button>`;
  // A negative index on a host takes its whole shadow tree out of the order, so `no` is missing
  // below.
  find(place, '#skipped').attachShadow({ mode: 'open' }).innerHTML = '<button id="no"></button>';

  const stops = composedTabbables(place);
  expect(ids(stops)).toBe('before one two plain light after');

  stops[0]?.focus();
  for (const stop of stops.slice(1)) {
    await pressKeys('Tab');
    expect(focused()).toBe(stop);
  }
});

// The indexes 0, 3, 1, 3 belong to `b0` to `b3`. `b0` drops out, and the stable sort leaves `b1`
// before `b3`.
test('positive tab indexes go first, equal ones as they stand', () => {
  const place = placeHtml(
    [0, 3, 1, 3].map((index, at) => `<button id="b${at}" tabindex="${index}"></button>`).join(''),
  );
  expect(ids(positiveTabStops(tabbables(place), place))).toBe('b2 b1 b3');
});

test('what follows a trigger is neither in it nor in its popup', () => {
  const place = placeHtml(`
    <span id="trigger" tabindex="0"><button></button></span>
    <div id="popup"><button></button></div><button id="next"></button>`);
  const trigger = find(place, '#trigger button');
  expect(nextTabbable(trigger, find(place, '#popup'))?.id).toBe('next');
});

test('a scroll area is a tab stop only while nothing in it is one', async () => {
  const area = find(placeHtml('<div id="area">text</div>'), '#area');
  const { stop } = bindTabStop(area, () => true);
  const tabindex = () => area.getAttribute('tabindex');
  expect(tabindex()).toBe('0');

  // Observers report after the current script, so each change from here on is polled for.
  area.insertAdjacentHTML('beforeend', '<p><a href="#">link</a></p>');
  await expect.poll(tabindex).toBe(null);
  find(area, 'a').removeAttribute('href');
  await expect.poll(tabindex).toBe('0');
  // Without its `href` the link is focusable again only through this attribute.
  find(area, 'a').tabIndex = 0;
  await expect.poll(tabindex).toBe(null);
  find(area, 'p').remove();
  await expect.poll(tabindex).toBe('0');
  stop();

  // A `tabindex` that the page wrote itself is left alone.
  const authored = find(placeHtml('<div tabindex="5"></div>'), 'div > div');
  bindTabStop(authored, () => true).stop();
  expect(authored.tabIndex).toBe(5);
});
