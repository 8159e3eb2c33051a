import { expect, onTestFinished, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createStreamStatus } from '#src/lib/live-guard/stream-status.ts';
import { fetchLostPictures } from '#src/lib/live-guard/use-lost-pictures.ts';
import { placeHtml } from '#weftkit/testing/place.ts';

test('a picture that did not come is asked for once more soon, and then with each new hope', async () => {
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const streamStatus = createStreamStatus(clock);
  const release = fetchLostPictures({ clock, surroundings, streamStatus });
  onTestFinished(release);
  let failed = 0;
  const count = () => {
    failed++;
  };
  document.addEventListener('error', count, true);
  onTestFinished(() => document.removeEventListener('error', count, true));

  // Nothing answers there.
  placeHtml('<img alt="" src="http://127.0.0.1:9/face.png">');
  await expect.poll(() => failed).toBe(1);
  await clock.pass(60_000);
  await expect.poll(() => failed).toBe(2);
  await clock.pass(60_000);
  surroundings.tell('focus');
  await expect.poll(() => failed).toBe(3);
  streamStatus.setStreamDown(true);
  streamStatus.setStreamDown(false);
  await expect.poll(() => failed).toBe(4);

  release();
  surroundings.tell('focus');
  await clock.pass(60_000);
  expect(failed).toBe(4);
});
