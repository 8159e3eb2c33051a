/*
 * Tests the sharing of pointers in a page with true layout. Most tests use `openPane`, which
 * shares a small pane over fake sockets and a fake clock: they dispatch pointer events or hand
 * news to the socket, let time pass, and compare what was sent with what was emitted. The last
 * test has no fakes; it starts a backend and lets two people meet on one channel.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startPageBackend } from '#backend/local/testing/page-backend.ts';
import { createWatchers } from '#common/watchers.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createFakeSockets } from '#realtime/testing/fake-socket.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { type CursorFeed, type PresenceCursor, shareCursors } from '#src/cursors/share-cursors.ts';
import { presenceSurface, usePresence } from '#src/cursors/use-presence.ts';
import { connect, reauth, rpc } from '#src/lib/backend/link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { hover } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { placeHtml } from '#weftkit/testing/place.ts';

/** A pane of 400 by 200 px at the window's corner, with one message and one card in it. */
async function openPane({ botCursor }: { botCursor?: CursorFeed } = {}) {
  const container = placeHtml(`
    <div id="pane" style="position: fixed; inset: 0 auto auto 0; width: 400px; height: 200px">
      <p id="message-m1" style="position: absolute; margin: 0; top: 100px; left: 0; width: 100px; height: 20px"></p>
      <div data-card="c1" style="position: absolute; top: 0; left: 0; width: 200px; height: 100px"></div>
    </div>`);
  const pane = container.querySelector<HTMLElement>('#pane');
  if (!pane) throw new Error('No pane');
  const clock = createFakeClock();
  const { opened, openSocket } = createFakeSockets();
  const accounts = createWatchers();
  const seen: PresenceCursor[] = [];
  const release = shareCursors({
    pane,
    surface: 'channel:a/b',
    botCursor,
    emit: (cursor) => seen.push(cursor),
    sockets: {
      openSocket,
      // The path stands for the whole address, so a test can compare it as it is.
      socketUrl: (path) => path,
      clock,
      surroundings: createFakeSurroundings(),
      onAccountChange: accounts.add,
    },
  });
  onTestFinished(release);
  // The stay that sharing waits for before it opens its socket; until then `socket()` throws.
  await clock.pass(300);
  // Asked anew each time, as a broken socket may be followed by another.
  const socket = () => {
    const newest = opened.at(-1);
    if (!newest) throw new Error('No socket');
    return newest;
  };
  // The pane starts at the window's corner, so the fractions are simply x / 400 and y / 200.
  const point = (type: string, clientX: number, clientY: number) =>
    pane.dispatchEvent(new PointerEvent(type, { clientX, clientY, bubbles: true }));
  return { pane, clock, opened, socket, accounts, seen, release, point };
}

test('the own pointer is told now and then, and at last', async () => {
  const { clock, socket, point, release } = await openPane();
  expect(socket().url).toBe('/presence/channel%3Aa%2Fb');
  // The socket isn't open yet, so this position is lost: it is not in the list expected below.
  point('pointermove', 0, 0);
  socket().open();
  // Lets the gap that the first move began run out, so the next move is sent at once.
  await clock.pass(50);
  // 100 goes out at once as 0.25. 200 waits in the gap and is replaced by 300, which follows 50 ms
  // later as 0.75.
  for (const x of [100, 200, 300]) point('pointermove', x, 100);
  expect(socket().sent).toEqual([{ type: 'presence.cursor', x: 0.25, y: 0.5 }]);
  await clock.pass(50);
  expect(socket().sent.at(-1)).toEqual({ type: 'presence.cursor', x: 0.75, y: 0.5 });
  // This one waits in the gap and is dropped by the leaving, so only the goodbye is sent.
  point('pointermove', 4, 2);
  point('pointerleave', 500, 100);
  await clock.pass(100);
  expect(socket().sent.slice(2)).toEqual([{ type: 'presence.away' }]);

  release();
  // 3 is CLOSED.
  expect(socket().readyState).toBe(3);
  point('pointermove', 8, 8);
  await clock.pass(100);
  expect(socket().sent).toHaveLength(3);
});

test('the cursor of this page’s bot is passed on while it is over the pane', async () => {
  // Its size shows whether the bot's feed is being listened to.
  const listeners = new Set<(cursor: PresenceCursor) => void>();
  const botCursor: CursorFeed = {
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  const { socket } = await openPane({ botCursor });
  expect(listeners.size).toBe(0);
  socket().open();
  const at = (x: number, y: number) => {
    for (const tell of listeners) {
      // A bot's cursor comes in fractions of the window, so the pixels are converted first.
      const place = { x: x / window.innerWidth, y: y / window.innerHeight };
      tell({ id: 'bot', name: 'Bolt', bot: true, at: 0, ...place });
    }
  };
  at(200, 100);
  // Beyond the pane's 400 px, so nothing is sent for it.
  at(500, 100);
  expect(socket().sent).toEqual([{ type: 'presence.bot', name: 'Bolt', x: 0.5, y: 0.5 }]);
  socket().break();
  expect(listeners.size).toBe(0);
});

test('a bot that works at a message or card has its cursor there, until it is done', async () => {
  const { clock, socket, seen } = await openPane();
  socket().open();
  const anchor = { type: 'presence.anchor', id: 'b', name: 'Bolt', ttl: 600 };
  socket().receive({ ...anchor, target: 'message:m1' });
  // One pass of the timer that places anchors.
  await clock.pass(250);
  expect(seen).toMatchObject([{ id: 'b', bot: true, x: 60 / 400, y: 110 / 200 }]);
  // The same id moves the cursor and starts its time anew. Set at 250 ms with a ttl of 300, it
  // lasts until 550: the pass at 500 shows it at the card, the one at 750 tells it away.
  socket().receive({ ...anchor, target: 'card:c1', ttl: 300 });
  await clock.pass(250);
  expect(seen.at(-1)).toMatchObject({ x: 140 / 400, y: 60 / 200 });
  await clock.pass(1000);
  expect(seen.slice(2)).toEqual([{ id: 'b', away: true }]);

  // Nothing in the pane has this target, so no cursor is shown and none has to be told away.
  socket().receive({ ...anchor, target: 'message:elsewhere' });
  // Without its name and place this is not valid news, and it is ignored.
  socket().receive({ type: 'presence.cursor', id: 'c' });
  await clock.pass(1000);
  expect(seen).toHaveLength(3);
});

test('a socket that keeps closing is given up, until the account changes', async () => {
  const { clock, opened, socket, accounts } = await openPane();
  // The first socket and five retries make six; the sixth failure is followed by no other.
  for (let failure = 0; failure < 6; failure++) {
    socket().break();
    await clock.pass(30_000);
  }
  expect(opened).toHaveLength(6);
  accounts.notify();
  expect(opened).toHaveLength(7);
});

function Pane({ surface, onSee }: { surface?: string; onSee: (cursor: PresenceCursor) => void }) {
  const { ref, feed } = usePresence(surface);
  feed?.subscribe(onSee);
  return <div ref={ref} data-testid="pane" style={{ width: 300, height: 300 }} />;
}

test('two people see each other’s pointers', async () => {
  const backend = await startPageBackend();
  const [ann, bob] = await Promise.all([backend.newPerson('ann'), backend.newPerson('bob')]);
  connect(ann.address, signedInBridge);
  await reauth();
  const [channel] = await rpc.servers.channels();
  // The surface names the channel, and both people must use the same one to meet.
  const surface = presenceSurface({ channel: channel?._id });
  const seen: PresenceCursor[] = [];
  const { container } = mount(<Pane surface={surface} onSee={(cursor) => seen.push(cursor)} />);

  // Bob has no page: the test speaks the protocol for him over a plain socket.
  const path = `${bob.address.replace('http:', 'ws:')}/presence/${encodeURIComponent(surface ?? '')}`;
  const other = new WebSocket(path);
  onTestFinished(() => other.close());
  const told: string[] = [];
  other.onmessage = ({ data }) => told.push(data);
  await expect.poll(() => other.readyState).toBe(1);

  const pane = container.querySelector('div');
  // Repeated, because moves made before Ann's socket is open are lost. Going to the far corner
  // takes the pointer off the pane, so that the next round enters it again.
  await expect
    .poll(async () => {
      await hover(pane as Element);
      await hover({ x: innerWidth - 1, y: innerHeight - 1 });
      return told.join();
    })
    .toContain('"name":"ann"');
  // Bob sends only after he has heard of Ann, when her socket is known to be open.
  other.send(JSON.stringify({ type: 'presence.cursor', x: 0.5, y: 0.25 }));
  await expect.poll(() => seen).toMatchObject([{ name: 'bob', x: 0.5, y: 0.25, bot: false }]);
});
