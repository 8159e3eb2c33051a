/*
 * Checks that keys and flags of bound parts reach the store in one gathered write, and leave it
 * again on release. Gathered edits run later, so these tests await a resolved promise before they
 * read the state; flags with `now` need no wait.
 */
import { expect, test } from 'vitest';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import {
  flagWhileBound,
  keyWhileBound,
  settleFlag,
} from '#weftkit/core/foundation/platform/bound-keys.ts';

function createParts() {
  const store = createStore({
    labels: [] as readonly string[],
    titled: null as boolean | null,
    described: null as boolean | null,
    open: false,
  });
  let changes = 0;
  store.subscribe(() => changes++);
  return { store, changes: () => changes };
}

test('parts that bind together change the state once', async () => {
  const { store, changes } = createParts();
  // The same key may be bound twice, and each binding counts for itself.
  const releases = ['a', 'b', 'a'].map((key) => keyWhileBound(store, 'labels', key));
  settleFlag(store, 'described');
  // Settling first does no harm: it drafts false, and the flag bound after it in the same pass
  // overwrites that with true.
  settleFlag(store, 'titled');
  flagWhileBound(store, 'titled');
  await Promise.resolve();

  expect(store.get()).toMatchObject({ labels: ['a', 'b', 'a'], titled: true, described: false });
  expect(changes()).toBe(1);

  releases[2]?.();
  // A second release does nothing, or it would take the other "a" as well.
  releases[2]?.();
  await Promise.resolve();
  expect(store.get().labels).toEqual(['b', 'a']);
});

test('a part that leaves before the write leaves no trace', async () => {
  const { store, changes } = createParts();
  store.set({ labels: ['a'] });
  // The release comes before the gathered write, so the key is never added, and the "a" that was
  // there before must stay.
  keyWhileBound(store, 'labels', 'a')();
  await Promise.resolve();

  expect(store.get().labels).toEqual(['a']);
  expect(changes()).toBe(1);
});

test('a flag that cannot wait is written at once', () => {
  const { store } = createParts();
  const release = flagWhileBound(store, 'open', { now: true });
  expect(store.get().open).toBe(true);
  release();
  expect(store.get().open).toBe(false);
});
