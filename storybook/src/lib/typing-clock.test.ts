import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { typingClock } from '#storybook/src/lib/typing-clock.ts';

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000 });
});

afterEach(() => {
  vi.useRealTimers();
});

test('each lease is told once it is over', () => {
  const clock = typingClock([{ until: 500 }, { until: 1_200 }, { until: 1_100 }]);
  const seen: number[] = [];
  const release = clock.subscribe(() => seen.push(clock.read()));
  expect(clock.read()).toBe(500);

  vi.advanceTimersByTime(150);
  expect(seen).toEqual([1_100]);
  release();
  vi.advanceTimersByTime(1_000);
  expect(seen).toEqual([1_100]);
  expect(clock.read()).toBe(1_200);
  expect(typingClock([]).read()).toBe(0);
});
