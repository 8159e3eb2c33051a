/*
 * Plays a page that asks the shell to watch its live stream, against a faked backend and clock.
 * `launch` signs a guest in first, so that requests carry a token, and `watch` turns the pending
 * call into a flag that can be read at any moment. The tests then move time by seconds and look at
 * the requests made and at that flag.
 */
import { expect, test } from 'vitest';
import { createShellTest } from '#app/testing/launch.ts';
import type { LiveControl } from '#realtime/live-protocol.ts';

const LIVE = '/live';
const forgotten = { status: 404, body: { accepted: false } };

async function launch() {
  const answers = { [LIVE]: () => ({}), '/api/auth/sign-up/email': () => ({ token: 'secret' }) };
  const shell = createShellTest({}, { answers });
  await shell.start();
  const { call } = shell.page();
  await call('account.guest');
  const watch = (connectionId: string) => {
    const watched = { over: false };
    call('shell.watchStream', connectionId).then(() => {
      watched.over = true;
    });
    return watched;
  };
  return { ...shell, watch };
}

test.each([
  { doubt: "the backend doesn't know it any more", answer: () => forgotten },
  { doubt: 'no answer comes', answer: () => Promise.reject(new TypeError('fetch failed')) },
])('the page hears nothing of its live stream until $doubt', async ({ answer }) => {
  const { backend, time, watch } = await launch();
  const begun = time.now();
  const watched = watch('one');
  const second = () => time.advance(1_000);
  await expect.poll(() => second().then(() => backend.asks(LIVE).length)).toBeGreaterThan(3);
  // Four requests have three waits of 5,000 ms between them, so at least 15,000 ms have passed.
  expect(time.now() - begun).toBeGreaterThanOrEqual(15_000);
  expect(watched.over).toBe(false);
  const [asked] = backend.asks(LIVE);
  expect(asked?.headers.get('authorization')).toBe('Bearer secret');
  expect(asked?.body).toMatchObject({ connectionId: 'one' });

  backend.answers[LIVE] = answer;
  await expect.poll(() => second().then(() => watched.over)).toBe(true);
  const count = backend.asks(LIVE).length;
  // Twenty seconds would hold four more requests if the loop still ran.
  for (let left = 20; left > 0; left--) await second();
  expect(backend.asks(LIVE)).toHaveLength(count);
});

test('only the newest live stream of the page is asked about', async () => {
  const { backend, time, watch } = await launch();
  const former = watch('one');
  const present = watch('two');
  await expect.poll(() => time.advance(1_000).then(() => former.over)).toBe(true);
  const asksFor = (connectionId: string) =>
    backend.asks(LIVE).filter(({ body }) => (body as LiveControl).connectionId === connectionId);
  await expect.poll(() => time.advance(1_000).then(() => asksFor('two').length)).toBeGreaterThan(3);
  // The second call replaces the watched id before the first answer is in, so the first loop ends
  // after its single request.
  expect(asksFor('one')).toHaveLength(1);
  expect(present.over).toBe(false);
});
