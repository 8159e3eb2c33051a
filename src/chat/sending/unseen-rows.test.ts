/*
 * Runs `watchUnseenRows` over an outbox, a page query and a local backend, on a fake clock. Two
 * messages are sent and one is deleted; the first look at the page fails and the second succeeds.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createOutbox } from '#src/chat/sending/outbox.ts';
import { watchUnseenRows } from '#src/chat/sending/unseen-rows.ts';
import { openPage } from '#src/testing/open-page.ts';

test('a sent row whose message never shows goes after 5 s, once the page surely lacks it', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(() => backend.close());
  const clock = createFakeClock();
  const { rpc, live } = openPage(backend.newPerson('ann').address, { clock });
  const [channel] = await rpc.servers.channels();
  const channelId = channel?._id ?? '';

  const outbox = createOutbox({ post: rpc.messages.send, explain: () => ({}), now: clock.now });
  const newest = live.query('messages.list', { channelId, limit: 50 });
  const stop = watchUnseenRows(outbox, channelId, newest, clock);
  outbox.add({ channelId, text: 'gone at once', after: 0 });
  outbox.add({ channelId, text: 'on its way to the page', after: 0 });
  await expect.poll(() => outbox.answered(channelId)).toHaveLength(2);
  // Removes the message of the first answered row, so the page will hold only the other one.
  await rpc.messages.remove({ id: outbox.answered(channelId)[0]?.id ?? '' });

  backend.misbehave({ to: 'messages.list', how: 'drop' });
  await clock.pass(5_000);
  await expect.poll(() => newest.getSnapshot().status).toBe('error');
  // A page that failed to load proves nothing, so both rows stay and `ask` waits another 5 s.
  expect(outbox.answered(channelId)).toHaveLength(2);
  backend.behave();
  await clock.pass(5_000);
  await expect
    .poll(() => outbox.answered(channelId).map(({ text }) => text))
    .toEqual(['on its way to the page']);
  stop();
});
