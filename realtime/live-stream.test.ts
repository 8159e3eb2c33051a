/*
 * Runs `connectLiveStream` against a fake backend, clock and surroundings, so that broken streams,
 * refusals and waits happen on command. `openStream` builds a fresh set for each test. The backend
 * keeps the requests it got in `batches` and the opened streams in `sources`, and the tests judge
 * the client mostly by these two. In a batch, `+` stands for a subscribe and `-` for an
 * unsubscribe. Waits are played through with `clock.pass`.
 */
import { expect, onTestFinished, test } from 'vitest';
import { connectLiveStream } from '#realtime/live-stream.ts';
import { createFakeClock, settle } from '#realtime/testing/fake-clock.ts';
import { createFakeLiveBackend } from '#realtime/testing/fake-live-backend.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';

/**
 * The code doubles as the message, so a rejection can be matched by it, as with `FORBIDDEN`.
 */
const refused = (code: string, status: number) => ({
  status,
  answer: { accepted: false, error: { message: code, code } },
});

/**
 * With `keepOpen` false the stream rests once its last topic is gone. `retryDelay` keeps its
 * default, so the first wait is 1000 ms.
 */
function openStream({ keepOpen = true } = {}) {
  const backend = createFakeLiveBackend();
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const errors: unknown[] = [];
  const stream = connectLiveStream('/live', {
    openSource: backend.openSource,
    fetch: backend.fetch,
    clock,
    surroundings,
    keepOpen,
    onError: (failure) => errors.push(failure),
  });
  onTestFinished(stream.close);

  const heard: string[] = [];
  const subscribe = (topic: string, id = topic) =>
    stream.subscribe({ id, topic, onEvent: () => heard.push(topic) });
  return { backend, clock, surroundings, stream, subscribe, heard, errors };
}

test('topics asked for in one turn share one request, on one stream', async () => {
  const { backend, subscribe, heard } = openStream();
  await Promise.all([subscribe('a'), subscribe('b')]);
  await subscribe('c');
  expect(backend.batches).toEqual([['+a', '+b'], ['+c']]);
  expect(backend.sources).toHaveLength(1);

  backend.fire('b');
  // Neither this nor the next one reaches anybody: here `b` didn't ask for the topic, there the id
  // has no subscription.
  backend.fire('other', 'b');
  backend.fire('b', 'unknown');
  expect(heard).toEqual(['b']);
});

test('a stream that broke comes back with all of its topics', async () => {
  const { backend, clock, subscribe, heard } = openStream();
  await subscribe('a');
  await subscribe('b');
  backend.fire('b', 'b', 'e1');
  backend.sources[0]?.fail();
  // One millisecond short of the first wait, so the retry is still outstanding when `c` is asked
  // for.
  await clock.pass(999);
  expect(backend.sources).toHaveLength(1);

  // Asked for before the wait is over: the former topics go first.
  await subscribe('c');
  expect(backend.sources).toHaveLength(2);
  // `c` opened the stream early, and `a` and `b` were put in front before its batch was taken. `b`
  // names `e1`, the last event it got.
  expect(backend.batches.at(-1)).toEqual(['+a', '+b after e1', '+c']);
  backend.fire('a');
  expect(heard).toEqual(['b', 'a']);
});

test('waits twice as long after each failure, and no longer when the network is back', async () => {
  const { backend, clock, surroundings, subscribe } = openStream();
  await subscribe('a');
  backend.refuseStreams(true);
  backend.sources[0]?.fail();
  // The retries after 1000, 2000 and 4000 ms all fail, which makes four streams with the first.
  // The next wait is 8000 ms.
  await clock.pass(1000 + 2000 + 4000);
  expect(backend.sources).toHaveLength(4);
  await clock.pass(7999);
  expect(backend.sources).toHaveLength(4);
  backend.refuseStreams(false);
  surroundings.tell('online');
  await settle();
  expect(backend.sources).toHaveLength(5);
  expect(backend.batches.at(-1)).toEqual(['+a']);
});

// A code decides before the status does: `FORBIDDEN` ends it, while 429 without a code is retried.
// Of these cases only the lost connection needs a second stream; the other retries use the one
// still open.
test.each([
  { to: 'a lost connection', reply: refused('CONNECTION_NOT_FOUND', 404), again: true, streams: 2 },
  { to: 'a broken backend', reply: refused('INTERNAL_ERROR', 500), again: true, streams: 1 },
  {
    to: 'a full one',
    reply: { status: 429, answer: { accepted: false } },
    again: true,
    streams: 1,
  },
  { to: 'no answer', reply: new TypeError('fetch failed'), again: true, streams: 1 },
  { to: 'a refusal', reply: refused('FORBIDDEN', 403), again: false, streams: 1 },
])('after $to a subscribe is tried again: $again', async ({ reply, again, streams }) => {
  const { backend, clock, subscribe } = openStream();
  backend.replyNext(reply);
  const outcome = subscribe('a').then(
    () => true,
    () => false,
  );
  await clock.pass(1000);
  expect(await outcome).toBe(again);
  expect(backend.batches).toHaveLength(again ? 2 : 1);
  expect(backend.sources).toHaveLength(streams);
});

test('only the operation without a result fails', async () => {
  const { backend, subscribe } = openStream();
  const results = [{ id: 'b', kind: 'subscribe' as const, ok: true }];
  backend.replyNext({ answer: { accepted: true, results } });
  const outcomes = await Promise.allSettled([subscribe('a'), subscribe('b')]);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled']);
  // A result missing from an accepted answer isn't retried, so `a` fails without the clock moving.
  expect(outcomes[0]).toMatchObject({
    reason: { message: 'live: missing control result for a.' },
  });
});

test('what took the place of a subscription is not touched by the former one', async () => {
  const { backend, subscribe, heard } = openStream();
  const stopFirst = await subscribe('a', 'same');
  const stopSecond = await subscribe('b', 'same');
  await stopFirst();
  // The first one is no longer current, so stopping it sends no unsubscribe.
  expect(backend.batches.flat()).toEqual(['+a', '+b']);

  backend.replyNext(refused('FORBIDDEN', 403));
  // The refused `c` hands the id back to `b`, which goes on hearing its events.
  await expect(subscribe('c', 'same')).rejects.toThrow('FORBIDDEN');
  backend.fire('b', 'same');
  expect(heard).toEqual(['b']);
  await stopSecond();
  expect(backend.batches.at(-1)).toEqual(['-same']);
});

test('a stream without topics rests unless it is kept open, and a closed one is closed', async () => {
  const { backend, stream, subscribe } = openStream({ keepOpen: false });
  const stop = await subscribe('a');
  await stop();
  // 2 is the closed state of an event source.
  expect(backend.sources[0]?.readyState).toBe(2);

  // The expectation is attached before `close`, so the rejection finds its handler.
  const waiting = expect(subscribe('b')).rejects.toThrow('live: stream is closed.');
  stream.close();
  await waiting;
  await expect(subscribe('c')).rejects.toThrow('live: stream is closed.');
});

test('back at the window, the backend is asked whether it still knows the stream', async () => {
  const { backend, surroundings, subscribe, stream } = openStream();
  await subscribe('a');
  // Taken by the probe that `focus` sets off. Its failure opens a second stream, whose opening
  // asks for `a` again.
  backend.replyNext(refused('CONNECTION_NOT_FOUND', 404));
  surroundings.tell('focus');
  await settle();
  expect(backend.batches.slice(1)).toEqual([[`-live-probe:${stream.connectionId}`], ['+a']]);
  expect(backend.sources).toHaveLength(2);
});

test('what was taken on for a connection that broke meanwhile is asked for again', async () => {
  const { backend, clock, surroundings, subscribe, heard } = openStream();
  await subscribe('a');
  let reply = () => {};
  backend.replyNext(
    new Promise((resolve) => {
      const results = [{ id: 'b', kind: 'subscribe' as const, ok: true }];
      reply = () => resolve({ answer: { accepted: true, results } });
    }),
  );
  const subscribed = subscribe('b');
  await settle();
  backend.sources[0]?.fail();
  surroundings.tell('online');
  await settle();
  // The yes for `b` belongs to the first stream, but the second is current by now: `b` counts as
  // failed and is asked for again after 1000 ms.
  reply();
  await clock.pass(1000);
  await subscribed;
  expect(backend.sources).toHaveLength(2);
  expect(backend.batches.slice(2).flat()).toEqual(['+a', '+b']);
  backend.fire('b');
  expect(heard).toEqual(['b']);
});

test('a request that is never answered holds nothing up for long', async () => {
  const { backend, clock, subscribe } = openStream();
  backend.replyNext(new Promise(() => {}));
  const subscribed = Promise.all([subscribe('a')]);
  await settle();
  const later = subscribe('b');
  // `a` is given up after 15 seconds, then `b` goes out, and `a` follows after its pause of 1
  // second.
  await clock.pass(20_000);
  await Promise.all([subscribed, later]);
  expect(backend.batches).toEqual([['+a'], ['+b'], ['+a']]);
});
