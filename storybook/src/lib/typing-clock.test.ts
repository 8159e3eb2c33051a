/*
 * Runs the typing clock on fake timers, where letting time pass and setting the date are separate
 * steps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { typingClock } from '#storybook/src/lib/typing-clock.ts';

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.useRealTimers();
});

test('people stop typing some time after it was heard, whatever the clock says', () => {
  const [ann, bob] = [{ id: 'ann' }, { id: 'bob' }];
  expect(typingClock([ann]).read()).toEqual([ann]);
  vi.advanceTimersByTime(1_000);
  vi.setSystemTime(0);

  // The same news in a newer list is as old as it was.
  const clock = typingClock([ann, bob]);
  const seen: unknown[] = [];
  const release = clock.subscribe(() => seen.push(clock.read()));
  expect(clock.read()).toBe(clock.read());
  // Ann's news is now 4,500 ms old and Bob's 3,500, so of the two only hers has outlived
  // TYPING_MS.
  vi.advanceTimersByTime(3_500);
  expect(seen).toEqual([[bob]]);

  release();
  vi.advanceTimersByTime(5_000);
  expect(seen).toHaveLength(1);
  expect(clock.read()).toEqual([]);
});
