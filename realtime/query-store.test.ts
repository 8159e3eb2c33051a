/*
 * Drives a query store against a backend, clock and surroundings that the test controls, and
 * checks when it asks, what it shows and when it lets an answer go. `openStore` records the calls
 * and leaves them pending until `answer` settles the latest one, while event, reconnect and push
 * signals are raised by hand. Watching starts the first fetch a moment later, so a test has to let
 * pending promises settle before it counts calls. Timed behaviour follows the entry's 50 ms
 * debounce and its 30 s of keeping an unwatched answer.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createWatchers } from '#common/watchers.ts';
import { createQueryStore } from '#realtime/query-store.ts';
import type { Client } from '#realtime/rpc.ts';
import { createFakeClock, settle } from '#realtime/testing/fake-clock.ts';
import { createFakeSurroundings } from '#realtime/testing/fake-surroundings.ts';

type Typer = { id: string; name: string; until: number };

const ann: Typer = { id: 'ann', name: 'Ann', until: 1 };
const bob: Typer = { id: 'bob', name: 'Bob', until: 1 };
const general = { channelId: 'general' };

/** A store whose backend answers when the test says so. */
function openStore() {
  const clock = createFakeClock();
  const surroundings = createFakeSurroundings();
  const events = createWatchers();
  const reconnects = createWatchers();
  const line = { isDown: false };
  const calls: { name: string; answer: (data: unknown) => void; fail: (why: Error) => void }[] = [];
  const call = (name: string) =>
    new Promise((answer, fail) => {
      calls.push({ name, answer, fail });
    });
  let push: { accept: (data: unknown) => void; lost: () => void } | undefined;

  const store = createQueryStore({
    client: { call } as unknown as Client,
    transport: {
      subscribe: (_, onEvent) => events.add(onEvent),
      onReconnect: reconnects.add,
      // Read at the moment of the question, so a test can cut and restore the line after the store
      // was made.
      isDown: () => line.isDown,
    },
    topics: () => ['topic'],
    push: (name) =>
      name === 'presence.room'
        ? (receiver) => {
            push = receiver;
            return () => {
              // When an answer is sent anew, the next receiver is there before the former one is
              // released. That late release must not clear its successor.
              if (push === receiver) push = undefined;
            };
          }
        : undefined,
    clock,
    surroundings,
  });

  return {
    store,
    clock,
    surroundings,
    events,
    reconnects,
    line,
    pushed: () => push,
    calls: () => calls.length,
    async answer(data: unknown) {
      // A refetch calls the backend only after a microtask, so the call has to be there first.
      // Just the latest one is answered: earlier calls stay pending, like requests lost in an
      // outage.
      await settle();
      const waiting = calls.at(-1);
      if (data instanceof Error) waiting?.fail(data);
      else waiting?.answer(data);
      await settle();
    },
  };
}

/** Somebody watches who is typing in the general channel. */
function watchTypers(store: ReturnType<typeof openStore>['store']) {
  const query = store.query('messages.typers', general);
  let changes = 0;
  const stop = query.subscribe(() => changes++);
  return { ...query, stop, changes: () => changes, data: () => query.getSnapshot().data };
}

test('all who watch an answer share one fetch, and it outlives them for a while', async () => {
  const { store, answer, calls, clock, events, surroundings } = openStore();
  const one = watchTypers(store);
  const two = watchTypers(store);
  expect(one.getSnapshot()).toEqual({ status: 'loading', fetching: true });
  await answer([ann]);
  expect(calls()).toBe(1);
  expect(two.getSnapshot()).toEqual({ status: 'ready', data: [ann], fetching: false });

  one.stop();
  // Leaving twice has to count once. Otherwise the count of live watchers would reach zero and end
  // the subscription that the second watcher still needs.
  one.stop();
  expect(events.size()).toBe(1);
  two.stop();
  expect([events.size(), surroundings.listeners('visible')]).toEqual([0, 0]);
  // The 30 s run from the moment the last watcher left: still there at 29 s, gone at 30 s.
  await clock.pass(29_000);
  expect(two.data()).toEqual([ann]);
  await clock.pass(1000);
  expect(two.data()).toBeUndefined();
});

test('an answer that comes back equal stays the same object, and so do its equal parts', async () => {
  const { store, answer } = openStore();
  const typers = watchTypers(store);
  await answer([ann, bob]);
  const before = typers.data();
  void typers.refetch();
  await answer([{ ...ann }, { ...bob }]);
  expect(typers.data()).toBe(before);
  void typers.refetch();
  await answer([{ ...bob }, { ...ann, until: 2 }]);
  // Bob moved from second to first place and is still the same object. Ann differs in `until`, so
  // only her value can be compared.
  expect(typers.data()?.[0]).toBe(before?.[1]);
  expect(typers.data()?.[1]).toEqual({ ...ann, until: 2 });
});

// `ms` is how long the entry waits before it asks. Reconnecting renews at once, the other signs
// pass through the 50 ms debounce, and a hidden page ignores the network's return.
test.each([
  { sign: 'topics that fire together', ms: 50, fetches: 1 },
  { sign: 'the window showing again', ms: 50, fetches: 1 },
  { sign: 'the stream coming back', ms: 0, fetches: 1 },
  { sign: 'the network coming back', ms: 50, fetches: 1 },
  { sign: 'the network coming back while nobody looks', ms: 50, fetches: 0 },
])('$sign: $fetches more', async ({ sign, ms, fetches }) => {
  const { store, answer, calls, clock, events, reconnects, surroundings } = openStore();
  watchTypers(store);
  await answer([]);
  if (sign.includes('topics')) {
    events.notify();
    // The second event cancels the first one's timer and sets its own, so one fetch serves both.
    events.notify();
  } else if (sign.includes('window')) surroundings.tell('visible');
  else if (sign.includes('stream')) reconnects.notify();
  else {
    if (sign.includes('nobody')) surroundings.hide();
    surroundings.tell('online');
  }
  await clock.pass(ms);
  expect(calls()).toBe(1 + fetches);
});

test('a failure keeps the last answer, and a later success clears it', async () => {
  const { store, answer } = openStore();
  const typers = watchTypers(store);
  await answer([ann]);
  void typers.refetch();
  await answer(new Error('Busy'));
  expect(typers.getSnapshot()).toMatchObject({ status: 'error', data: [ann] });
  expect(typers.getSnapshot().error?.message).toBe('Busy');
  void typers.refetch();
  await answer([bob]);
  // A failure is laid over the former state and so keeps its data, whereas a success builds a new
  // state, without the error.
  expect(typers.getSnapshot()).toEqual({ status: 'ready', data: [bob], fetching: false });
});

test('an answer from before everybody left changes nothing', async () => {
  const { store, answer, calls } = openStore();
  const first = watchTypers(store);
  await settle();
  first.stop();
  // Comes and goes before its fetch has begun: leaving raises the generation, so the load that was
  // due finds itself outdated and never calls. Hence two calls for three watchers.
  watchTypers(store).stop();
  const second = watchTypers(store);
  await answer([bob]);
  expect(calls()).toBe(2);
  expect(second.data()).toEqual([bob]);
});

test('a change that arrives during a fetch is kept, and the answer read once more', async () => {
  const { store, answer, calls } = openStore();
  const typers = watchTypers(store);
  // Removing the person before adding them makes the change repeatable: it may be laid over an
  // answer that already contains it.
  const join = (who: Typer) =>
    store.update('messages.typers', (list) => [...list.filter(({ id }) => id !== who.id), who]);
  await settle();
  // Nothing is loaded yet, so there is no list to change. The change is kept, laid over [ann] when
  // that arrives, and makes the load ask a second time.
  join(bob);
  await answer([ann]);
  expect(typers.data()).toEqual([ann, bob]);
  expect(calls()).toBe(2);

  // A busy channel is not asked without end.
  join({ ...bob, until: 2 });
  await answer([ann]);
  expect(typers.data()).toEqual([ann, { ...bob, until: 2 }]);
  // The second round was already the one for catching up. The new change is still laid over its
  // answer, but doesn't cause a third call.
  expect(calls()).toBe(2);
});

test.each([
  { name: 'a failed change takes its guess back', newer: false, after: [ann] },
  { name: 'unless a newer answer took its place', newer: true, after: [bob] },
])('$name', async ({ newer, after }) => {
  const { store, answer } = openStore();
  const typers = watchTypers(store);
  await answer([ann]);

  const change = store.mutate('messages.typing', general, {
    optimistic: ({ update }) => update('messages.typers', general, (list) => [...list, bob]),
  });
  expect(typers.data()).toEqual([ann, bob]);
  // A newer change replaces the mark that the guess left on the shown data, so taking the guess
  // back does nothing. Without it, the former [ann] returns.
  if (newer) store.update('messages.typers', () => [bob]);
  // Attached before the call fails, so that the rejection is never without a handler.
  const failed = expect(change).rejects.toThrow('Busy');
  await answer(new Error('Busy'));
  await failed;
  expect(typers.data()).toEqual(after);
});

test('an answer that is sent needs no asking, until it is lost', async () => {
  const { store, answer, calls, clock, events, pushed } = openStore();
  const query = store.query('presence.room', { room: 'r1' });
  const stop = query.subscribe(() => {});
  await settle();
  pushed()?.accept(['ann']);
  // Asked before that, so it may be older.
  await answer([]);
  expect(query.getSnapshot()).toEqual({ status: 'ready', data: ['ann'], fetching: false });
  events.notify();
  await clock.pass(50);
  expect(calls()).toBe(1);
  // Events are ignored while answers are pushed, so losing the push has to cause a fetch by
  // itself. From then on events lead to fetches again.
  pushed()?.lost();
  await answer(['bob']);
  expect(query.getSnapshot().data).toEqual(['bob']);
  const before = calls();
  events.notify();
  await clock.pass(50);
  expect(calls()).toBe(before + 1);

  // Whoever watches next isn't sent anything yet either.
  pushed()?.accept(['ann']);
  // Stopping also resets that an answer was pushed. If that stayed set, the next watcher's events
  // would be ignored while nothing had been sent to it.
  stop();
  query.subscribe(() => {});
  await answer([]);
  const after = calls();
  events.notify();
  await clock.pass(50);
  expect(calls()).toBe(after + 1);
});

test('asked for anew, an answer that is sent comes behind those still on their way', async () => {
  const { store, answer, calls, pushed } = openStore();
  const query = store.query('presence.room', { room: 'r1' });
  onTestFinished(query.subscribe(() => {}));
  await answer([]);
  pushed()?.accept(['ann']);
  const before = calls();
  const seen: unknown[] = [];
  const ask = () => query.refetch().then(() => seen.push(query.getSnapshot().data));
  const former = pushed();
  const asked = ask();
  // Arrives before the new push is opened, so it is shown but doesn't resolve the request. Only
  // the first answer of the new receiver does.
  former?.accept([]);
  await settle();
  expect(seen).toEqual([]);
  pushed()?.accept(['bob']);
  await asked;
  expect(calls()).toBe(before);

  const refused = ask();
  // The loss comes before the load has begun. By the time it asks, nothing counts as pushed, so it
  // fetches instead of waiting for a push that would never come.
  pushed()?.lost();
  await answer(['cleo']);
  await refused;
  expect(seen).toEqual([['bob'], ['cleo']]);
});

test('asked for before any was sent, an answer is not replaced by one from before', async () => {
  const { store, answer, pushed } = openStore();
  const query = store.query('presence.room', { room: 'r1' });
  onTestFinished(query.subscribe(() => {}));
  await answer([]);
  const asked = query.refetch();
  await settle();
  // The push is closed while the fetch runs, since an answer read earlier could still arrive over
  // it and replace the newer one. It is opened again once the fetch has ended.
  expect(pushed()).toBeUndefined();
  await answer(['ann']);
  await asked;
  expect(query.getSnapshot().data).toEqual(['ann']);
  pushed()?.accept(['bob']);
  expect(query.getSnapshot().data).toEqual(['bob']);
});

test('an answer that nobody watches is kept for who asked for it', async () => {
  const { store, answer, clock } = openStore();
  const typers = watchTypers(store);
  await answer([ann]);
  typers.stop();
  await clock.pass(29_000);
  const asked = typers.refetch();
  // Now 31 s after the last watcher left. Asking cancelled the drop, and the 30 s begin again only
  // when the answer is in.
  await clock.pass(2000);
  await answer([bob]);
  await asked;
  expect(typers.data()).toEqual([bob]);
  await clock.pass(30_000);
  expect(typers.data()).toBeUndefined();
});

test('back from an outage, nobody waits for what is never answered', async () => {
  const { store, answer, calls, reconnects } = openStore();
  const typers = watchTypers(store);
  await answer([]);
  let done = false;
  const asked = typers.refetch().then(() => {
    done = true;
  });
  await settle();
  reconnects.notify();
  await settle();
  // The first load, the refetch that hangs and the renewed one. Renewing doesn't resolve whoever
  // waits: they stay in line and get the new answer.
  expect([calls(), done]).toEqual([3, false]);
  await answer([ann]);
  await asked;
  expect(typers.data()).toEqual([ann]);
});

test('what else happens as the network comes back changes nothing about that', async () => {
  const { store, answer, calls, clock, surroundings, events } = openStore();
  const typers = watchTypers(store);
  await answer([]);
  void typers.refetch();
  await settle();
  surroundings.tell('online');
  surroundings.tell('visible');
  // This event replaces the timer, but the wish to renew outlives it. A plain refetch would only
  // queue behind the call that hangs, and there would be no third one.
  events.notify();
  await clock.pass(50);
  expect(calls()).toBe(3);
});

test('another account sees nothing of the former one', async () => {
  const { store, answer, calls } = openStore();
  const typers = watchTypers(store);
  await answer([ann]);
  const left = store.query('presence.friends');
  const leave = left.subscribe(() => {});
  await answer([ann]);
  leave();
  void typers.refetch();
  await settle();

  // While nobody is signed in, every request would be refused.
  store.forget({ anew: false });
  await settle();
  // Two first loads and the refetch. The watched answer is emptied and rests, and the one that
  // nobody watches is dropped instead of being loaded again.
  expect(calls()).toBe(3);
  store.forget({ anew: true });
  expect(typers.getSnapshot()).toEqual({ status: 'loading', fetching: true });
  expect(left.getSnapshot().data).toBeUndefined();
  await answer([bob]);
  expect(typers.data()).toEqual([bob]);
  expect(calls()).toBe(4);
});

test('a watcher that is not enabled sees what others ask for', async () => {
  const { store, answer, calls } = openStore();
  const idle = store.query('messages.typers', general, { enabled: false });
  idle.subscribe(() => {});
  await settle();
  // Being there isn't enough to start the entry: it takes an enabled watcher, whose answer both
  // then share.
  expect(calls()).toBe(0);
  watchTypers(store);
  await answer([ann]);
  expect(idle.getSnapshot().data).toEqual([ann]);
});

test('what is known when the connection goes stays until it is back', async () => {
  const { store, answer, clock, line } = openStore();
  const typers = watchTypers(store);
  await answer([ann]);
  typers.stop();
  line.isDown = true;
  // While the line is down, the drop timer sets itself again every 30 s instead of dropping. Once
  // the line is back, the next round lets the answer go.
  await clock.pass(600_000);
  expect(typers.data()).toEqual([ann]);
  line.isDown = false;
  await clock.pass(30_000);
  expect(typers.data()).toBeUndefined();
});
