/*
 * Runs whole pages against a local backend and checks that they show what it has stored, through
 * restarts, dropped requests, silent lines, sleep and changes of account. `openPage` gives a page
 * without a screen, whose queries, lines and session the tests watch directly. The backend is made
 * to fail on purpose, and tests that need an opened page first wait until its lines serve it,
 * since an answer from the opening could otherwise pass for an update. Time runs on a fake or
 * quick clock.
 */
import { expect, onTestFinished, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { wait } from '#realtime/clock.ts';
import { createRpc } from '#realtime/rpc.ts';
import { createFakeClock, settle } from '#realtime/testing/fake-clock.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';
import { createQuickClock } from '#realtime/testing/quick-clock.ts';
import type { SyncFlag } from '#src/sync/sync-flags.ts';
import { openPage, type TestPage } from '#src/testing/open-page.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

/**
 * Each flag is switched off in a run of its own. "none" equals no flag, so that run leaves
 * everything on.
 */
const FLAGS: (SyncFlag | 'none')[] = [
  'none',
  'chat.messages',
  'live.socket',
  'live.queries',
  'presence.cursors',
  'presence.everywhere',
  'composer.references',
  'cards.text',
  'chat.list',
];

test.each(FLAGS)('a message appears in all pages, also after a restart; off: %s', async (off) => {
  const backend = await newBackend();
  const channelId = backend.channel('general');
  const clock = createQuickClock(20);
  const [ann, bob] = ['ann', 'bob'].map((name) =>
    openPage(backend.newPerson(name).address, { clock, syncFlag: (flag) => flag !== off }),
  ) as [TestPage, TestPage];
  const shown = [ann, bob].map((page) => page.watchTexts(channelId));

  // Done when both pages show the text as their last, the writer's own page included.
  async function send(text: string) {
    await ann.deliver(channelId, text);
    await expect.poll(() => shown.map((texts) => texts().at(-1))).toEqual([text, text]);
  }

  // The first load has to be over, because `messages.list` may be refused from further down on.
  await expect.poll(() => shown.every((texts) => texts().length > 0)).toBe(true);
  // With `chat.messages` off there is no topic to wait for, and `messages.list` goes on answering.
  if (off !== 'chat.messages') {
    const topic = `messages:channel:${channelId}`;
    await expect.poll(() => ann.sync.serves(topic) && bob.sync.serves(topic)).toBe(true);
    // From here on it has to come by itself: whoever asks for it gets nothing.
    backend.misbehave({ to: 'messages.list', how: { status: 503, code: 'BUSY' } });
  }
  await send('before');
  // Ends the refusals before the restart, after which the pages may have to ask for the list
  // again.
  backend.behave();

  await backend.goDown();
  await backend.comeBack();
  await send('after');
});

test('through every trouble, each message is stored once and shown everywhere', async () => {
  const backend = await newBackend();
  const channelId = backend.channel('general');
  const clock = createQuickClock(20);
  const pages = ['ann', 'bob', 'cleo'].map((name) =>
    openPage(backend.newPerson(name).address, { clock }),
  );
  const shown = pages.map((page) => page.watchTexts(channelId));
  const lines = ['live', 'sync'] as const;
  let sent = 0;

  // Stays in force while all three write, so sending has to cope with lost requests as well as
  // with closed lines.
  backend.misbehave({ how: 'drop', every: 3 });
  await Promise.all(
    pages.map(async (page, writer) => {
      for (let count = 0; count < 100; count++) {
        // Each text is used once, such as "2/57", so a message that was stored twice can be told
        // from two messages.
        await page.deliver(channelId, `${writer}/${count}`);
        // Counts for all three writers together. No await stands between this and the checks
        // below, so each number from 1 to 300 is met once.
        sent++;
        // Takes turns between the lines: 15 is odd and closes "sync", 30 is even and closes
        // "live".
        if (sent % 15 === 0) backend.closeLines(lines[sent % 2]);
        // The writer that reaches the number waits for the restart, while the other two go on
        // sending into it.
        if (sent === 100 || sent === 200) {
          await backend.goDown();
          await backend.comeBack();
        }
      }
    }),
  );
  backend.behave();

  const stored = backend.tables.messages.in(channelId).map(({ text }) => text);
  // The pattern leaves out what the channel held before. Three writers with 100 messages each make
  // 300; a lost one would give fewer, a repeated one more.
  expect(stored.filter((text) => /^\d\/\d+$/.test(text))).toHaveLength(300);
  // Compares the whole list, so the order has to be the stored one, too.
  for (const texts of shown) await expect.poll(texts).toEqual(stored);
});

test.each(['asleep for an hour', 'offline'])(
  'a page that was %s soon shows the truth',
  async (was) => {
    const backend = await newBackend();
    const channelId = backend.channel('general');
    const bob = backend.join('bob');
    const clock = createFakeClock();
    const page = openPage(backend.newPerson('ann').address, { clock });
    const texts = page.watchTexts(channelId);

    /** Lets the page's time pass, and the backend answer however long it really takes. */
    async function within(ms: number, isTrue: () => boolean) {
      // Goes in steps of 100 ms and stops as soon as it is true, so 2000 ms means at most twenty
      // steps.
      for (let passed = 0; passed < ms && !isTrue(); passed += 100) {
        await clock.pass(100);
        await page.answered();
        await settle();
      }
      return isTrue();
    }
    await expect
      .poll(() => within(100, () => page.sync.serves(`messages:channel:${channelId}`)))
      .toBe(true);

    // What the opening still has to ask.
    await within(1000, () => false);

    // What was open stays open, but nobody is at the other end any more.
    backend.silenceLines('live');
    backend.silenceLines('sync');
    await bob.rpc.messages.send({ channelId, text: 'while away' });
    // Shows that the silence works: without a sign from outside, the page doesn't learn of the
    // message within a second.
    expect(await within(1000, () => texts().at(-1) === 'while away')).toBe(false);
    // The two signs that make a page doubt its lines: word that the network is back, or an hour,
    // 3,600,000 ms, gone by.
    if (was === 'offline') page.surroundings.tell('online');
    else clock.sleep(3_600_000);
    expect(await within(2000, () => texts().at(-1) === 'while away')).toBe(true);

    // Catching up once isn't enough; a later message has to arrive as well.
    await bob.rpc.messages.send({ channelId, text: 'live again' });
    await expect.poll(() => within(100, () => texts().at(-1) === 'live again')).toBe(true);
  },
);

test.each<{ died: ('live' | 'sync')[]; off?: SyncFlag }>([
  { died: ['sync'] },
  { died: ['sync'], off: 'live.socket' },
  { died: ['live', 'sync'] },
  { died: ['live', 'sync'], off: 'live.socket' },
])('lines that died without closing silence nothing: $died; off: $off', async ({ died, off }) => {
  const backend = await newBackend();
  const channelId = backend.channel('general');
  const bob = backend.join('bob');
  const ann = backend.join('ann');
  const clock = createQuickClock(20);
  const page = openPage(ann.address, { clock, syncFlag: (flag) => flag !== off });
  const texts = page.watchTexts(channelId);
  const servers = page.live.query('servers.list');
  // Keeps the list watched until the test ends.
  onTestFinished(servers.subscribe(() => {}));
  // Waits until nothing of the opening is under way, as a late answer could bring the news without
  // any line.
  await expect
    .poll(() => page.sync.serves(`messages:channel:${channelId}`) && !page.busy())
    .toBe(true);

  for (const kind of died) backend.silenceLines(kind);
  // Made by Ann's separate client and not through the page, so the page has to hear of it from the
  // backend.
  await ann.rpc.servers.create({ name: 'Club' });
  await expect.poll(() => servers.getSnapshot().data?.at(-1)?.name).toBe('Club');
  // The first could come from a single catching up. The second shows that messages go on arriving.
  for (const text of ['one', 'two']) {
    await bob.rpc.messages.send({ channelId, text });
    await expect.poll(() => texts().at(-1)).toBe(text);
  }
});

test('while the machine has no network, what was left is still there', async () => {
  const backend = await newBackend();
  const clock = createQuickClock(200);
  // Just the page's view of the network: the backend still answers, so the query can become ready
  // first.
  const surroundings = { ...createFakeSurroundings(), online: () => false };
  const page = openPage(backend.newPerson('ann').address, { clock, surroundings });
  const channelId = backend.channel('general');
  const left = page.live.query('messages.list', { channelId, limit: 10 });
  const leave = left.subscribe(() => {});
  await expect.poll(() => left.getSnapshot().status).toBe('ready');
  // From here on nobody watches the answer, which is when it could be dropped.
  leave();
  await wait(clock, 70_000);
  expect(left.getSnapshot().status).toBe('ready');
});

test('the next person sees nothing of the former one', async () => {
  const backend = await newBackend();
  const [ann, bob] = [backend.newPerson('ann'), backend.newPerson('bob')];
  const page = openPage(ann.address, { clock: createQuickClock(20) });
  const person = page.live.query('users.current');
  const names: (string | undefined)[] = [];
  const note = () => {
    const name = person.getSnapshot().data?.name;
    // Notes changes only. The list starts empty, so the undefined before the first name isn't
    // noted.
    if (name !== names.at(-1)) names.push(name);
  };
  onTestFinished(person.subscribe(note));
  await expect.poll(() => names.at(-1)).toBe('ann');

  page.connect(bob.address, signedInBridge);
  await expect.poll(() => names.at(-1)).toBe('bob');
  // The undefined between the names shows that Ann's answer was cleared before Bob's came.
  expect(names.slice(-3)).toEqual(['ann', undefined, 'bob']);

  // What changes for them arrives, too.
  const servers = page.live.query('servers.list');
  onTestFinished(servers.subscribe(() => {}));
  const has = (club: string) => servers.getSnapshot().data?.some(({ name }) => name === club);
  // Without an answer `has` gives undefined, so false also means that the list has loaded.
  await expect.poll(() => has('Club')).toBe(false);
  await createRpc({ baseUrl: bob.address }).servers.create({ name: 'Club' });
  await expect.poll(() => has('Club')).toBe(true);
});

test('every account gets connections of its own, also after nobody was signed in', async () => {
  const backend = await newBackend();
  const [ann, bob] = [backend.newPerson('ann'), backend.newPerson('bob')];
  const page = openPage(ann.address, { clock: createQuickClock(20) });
  let changes = 0;
  onTestFinished(page.sockets.onAccountChange(() => changes++));
  await page.session.reauth();
  // What was open before the page knew the account was the account's already.
  expect(changes).toBe(0);

  // Nobody is signed in at this step, between Ann and Bob.
  page.connect(backend.address, { ...signedInBridge, signedIn: async () => false });
  await page.session.reauth();
  page.connect(bob.address, signedInBridge);
  await page.session.reauth();
  // Two changes in all for the way from Ann over nobody to Bob.
  expect(changes).toBe(2);
});

test('one window has one event stream, however many answers it watches', async () => {
  const backend = await newBackend();
  const page = openPage(backend.newPerson('ann').address);
  const channels = await page.rpc.servers.channels();
  const queries = channels.flatMap(({ _id: channelId }) => [
    page.live.query('messages.list', { channelId, limit: 10 }),
    page.live.query('messages.typers', { channelId }),
  ]);
  for (const query of queries) onTestFinished(query.subscribe(() => {}));
  await expect
    .poll(() => queries.every((query) => query.getSnapshot().status === 'ready'))
    .toBe(true);
  // Guards the test itself: with two queries for each channel, more than ten takes at least six
  // channels.
  expect(queries.length).toBeGreaterThan(10);
  expect(page.streams()).toBe(1);
});

test('a window that nobody is signed in to leaves the backend alone', async () => {
  const backend = await newBackend();
  const clock = createQuickClock(50);
  const page = openPage(backend.newPerson('ann').address, { clock });
  const watch = () => page.live.query('servers.list').subscribe(() => {});
  const stop = watch();
  await expect.poll(page.streams).toBe(1);
  // Stops watching at the sign-out, so that the list itself gives no reason for a stream.
  onTestFinished(page.session.subscribe(() => page.session.signedOut() && stop()));
  // A copy, because the sessions are deleted next and put back later.
  const sessions = [...backend.tables.sessions];
  for (const [id] of sessions) backend.tables.sessions.delete(id);
  backend.closeLines('live');
  // The refusal is what tells the page that its session is gone.
  await expect(page.rpc.users.blocked()).rejects.toThrow();
  await expect.poll(page.session.signedOut).toBe(true);
  // Counted after the sign-out was noticed, so a stream opened before that doesn't matter.
  const count = page.streams();
  await wait(clock, 60_000);
  expect(page.streams()).toBe(count);

  for (const [id, session] of sessions) backend.tables.sessions.set(id, session);
  await page.session.reauth();
  onTestFinished(watch());
  await expect.poll(page.streams).toBeGreaterThan(count);
});

test('signing out asks for nothing that would be refused', async () => {
  const backend = await newBackend();
  const { address } = backend.newPerson('ann');
  const refused: string[] = [];
  let [asked, answered] = [0, 0];
  const page = openPage(address, {
    async fetch(url, options) {
      asked++;
      // Counts failed requests as well, otherwise the two numbers might never meet and the loop
      // below would not end.
      const response = await fetch(url, options).finally(() => answered++);
      if (response.status === 401) refused.push(url);
      return response;
    },
  });
  const channelId = backend.channel('general');
  const queries = [
    page.live.query('servers.list'),
    page.live.query('dms.list'),
    page.live.query('unread.list'),
    page.live.query('messages.list', { channelId, limit: 10 }),
    page.live.query('messages.typers', { channelId }),
  ];
  for (const query of queries) onTestFinished(query.subscribe(() => {}));
  onTestFinished(page.sync.watchChannel(channelId));
  const topic = `messages:channel:${channelId}`;
  await expect.poll(() => page.sync.serves(topic) && !page.session.signedOut()).toBe(true);

  let signedIn = true;
  page.connect(address, {
    ...signedInBridge,
    // Read at each call, so the page sees the change that `signOut` makes.
    signedIn: async () => signedIn,
    async signOut() {
      // Goes past the page's own `fetch`, so it is neither counted nor noted as refused.
      await fetch(`${address}/api/auth/sign-out`, { method: 'POST', body: '{}' });
      signedIn = false;
    },
  });
  await page.session.settled();
  // What is still on its way then would come too late.
  for (let before = -1; before !== answered || asked !== answered; ) {
    // Ends after a pause in which no answer came and none is owed. With 13 asked and 12 answered
    // it waits, and once the last has come it waits one more round.
    before = answered;
    await wait(page.sockets.clock, 500);
  }
  await page.account.signOut();
  await expect.poll(page.session.signedOut).toBe(true);
  // Leaves time for late requests, which would show up as refused.
  await wait(page.sockets.clock, 2_000);
  // The page may ask once whether it is true.
  expect(refused.filter((url) => !url.endsWith('/get-session'))).toEqual([]);
  expect(refused.length).toBeLessThan(2);
});

test('a sign-in that was ended elsewhere is noticed by the next answer', async () => {
  const backend = await newBackend();
  const page = openPage(backend.newPerson('ann').address);
  await expect.poll(page.session.signedOut).toBe(false);
  for (const [session] of backend.tables.sessions) backend.tables.sessions.delete(session);
  await expect(page.rpc.users.blocked()).rejects.toThrow();
  await expect.poll(page.session.signedOut).toBe(true);
  // The page knows by now that it is signed out, so another refusal must not make it ask again.
  const asked = page.asked('users.current');
  await expect(page.rpc.users.blocked()).rejects.toThrow();
  expect(page.asked('users.current')).toBe(asked);
});
