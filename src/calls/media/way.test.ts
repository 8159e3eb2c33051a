/*
 * Moves a fake clock through one way's life: no time runs out before `wait`, finding it stops the
 * wait, and once it is given up, a later `find` changes nothing.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createWay } from '#src/calls/media/way.ts';

test('each wait for the relay ends, but nobody waits for whoever is asked for their microphone', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const states: string[] = [];
  const way = createWay((state) => states.push(state));
  way.lose();
  vi.advanceTimersByTime(60_000);
  expect(states).toEqual([]);

  way.wait();
  vi.advanceTimersByTime(29_999);
  way.find();
  vi.advanceTimersByTime(60_000);
  // The second loss starts no new wait: 20,000 + 9,999 leaves 1 ms of the first one's 30,000.
  for (const ms of [20_000, 9_999]) {
    way.lose();
    vi.advanceTimersByTime(ms);
  }
  expect(states).toEqual(['there', 'lost']);
  vi.advanceTimersByTime(1);
  way.find();
  expect(states).toEqual(['there', 'lost', 'given up']);
});
