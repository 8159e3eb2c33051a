/*
 * Checks that a collection gives its entries in document order, using lists placed in a page.
 * Entries are added out of order, and list() is read again after additions, moves and removals.
 * Nothing waits between a change and the next list(), so moves must be noticed within the same
 * task.
 */
import { expect, test } from 'vitest';
import { createOrder } from '#weftkit/core/foundation/kernel/order.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { placeHtml } from '#weftkit/testing/place.ts';

/** A page of groups with items, each known by its text. */
function placeGroups(...groups: string[]) {
  const html = groups.map((items) => `<ul>${items.replace(/\w+/g, '<li>$&</li>')}</ul>`).join('');
  const page = placeHtml(html);
  const entryOf = (key: string) => {
    const el = Array.from(page.querySelectorAll('li')).find((item) => item.textContent === key);
    if (!el) throw new Error(`No item "${key}"`);
    return { key, el };
  };
  return { page, entryOf };
}

const keysOf = (entries: readonly { key: string }[]) => entries.map(({ key }) => key).join(' ');

test('entries come in the order of the page, whatever comes, goes or moves', () => {
  const { page, entryOf } = placeGroups('a b', 'c', 'd e f');
  const order = createOrder<{ key: string; el: Element }>();
  for (const key of ['d', 'a', 'c']) order.add(entryOf(key));
  const list = order.list();
  expect(keysOf(list)).toBe('a c d');
  expect(order.list()).toBe(list);

  const remove = order.add(entryOf('b'));
  order.add(entryOf('f'));
  expect(keysOf(order.list())).toBe('a b c d f');

  // The last entry came after the others were in order, and brought a group of its own.
  const [first, , last] = page.children;
  if (first) last?.after(first);
  expect(keysOf(order.list())).toBe('c d f a b');

  // The second call finds its entry gone already and does nothing.
  remove();
  remove();
  first?.remove();
  expect(keysOf(order.list())).toBe('c d f');
  // Only b was removed. The entry a left the page but still counts, beside c, d and f.
  expect(order.size()).toBe(4);
});

test('a long list is in order, with and without much between its entries', () => {
  // Sixty entries pass the 16 from which list() walks the tree, with a budget of 60 * 32 = 1920
  // elements.
  const names = Array.from({ length: 60 }, (_, index) => `item${index}`);
  const { page, entryOf } = placeGroups(names.join(' '));
  const order = createOrder<{ key: string; el: Element }>();
  for (const name of names.toReversed()) order.add(entryOf(name));
  expect(keysOf(order.list())).toBe(names.join(' '));

  const [list] = page.children;
  // These 3000 land between the first two items and use up that budget, so the order must come
  // from comparing pairs.
  for (let count = 0; count < 3000; count++) list?.firstChild?.after(document.createElement('li'));
  expect(keysOf(order.list())).toBe(names.join(' '));
});

test('a replaced entry cannot take its successor away, and the last one ends all watching', () => {
  const left = countLeftovers();
  const { entryOf } = placeGroups('a b');
  const order = createOrder<{ key: string; el: Element }>();
  const removeOld = order.add(entryOf('a'));
  const removeNew = order.add({ key: 'a', el: entryOf('b').el });
  // The key already names the newer entry, so this late removal must leave it alone.
  removeOld();
  expect(order.list()).toHaveLength(1);
  removeNew();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
