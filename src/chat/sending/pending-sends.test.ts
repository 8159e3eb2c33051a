/*
 * Sends through real `createPendingSends` queues to a local backend, while a fake clock stands in
 * for time. `startSending` builds one page of one person, and each test that needs it makes the
 * backend refuse calls or withhold answers. The tests then compare two things: the rows the outbox
 * shows, and how often the backend has stored the text. A page that ends is played by a second
 * queue over drafts opened anew, which read what the first drafts saved.
 */
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createWatchers } from '#common/watchers.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';
import { createOwnSends } from '#src/chat/sending/own-sends.ts';
import { createPendingSends } from '#src/chat/sending/pending-sends.ts';
import { type Begun, createDrafts } from '#src/drafts/create-drafts.ts';
import { openPage } from '#src/testing/open-page.ts';

/** Ann's sends from a page whose time the test moves, beside a backend that can lose answers. */
async function startSending() {
  const backend = await startBackend({ test: true });
  onTestFinished(() => backend.close());
  const ann = backend.newPerson('ann');
  const clock = createFakeClock();
  const { rpc, session, close } = openPage(ann.address, { clock });
  onTestFinished(close);

  // Collects the rows given to `tellFailure`, so a test can see which failures were told outside a
  // room.
  const told: OutboxRow[] = [];
  // Takes the place of the storage that outlives a page: `save` replaces it and `load` reads it,
  // so drafts opened later find what earlier ones wrote.
  let begun: Begun = { drafts: {}, unsent: {} };
  const openDrafts = () =>
    createDrafts({
      load: () => begun,
      note() {},
      save: (next) => {
        begun = next;
      },
      person: () => ann.id,
      // Each change is written at once.
      watchLeave: () => () => {},
      clock,
    });
  const drafts = openDrafts();
  // Called again, it gives a second queue beside the first. With the default it shares the first
  // one's drafts; with `openDrafts()` it starts as a new page would.
  const start = (kept = drafts) =>
    createPendingSends({
      clock,
      drafts: kept,
      send: rpc.messages.send,
      settled: session.settled,
      tellFailure: (row) => told.push(row),
    });
  const sends = start();
  const channels = await rpc.servers.channels();
  const channelId = channels.find(({ name }) => name === 'general')?._id ?? '';

  const page = async () => (await rpc.messages.list({ channelId, limit: 50 }))?.messages ?? [];
  return {
    backend,
    clock,
    start,
    drafts,
    openDrafts,
    sends,
    told,
    channelId,
    page,
    // Counts rather than finds, because 2 is the failure that most of these tests guard against:
    // one message stored twice.
    stored: async (text: string) => (await page()).filter((each) => each.text === text).length,
    add: (text: string) => sends.outbox.add({ channelId, text, after: 0 }),
    // Settles against an empty page, so no row counts as arrived and even answered rows, which
    // have an `id`, stay in the list.
    rows: () => sends.outbox.settle(channelId, [], ann.id).going,
    /** What a room still shows as outgoing once it has drawn the page. */
    async draw() {
      // One page serves both calls: `commit` and `settle` have to judge the rows by the same
      // messages.
      const messages = await page();
      sends.outbox.commit(channelId, messages, ann.id);
      return sends.outbox.settle(channelId, messages, ann.id).going;
    },
  };
}

test('a message whose answer is lost fails after 15 s, and is stored once when tried again', async () => {
  const { backend, clock, sends, stored, add, rows, draw } = await startSending();
  backend.misbehave({ to: 'messages.send', how: 'hold' });
  const key = add('Is anybody there?');
  // The message must be stored before time moves. Only then is it the answer that is lost, and a
  // second try could store it twice.
  await expect.poll(() => stored('Is anybody there?')).toBe(1);
  // At 14,999 ms the message is still younger than `FRESH_MS`. One more millisecond makes
  // `clock.now() - at` 15,000, so `post` passes the error on instead of trying again.
  await clock.pass(14_999);
  expect(rows()).toMatchObject([{ state: 'sending' }]);
  await clock.pass(1);
  await expect
    .poll(rows)
    .toMatchObject([{ key, state: 'failed', lost: true, problem: 'Check your connection.' }]);

  backend.behave();
  sends.outbox.retry(key);
  // An `id` on the row means that the backend has answered. The retry goes out under the row's old
  // key, which is why the count below stays 1.
  await expect.poll(() => rows()[0]?.id).toBeTypeOf('string');
  expect(await stored('Is anybody there?')).toBe(1);
  expect(await draw()).toEqual([]);
});

test('a lost row goes by itself when its message arrives first', async () => {
  const { backend, clock, add, rows, draw } = await startSending();
  backend.misbehave({ to: 'messages.send', how: 'drop' });
  add('Hello?');
  await expect
    .poll(async () => {
      // `post` waits on this clock between its tries, so each round has to move it. At 1 s a
      // round, the row can't fail before the fifteenth.
      await clock.pass(1_000);
      return rows();
    })
    .toMatchObject([{ state: 'failed', lost: true }]);
  expect(await draw()).toEqual([]);
  // Even against an empty page the row is missing now: `draw` has committed it as arrived, not
  // just hidden it.
  expect(rows()).toEqual([]);
});

test('ten quick messages arrive in their order, whatever is refused between them', async () => {
  const { backend, add, rows, page } = await startSending();
  const refusal = { status: 403, code: 'TIMED_OUT', message: "You're timed out." };
  // Only the fourth call is refused, and only once. The texts count from 0, so that is "Message
  // 3". A refusal is an answer, so `post` doesn't try again and the row isn't `lost`.
  backend.misbehave({ to: 'messages.send', how: refusal, every: 4, times: 1 });
  const texts = Array.from({ length: 10 }, (_, index) => `Message ${index}`);
  for (const text of texts) add(text);
  // Nine of the ten get an `id`; waiting for ten would never end.
  await expect.poll(() => rows().filter(({ id }) => id)).toHaveLength(9);

  const arrived = (await page()).map(({ text }) => text).filter((text) => texts.includes(text));
  expect(arrived).toEqual(texts.filter((text) => text !== 'Message 3'));
  expect(rows().find(({ state }) => state === 'failed')).toMatchObject({
    text: 'Message 3',
    problem: "You're timed out.",
    lost: false,
  });
});

test('a failure is told only where no room shows the channel', async () => {
  const { backend, sends, told, channelId, add, rows } = await startSending();
  // The clock stands still in this test. The row can fail only because this error counts as an
  // answer; otherwise `post` would wait 500 ms for its next try.
  backend.misbehave({ to: 'messages.send', how: { status: 500, code: 'INTERNAL' } });
  const leave = sends.viewing(channelId);
  add('seen');
  await expect.poll(rows).toMatchObject([{ state: 'failed' }]);
  leave();
  // Leaving twice must count once. Were the count to go from 0 to -1, `!views.get(...)` would be
  // false and the failure of "unseen" would never be told.
  leave();
  add('unseen');
  await expect.poll(() => told.map(({ text }) => text)).toEqual(['unseen']);
});

test('nothing of one person goes out under the next account', async () => {
  const { backend, start, told, channelId, stored } = await startSending();
  const accountChanges = createWatchers();
  const own = createOwnSends(accountChanges.add, start);
  const anns = own.current();
  // `current` must return the same object until the account changes, as `useSyncExternalStore`
  // compares snapshots by identity.
  expect(own.current()).toBe(anns);
  // Only the first send is held. "waiting" stands behind it in the queue and hasn't gone out when
  // the account changes.
  backend.misbehave({ to: 'messages.send', how: 'hold', times: 1 });
  anns.outbox.add({ channelId, text: 'on its way', after: 0 });
  anns.outbox.add({ channelId, text: 'waiting', after: 0 });
  await expect.poll(() => stored('on its way')).toBe(1);

  accountChanges.notify();
  backend.behave();
  // `close` has set `current` to false, and `post` checks that right before it sends, so this text
  // never reaches the backend.
  await expect(anns.post({ channelId, text: 'late' })).rejects.toThrow('Signed out');
  expect(anns.isCurrent()).toBe(false);
  expect(own.current()).not.toBe(anns);
  expect(await stored('waiting')).toBe(0);
  expect(told).toEqual([]);
});

test('a second without network costs nobody a press, and no message its place', async () => {
  const { backend, clock, add, rows, page } = await startSending();
  backend.misbehave({ to: 'messages.send', how: 'drop', times: 3 });
  const texts = ['one', 'two', 'three'];
  for (const text of texts) add(text);
  await expect
    .poll(async () => {
      // Each round moves the clock by one `TRY_AGAIN_MS`. Three dropped answers cost about 1.5 s,
      // far from the 15 s after which somebody would have to press.
      await clock.pass(500);
      return rows().filter(({ id }) => id).length;
    })
    .toBe(3);
  const arrived = (await page()).map(({ text }) => text).filter((text) => texts.includes(text));
  expect(arrived).toEqual(texts);
});

test('a program that ends right after the press leaves no words to be sent a second time', async () => {
  const { backend, clock, start, drafts, openDrafts, add, stored, channelId } =
    await startSending();
  drafts.saveDraft(channelId, 'Hello?');
  await clock.pass(1_000);
  backend.misbehave({ to: 'messages.send', how: 'hold' });
  add('Hello?');
  drafts.saveDraft(channelId, '');
  // `post` sends only after `drafts.kept()` or 2 s, and the clock stands still here. Once the text
  // is stored, the emptied draft has therefore been kept too.
  await expect.poll(() => stored('Hello?')).toBe(1);

  const kept = openDrafts();
  expect(kept.getDraft(channelId)).toBe('');
  const { outbox } = start(kept);
  const rows = () => outbox.settle(channelId, [], undefined).going;
  expect(rows()).toMatchObject([{ text: 'Hello?', lost: true }]);
  backend.behave();
  outbox.retry(rows()[0]?.key ?? '');
  await expect.poll(() => rows()[0]?.id).toBeTypeOf('string');
  expect(await stored('Hello?')).toBe(1);
});

test('what takes no row is stored once, also when the page ends before the answer', async () => {
  const { backend, clock, start, sends, openDrafts, stored, channelId } = await startSending();
  const text = '/shrug';
  // `keyed` hands out the key for this channel and text. A second queue gets the same one from the
  // drafts as long as the first attempt is unanswered.
  const send = ({ outbox, post }: typeof sends) =>
    outbox.keyed(channelId, text, (key) => post({ channelId, text, key }));
  backend.misbehave({ to: 'messages.send', how: 'hold' });
  void send(sends);
  await expect.poll(() => stored(text)).toBe(1);
  const next = start(openDrafts());
  backend.behave();
  await send(next);
  expect(await stored(text)).toBe(1);

  // Said once more, it is another message.
  await send(next);
  expect(await stored(text)).toBe(2);
  await clock.pass(1_000);
  expect(openDrafts().getUnsent(channelId)).toEqual({});
});

test('what was not out when the page went is there again, and is stored once', async () => {
  const { backend, clock, start, openDrafts, add, stored, channelId } = await startSending();
  backend.misbehave({ to: 'messages.send', how: 'hold' });
  add('on its way');
  add('waiting');
  await expect.poll(() => stored('on its way')).toBe(1);
  await clock.pass(1_000);

  // The page is gone; its answers reach nobody.
  const next = start(openDrafts());
  const rows = () => next.outbox.settle(channelId, [], undefined).going;
  // The new page can't know that "waiting" never went out, so both come back as `lost`.
  expect(rows()).toMatchObject([
    { text: 'on its way', state: 'failed', lost: true },
    { text: 'waiting', state: 'failed', lost: true },
  ]);
  backend.behave();
  for (const { key } of rows()) next.outbox.retry(key);
  await expect.poll(() => rows().every(({ id }) => id)).toBe(true);
  expect([await stored('on its way'), await stored('waiting')]).toEqual([1, 1]);
  await clock.pass(1_000);
  // A third start finds nothing: answered rows must leave the drafts, or they would be offered
  // again.
  expect(start(openDrafts()).outbox.settle(channelId, [], undefined).going).toEqual([]);
});
