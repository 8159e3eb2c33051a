/*
 * Plays out group chats, conversations of two, blocking, hiding and profiles as several people at
 * once. A test makes its own backend, joins people to it by name and calls procedures through
 * their `rpc`, so nothing carries over from one test to the next. What one person does is mostly
 * checked through what another then sees. Two tests also reach past the procedures, to patch an
 * account row or to upload and fetch files over HTTP.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

test('a group grows, is named and left, and is no conversation of two', async () => {
  const backend = await newBackend();
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  // Ben is given twice and ann names herself, yet the member list further down holds each of them
  // once.
  const dmId = await ann.rpc.dms.createGroup({ userIds: [ben.id, ben.id, ann.id] });
  await ann.rpc.messages.send({ channelId: dmId, text: 'Before cleo' });
  // The group has just ann and ben in it at this point, and still isn't taken for their
  // conversation of two.
  expect(await ann.rpc.dms.open({ userId: ben.id })).not.toBe(dmId);

  await expect(cleo.rpc.dms.renameGroup({ dmId, name: 'Mine' })).rejects.toThrow('group');
  await ben.rpc.dms.addToGroup({ dmId, userIds: [cleo.id] });
  // The list is read as the given person, because the name of a group depends on who looks. It
  // gives undefined once the group is no longer theirs.
  const groupOf = async ({ rpc }: typeof ann) =>
    (await rpc.dms.list()).find(({ id }) => id === dmId);
  // A group without a name is called after the others in it, so cleo reads "ann, ben" while the
  // members include cleo too.
  expect(await groupOf(cleo)).toMatchObject({
    user: { name: 'ann, ben' },
    group: { members: [{ name: 'ann' }, { name: 'ben' }, { name: 'cleo' }] },
  });
  // What was written before cleo came can be read, but doesn't count as unread.
  expect((await cleo.rpc.messages.list({ channelId: dmId, limit: 5 }))?.messages).toHaveLength(1);
  expect((await cleo.rpc.unread.list()).all).toEqual([]);

  await ben.rpc.dms.renameGroup({ dmId, name: 'Soup' });
  await ben.rpc.dms.setGroupMark({ dmId, icon: 'star', color: null });
  expect(await groupOf(ann)).toMatchObject({ user: { name: 'Soup' }, mark: { icon: 'star' } });
  // Ben set the star before this, and a new name has to leave it in place.
  await ann.rpc.dms.renameGroup({ dmId, name: 'Stew' });
  expect(await groupOf(ann)).toMatchObject({ user: { name: 'Stew' }, mark: { icon: 'star' } });
  await ann.rpc.dms.leaveGroup({ dmId });
  expect(await groupOf(ann)).toBeUndefined();
  // Once ann has left, the messages come back as null and not as a refusal.
  expect(await ann.rpc.messages.list({ channelId: dmId, limit: 5 })).toBeNull();

  // Ann is gone, so ben and cleo with these 9 would make 11, one more than fits.
  const crowd = Array.from({ length: 9 }, (_, index) => backend.join(`p${index}`).id);
  await expect(ben.rpc.dms.addToGroup({ dmId, userIds: crowd })).rejects.toThrow('10 people');
});

test('a conversation shows to the other person once something is written, or they open it', async () => {
  const backend = await newBackend();
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  const idsOf = async ({ rpc }: typeof ann) => (await rpc.dms.list()).map(({ id }) => id);
  const [withBen, withCleo] = [
    await ann.rpc.dms.open({ userId: ben.id }),
    await ann.rpc.dms.open({ userId: cleo.id }),
  ];
  // Whoever opens a conversation has it in their list at once, with nothing written.
  expect(await idsOf(ann)).toHaveLength(2);
  expect([await idsOf(ben), await idsOf(cleo)]).toEqual([[], []]);
  await ann.rpc.messages.send({ channelId: withBen, text: 'Hello' });
  // Cleo opening it from the other side gets the conversation ann made, not a second one.
  await cleo.rpc.dms.open({ userId: ann.id });
  expect([await idsOf(ben), await idsOf(cleo)]).toEqual([[withBen], [withCleo]]);
});

test('whoever is blocked is refused like anybody who may not write there', async () => {
  const backend = await newBackend();
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  const channelId = backend.channel('general');
  const dmId = await ben.rpc.dms.open({ userId: ann.id });
  // Written before the block, so that there is a message to try to pin afterwards.
  const id = await ben.rpc.messages.send({ channelId: dmId, text: 'Hi' });
  await ann.rpc.users.block({ userId: ben.id });
  expect(await ann.rpc.users.blocked()).toEqual([{ id: ben.id, name: 'ben', display: null }]);

  // Cleo blocks nobody and only takes no messages from the public, which gives the refusal to
  // compare with.
  backend.tables.accounts.patch(cleo.id, { dm_public: false });
  const refusals = await Promise.allSettled([
    ben.rpc.messages.send({ channelId: dmId, text: 'Hello?' }),
    ben.rpc.pins.pin({ id }),
    ben.rpc.dms.createGroup({ userIds: [ann.id] }),
    ben.rpc.dms.open({ userId: cleo.id }),
  ]);
  // A call that went through would put `false` among the words and fail the comparison.
  const words = refusals.map((one) => one.status === 'rejected' && one.reason.message);
  // One and the same sentence for the four, so ben can't tell a block from a closed door.
  expect(new Set(words)).toEqual(new Set(["You can't write to them."]));

  await ben.rpc.messages.send({ channelId, text: '@ann look at this' });
  expect((await ann.rpc.unread.list()).mentions).toEqual([]);
  expect(await ann.rpc.inbox.mentionsOfMe()).toEqual([]);
  // The mention turns up after unblocking without being sent again, so a block hides it on reading
  // and doesn't drop it.
  await ann.rpc.users.unblock({ userId: ben.id });
  expect(await ann.rpc.inbox.mentionsOfMe()).toMatchObject([{ text: '@ann look at this' }]);
  await ben.rpc.messages.send({ channelId: dmId, text: 'Hello!' });
});

test('who hides from public servers shows to those they share another one with', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  await ann.rpc.users.setProfile({ dmPublic: false });
  await ann.rpc.presence.heartbeat({ session: 's', idle: true });
  // Taken before ann makes a server of their own, so this is the one that ann and ben both start
  // in.
  const room = (await ann.rpc.servers.list())[0]?._id ?? '';
  // `at(-2)` finds ann only as long as ann and ben are the last two members, in that order.
  const seen = async () => ({
    friend: (await ben.rpc.presence.friends()).find(({ user }) => user.id === ann.id)?.online,
    status: (await ben.rpc.servers.get({ serverId: room }))?.members.at(-2)?.status,
    here: (await ben.rpc.presence.room({ room })).includes(ann.id),
    writable: (await ben.rpc.dms.people()).some(({ id }) => id === ann.id),
  });
  // Ann did send a heartbeat, and idle at that, but ben is shown somebody away with a plain
  // "online". `friend` is false and not undefined, so ann is still listed.
  expect(await seen()).toEqual({ friend: false, status: 'online', here: false, writable: false });

  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  // `room` is still the first server: sharing "Ours" uncovers ann there as well.
  expect(await seen()).toEqual({ friend: true, status: 'idle', here: true, writable: true });
});

test('a profile shows to others as it is set, until its status runs out', async () => {
  // The backend asks this function for the time, so the test can move the clock without waiting.
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const upload = async (type: string) => {
    const url = `${ann.address}/api/uploads?name=me`;
    const sent = await fetch(url, {
      method: 'POST',
      body: 'bytes',
      headers: { 'content-type': type },
    });
    return ((await sent.json()) as { key: string }).key;
  };
  const look = async () =>
    (await ben.rpc.presence.friends()).find(({ user }) => user.id === ann.id)?.user;

  const avatar = await upload('image/png');
  await ann.rpc.users.setProfile({
    display: 'Ann B',
    custom: 'Soup',
    clearAt: now + 60_000,
    avatar,
  });
  // Kept for later, since the picture's path is needed again after the profile has dropped it.
  const shown = await look();
  expect(shown).toMatchObject({ display: 'Ann B', custom: 'Soup' });
  expect((await fetch(ben.address + shown?.avatar)).status).toBe(200);
  await expect(ann.rpc.users.setProfile({ avatar: await upload('text/html') })).rejects.toThrow();
  // The key is a picture, but ann uploaded it, so ben can't wear it.
  await expect(ben.rpc.users.setProfile({ avatar })).rejects.toThrow('picture');

  // Now exactly `clearAt`, and the status already counts as run out.
  now += 60_000;
  expect((await look())?.custom).toBe('');
  expect((await ann.rpc.users.current()).custom).toBe('');
  // A display name of nothing but spaces is stored as none.
  await ann.rpc.users.setProfile({ display: ' ', avatar: null });
  expect(await look()).toMatchObject({ display: null, avatar: '' });
  // Taking the picture off the profile also ends its address, which answered 200 before.
  expect((await fetch(ben.address + shown?.avatar)).status).toBe(404);
});
