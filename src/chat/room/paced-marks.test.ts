/*
 * Counts the marks under a fake clock while reads come far faster than the pace.
 */
import { expect, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createPacedMarks } from '#src/chat/room/paced-marks.ts';

test('a flood is marked read at once, each second, and as the person leaves', async () => {
  const clock = createFakeClock();
  const marked: string[] = [];
  const marks = createPacedMarks((id) => marked.push(id), clock);
  for (let count = 0; count < 270; count++) {
    marks.read('a');
    await clock.pass(10);
  }
  // The loop covers 2,700 ms: marks fall at 0, 1,000 and 2,000, and one is waiting for 3,000,
  // which `leave` brings forward.
  expect(marked).toHaveLength(3);
  marks.leave();
  marks.read('b');
  expect(marked).toEqual(['a', 'a', 'a', 'a', 'b']);
  // This channel was marked a moment ago, so the read only waits, and `drop` cancels it.
  marks.read('b');
  marks.drop();
  await clock.pass(5_000);
  expect(marked).toHaveLength(5);
});
