/*
 * Tests the request function with a plain function for the network and a fake clock for the time,
 * so a minute's silence costs no waiting. The first half follows answers, silence and aborts
 * through it. The second gives failures straight to the functions that word them for people.
 */
import { expect, test } from 'vitest';
import { RpcError } from '#realtime/rpc.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createAddress } from '#src/lib/backend/address.ts';
import { attempt, sayError, saying } from '#src/lib/backend/failures.ts';
import { createRequest } from '#src/lib/backend/request.ts';
import { toast } from '#weftkit/core/components/toast/toaster.ts';

const CONNECTION = "That didn't go through. Check your connection, then try again.";

function openRequest(answer: (options: RequestInit) => Promise<Response>) {
  const address = createAddress();
  address.use('https://home.test/');
  const clock = createFakeClock();
  const request = createRequest((_, options = {}) => answer(options), address, clock);
  return { address, clock, request };
}

/**
 * The type has to contain "json": any other answer is handed back unread, with its upload
 * addresses as they were.
 */
const json = (value: unknown) =>
  new Response(JSON.stringify(value), {
    headers: { 'content-type': 'application/json; charset=utf-8' },
  });

test('upload addresses are made whole, and what people wrote stays as it is', async () => {
  // This one begins just as an address does, and the real address below has a space in it too, so
  // a space alone can't tell them apart.
  const text = '/api/uploads/k1 is where it was';
  const quoted = 'he wrote "/api/uploads/k1" and left';
  const { request } = openRequest(async () =>
    json({ url: '/api/uploads/k1/a b.png', text, topic: quoted, files: ['/api/uploads/k2/c'] }),
  );
  expect(await (await request('/rpc/messages.list')).json()).toEqual({
    url: 'https://home.test/api/uploads/k1/a b.png',
    text,
    topic: quoted,
    files: ['https://home.test/api/uploads/k2/c'],
  });
});

test.each([
  { backend: 'https://home.test/me', socket: 'wss://home.test/me/sync' },
  { backend: 'http://127.0.0.1:8080', socket: 'ws://127.0.0.1:8080/sync' },
])('a socket to $backend is as secure as the backend', ({ backend, socket }) => {
  const address = createAddress();
  address.use(backend);
  expect(address.socketUrl('/sync')).toBe(socket);
});

test('whatever gets no answer is given up, a message before all else', async () => {
  // Never answers by itself: it fails only once the signal it was given is aborted, and with that
  // signal's reason.
  const { request, clock } = openRequest(
    ({ signal }) =>
      new Promise((_, reject) => {
        signal?.addEventListener('abort', () => reject(signal.reason));
      }),
  );
  const outcome = request('/rpc/messages.send').catch((error: unknown) => error);
  let given: unknown;
  void request('/rpc/servers.create').catch((error: unknown) => {
    given = error;
  });
  // Both were asked at 0. At 15,000 ms the message is given up, while the other call has 60,000 ms
  // and is still open; the next 45,000 bring it there.
  await clock.pass(15_000);
  expect(await outcome).toMatchObject({ name: 'NoAnswerError', message: CONNECTION });
  expect(given).toBeUndefined();
  await clock.pass(45_000);
  expect(given).toMatchObject({ name: 'NoAnswerError' });

  // An abort by the caller keeps its own name and isn't worded as a lost connection.
  const abort = new AbortController();
  const aborted = request('/rpc/messages.send', { signal: abort.signal });
  abort.abort();
  await expect(aborted).rejects.toMatchObject({ name: 'AbortError' });
});

const issue = (path: string, message: string) => ({ path, message });

// Of the four issues the first three are told. One with an empty path gives its message alone,
// without a colon.
test.each([
  { error: new TypeError('Failed to fetch'), says: CONNECTION },
  { error: new DOMException('late', 'TimeoutError'), says: CONNECTION },
  { error: new RpcError(400, { code: 'NO', message: 'Not now' }), says: 'Not now' },
  {
    error: new RpcError(400, {
      code: 'NO',
      message: 'Look again',
      issues: [issue('name', 'too long'), issue('', 'odd'), issue('c', 'd'), issue('e', 'f')],
    }),
    says: 'Look again (name: too long; odd; c: d)',
  },
  { error: new Error(''), says: "That didn't go through." },
  { error: 'thrown', says: "That didn't go through." },
])('$error reads "$says"', ({ error, says }) => {
  expect(sayError(error)).toBe(says);
});

// The closing "Try again." gives way to the advice about the connection, so the sentence doesn't
// say it twice.
test('who got no answer is asked to try again once', () => {
  const failed = 'Couldn’t update the thread. Try again.';
  const said = 'Couldn’t update the thread. Check your connection, then try again.';
  expect(sayError(new TypeError('Failed to fetch'), failed)).toBe(said);
  expect(sayError('odd', failed)).toBe(failed);
});

test('a failed attempt is shown and gives nothing; a failed saying fails with the sentence', async () => {
  expect(await attempt(Promise.resolve(1))).toBe(1);
  expect(await attempt(Promise.reject(new Error('Full')))).toBeUndefined();
  expect(await attempt(Promise.reject('odd'))).toBeUndefined();
  // The newest toast stands first: 'odd' has no message and gets the general words, "Full" came
  // before it, and the attempt that succeeded left none.
  expect(toast.toasts().map(({ type, title }) => [type, title])).toEqual([
    ['error', 'Something went wrong.'],
    ['error', 'Full'],
  ]);
  await expect(saying(Promise.reject('odd'), "Couldn't save.")).rejects.toThrow("Couldn't save.");
});
