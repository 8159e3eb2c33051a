/*
 * Checks the countdowns of toasts against a faked clock: each test shows toasts, moves time
 * forward and compares the time left with the ids that expired. Together they cover pausing,
 * changes of the system time, held and updated toasts, refusals to close, and cleanup.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createToastTimers } from '#weftkit/core/components/toast/toast-timers.ts';

// The faked clock has to cover `performance.now` as well as `setTimeout`, since the countdowns
// read both.
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Ids are recorded before `expires` answers, so `expired` lists refused attempts too.
 */
function createTimers(expires = () => true) {
  const expired: string[] = [];
  const timers = createToastTimers((id) => {
    expired.push(id);
    return expires();
  });
  // Both ids always count as queued, so a toast left out here is only out of view and keeps its
  // countdown.
  const show = (...toasts: [id: string, duration?: number, version?: number, held?: boolean][]) =>
    timers.update(
      toasts.map(([id, duration = 5000, version = 1, held = false]) => ({
        id,
        duration,
        version,
        held,
      })),
      ['a', 'b'],
    );
  return { timers, expired, show, wait: (ms: number) => vi.advanceTimersByTime(ms) };
}

test('time stands still until nobody has a reason for it any more', () => {
  const { timers, expired, show, wait } = createTimers();
  show(['a']);
  wait(3000);
  timers.pause('hover');
  timers.pause('focus');
  // Reasons form a set, so a second pause for the same one still needs just one resume.
  timers.pause('focus');
  wait(10_000);
  timers.resume('focus');
  timers.resume('unknown');
  wait(10_000);
  expect([timers.isPaused(), timers.remaining('a'), expired]).toEqual([true, 2000, []]);
  timers.resume('hover');
  wait(1999);
  expect([timers.remaining('a'), expired]).toEqual([1, []]);
  wait(1);
  expect(expired).toEqual(['a']);
});

test('a new system time changes nothing', () => {
  const { timers, expired, show, wait } = createTimers();
  show(['a']);
  // This moves `Date` alone, not the clock that the countdowns read.
  vi.setSystemTime(Date.now() + 3_600_000);
  timers.pause('hover');
  vi.setSystemTime(0);
  timers.resume('hover');
  expect([timers.remaining('a'), expired]).toEqual([5000, []]);
  wait(5000);
  expect(expired).toEqual(['a']);
});

test('a toast out of view, or at work, keeps its time; an updated one starts anew', () => {
  const { timers, expired, show, wait } = createTimers();
  show(['a'], ['b', 4000]);
  wait(1000);
  // Here `a` is out of view with 4000 left, and `b` is held with 3000.
  show(['b', 4000, 1, true]);
  wait(9000);
  expect([timers.remaining('a'), timers.remaining('b')]).toEqual([4000, 3000]);
  show(['a'], ['b', 2000, 2]);
  wait(2000);
  expect([timers.remaining('a'), expired]).toEqual([2000, ['b']]);
  timers.update([], ['b']);
  expect(timers.remaining('a')).toBeUndefined();
});

test('a toast that refuses to close stays for its whole time again', () => {
  let refusals = 1;
  // The first call compares 1 with 0 and refuses; the second accepts. The whole 1000 ms run again,
  // so the second attempt comes at 2000.
  const { expired, show, wait } = createTimers(() => refusals-- <= 0);
  show(['a', 1000]);
  wait(1999);
  expect(expired).toEqual(['a']);
  wait(1);
  expect(expired).toEqual(['a', 'a']);
});

test('some toasts stay for good, and none outlives its region', () => {
  const { timers, expired, show, wait } = createTimers();
  // Both durations exceed the longest delay a timer can take, so no timer starts.
  show(['a', Number.POSITIVE_INFINITY], ['b', Number.MAX_SAFE_INTEGER]);
  wait(100_000);
  expect(expired).toEqual([]);
  // The new version starts a real timer, which `destroy` then has to clear.
  show(['a', 10, 2]);
  timers.destroy();
  wait(100);
  expect([expired, vi.getTimerCount()]).toEqual([[], 0]);
});
