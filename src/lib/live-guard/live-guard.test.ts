import { expect, onTestFinished, test } from 'vitest';
import { createFakeClock, settle } from '#realtime/testing/fake-clock.ts';
import { createFakeLiveBackend } from '#realtime/testing/fake-live-backend.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { connectGuarded, type WatchStream } from '#src/lib/live-guard/connect-guarded.ts';
import { createStreamStatus } from '#src/lib/live-guard/stream-status.ts';
import { keepTrying } from '#src/lib/live-guard/use-keep-trying.ts';

const forgotten = {
  status: 404,
  answer: { accepted: false, error: { message: 'Gone', code: 'CONNECTION_NOT_FOUND' } },
};

async function openGuarded({ watchStream }: { watchStream?: WatchStream } = {}) {
  const backend = createFakeLiveBackend();
  const clock = createFakeClock();
  const status = createStreamStatus(clock);
  const guard = connectGuarded({
    url: () => '/live',
    openSource: backend.openSource,
    fetch: backend.fetch,
    clock,
    surroundings: createFakeSurroundings(),
    status,
    watchStream,
    onOpen: () => {},
    onError: () => {},
  });
  onTestFinished(guard.close);
  const heard: string[] = [];
  const subscribe = (topic: string) =>
    guard.subscribe({ id: topic, topic, onEvent: () => heard.push(topic) });
  const stop = await subscribe('a');
  const streams = () => new Set(backend.sources.map(({ url }) => url)).size;
  return { backend, clock, status, guard, heard, subscribe, stop, streams };
}

test('a new listener catches up on what it may have missed', async () => {
  const { heard, backend } = await openGuarded();
  expect(heard).toEqual(['a']);
  backend.fire('a');
  expect(heard).toEqual(['a', 'a']);
});

test('a dead stream is replaced with all that it had, after ever longer waits', async () => {
  const { backend, clock, streams, status, heard } = await openGuarded();
  backend.refuseStreams(true);
  backend.sources[0]?.fail();
  const replaced: number[] = [];
  for (let second = 1; second <= 40; second++) {
    const before = streams();
    await clock.pass(1000);
    if (streams() > before) replaced.push(second);
  }
  expect(replaced.length).toBeGreaterThan(2);
  expect(status.down()).toBe(true);

  backend.refuseStreams(false);
  await clock.pass(30_000);
  expect(status.down()).toBe(false);
  expect(heard.length).toBeGreaterThan(1);
  backend.fire('a');
  expect(heard.at(-1)).toBe('a');
});

test.each([
  { says: 'twice in a row', replies: [forgotten, forgotten], streams: 2 },
  { says: 'only once', replies: [forgotten], streams: 1 },
])('the backend has forgotten the stream, it says $says', async ({ replies, streams: count }) => {
  const { backend, clock, streams, subscribe } = await openGuarded();
  await clock.pass(4000);
  backend.replyNext(...replies);
  await clock.pass(12_000);
  expect(streams()).toBe(count);
  await subscribe('b');
  expect(backend.batches.at(-1)).toEqual(['+b']);
});

test('the page asks nothing while another watches its stream, and heals it once that one doubts', async () => {
  const doubts: (() => void)[] = [];
  const { backend, clock, streams, heard } = await openGuarded({
    watchStream: () => new Promise<void>((doubt) => doubts.push(doubt)),
  });
  const asked = backend.batches.length;
  await clock.pass(600_000);
  expect(backend.batches).toHaveLength(asked);
  expect(doubts).toHaveLength(1);

  // Without a reason, and then with one.
  doubts.at(-1)?.();
  await clock.pass(10_000);
  expect(streams()).toBe(1);
  backend.replyNext(forgotten, forgotten);
  doubts.at(-1)?.();
  await clock.pass(5000);
  doubts.at(-1)?.();
  await clock.pass(1000);
  expect(streams()).toBe(2);
  const before = heard.length;
  backend.fire('a');
  expect(heard).toHaveLength(before + 1);

  // The former watch ends with its stream, and the new one gets its own.
  await clock.pass(600_000);
  expect(doubts).toHaveLength(4);
});

test('a stream that breaks while another watches it is replaced all the same', async () => {
  const { backend, clock, streams } = await openGuarded({
    watchStream: () => new Promise(() => {}),
  });
  await clock.pass(60_000);
  backend.refuseStreams(true);
  backend.sources[0]?.fail();
  await clock.pass(10_000);
  expect(streams()).toBeGreaterThan(1);
});

test('a subscription that the new stream refuses leaves the others alone', async () => {
  const { backend, clock, guard, streams } = await openGuarded();
  backend.replyNext({
    status: 403,
    answer: { accepted: false, error: { message: 'Forbidden', code: 'FORBIDDEN' } },
  });
  guard.renew();
  await clock.pass(3000);
  expect(streams()).toBe(2);
});

test('nothing is checked any more once nobody listens', async () => {
  const { backend, clock, stop } = await openGuarded();
  await stop();
  await stop();
  const asked = backend.batches.length;
  await clock.pass(60_000);
  expect(backend.batches).toHaveLength(asked);
});

test('a stream that comes back soon was never down', async () => {
  const clock = createFakeClock();
  const status = createStreamStatus(clock);
  let changes = 0;
  status.subscribe(() => changes++);
  const source = Object.assign(new EventTarget(), { readyState: 0, close() {} });
  status.watch(source);
  source.dispatchEvent(new Event('error'));
  await clock.pass(2999);
  source.dispatchEvent(new Event('open'));
  await clock.pass(10_000);
  expect(changes).toBe(0);
  source.dispatchEvent(new Event('error'));
  await clock.pass(3000);
  expect([status.down(), changes]).toEqual([true, 1]);
});

test('a stream that was replaced and never opens again is down, until nobody misses it', async () => {
  const { backend, clock, status, guard } = await openGuarded();
  backend.ignoreStreams();
  guard.renew();
  await clock.pass(100);
  expect([status.down(), status.doubtful()]).toEqual([false, true]);
  await clock.pass(3000);
  expect(status.down()).toBe(true);
  guard.rest();
  expect(status.doubtful()).toBe(false);
});

test('what failed is tried again after ever longer waits, and at once when there is hope', async () => {
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const streamStatus = createStreamStatus(clock);
  const tries: number[] = [];
  const stop = keepTrying(() => tries.push(clock.now() / 1000), {
    clock,
    surroundings,
    streamStatus,
  });
  await clock.pass(46_000);
  expect(tries).toEqual([1, 3, 7, 15, 30, 45]);

  tries.length = 0;
  surroundings.tell('online');
  await clock.pass(2000);
  expect(tries).toEqual([46, 48]);
  streamStatus.setStreamDown(true);
  expect(tries).toHaveLength(2);
  streamStatus.setStreamDown(false);
  expect(tries).toHaveLength(3);

  stop();
  surroundings.tell('focus');
  await clock.pass(60_000);
  await settle();
  expect(tries).toHaveLength(3);
});
