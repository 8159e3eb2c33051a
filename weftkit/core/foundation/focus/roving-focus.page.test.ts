/*
 * Drives a roving tab stop through real buttons, key presses and a store. The helper draws each
 * `tabindex` from the state, binds the buttons afterwards and hands back the releases, so tests
 * can look at the stop before binding, after it and after removal. Stops are read from the DOM,
 * which follows the store through a subscription.
 */
import { expect, test } from 'vitest';
import { moveIndex, radioStep } from '#weftkit/core/foundation/focus/collection.ts';
import {
  createRovingFocus,
  type RovingOptions,
} from '#weftkit/core/foundation/focus/roving-focus.ts';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

type State = { stop: string | null; value: string | null };
type Props = { disabled?: boolean };

/** Buttons named by their keys; a small "-" before a name disables it. */
async function createGroup(names: string, options: Partial<RovingOptions<State, Props>> = {}) {
  const store = createStore<State>({ stop: null, value: null });
  const roving = createRovingFocus<State, Props>(
    { store },
    {
      key: 'stop',
      disabled: (item) => !!item.props.disabled,
      preferred: (item) => item.key === store.get().value,
      ...options,
    },
  );
  const place = placeHtml('');
  const items = names.split(' ').map((name) => {
    const item = { key: name.replace('-', ''), props: { disabled: name.startsWith('-') } };
    const el = document.createElement('button');
    el.id = item.key;
    place.append(el);
    // Runs once before any binding, when the first eligible item claims the stop, and again after
    // each store change.
    const draw = () => el.setAttribute('tabindex', roving.tabIndex(store.get(), item));
    draw();
    store.subscribe(draw);
    el.addEventListener('keydown', (event) => roving.keydown(event, el));
    return { ...item, el };
  });
  const stops = () => items.filter(({ el }) => el.tabIndex === 0).map(({ key }) => key);
  const element = (key: string) => find(place, `#${key}`);
  // Has to be read before the binding below, which may write a stop to the store.
  const first = stops();
  // Items join in the order in which they render, not in that of the page.
  const leaves = new Map(items.toReversed().map((item) => [item.key, roving.bind(item.el, item)]));
  // Lets the queued check write the stop before a test goes on.
  await Promise.resolve();
  return { store, roving, element, stops, first, leaves };
}

test('one item shows the stop, before and after the first binding', async () => {
  const { first, stops } = await createGroup('-a b c');
  expect(first).toEqual(['b']);
  expect(stops()).toEqual(['b']);
});

test('arrows move the focus, and the stop stays with it', async () => {
  const { element, stops } = await createGroup('a -b c', { loop: () => true });
  await press(element('a'));
  await pressKeys('ArrowDown');
  expect(focused()?.id).toBe('b');
  // From b the keys lead to c, around to a and back around to c. ArrowRight does nothing in a
  // vertical group, nor does Home with Control, so c keeps the focus.
  await pressKeys('ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowRight', 'Control+Home');
  expect(focused()?.id).toBe('c');
  expect(stops()).toEqual(['c']);
  await pressKeys('Home');
  expect(stops()).toEqual(['a']);
});

test('without remembering, the stop follows what is preferred', async () => {
  const { store, roving, element, stops } = await createGroup('a b c', {
    remember: false,
    focusable: (item) => !item.props.disabled,
    // Replaces the default keys altogether: all four arrows move, while End gives no step and
    // leaves the focus alone.
    move: (event, { from, items, rtl }) => {
      const step = radioStep(event.key, rtl);
      return step && moveIndex(from, step, items.length, false);
    },
  });
  expect(stops()).toEqual(['a']);
  store.set({ value: 'c' });
  expect(stops()).toEqual(['c']);
  // Only computes an answer; the stop in the store stays on c.
  expect(roving.stopFor((item) => item.key === 'b')).toBe('b');
  expect(roving.stopFor((item) => item.key === 'gone')).toBeUndefined();

  roving.focus();
  await pressKeys('ArrowLeft', 'End');
  expect(focused()).toBe(element('b'));
  // The focus went from c to b, but without remembering, `focusin` writes nothing.
  expect(stops()).toEqual(['c']);
});

test('the stop follows a focused element to its new key, and leaves with a removed one', async () => {
  const { roving, element, leaves, store } = await createGroup('a b c');
  const b = element('b');
  b.focus();
  leaves.get('b')?.();
  await Promise.resolve();
  // The released button still has the focus, so the stop waits a task for its element to come
  // back.
  expect(store.get().stop).toBe('b');
  const leave = roving.bind(b, { key: 'b2', props: {} });
  // The same focused element under a new key takes the stop along at once, without waiting for the
  // queued check.
  expect(store.get().stop).toBe('b2');

  leave();
  // Nothing binds the element again this time, so a timer ends the wait and the stop falls to the
  // first enabled item.
  await expect.poll(() => store.get().stop).toBe('a');
  for (const release of leaves.values()) release();
  await Promise.resolve();
  // The stop was on a, which isn't focused, so nothing delays the check, and an empty group gives
  // null.
  expect(store.get().stop).toBeNull();
});
