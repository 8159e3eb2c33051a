/*
 * Runs the sync socket through the real link, with the clock, the sockets, the live stream and the
 * surroundings faked. A test opens the newest socket by hand, feeds it frames and lets time pass,
 * then looks at the frames that were sent and at how often a procedure was asked for by request.
 * Those counts tell whether an answer came through the socket or had to be fetched. Frames are
 * taken out as they are looked at, so the order of the looks matters.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createFakeLiveBackend } from '#realtime/testing/fake-live-backend.ts';
import { createFakeSockets } from '#realtime/testing/fake-socket.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createLink } from '#src/lib/backend/create-link.ts';
import type { SyncFlag } from '#src/sync/sync-flags.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

/**
 * Keyed by the procedure's name in the request's path. The ids here lead to the groups "user:ann",
 * "room:s1" and "room:dm:d1".
 */
const ANSWERS: Record<string, unknown> = {
  'users.current': { id: 'ann' },
  'servers.list': [{ _id: 's1' }],
  'dms.list': [{ id: 'd1' }],
  'messages.list': { messages: [], latest: true },
  'messages.typers': [],
};

type SentFrame = {
  type: string;
  id?: unknown;
  groups?: string[];
  topics?: string[];
  after?: number;
};

/** A page whose backend is played by the test: it answers requests, and says nothing by itself. */
function openSync(off?: SyncFlag) {
  // `off` names the one flag that is switched off; without it they are all on.
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const { opened, openSocket } = createFakeSockets();
  const { openSource, fetch: control, fire } = createFakeLiveBackend();
  const asked: string[] = [];
  const { live, sync, connect, close } = createLink({
    async fetch(url, options) {
      const name = url.split('/rpc/')[1];
      // A request that isn't for a procedure belongs to the live stream, whose fake answers it and
      // isn't counted.
      if (!name) return control(url, options);
      asked.push(name);
      return new Response(JSON.stringify({ data: ANSWERS[name] ?? null }));
    },
    openSource,
    openSocket,
    clock,
    surroundings,
    syncFlag: (flag) => flag !== off,
    log: () => {},
  });
  onTestFinished(close);
  // Who is signed in stays open, so that nothing begins anew.
  connect('http://home.test', { ...signedInBridge, signedIn: () => new Promise(() => {}) });

  // Looked up at each call, because a reopened connection is a new socket at the end of `opened`.
  const socket = () => {
    const newest = opened.at(-1);
    if (!newest) throw new Error('No socket');
    return newest;
  };
  /** What was sent of one kind since the last look. */
  const sent = (type: string) => {
    const frames = socket().sent as SentFrame[];
    const found = frames.filter((frame) => frame.type === type);
    // Frames of other kinds stay for a later look. A second look at the same kind shows just what
    // was sent in between.
    socket().sent = frames.filter((frame) => frame.type !== type);
    return found;
  };
  const count = (name: string) => asked.filter((one) => one === name).length;
  return { clock, surroundings, opened, socket, sent, fire, live, sync, count };
}

/**
 * The starting point for the tests that follow: a frame with the same epoch and a sequence of 5 or
 * more carries on from here, a lower one doesn't.
 */
const watching = { type: 'watching', groups: ['channel:c1'], epoch: 'e1', seq: 5, changes: [] };

/** A page that shows a channel, whose records the socket sends. */
async function openChannel() {
  const page = openSync();
  const query = page.live.query('messages.list', { channelId: 'c1', limit: 50 });
  onTestFinished(query.subscribe(() => {}));
  page.sync.watchChannel('c1');
  page.socket().open();
  page.socket().receive(watching);
  // Lets the opening requests and timers run out, so that counts taken afterwards start from a
  // quiet page.
  await page.clock.pass(2000);
  return { ...page, messages: () => query.getSnapshot().data?.messages };
}

test('a channel is watched once for all, together with the person’s rooms', async () => {
  const { clock, opened, socket, sent, sync } = openSync();
  const stops = [sync.watchChannel('c1'), sync.watchChannel('c1')];
  socket().open();
  // The rooms aren't in this first frame, since the person's id and lists haven't been answered
  // yet.
  expect(sent('watch').map(({ groups }) => groups)).toEqual([['channel:c1']]);
  await clock.pass(100);
  const rooms = sent('watch').flatMap(({ groups = [] }) => groups);
  expect(rooms.sort()).toEqual(['room:dm:d1', 'room:s1', 'user:ann']);

  // Stopping twice counts once. If the second call also let go of a holder, the channel would be
  // unwatched while the other watcher still needs it.
  stops[0]?.();
  stops[0]?.();
  expect(sent('unwatch')).toEqual([]);
  stops[1]?.();
  expect(sent('unwatch').map(({ groups }) => groups)).toEqual([['channel:c1']]);
  expect(opened).toHaveLength(1);
});

test('comes back after ever longer waits, and asks for what it missed', async () => {
  const { clock, opened, socket, sent, sync } = openSync();
  sync.watchChannel('c1');
  socket().open();
  socket().receive(watching);
  expect(sync.serves('messages:channel:c1')).toBe(true);
  socket().break();
  expect(sync.serves('messages:channel:c1')).toBe(false);

  // The index is the number of failures so far. After the first break one socket is there at 999
  // ms and two at 1000 ms. The second 30 shows that the wait has stopped growing, and the last
  // socket isn't broken because it is opened below.
  for (const [failures, seconds] of [1, 2, 5, 15, 30, 30].entries()) {
    await clock.pass(seconds * 1000 - 1);
    expect(opened).toHaveLength(failures + 1);
    await clock.pass(1);
    expect(opened).toHaveLength(failures + 2);
    if (failures < 5) socket().break();
  }
  socket().open();
  // The highest sequence heard before the break was 5, and it outlives the socket.
  expect(sent('watch')[0]).toMatchObject({ after: 5 });
});

// The first case goes from 5 to 6 within "e1". The second has a higher sequence, but under another
// epoch it can't be compared; in the third, 2 lies below 5.
test.each([
  { name: 'a sequence that went on needs only the messages', frame: { seq: 6 }, typers: 0 },
  { name: 'another epoch needs everything', frame: { epoch: 'e2', seq: 9 }, typers: 1 },
  { name: 'a sequence that began anew needs everything', frame: { seq: 2 }, typers: 1 },
])('$name', async ({ frame, typers }) => {
  const { clock, socket, live, count } = await openChannel();
  onTestFinished(live.query('messages.typers', { channelId: 'c1' }).subscribe(() => {}));
  await clock.pass(100);

  const before = { messages: count('messages.list'), typers: count('messages.typers') };
  socket().receive({ ...watching, ...frame });
  await clock.pass(100);
  // Messages are read again in all three cases, since some may have been written between the last
  // read and this frame. The typers tell the cases apart.
  expect(count('messages.list')).toBeGreaterThan(before.messages);
  expect(count('messages.typers') - before.typers).toBe(typers);
});

test('a socket that says nothing of what the stream reports is opened anew after 3 s', async () => {
  const { clock, opened, socket, fire, count } = await openChannel();
  // While it answers, nothing happens to it.
  socket().receive({ type: 'topics', topics: [] });
  // Longer than the 3 s limit, to show that silence alone doesn't condemn a socket that has
  // answered.
  await clock.pass(5000);
  const asked = count('messages.list');

  // The stream reports a topic that the socket covers, which starts the wait for a word from the
  // socket.
  fire('messages:channel:c1');
  await clock.pass(2999);
  expect([opened.length, count('messages.list')]).toEqual([1, asked]);
  await clock.pass(1);
  expect(opened).toHaveLength(2);
  expect(count('messages.list')).toBeGreaterThan(asked);
});

test('of a channel that the person has lost, the backend is asked again', async () => {
  const { clock, socket, sync, count } = await openChannel();
  const asked = count('messages.list');
  socket().receive({ type: 'removed', removed: ['channel:c1'] });
  // No time needs to pass; this just lets the request that was set off get through.
  await clock.pass(0);
  expect(count('messages.list')).toBe(asked + 1);
  expect(sync.serves('messages:channel:c1')).toBe(false);
});

test('an answer that the socket sends is not asked for, until it stops coming', async () => {
  const { clock, socket, sent, live, count } = openSync();
  const query = live.query('unread.list');
  onTestFinished(query.subscribe(() => {}));
  socket().open();
  await clock.pass(100);
  const [request] = sent('query');
  // A query without input is sent with null, so that the field is there in the frame.
  expect(request).toMatchObject({ name: 'unread.list', input: null });
  // Counted from here, as the list may have been requested before the socket took over.
  const asked = count('unread.list');

  const result = { type: 'result', id: request?.id };
  socket().receive({ ...result, value: { all: ['c1'] } });
  expect(query.getSnapshot().data).toEqual({ all: ['c1'] });
  // The query's own topics fire, yet nothing is fetched as long as the socket covers it.
  socket().receive({ type: 'topics', topics: request?.topics });
  await clock.pass(100);
  expect(count('unread.list')).toBe(asked);
  // A result without a value says that the socket no longer provides this answer, so it is fetched
  // at once.
  socket().receive(result);
  await clock.pass(0);
  expect(count('unread.list')).toBe(asked + 1);
});

test('whoever asks anew for what a dead socket sends has the answer after 3 s', async () => {
  const { clock, socket, sent, live, count } = openSync();
  const query = live.query('unread.list');
  onTestFinished(query.subscribe(() => {}));
  socket().open();
  await clock.pass(100);
  // An empty object is still a value, so the query now counts as served by the socket.
  socket().receive({ type: 'result', id: sent('query')[0]?.id, value: {} });
  const asked = count('unread.list');
  const answered = query.refetch();
  // Together the two waits make 3100 ms, with the limit of 3000 between them.
  await clock.pass(2900);
  expect(count('unread.list')).toBe(asked);
  await clock.pass(200);
  expect(count('unread.list')).toBeGreaterThan(asked);
  // The promise of the earlier call must settle too, not just the stored answer.
  await answered;
});

test('a burst of changes that concern what is unread is asked for once', async () => {
  // With queries over the socket switched off, a reread shows up as a counted request.
  const { clock, socket, live, sync, count } = openSync('live.queries');
  onTestFinished(live.query('unread.list').subscribe(() => {}));
  onTestFinished(live.query('dms.list').subscribe(() => {}));
  sync.watchChannel('c1');
  socket().open();
  await clock.pass(2000);
  const before = [count('unread.list'), count('dms.list')];
  // Ten changes, 100 ms apart, take 1000 ms and so fall within the 1500 ms that the first one
  // starts. The list of conversations stays as it was, because the table is "reads" and not "dms".
  for (let seq = 6; seq < 16; seq++) {
    const change = { table: 'reads', group: 'user:ann', id: 'c1', doc: {} };
    socket().receive({ type: 'changes', seq, changes: [change] });
    await clock.pass(100);
  }
  await clock.pass(2000);
  expect([count('unread.list'), count('dms.list')]).toEqual([(before[0] ?? 0) + 1, before[1]]);
});

test('a pin also changes the message that it is about, which is asked for', async () => {
  const { clock, socket, count } = await openChannel();
  const asked = count('messages.list');
  // The index serves twice: it moves the sequence on from 6 to 7, and it is the expected number of
  // rereads, 0 after "text" and 1 after "pinned".
  for (const [seq, kind] of ['text', 'pinned'].entries()) {
    const doc = { id: kind, created_at: seq, kind };
    const change = { table: 'messages', group: 'channel:c1', id: kind, doc };
    socket().receive({ type: 'changes', seq: 6 + seq, changes: [change] });
    await clock.pass(100);
    expect(count('messages.list') - asked).toBe(seq);
  }
});

test('frames and records that lack their fields change nothing', async () => {
  const { socket, messages } = await openChannel();
  const change = { table: 'messages', group: 'channel:c1', id: 'm1' };
  const doc = { id: 'm1', created_at: 1, kind: 'text' };
  // Its record is complete, but the frame has no sequence and is dropped whole. The next frame is
  // sound, while its records lack a time or aren't objects.
  socket().receive({ type: 'changes', changes: [{ ...change, doc }] });
  socket().receive({ type: 'changes', seq: 6, changes: [{ ...change, doc: { id: 'm1' } }, 7] });
  // The page is empty and the latest, so a record that got through would have shown up here.
  expect(messages()).toEqual([]);

  const url = '/api/uploads/k1/a.png';
  // A complete record does arrive, with its relative upload path extended by the backend's
  // address.
  socket().receive({ type: 'changes', seq: 7, changes: [{ ...change, doc: { ...doc, url } }] });
  expect(messages()).toEqual([{ ...doc, url: `http://home.test${url}` }]);
});

test('signed out, the socket stays closed; then the next watch brings back all', () => {
  const { opened, socket, sent, sync } = openSync();
  sync.watchChannel('c1');
  socket().open();
  socket().receive(watching);
  sync.resetSync(false);
  // A ready state of 3 means closed.
  expect([opened.length, socket().readyState]).toEqual([1, 3]);

  sync.watchChannel('c2');
  socket().open();
  // "c1" was never let go, so it returns along with "c2" in one frame. The sequence went back to 0
  // with the reset, so `after` is left out.
  expect(sent('watch').map(({ groups, after }) => [groups, after])).toEqual([
    [['channel:c1', 'channel:c2'], undefined],
  ]);
});

test('switched off, nothing is watched', () => {
  const { opened, sync } = openSync('chat.messages');
  // The release is called right away, as callers get one to call even when the flag is off.
  sync.watchChannel('c1')();
  expect(opened).toHaveLength(0);
});

test('what nobody needs is not opened anew, and comes back once it is needed', async () => {
  const { clock, surroundings, opened, socket, sync } = openSync();
  const stop = sync.listenTopic('presence:online', () => {});
  socket().open();
  stop();
  // The listener is gone by now, so the connection ends here instead of being replaced.
  surroundings.tell('online');
  expect([opened.length, socket().readyState]).toEqual([1, 3]);

  sync.listenTopic('presence:online', () => {});
  // The new listener opened a second socket. Its break is followed by a third after the shortest
  // wait, so reopening works as before.
  socket().break();
  await clock.pass(1000);
  expect(opened).toHaveLength(3);
});

test('a topic is let go at once, though the stream has not taken it yet', () => {
  // Without queries over the socket, the topics of this query are listened to by name.
  const { socket, sent, live } = openSync('live.queries');
  const leave = live.query('presence.friends').subscribe(() => {});
  socket().open();
  expect(sent('listen')).toHaveLength(1);
  // No frame has confirmed the topic so far, and leaving must not wait for one.
  leave();
  expect(sent('unlisten')).toHaveLength(1);
});
