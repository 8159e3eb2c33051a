/*
 * Drives the watcher with a fake clock and a bare event target, so that five minutes pass without
 * waiting and no real input interferes.
 */
import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { IDLE_MS, watchIdle } from '#src/chat/presence/idle.ts';

/** A watcher whose clock and computer the test moves. */
function startIdle(quietMs?: () => Promise<number>) {
  const clock = createFakeClock();
  const target = new EventTarget();
  const changes: boolean[] = [];
  const onChange = (idle: boolean) => changes.push(idle);
  const watcher = watchIdle({ onChange, quietMs, target, clock });
  const move = () => target.dispatchEvent(new Event('pointermove'));
  return { watcher, changes, pass: clock.pass, move };
}

test('a window is idle after five minutes without input, and active at the first one', async () => {
  const { watcher, changes, pass, move } = startIdle();
  await pass(IDLE_MS - 1);
  expect(watcher.idle()).toBe(false);
  await pass(1);
  expect(watcher.idle()).toBe(true);
  move();
  move();
  expect(changes).toEqual([true, false]);

  // A watcher still running would turn idle again at the end of this wait, as the last input came
  // exactly `IDLE_MS` before it.
  watcher.stop();
  await pass(IDLE_MS);
  expect(changes).toEqual([true, false]);
});

// The shorter of the two quiet times counts: 10 ms elsewhere against 300,000 here stays active,
// while a rejected answer becomes infinity and leaves the window's 300,000 to decide.
test.each([
  { name: 'work in another program keeps the person active', quiet: async () => 10, idle: false },
  {
    name: 'a computer that cannot say leaves it to the window',
    quiet: () => Promise.reject(new Error('idleMs failed')),
    idle: true,
  },
])('$name', async ({ quiet, idle }) => {
  const { watcher, pass } = startIdle(quiet);
  await pass(IDLE_MS);
  expect(watcher.idle()).toBe(idle);
});
