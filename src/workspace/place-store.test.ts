/*
 * Runs the place store against a local backend with two people, while a plain variable stands in
 * for the browser's address. Tests move that address and change things on the backend, then read
 * the place either at once, for what the store has to know before any answer, or by polling, for
 * what an answer brings. Two wrappers around the live queries force rare orders of events that
 * real timing would seldom produce.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createSignal } from '#common/signal.ts';
import { createEdits } from '#src/chat/edits.ts';
import { openPage } from '#src/testing/open-page.ts';
import { createAwaited } from '#src/workspace/awaited.ts';
import { createPlaceStore, readRoute } from '#src/workspace/place-store.ts';

type Live = ReturnType<typeof openPage>['live'];

/** As if a list that was sent before came in place of the next answer. */
function overtakeOnce(live: Live): Live {
  // Shared by all queries of this store: the first refetch of any of them ends without asking, and
  // later ones are real. The store finds its list unchanged, asks whether the channel exists, and
  // has to refetch once more.
  let overtaken = false;
  const query: Live['query'] = (name, ...given) => {
    const asked = live.query(name, ...given);
    const refetch = async () => {
      if (overtaken) return asked.refetch();
      overtaken = true;
    };
    return { ...asked, refetch };
  };
  return { ...live, query };
}

/** As if the channel were deleted right after the backend had named it. */
function nameOnce(channelId: string) {
  return (live: Live): Live => {
    let named = false;
    const mutate: Live['mutate'] = async (name, ...given) => {
      const answer = await live.mutate(name, ...given);
      // An empty answer passes through and doesn't use up the one false naming.
      if (named || !answer) return answer;
      named = true;
      // Only the first answer names the channel. The store refetches because of it, still lacks
      // the channel, and asks again; the second, honest answer has to end the search.
      return Object.assign(answer, { channels: [{ _id: channelId }] });
    };
    return { ...live, mutate };
  };
}

/**
 * Opens the store as ann, with bob as somebody else on the same backend. `over` can wrap the live
 * queries before the store sees them.
 */
async function openStore(over = (live: Live) => live) {
  const backend = await newBackend();
  const [ann, bob] = [backend.join('ann'), backend.join('bob')];
  const page = openPage(ann.address);
  const moved = createSignal();
  let path = '/';
  const edits = createEdits(page.sockets.clock);
  const store = createPlaceStore({
    live: over(page.live),
    edits,
    awaited: createAwaited(page.sockets.clock),
    address: { get: () => path, watch: moved.listen },
  });
  let changes = 0;
  // The store follows the address and its queries only while somebody subscribes, so the tests
  // need this even where they don't count changes.
  const stop = store.subscribe(() => changes++);
  onTestFinished(stop);
  return {
    ...{ backend, ann, bob, store, edits, stop },
    /** How often it has changed until it rests: what it asked for may still be on its way. */
    async changes() {
      // Ends after 300 ms without a change. Starting from -1 makes it wait at least once, even
      // when nothing has changed yet.
      for (let seen = -1; seen !== changes; await wait(300)) seen = changes;
      return changes;
    },
    go(next: string) {
      // The path has to be set first: the store reads it again while the signal is being told.
      path = next;
      moved.emit();
    },
  };
}

test('the place follows the address and what happens there', async () => {
  const { backend, bob, store, edits, changes, go } = await openStore();
  const general = backend.channel('general');
  await expect.poll(() => store.get().servers?.length).toBeGreaterThan(0);
  const serverId = store.get().servers?.[0]?._id ?? '';

  go(`/channels/${serverId}/${general}`);
  await expect.poll(() => store.get().channel?.name).toBe('general');
  const { server } = store.get();
  // The new name has to show before the save is done, so the next line reads it without polling.
  void edits.save(general, { name: 'lobby' }, () => Promise.resolve());
  expect(store.get().channel?.name).toBe('lobby');
  // The server is built anew around the renamed channel, yet its members stay the very same
  // object, so whoever watches only them sees no change.
  expect(store.get().server?.members).toBe(server?.members);

  // A message elsewhere is nothing to the place.
  const before = await changes();
  await bob.rpc.messages.send({ channelId: backend.channel('general'), text: 'Hi', key: 'k' });
  expect(await changes()).toBe(before);

  // In a voice channel people talk: nothing of it opens as a chat.
  const lounge = store.get().server?.channels.find(({ type }) => type === 'voice')?._id;
  go(`/channels/${serverId}/${lounge}`);
  await expect.poll(() => store.get().cid).toBe(lounge);
  expect(store.get().channel).toBeUndefined();

  const dmId = await bob.rpc.dms.open({ userId: store.get().me?.id ?? '' });
  await bob.rpc.messages.send({ channelId: dmId, text: 'Hi there', key: 'k2' });
  go(`/channels/dms/${dmId}`);
  // Until the list of conversations has this one, the open room is just "dms".
  await expect.poll(() => store.get().openRoom).toBe(`dm:${dmId}`);
  expect(store.get()).toMatchObject({ channel: { name: 'bob', server_id: '' }, server: undefined });
});

test('who is let in again finds the server open, though they were just out of it', async () => {
  const { ann, bob, store, go } = await openStore();
  const { serverId } = await bob.rpc.servers.create({ name: 'Rowing' });
  const code = await bob.rpc.invites.create({ serverId });
  go(`/channels/${serverId}`);
  // The backend answers null for a server that ann isn't in, and the store keeps that answer.
  await expect.poll(() => store.get().gone).toBe(true);
  // Going away first matters: the store doubts an old null only when the followed server changes,
  // not while the address stays on it.
  go('/');
  await ann.rpc.invites.join({ code });
  go(`/channels/${serverId}`);
  // Read at once: the kept null is in doubt until the new answer comes, so the person isn't told
  // in between that the server is gone.
  expect(store.get().gone).toBe(false);
  await expect.poll(() => store.get().server?.name).toBe('Rowing');
});

test.each([
  ['still on its way', undefined],
  ['overtaken by an older one', overtakeOnce],
])(
  'a channel is found though the list with it is %s, and one that is gone isn’t',
  async (_, over) => {
    // In the first case `over` is undefined, so the default leaves the live queries as they are.
    const { backend, ann, store, go } = await openStore(over);
    const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
    go(`/channels/${serverId}`);
    await expect.poll(() => store.get().server?.name).toBe('Rowing');
    // With both lines silent, nothing brings the new channel by itself; it is found only if the
    // store asks for the list again.
    for (const kind of ['live', 'sync'] as const) backend.silenceLines(kind);
    const channelId = await ann.rpc.channels.create({ serverId, name: 'oars', type: 'text' });
    go(`/channels/${serverId}/${channelId}`);
    expect(store.get()).toMatchObject({ arriving: true, channel: undefined });
    await expect.poll(() => store.get().channel?.name).toBe('oars');

    // No such channel exists: it counts as arriving only until the backend's own answer lacks it,
    // too.
    go(`/channels/${serverId}/melted`);
    expect(store.get().arriving).toBe(true);
    await expect.poll(() => store.get().arriving).toBe(false);
  },
);

test('a channel that is deleted while somebody goes there isn’t waited for', async () => {
  const { ann, store, go } = await openStore(nameOnce('melted'));
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  go(`/channels/${serverId}`);
  await expect.poll(() => store.get().server?.name).toBe('Rowing');
  go(`/channels/${serverId}/melted`);
  expect(store.get().arriving).toBe(true);
  await expect.poll(() => store.get().arriving).toBe(false);
});

// The path is split before it is decoded, so "a%2Fb" stays one id with a slash in it. "%zz" can't
// be decoded and is kept as it stands.
test.each([
  ['/', undefined, undefined],
  ['/channels/s1', 's1', undefined],
  ['/channels/s1/c1?thread=t1', 's1', 'c1'],
  ['/channels/a%2Fb/%zz', 'a/b', '%zz'],
  ['/servers', undefined, undefined],
])('the path %s is read', (path, sid, cid) => {
  expect(readRoute(path)).toEqual({ sid, cid });
});
