/*
 * Runs the engine on real elements in a page, and checks what it lists, highlights, focuses and
 * scrolls to. `createList` ties a container, a store and an engine together, and its `add` renders
 * an item and registers it in one go. The tests then change the query in the store, or the
 * elements, and read the outcome from the engine, the store, `heard` or the focused element.
 * Labels are read, and lost highlights cleared, in microtasks, so tests that depend on either
 * await `settled` first.
 */
import { expect, test } from 'vitest';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { itemKey } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import {
  createFilteredListbox,
  type ListboxConfig,
} from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type { ItemProps } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * `config` is spread last, so a test can replace any default, such as `focus`, or hand in `items`
 * to list data instead of what is rendered. `heard` collects each key and index given to
 * `onHighlight`, unless a test brings its own.
 */
function createList(config: Partial<ListboxConfig> = {}) {
  // The tabindex lets a script focus the container, which is where the focus goes when the
  // highlighted item is lost.
  const place = placeHtml('<div tabindex="-1"></div>');
  const container = find(place, 'div');
  const store = createStore({ highlighted: null as string | null, query: '' });
  const heard: [string | null, number][] = [];
  const listbox = createFilteredListbox({
    store,
    focus: 'real',
    toKey: itemKey,
    query: () => store.get().query,
    filter: () => 'contains',
    skipDisabled: true,
    container: () => container,
    onHighlight: (key, index) => heard.push([key, index]),
    ...config,
  });
  /** Puts an item at the end, or before another one. */
  const add = (value: string, props: ItemProps = {}, before: Element | null = null) => {
    const element = document.createElement('div');
    element.tabIndex = -1;
    element.textContent = value;
    container.insertBefore(element, before);
    const release = listbox.register(value, element, () => ({ value, ...props }));
    // The element leaves the page before the release runs, so by then it no longer holds the
    // focus. The engine has to go by the highlighted key instead.
    const remove = () => {
      element.remove();
      release();
    };
    return { element, release, remove };
  };
  const keys = () => listbox.entries().map((entry) => entry.key);
  return { store, listbox, container, heard, add, keys };
}

/**
 * Microtasks run in the order they were queued, so awaiting this lets those that `register` and
 * its release have already queued finish first.
 */
const settled = () => Promise.resolve();

test('rendered items are listed in the order of the page, and filtered by what they show', () => {
  const { store, listbox, add, keys } = createList();
  const pear = add('Pear');
  add('Apple', {}, pear.element);
  add('Create', { pinned: true });
  add('x', { label: 'Grape', keywords: ['wine'], group: 'soft' });
  expect(keys()).toEqual(['Apple', 'Pear', 'Create', 'x']);
  // The same array, not just an equal one: as long as no input changes, the cached list is given
  // again.
  expect(listbox.entries()).toBe(listbox.entries());

  // Case doesn't matter: "Apple" and the label "Grape" contain "ap", "Pear" doesn't, and "Create"
  // stays because it is pinned.
  store.set({ query: 'AP' });
  expect(keys()).toEqual(['Apple', 'Create', 'x']);
  // Three rows are listed, but the pinned one isn't counted.
  expect(listbox.count()).toBe(2);
  expect([listbox.groupMatches('soft'), listbox.groupMatches('hard')]).toEqual([true, false]);
  store.set({ query: 'wine' });
  expect(keys()).toEqual(['Create', 'x']);
  // A "-" marks an item that the query hides; an empty text means that it shows.
  expect(listbox.listing()).toMatchObject({ Apple: '-', Pear: '-', x: '' });
});

test('a list without its item knows the label still', async () => {
  const { listbox, add, keys } = createList();
  const apple = add('Apple');
  // The label comes from the element's text, read in a microtask after registering. Removed any
  // sooner, the item would be remembered with an empty label.
  await settled();
  apple.remove();
  expect(keys()).toEqual([]);
  expect(listbox.find('Apple')).toMatchObject({ value: 'Apple', label: 'Apple', disabled: false });
  expect(listbox.find('Pear')).toBeUndefined();
});

test('pinned rows stand before or after the data, as they do in the page', () => {
  const data: ListData = ['Apple', 'Pear'];
  const { add, keys } = createList({ items: () => data });
  const apple = add('Apple');
  add('Create', { pinned: true });
  // Apple is the first option of the data, so its element divides the pinned rows: "All" stands
  // before it, "Create" after. Pear is listed though it was never rendered.
  add('All', { pinned: true }, apple.element);
  expect(keys()).toEqual(['All', 'Apple', 'Pear', 'Create']);
});

test('without a query, a list may show other data', () => {
  const data: ListData = ['Apple', 'Pear'];
  const recent: ListData = ['Pear'];
  const { store, keys } = createList({ items: () => data, emptyItems: () => recent });
  expect(keys()).toEqual(['Pear']);
  store.set({ query: 'a' });
  expect(keys()).toEqual(['Apple', 'Pear']);
});

test('the highlight takes the focus along, and stays with an item that moves', async () => {
  const { listbox, container, heard, add } = createList();
  const [apple, pear] = [add('Apple'), add('Pear')];
  listbox.move(1);
  listbox.move('last');
  expect(focused()).toBe(pear.element);
  expect(heard).toEqual([
    ['Apple', 0],
    ['Pear', 1],
  ]);
  await settled();

  // Moving an element takes it out of the page for a moment, which costs it the focus. The focus
  // comes back later, hence the polling.
  container.insertBefore(pear.element, apple.element);
  expect(focused()).toBeUndefined();
  await expect.poll(focused).toBe(pear.element);
});

test('when the highlighted item goes, the list keeps the focus', async () => {
  const { store, listbox, container, heard, add } = createList();
  const apple = add('Apple');
  listbox.highlight('Apple');
  apple.remove();
  // In place of the other, as when a list is rendered anew.
  const again = add('Apple');
  await settled();
  expect(store.get().highlighted).toBe('Apple');
  expect(focused()).toBe(again.element);

  // Releasing again does nothing: the key belongs to the newer item by now, whose highlight must
  // survive.
  apple.release();
  again.remove();
  await settled();
  expect(store.get().highlighted).toBeNull();
  expect(heard.at(-1)).toEqual([null, -1]);
  expect(focused()).toBe(container);
});

test('the highlight scrolls into view, with the room that the list asks for', () => {
  const { listbox, container, add } = createList({ focus: 'virtual' });
  Object.assign(container.style, {
    height: '100px',
    overflow: 'auto',
    border: '3px solid',
    scrollPaddingBottom: '10px',
  });
  for (const value of 'abcdefgh') add(value).element.style.height = '30px';
  listbox.highlight('d');
  // Item d spans 90 to 120. With 10 of padding below, 130 has to fit into 100, so the list scrolls
  // by 30.
  expect(container.scrollTop).toBe(30);
  listbox.highlight('a');
  expect(container.scrollTop).toBe(0);
  listbox.highlight('h');
  // Item h ends at 240, and the padding would ask for 150, but 240 of content in a height of 100
  // scrolls no further than 140.
  expect(container.scrollTop).toBe(140);

  // As in a popup that is still growing into the page.
  container.style.scale = '0.5';
  listbox.highlight('a');
  listbox.highlight('h');
  expect(container.scrollTop).toBe(140);
  expect(focused()).toBeUndefined();
});

test('typing leads to what can be chosen', () => {
  const blocked = new Set(['Avocado']);
  const { listbox, add } = createList({ blocked: ({ key }) => blocked.has(key) });
  for (const value of ['Apple', 'Avocado', 'Banana', 'Apricot']) add(value);
  // Avocado comes first after Apple, but it is blocked and so can't be found by typing.
  expect(listbox.search('a', 'Apple')?.key).toBe('Apricot');
  expect(listbox.typing()).toBe(true);
  // Without this, the "b" could continue the "a" typed before.
  listbox.resetTyping();
  expect(listbox.search('b', null)?.key).toBe('Banana');
  listbox.resetTyping();
});

test('the last option asks for more', () => {
  let asked = 0;
  const { listbox, add } = createList({ onLastReached: () => asked++ });
  // In an empty list, no highlight must not pass for the last option.
  listbox.highlight(null);
  for (const value of 'ab') add(value);
  add('c', { disabled: true });
  listbox.highlight('a');
  expect(asked).toBe(0);
  // The disabled c is skipped, which makes b the last option that can be reached.
  listbox.highlight('b');
  expect(asked).toBe(1);
});

test('nothing watches the page when all items are gone', async () => {
  const left = countLeftovers();
  const { add } = createList();
  const items = [...'ab'].map((value) => add(value));
  await settled();
  for (const item of items) item.remove();
  // Nothing is awaited here: the last release itself has to stop the watching.
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
