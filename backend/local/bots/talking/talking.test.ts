/*
 * Plays through conversations between people and bots by the procedures that clients call, from a
 * bot's first reply to its dismissal. Each test has a backend of its own, so no state passes
 * between them. Replies are made after the call that asked for them has returned, which is why
 * they are polled for. Where a test needs a failed reply or a missing right, it patches the tables
 * directly.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

type Backend = Awaited<ReturnType<typeof newBackend>>;
type Person = ReturnType<Backend['join']>;

/**
 * `list` gives null to somebody who can't read the place, and then this is undefined and not an
 * empty list.
 */
const answers = async ({ rpc }: Person, channelId: string) =>
  (await rpc.messages.list({ channelId, limit: 50 }))?.messages.filter(
    ({ kind }) => kind === 'bot',
  );

test('a quick bot begins its job, and leaves when its time is over', async () => {
  // The backend asks this function for the time, so raising `now` lets hours pass at once.
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const ann = backend.join('ann');
  const channelId = backend.channel('general');
  // `fast` and `--ttl 2h` are taken as settings: the job that is left is "sort our links", and the
  // time limit makes the bot a quick one.
  const text = '/bot fast --ttl 2h sort our links';
  await ann.rpc.bots.command({ channelId, text });

  const [bot] = await ann.rpc.bots.mine();
  expect(bot).toMatchObject({ kind: 'quick', job: 'sort our links' });
  expect(await ann.rpc.bots.routing({ key: bot?.id ?? '' })).toMatchObject({
    enabled: true,
    policy: { preset: 'faster' },
  });
  await expect.poll(() => answers(ann, channelId)).toMatchObject([{ author_id: bot?.id }]);

  // 2 × 3,600,000 ms are the two hours of `--ttl 2h`, so the clock now stands at the end of the
  // bot's time or just past it.
  now += 2 * 3_600_000;
  await expect.poll(() => ann.rpc.bots.mine()).toEqual([]);
  const page = await ann.rpc.messages.list({ channelId, limit: 5 });
  expect(page?.messages.at(-1)).toMatchObject({
    kind: 'dismissed',
    data: { bot: bot?.name, idle: true },
  });
});

test('a bot answers in its own chat without being called, and elsewhere once it is', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const [pip] = await ann.rpc.bots.reachable();
  const key = pip?.id ?? '';
  const { dmId } = await ann.rpc.bots.chat({ key });
  // The second call finds the chat of the first through `ownChat` and begins no other.
  expect(await ann.rpc.bots.chat({ key })).toEqual({ dmId });
  expect(await ann.rpc.dms.list()).toMatchObject([{ id: dmId, bot: true, with: { name: 'Pip' } }]);
  await ann.rpc.messages.send({ channelId: dmId, text: 'hello' });
  await expect.poll(() => answers(ann, dmId)).toHaveLength(1);
  const [reply] = (await answers(ann, dmId)) ?? [];
  if (reply?.kind !== 'bot') throw new Error('Nobody answered');
  // The status is written straight into the row, which gives `retry` a failed reply to work on.
  backend.tables.messages.patch(reply.id, { data: { ...reply.data, status: 'error' } });
  await ann.rpc.bots.retry({ messageId: reply.id });

  const group = await ann.rpc.dms.createGroup({ userIds: [ben.id] });
  expect(await ben.rpc.bots.list({ room: `dm:${group}` })).toEqual([]);
  // No bot works in the group yet and this text calls none, so there is nobody to answer. The next
  // message names Pip, which brings it in, and the single answer is to that one.
  await ann.rpc.messages.send({ channelId: group, text: 'hello' });
  await ann.rpc.messages.send({ channelId: group, text: 'hello @pip' });
  await expect.poll(() => answers(ben, group)).toHaveLength(1);
  expect(await ben.rpc.bots.list({ room: `dm:${group}` })).toMatchObject([{ id: key }]);
  // Nobody learns of the others' conversations.
  const [listed] = await ben.rpc.bots.list({ room: `dm:${group}` });
  // The stored bot does have Ann's chat among its `groups`; what Ben is sent has to leave it out.
  expect(listed?.groups).not.toContain(dmId);
  // Reading a conversation of others gives null, not a refusal.
  await expect(ben.rpc.messages.list({ channelId: dmId, limit: 5 })).resolves.toBeNull();

  // Sent back from there, it goes on everywhere else.
  await ben.rpc.bots.command({ channelId: group, text: '/bot dismiss Pip' });
  expect(await ben.rpc.bots.list({ room: `dm:${group}` })).toEqual([]);
  expect(await ann.rpc.bots.list({ room: `dm:${dmId}` })).toMatchObject([{ id: key }]);
});

test('a group of one person and a bot is called after it, and answers until somebody joins', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const [pip] = await ann.rpc.bots.reachable();
  const dmId = await ann.rpc.dms.createGroup({ userIds: [] });
  // A group goes by the others in it. The bot's name serves only while no second person is there.
  const names = async ({ rpc }: Person) => (await rpc.dms.list()).map(({ user }) => user.name);
  expect(await names(ann)).toEqual(['Just you']);
  await ann.rpc.bots.addToDm({ dmId, key: pip?.id ?? '' });
  expect(await names(ann)).toEqual(['Pip']);
  // Calls nobody, yet is answered: with one person and one bot there, `calledBots` falls back on
  // that bot.
  await ann.rpc.messages.send({ channelId: dmId, text: 'who has the router?' });
  await expect.poll(() => answers(ann, dmId)).toHaveLength(1);

  await ann.rpc.dms.addToGroup({ dmId, userIds: [ben.id] });
  expect(await names(ann)).toEqual(['ben']);
  // With Ben there are two people, so the same kind of text no longer falls to the bot. The one
  // answer counted below is the earlier one.
  await ann.rpc.messages.send({ channelId: dmId, text: 'Look, a router.' });
  expect(await answers(ann, dmId)).toHaveLength(1);
});

test('a conversation with a bot is put aside until somebody writes there', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const [pip] = await ann.rpc.bots.reachable();
  const { dmId: old } = await ann.rpc.bots.chat({ key: pip?.id ?? '' });
  // The old chat only serves as a place where Ann may write; the new bot gets a conversation of
  // its own.
  const { dmId } = await ann.rpc.bots.meet({ channelId: old, text: '/bot sort links' });
  const order = async () => (await ann.rpc.dms.list()).map(({ id, archived }) => [id, archived]);

  // The newer conversation moves behind the older one while it is put aside. Writing there clears
  // the flag through `bringBack` and puts it first.
  await ann.rpc.dms.archive({ dmId });
  expect(await order()).toEqual([
    [old, false],
    [dmId, true],
  ]);
  await ann.rpc.messages.send({ channelId: dmId, text: 'still there?' });
  expect(await order()).toEqual([
    [dmId, false],
    [old, false],
  ]);
});

test('bots of private places are for those who read there', async () => {
  const backend = await newBackend();
  const { tables } = backend;
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Shed' });
  const code = await ann.rpc.invites.create({ serverId });
  await ben.rpc.invites.join({ code });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'plans', type: 'text' });
  // Ben stays a member of the server but isn't among the viewers, so he can read everything there
  // except this channel and its bot.
  await ann.rpc.channels.setAccess({ serverId, channelId, private: true, viewers: [] });
  await ann.rpc.bots.command({ channelId, text: '/bot keep our secret' });
  const [own] = await ann.rpc.bots.mine();
  const key = own?.id ?? '';
  const text = `@${own?.name} hello`;

  expect((await ben.rpc.bots.reachable()).some(({ id }) => id === key)).toBe(false);
  expect(await ben.rpc.bots.list({ room: serverId })).toEqual([]);
  for (const asked of [
    ben.rpc.bots.chat({ key }),
    ben.rpc.bots.setModel({ key, model: 'openai/gpt-6-luna' }),
    ben.rpc.bots.command({ channelId, text: `/bot dismiss ${own?.name}` }),
  ]) {
    // The answer is 404 and not 403, as a refusal would tell Ben that there is such a bot.
    await expect(asked).rejects.toMatchObject({ status: 404 });
  }
  const dmId = await ben.rpc.dms.open({ userId: ann.id });
  // Ann is in this conversation and could bring the bot, but `mayBring` looks at who wrote. Ben
  // doesn't reach it, so its `groups` stay empty.
  await ben.rpc.messages.send({ channelId: dmId, text });
  await expect(ben.rpc.bots.addToDm({ dmId, key })).rejects.toMatchObject({ status: 404 });
  expect(tables.bots.get(key)?.groups ?? []).toEqual([]);

  // Searches the whole answer as text, so that the name counts wherever it turns up.
  const seen = async ({ rpc }: Person) => {
    const { bots, turns } = await rpc.debug.activity({ limit: 200 });
    return [bots, turns].map((all) => JSON.stringify(all).includes(own?.name ?? ''));
  };
  // Ann is asked first: once her turns show the bot, Ben's two `false` can't come from asking too
  // early.
  await expect.poll(() => seen(ann)).toEqual([true, true]);
  expect(await seen(ben)).toEqual([false, false]);

  await ann.rpc.members.ban({ serverId, memberId: ben.id });
  await ann.rpc.bots.command({ channelId, text: `/bot dismiss ${own?.name}` });
  expect(await ann.rpc.bots.mine()).toEqual([]);
});

test('who may not ask a bot is told so beforehand, unless they have a chat with it', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Boats' });
  const [{ _id: channelId = '' } = {}] = (await ann.rpc.servers.get({ serverId }))?.channels ?? [];
  await ann.rpc.bots.command({ channelId, text: '/bot keep our oars' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  // The full list is kept, so that the right to ask bots can be taken away and given back by
  // swapping it with `others`.
  const { grants = [] } = backend.tables.servers.get(serverId) ?? {};
  const others = grants.filter(({ permission }) => permission !== 'can_ask_bots');
  const listed = async () => (await ben.rpc.bots.list({ room: serverId }))[0];
  const { id: key = '' } = (await listed()) ?? {};

  backend.tables.servers.patch(serverId, { grants: others });
  expect(await listed()).toMatchObject({ canMessage: false });
  // Here it is 403: Ben can see the bot in the server's list and only lacks the right to ask it.
  await expect(ben.rpc.bots.chat({ key })).rejects.toMatchObject({ status: 403 });
  backend.tables.servers.patch(serverId, { grants });
  const chat = await ben.rpc.bots.chat({ key });
  // The right is gone again, but now Ben holds a chat. That alone keeps `canMessage` true and lets
  // `chat` return the same conversation.
  backend.tables.servers.patch(serverId, { grants: others });
  expect(await listed()).toMatchObject({ canMessage: true });
  expect(await ben.rpc.bots.chat({ key })).toEqual(chat);
});
