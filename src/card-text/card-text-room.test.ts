/*
 * Checks that a card's shared text loses nothing and goes to nobody else when connections,
 * accounts or pages end. `openRooms` joins several people to a test backend, for what only shows
 * when real updates are merged. `playRoom` has fake sockets and a fake clock, so that the test
 * itself decides when a connection opens, answers or breaks and can read every frame that was
 * sent. In both, a room has no document to write in until it is subscribed and the backend's first
 * state has come.
 */
import { fromBase64 } from 'lib0/buffer';
import { expect, onTestFinished, test, vi } from 'vitest';
import { applyUpdate, Doc } from 'yjs';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createWatchers } from '#common/watchers.ts';
import { type CardFrame, SHUT_OUT } from '#realtime/card-protocol.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { createFakeSockets } from '#realtime/testing/fake-socket.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createQuickClock } from '#realtime/testing/quick-clock.ts';
import { createCardTextRoom } from '#src/card-text/card-text-room.ts';
import { openPage } from '#src/testing/open-page.ts';

/** What the program keeps for each person. */
function createKept() {
  let texts = new Map<string, string>();
  return {
    // An empty string means that there is no draft, which is also how the room clears one.
    getDraft: (place: string) => texts.get(place) ?? '',
    saveDraft: (place: string, text: string) => void texts.set(place, text),
    // The map is replaced rather than the functions, so a room that already holds `getDraft` finds
    // nothing from then on.
    nextPerson() {
      texts = new Map();
    },
  };
}

async function openRooms(...names: string[]) {
  const backend = await newBackend();
  const clock = createQuickClock(20);
  // The space and the slash in the name have to be encoded in the socket's path; a bare slash
  // would split it.
  const surface = `card:${backend.channel('Repair café, March')}:a ticket/1`;
  const open = (name: string) => {
    const page = openPage(backend.newPerson(name).address, { clock });
    // Everybody gets drafts of their own, so text can reach another person only through the
    // backend.
    const room = createCardTextRoom(surface, page.sockets, createKept());
    let states = 0;
    const leave = room.subscribe(() => states++);
    // A test may have left already. Leaving twice is harmless, as the room ignores the second
    // call.
    onTestFinished(leave);
    // Undefined before the first state and after the room has forgotten its document. The name
    // "detail" leads to the same shared text each time.
    const text = () => room.get()?.doc.getText('detail');
    return { page, room, leave, text, states: () => states };
  };
  const rooms = names.map(open);
  await expect.poll(() => rooms.every(({ room }) => room.get())).toBe(true);
  return { backend, open, rooms };
}

test('two people type while the socket breaks, and nothing is lost', async () => {
  const { backend, rooms } = await openRooms('ann', 'bob');
  // Just one of them is told to put the stored text in; with two, it would stand there twice.
  expect(rooms.filter(({ room }) => room.get()?.seed)).toHaveLength(1);

  for (let letter = 0; letter < 60; letter++) {
    // One person writes at the start and the other at the end, so both keep changing the same text
    // at once.
    rooms[0]?.text()?.insert(0, 'a');
    const bobs = rooms[1]?.text();
    bobs?.insert(bobs.length, 'b');
    // Breaks all lines at letters 10, 30 and 50.
    if (letter % 20 === 10) backend.closeLines('cards');
    // Lets some of it go out before the next break.
    if (letter % 5 === 0) await rooms[0]?.page.rpc.users.current();
  }
  // Sorted, because the order of merged letters isn't fixed. This proves that none is missing or
  // doubled.
  const letters = () => rooms.map(({ text }) => [...String(text())].sort().join(''));
  const all = 'a'.repeat(60) + 'b'.repeat(60);
  await expect.poll(letters).toEqual([all, all]);
  // Whatever the order is, it must be the same for both.
  expect(String(rooms[0]?.text())).toBe(String(rooms[1]?.text()));
});

test('what the last editor wrote arrives, though the socket was broken as they left', async () => {
  const { backend, open, rooms } = await openRooms('ann');
  const ann = rooms[0];
  await backend.goDown();
  ann?.text()?.insert(0, 'last words');
  // The room isn't in step while the backend is down, so leaving can't end the connection properly
  // and has to keep the document.
  ann?.leave();
  expect(ann?.room.get()).toBeDefined();

  await backend.comeBack();
  // On return the room sends its whole document, ends the socket and forgets the text once that
  // end was clean.
  await expect.poll(() => ann?.room.get()).toBeUndefined();
  // Bob opens his room only now, so the words he sees must come from the backend.
  const bob = open('bob');
  await expect.poll(() => String(bob.text())).toBe('last words');
});

test('a card that went while its writer was offline is asked for no more', async () => {
  const { backend, rooms } = await openRooms('ann');
  const ann = rooms[0];
  await backend.goDown();
  ann?.text()?.insert(0, 'too late');
  ann?.leave();
  backend.tables.channels.delete(backend.channel('Repair café, March'));
  await backend.comeBack();
  // Nobody is subscribed any more, so being shut out is reason enough for the room to drop the
  // document, unsent words included.
  await expect.poll(() => ann?.room.get()).toBeUndefined();
});

test('what was written while the disk was full reaches everybody afterwards', async () => {
  // Keeps the expected errors out of the output and counts them, which tells the test below when
  // the write has failed.
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => errors.mockRestore());
  const { backend, rooms } = await openRooms('ann', 'bob');
  const [ann, bob] = rooms;
  ann?.text()?.insert(0, 'b');
  await expect.poll(() => String(bob?.text())).toBe('b');

  backend.fillDisk(true);
  ann?.text()?.insert(0, 'a');
  await expect.poll(() => errors.mock.calls.length).toBeGreaterThan(0);
  backend.fillDisk(false);
  // In Yjs a later edit by the same writer waits for the earlier ones. Bob can therefore show "c"
  // only once the failed "a" has reached him too.
  ann?.text()?.insert(2, 'c');
  await expect.poll(() => rooms.map(({ text }) => String(text()))).toEqual(['abc', 'abc']);
});

/** A room whose backend is played by the test. */
function playRoom(kept = createKept()) {
  const clock = createFakeClock();
  const accounts = createWatchers();
  const { opened, openSocket } = createFakeSockets();
  const sockets = {
    openSocket,
    socketUrl: (path: string) => path,
    clock,
    surroundings: createFakeSurroundings(),
    onAccountChange: accounts.add,
  };
  // The surface is always the same, so two rooms that share `kept` also share one draft.
  const room = createCardTextRoom('card:c:t', sockets, kept);
  return { clock, accounts, opened, room, kept };
}

test('the next person neither sees nor sends what was written before them', () => {
  const { accounts, opened, room, kept } = playRoom();
  // Plays the backend on the newest socket: it opens and sends the first state.
  const join = () => {
    opened.at(-1)?.open();
    opened.at(-1)?.receive({ type: 'yjs.state', update: 'AAA=', seed: true });
  };
  onTestFinished(room.subscribe(() => {}));
  join();
  // Broken before the insert, so the text goes only into the document and the drafts, and not out
  // on the socket.
  opened[0]?.break();
  room.get()?.doc.getText('detail').insert(0, 'unsent');

  // The drafts have to change first: on the account change the room begins again at once and reads
  // them, and would otherwise load the last person's text.
  kept.nextPerson();
  accounts.notify();
  expect(room.get()).toBeUndefined();
  join();
  expect(String(room.get()?.doc.getText('detail'))).toBe('');
  // Two connections, and neither carried a frame: the first was broken when the text was written,
  // and the second had nothing to send.
  expect(opened.map(({ sent }) => sent)).toEqual([[], []]);
});

test('what never arrived outlives the program, and is sent once by the next one', () => {
  const kept = createKept();
  const first = playRoom(kept);
  onTestFinished(first.room.subscribe(() => {}));
  first.opened[0]?.open();
  first.opened[0]?.receive({ type: 'yjs.state', update: 'AAA=', seed: true });
  first.opened[0]?.break();
  first.room.get()?.doc.getText('detail').insert(0, 'unsent');

  // Stands for the next start of the program: new sockets and no document, with only the drafts
  // carried over.
  const { opened, room } = playRoom(kept);
  // Nobody subscribes here. The draft alone makes the room connect, and after sending it the room
  // ends the connection by itself.
  room.deliver();
  opened[0]?.open();
  opened[0]?.receive({ type: 'yjs.state', update: 'AAA=', seed: true });
  // Applied to an empty document, the frames must be enough on their own to give the text.
  const arrived = new Doc();
  for (const frame of opened[0]?.sent ?? []) {
    applyUpdate(arrived, fromBase64((frame as CardFrame).update));
  }
  expect(String(arrived.getText('detail'))).toBe('unsent');
  // The clean end has emptied the draft, so this call finds nothing to deliver and opens no second
  // socket.
  room.deliver();
  expect(opened).toHaveLength(1);
});

test('only a clean end proves that the last words arrived, and odd frames change nothing', async () => {
  const { clock, opened, room } = playRoom();
  const join = () => {
    const socket = opened.at(-1);
    socket?.open();
    socket?.receive({ type: 'yjs.state', update: 'bm8gdXBkYXRl', seed: false });
    socket?.receive({ type: 'yjs.state', update: 'AAA=' });
    // Neither frame may pass for the backend's state. On the second connection edits are waiting,
    // and an accepted state would have sent them at once.
    expect(socket?.sent).toEqual([]);
    socket?.receive({ type: 'yjs.state', update: 'AAA=', seed: true });
    return socket;
  };
  const leave = room.subscribe(() => {});
  const first = join();
  room.get()?.doc.getText('detail').insert(0, 'a');
  expect(first?.sent).toHaveLength(1);

  // The backend goes away at the very moment.
  if (first) first.close = () => first.break();
  leave();
  // The end that was asked for came as a break, so the room can't know whether "a" arrived and
  // keeps it.
  expect(room.get()).toBeDefined();
  await clock.pass(1000);
  const second = join();
  // The new connection sends the document once and is then closed (3 is `CLOSED`), and only now
  // does the room forget.
  expect([second?.sent.length, second?.readyState, room.get()]).toEqual([1, 3, undefined]);
  await clock.pass(60_000);
  expect(opened).toHaveLength(2);
});

test('a card that is gone is asked for no more, whatever was written there', async () => {
  const { clock, opened, room } = playRoom();
  const leave = room.subscribe(() => {});
  opened[0]?.open();
  opened[0]?.receive({ type: 'yjs.state', update: 'AAA=', seed: true });
  room.get()?.doc.getText('detail').insert(0, 'half a');
  opened[0]?.close(SHUT_OUT);
  // Shut out while still subscribed, the room keeps the text on screen. Leaving then forgets it
  // without trying to send.
  leave();
  expect(room.get()).toBeUndefined();
  await clock.pass(60_000);
  expect(opened).toHaveLength(1);
});
