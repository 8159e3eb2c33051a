/*
 * Checks that each `add` makes an entry of its own, and that releases count even during a round.
 */
import { expect, test } from 'vitest';
import { createWatchers } from '#common/watchers.ts';

test('a watcher hears every change until its release, which ends no other one', () => {
  const watchers = createWatchers();
  let heard = 0;
  const hear = () => heard++;
  const release = watchers.add(hear);
  watchers.add(hear);
  watchers.notify();
  expect(heard).toBe(2);

  release();
  // Finds its entry gone already; the other one hears once more, which makes three.
  release();
  watchers.notify();
  expect(heard).toBe(3);
});

test('a watcher released by an earlier one in the same round hears nothing', () => {
  const watchers = createWatchers();
  const heard: string[] = [];
  // Reads `release` only when called, after the next line has set it.
  watchers.add(() => release());
  const release = watchers.add(() => heard.push('late'));
  watchers.notify();
  expect(heard).toEqual([]);
});
