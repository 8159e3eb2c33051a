/*
 * Drives an outbox through posts that each test answers or fails by hand, so the order of answers,
 * pages and retries is fully under its control. An answer takes effect only after an await, hence
 * the imported settle() between it and the checks; outbox.settle is something else, the pure read
 * of what to draw. Where a test needs a page's matches to last, it calls commit, as a used render
 * does.
 */
import { expect, test } from 'vitest';
import { settle } from '#realtime/testing/fake-clock.ts';
import { createOutbox, type OutboxPost } from '#src/chat/sending/outbox.ts';

type Post = OutboxPost & { answer: (id: unknown) => void; fail: (error: unknown) => void };

/** A queue whose posts the test answers. */
function startOutbox() {
  const posts: Post[] = [];
  const failures: string[] = [];
  const clock = { now: 1 };
  let keys = 0;
  const outbox = createOutbox({
    post: (message) =>
      new Promise((answer, fail) => {
        posts.push({ ...message, answer, fail });
      }),
    // Just the error 'lost' leaves it open whether the message was stored; others count as
    // refused.
    explain: (error) => ({ problem: String(error), lost: error === 'lost' }),
    failed: (row) => failures.push(row.text),
    newKey: () => `k${++keys}`,
    now: () => clock.now,
  });
  // With after at 0, a stored message made at 10 may match by its words alone.
  const send = (text: string, options: { channelId?: string; after?: number } = {}) =>
    outbox.add({ channelId: 'c', text, after: 0, ...options });
  const going = (messages: ReturnType<typeof stored>[] = []) =>
    outbox.settle('c', messages, 'me').going.map(({ text, state }) => `${text} ${state}`);
  return { outbox, clock, posts, failures, send, going };
}

const stored = (id: string, text: string, created_at = 10, author_id = 'me') => ({
  id,
  text,
  created_at,
  author_id,
});

test('a channel sends one at a time, in order, and holds nobody else back', async () => {
  const { posts, send } = startOutbox();
  send('one');
  send('two');
  send('elsewhere', { channelId: 'd' });
  // No wait is needed: add runs up to the first post of an idle channel synchronously, while 'two'
  // finds its channel busy.
  expect(posts.map(({ text }) => text)).toEqual(['one', 'elsewhere']);

  posts[0]?.fail('refused');
  await settle();
  expect(posts.map(({ text }) => text)).toEqual(['one', 'elsewhere', 'two']);
});

test('a sent row stays until its stored message shows, which takes over its key', async () => {
  const { outbox, posts, send, going } = startOutbox();
  const key = send('hello');
  posts[0]?.answer('m1');
  await settle();
  // The row has its id now but stays, since the page doesn't hold m1 yet.
  expect(going()).toEqual(['hello sending']);

  const page = [stored('m1', 'hello')];
  expect(outbox.settle('c', page, 'me').going).toEqual([]);
  outbox.commit('c', page, 'me');
  // Even an empty page doesn't bring the row back, because commit removed it.
  expect(going()).toEqual([]);
  expect(outbox.settle('c', page, 'me').keyOf('m1')).toBe(key);
});

test('a retried row keeps its client key and goes after those written meanwhile', async () => {
  const { outbox, clock, posts, failures, send, going } = startOutbox();
  const key = send('one');
  posts[0]?.fail('refused');
  await settle();
  expect(failures).toEqual(['one']);
  send('two');
  clock.now = 5;
  outbox.retry(key);
  clock.now = 6;
  // Does nothing, as the row is no longer failed; its time therefore stays 5.
  outbox.retry(key);

  expect(going()).toEqual(['two sending', 'one sending']);
  expect(outbox.settle('c', [], 'me').going[1]).toMatchObject({ key, at: 5, problem: undefined });
  posts[1]?.answer('m2');
  await settle();
  expect(posts.map(({ key }) => key)).toEqual(['k1', 'k2', 'k1']);
});

test.each([
  { name: 'whose answer was lost goes when its message shows', error: 'lost', left: [] },
  { name: 'that was refused stays beside an equal message', error: 'no', left: ['hi failed'] },
])('a row $name', async ({ error, left }) => {
  // If the message shows first, commit has noted the match and the lost answer removes the row at
  // once; otherwise the later commit finds it. A refusal undoes such a match.
  for (const shownFirst of [false, true]) {
    const { outbox, posts, send, going } = startOutbox();
    const page = [stored('m1', 'hi')];
    send('hi');
    if (shownFirst) outbox.commit('c', page, 'me');
    posts[0]?.fail(error);
    await settle();
    outbox.commit('c', page, 'me');
    expect(going(page)).toEqual(left);
    expect(going([])).toEqual(left);
  }
});

test('equal words match different messages, and the answer corrects a wrong match', async () => {
  const { outbox, posts, send } = startOutbox();
  const first = send('ok', { after: 5 });
  const second = send('ok', { after: 5 });
  // 'old' is not newer than 5 and 'theirs' has another author, which leaves m1 and m2 for the two
  // rows in order.
  const page = [
    stored('old', 'ok', 5),
    stored('theirs', 'ok', 9, 'you'),
    stored('m1', 'ok', 10),
    stored('m2', 'ok', 11),
  ];
  const { keyOf } = outbox.settle('c', page, 'me');
  expect(page.map(({ id }) => keyOf(id))).toEqual([undefined, undefined, first, second]);
  outbox.commit('c', page, 'me');

  // By words the first row held m1; its answer moves it to m2, taking that from the second.
  posts[0]?.answer('m2');
  await settle();
  outbox.commit('c', page, 'me');
  expect(outbox.settle('c', page, 'me').keyOf('m2')).toBe(first);
});

test('a row whose answer was lost is not taken for an equal one on its way', async () => {
  const { outbox, posts, send, going } = startOutbox();
  send('ok');
  posts[0]?.fail('lost');
  await settle();
  send('ok');
  const page = [stored('m2', 'ok')];
  // While an equal row is under way, the lost one claims nothing, so m2 goes to the second.
  outbox.commit('c', page, 'me');
  posts[1]?.answer('m2');
  await settle();
  outbox.commit('c', page, 'me');
  expect(going(page)).toEqual(['ok failed']);
});

test('a lost row that goes out again shows once, also when the first try had arrived', async () => {
  const { outbox, posts, send, going } = startOutbox();
  const key = send('ok');
  posts[0]?.fail('lost');
  await settle();
  outbox.retry(key);
  const page = [stored('m1', 'ok')];
  // The retried row is hidden by its match, though it remains queued until its answer.
  expect(going(page)).toEqual([]);
  expect(outbox.settle('c', page, 'me').keyOf('m1')).toBe(key);
});

test('words alone match nothing while nobody is known, or when the newest page was not seen', () => {
  const { outbox, send } = startOutbox();
  send('hi', { after: Number.POSITIVE_INFINITY });
  expect(outbox.settle('c', [stored('m1', 'hi')], 'me').going).toHaveLength(1);
  send('hi');
  // The second row could match by time, but no author equals an unknown person.
  expect(outbox.settle('c', [stored('m1', 'hi')], undefined).going).toHaveLength(2);
});

test('an attempt keeps its client key until a try succeeds', async () => {
  const { outbox } = startOutbox();
  const used: string[] = [];
  const attempt = (ok: boolean) =>
    outbox.keyed('c', 'photo', async (key) => {
      used.push(key);
      if (!ok) throw new Error('lost');
      return key;
    });
  await expect(attempt(false)).rejects.toThrow('lost');
  await attempt(true);
  await attempt(true);
  // The failure keeps k1 for the repeat; success forgets it, so the same words then get k2.
  expect(used).toEqual(['k1', 'k1', 'k2']);
});

test('a closed queue sends nothing more and tells nothing', async () => {
  const { outbox, posts, failures, send, going } = startOutbox();
  send('one');
  send('two');
  outbox.close();
  // The loop then finds no rows left, so 'two' never goes out.
  posts[0]?.fail('lost');
  await settle();
  send('three');
  expect(posts).toHaveLength(1);
  expect(failures).toEqual([]);
  expect(going()).toEqual([]);
});
