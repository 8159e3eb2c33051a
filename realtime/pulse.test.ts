/*
 * Runs the pulse on a fake clock, with answers that come late, quickly or not at all.
 */
import { expect, test } from 'vitest';
import { createPulse } from '#realtime/pulse.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';

test('a backend that takes its time is taken for dead once, and a silent one soon', async () => {
  const clock = createFakeClock();
  let answersAfter = 4500;
  let deaths = 0;
  const pulse = createPulse({
    clock,
    ask: () => void clock.after(answersAfter, pulse.heard),
    onDead() {
      deaths++;
      // Whoever hears it opens another connection.
      pulse.stop();
      pulse.start();
    },
  });
  pulse.start();
  // Dead at 18 s, so patience doubles from 3 to 6. The next answer arrives after 4 counted seconds
  // and makes it 8.
  await clock.pass(120_000);
  expect(deaths).toBe(1);

  // Answers within the first second bring patience back to 3: asked at 153 s, dead at 156 s.
  answersAfter = 100;
  await clock.pass(30_000);
  answersAfter = Number.POSITIVE_INFINITY;
  await clock.pass(18_000);
  expect(deaths).toBe(2);
});
