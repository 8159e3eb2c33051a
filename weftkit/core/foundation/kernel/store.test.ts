/*
 * Checks which writes reach which listeners, and what a read answers while values are derived or
 * followed. Listeners run before a write returns, so the tests write and then look at once at what
 * was heard. No store outlives its test, and the last test compares records without one.
 */
import { expect, test } from 'vitest';
import {
  deriveFromOptions,
  deriveState,
  withDerived,
} from '#weftkit/core/foundation/kernel/derive.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { select } from '#weftkit/core/foundation/kernel/selectors.ts';
import { createStore, subscribeSkipping } from '#weftkit/core/foundation/kernel/store.ts';

test('equal values change nothing, and live keys alone ask for no render', () => {
  const store = createStore({ list: [1, 2], open: false, hovered: '' }, ['hovered']);
  const heard: [boolean, readonly string[]][] = [];
  store.subscribe((liveOnly, _delivered, changed) => heard.push([liveOnly, changed]));

  store.set({ list: [1, 2], open: false });
  expect(heard).toEqual([]);
  store.set({ hovered: 'a' });
  expect([heard, store.renders()]).toEqual([[[true, ['hovered']]], 0]);
  // One key that isn't live makes the whole change count as a render, though `hovered` changed
  // with it.
  store.set({ hovered: 'b', open: true });
  expect([heard.at(-1), store.renders()]).toEqual([[false, ['hovered', 'open']], 1]);
});

test('listeners that skip keys hear all others, and every touch', () => {
  const store = createStore({ value: 1, open: false });
  let heard = 0;
  const leave = subscribeSkipping(store, { value: [] }, () => heard++);
  store.set({ value: 2 });
  expect(heard).toBe(0);
  store.set({ value: 3, open: true });
  // A touch names no changed keys. The store lets that empty list through on purpose, or it would
  // pass for a change of skipped keys only.
  store.touch();
  expect(heard).toBe(2);
  leave();
  store.touch();
  expect(heard).toBe(2);
});

// In the row for the first of a list, `['a', 'b', 'c']` and `['b', 'c']` share two items at the
// tail, so only `a` is left as moved. A list that was none counts as empty, so `null` isn't told
// there.
test.each([
  { name: 'a value that another replaces', from: 'a', to: 'b', moved: ['a', 'b'] },
  { name: 'a value that goes', from: 'a', to: null, moved: ['a', 'null'] },
  { name: 'one of a list', from: ['a', 'b', 'c'], to: ['a', 'x', 'c'], moved: ['b', 'x'] },
  { name: 'the first of a list', from: ['a', 'b', 'c'], to: ['b', 'c'], moved: ['a'] },
  { name: 'a list that was none', from: null, to: ['a'], moved: ['a'] },
  { name: 'a name of a record', from: { a: 1 }, to: { a: 1, b: 2 }, moved: ['b'] },
])('a change tells only those whose value moved: $name', ({ from, to, moved }) => {
  const store = createStore<{ key: unknown }>({ key: from });
  const told: string[] = [];
  for (const value of ['a', 'b', 'c', 'x', null]) {
    select(store, 'key', value, () => told.push(String(value)));
  }
  store.set({ key: to });
  expect(told.sort()).toEqual(moved);
});

test('derived keys are never behind, neither after a change nor after new options', () => {
  type State = { items: readonly string[]; count: number; first: string };
  const store = createStore<State>({ items: [], count: 0, first: '' });
  const context = { store, options: () => ({ prefix: '' }) };
  deriveState(context, ['count'], ({ items }) => ({ count: items.length }));
  deriveFromOptions(context, ['first'], (patch, _state, { prefix }) => ({
    first: prefix + (patch.items?.[0] ?? ''),
  }));

  store.set({ items: ['a', 'b'] });
  expect(store.get()).toEqual({ items: ['a', 'b'], count: 2, first: '' });

  // The plain write above renewed `count` but left `first` alone. Here `first` takes its prefix
  // from the options handed in, not from the empty one in `context`.
  const arriving = withDerived(store, { prefix: '> ' }, { items: ['c'] }, store.get());
  expect(arriving).toEqual({ items: ['c'], count: 1, first: '> c' });
});

test('followed values lie over the state, and a write of another key keeps them', () => {
  const store = createStore({ value: 1, open: false });
  let followed = { value: 5 };
  store.follow(() => followed);
  expect([store.get().value, store.held().value]).toEqual([5, 1]);
  // This first writes the followed 5 into the state, then `open`. So 5 is what is held once the
  // reader moves on to 6.
  store.set({ open: true });
  followed = { value: 6 };
  expect([store.get(), store.held()]).toEqual([
    { value: 6, open: true },
    { value: 5, open: true },
  ]);
});

test('plain records are compared by what they hold, even when they hold themselves', () => {
  const ring = () => {
    // The record holds itself, so a comparison that didn't notice the cycle would never end.
    const record: Record<string, unknown> = { name: 'a', list: [1, { deep: true }] };
    record.self = record;
    return record;
  };
  expect(sameWithin(ring(), ring())).toBe(true);
  expect(sameWithin(ring(), { ...ring(), name: 'b' })).toBe(false);
  // Dates aren't plain records: two objects for the same moment still differ.
  expect(sameWithin(new Date(0), new Date(0))).toBe(false);
  // Both sides read as undefined under either name, so the names themselves have to be compared.
  expect(sameWithin({ a: undefined }, { b: undefined })).toBe(false);
});
