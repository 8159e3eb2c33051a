/*
 * Checks both ends of warming a server: its messages are loaded by the time the promise resolves,
 * and a silent backend can't hold the person up. The first test runs against a local backend, the
 * second with a request that never settles and a clock moved by hand.
 */
import { expect, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { warmServer } from '#src/servers/warm-server.ts';
import { openPage } from '#src/testing/open-page.ts';

test('a server that is made opens with its messages there', async ({ onTestFinished }) => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const { live, rpc } = openPage(backend.newPerson('ann').address);
  const [server] = await rpc.servers.list();
  const detail = await rpc.servers.get({ serverId: server?._id ?? '' });

  // Warming has to use this page's store, because the query below is read from it.
  const release = await warmServer(server?._id ?? '', { store: live });
  const channelId = detail?.channels.find(({ type }) => type === 'text')?._id ?? '';
  // The snapshot is read without waiting and before the release, so the messages must already be
  // there.
  expect(live.query('messages.list', { channelId, limit: 50 }).getSnapshot().status).toBe('ready');
  release();
});

test('a backend that never answers is waited for no longer than four seconds', async () => {
  const clock = createFakeClock();
  const { live } = openPage('http://127.0.0.1:9', { fetch: () => new Promise(() => {}) });
  let open = false;
  const warm = warmServer('s1', { store: live, clock }).then(() => {
    open = true;
  });
  // The two steps pin the limit exactly: still waiting at 3,999 milliseconds, done at 4,000. The
  // promise resolves then and doesn't reject, so the caller can open the place anyway.
  await clock.pass(3_999);
  expect(open).toBe(false);
  await clock.pass(1);
  await warm;
  expect(open).toBe(true);
});
