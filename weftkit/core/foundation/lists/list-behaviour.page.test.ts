/*
 * Checks list helpers in a real document: spoken results, paging at the end of a scroller, stashed
 * content and item icons. Each test drives its helper through a small store or a plain object read
 * by getters, then looks at the DOM or a counter. Releases are called partway through, so that
 * what remains afterwards is checked too. Time is faked only for the announcements; the other
 * tests wait for real scroll events or a microtask.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import {
  createItemIcons,
  optionIcon,
  placeIcon,
} from '#weftkit/core/foundation/lists/parts/item-icons.ts';
import { stashContent } from '#weftkit/core/foundation/lists/parts/stash-content.ts';
import {
  announceRemoved,
  announceResults,
} from '#weftkit/core/foundation/lists/search/announce-results.ts';
import { createLoadMore } from '#weftkit/core/foundation/lists/search/load-more.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

afterEach(() => {
  // Runs after a failed expectation too, so fake time can't leak into the next test.
  vi.useRealTimers();
});

/**
 * Gives undefined while no announcer exists, which is why silence is first checked as falsy.
 */
const spoken = () => document.querySelector('[data-weftkit-announcer=""]')?.textContent;

test('results are spoken when typing and loading pause', () => {
  vi.useFakeTimers();
  const store = createStore({ query: '', count: 0, status: 'idle' });
  const end = announceResults({
    store,
    query: () => store.get().query,
    count: () => store.get().count,
    status: () => store.get().status,
    shown: () => true,
    silent: () => false,
    announcement: () => undefined,
  });
  const after = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return spoken();
  };
  store.set({ query: 'a', count: 9 });
  after(499);
  // Starts the wait again: 998 ms after the first change nothing is spoken, and 600 ms after this
  // one only the newer count is.
  store.set({ query: 'ab', count: 1 });
  expect(after(499)).toBeFalsy();
  expect(after(101)).toBe('1 result');

  store.set({ query: 'abc', status: 'loading' });
  expect(after(600)).toBe('Loading');
  store.set({ status: 'idle', count: 0 });
  expect(after(600)).toBe('No results');
  store.set({ query: '', status: 'error' });
  expect(after(600)).toBe("Couldn't load");
  store.set({ status: 'idle' });
  announceRemoved('Apple');
  expect(after(100)).toBe('Apple removed');

  // A blank query is no search, so the count of 0 isn't spoken and the last message stays.
  store.set({ query: ' ' });
  expect(after(600)).toBe('Apple removed');
  store.set({ query: 'x' });
  // Ends while the message for "x" still waits, which must drop it.
  end();
  expect(after(600)).toBe('Apple removed');
});

test('the end of a list asks for more: once for each length and search, again after a failure', async () => {
  const list = { count: 20, query: '', status: 'idle' };
  let asked = 0;
  const more = createLoadMore({
    count: () => list.count,
    query: () => list.query,
    status: () => list.status,
    onLoadMore: () => () => asked++,
  });
  const place = placeHtml('<div style="height: 100px; overflow: auto"><p style="height: 500px">');
  const scroller = find(place, 'div');
  const release = more.bind(place);
  // Each call needs a new position: setting the current one fires no scroll event, and the promise
  // would never resolve.
  const scrollTo = async (top: number) => {
    const scrolled = new Promise((done) =>
      scroller.addEventListener('scroll', done, { once: true }),
    );
    scroller.scrollTop = top;
    await scrolled;
  };
  const end = scroller.scrollHeight - 100;
  // Leaves 41 px below the view, one too many; the next step leaves 40 and asks.
  await scrollTo(end - 41);
  expect(asked).toBe(0);
  await scrollTo(end - 40);
  await scrollTo(end);
  expect(asked).toBe(1);

  list.status = 'error';
  more.reached();
  list.status = 'loading';
  more.reached();
  expect(asked).toBe(2);
  Object.assign(list, { status: 'idle', count: 40 });
  more.reached();
  expect(asked).toBe(3);
  // The length is still 40, so only the new search allows another request, and only one.
  list.query = 'a';
  more.reached();
  more.reached();
  expect(asked).toBe(4);
  release();
  await scrollTo(end - 10);
  expect(asked).toBe(4);
});

test('content waits outside the page until it counts', () => {
  const element = find(placeHtml('<p>No <b>fruit</b></p>'), 'p');
  const store = createStore({ empty: false });
  const end = stashContent(element, () => store.get().empty, store.subscribe);
  expect(element.innerHTML).toBe('');
  store.set({ empty: true });
  expect(element.innerHTML).toBe('No <b>fruit</b>');
  store.set({ empty: false });
  end();
  expect(element.innerHTML).toBe('No <b>fruit</b>');
});

test('an item is marked while it has an icon, and a list may come later', async () => {
  const place = placeHtml('<p role="option"><i></i><b></b></p>');
  const item = find(place, 'p');
  const store = createStore({ icons: 0 });
  const [first, second] = ['i', 'b'].map((tag) =>
    placeIcon(find(place, tag), optionIcon, store.subscribe),
  );
  await Promise.resolve();
  expect(place).not.toHaveAttribute('data-has-icons');
  place.role = 'listbox';
  // The role alone notifies nobody; this change makes the icons look for their list again.
  store.set({ icons: 1 });
  expect(place).toHaveAttribute('data-has-icons');
  first?.();
  // A second release must not count for the other icon, which still marks the item.
  first?.();
  expect(item).toHaveAttribute('data-has-icon');
  second?.();
  expect(item).not.toHaveAttribute('data-has-icon');
  expect(place).not.toHaveAttribute('data-has-icons');
});

test('the icon of a chosen item outlives the item', async () => {
  const store = createStore({ icons: 0 });
  const icons = createItemIcons(store);
  const icon = document.createElement('i');
  const copy = document.createElement('b');
  const leave = icons.register('a', icon, () => copy);
  icons.register('b', icon);
  await Promise.resolve();
  // Two registrations in one go raise the number once, after the microtask.
  expect(store.get().icons).toBe(1);
  expect(icons.get('a')).toBe(icon);
  leave();
  expect(icons.get('a')).toBe(copy);
});
