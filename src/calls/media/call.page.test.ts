import { expect, test } from 'vitest';
import { openHall } from '#src/calls/testing/call-people.ts';

/** In dB: what a steady tone arrives with, and what is left of one that doesn't. */
const HEARD = -50;
const SILENT = -90;

test('two people hear each other, and nobody hears who is muted', async () => {
  const { enter } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  const [toAnn, toBen] = [ann.listen(), ben.listen()];
  await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
  await expect.poll(() => toBen.hear(440)).toBeGreaterThan(HEARD);
  // Nobody hears themselves.
  await expect.poll(() => toAnn.hear(440)).toBeLessThan(SILENT);

  await ben.client.self.disableAudio();
  await expect.poll(() => toAnn.hear()).toBeLessThan(SILENT);
  expect(ann.client.participants.joined.toArray()).toMatchObject([
    { userId: ben.id, audioEnabled: false },
  ]);
  await ben.client.self.enableAudio();
  await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
});
