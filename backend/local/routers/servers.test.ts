/*
 * Runs the life of a server through rpc, with several people on one backend: joining, bans, a
 * change of owner, deletion and timeouts. Where rpc offers no short way to a state, the tests
 * patch the tables directly, and where time matters they move a clock of their own. They use the
 * invites, members, bots and threads procedures too, since the rules checked here span all of
 * these.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { RpcError } from '#realtime/rpc.ts';

/**
 * Makes a refusal a plain value, so that success and failure can be compared in the same way.
 */
const codeOf = (attempt: Promise<unknown>) =>
  attempt.then(
    () => 'in',
    (failure: RpcError) => failure.code,
  );

test('a public server takes people once they have done what it asks', async () => {
  const backend = await newBackend();
  const { id, rpc } = backend.join('ann');
  // The capitals check that the directory ignores case; the empty rest, that it leaves out servers
  // that don't match.
  const [found, ...others] = await rpc.servers.directory({ search: 'SLUICE' });
  expect(others).toEqual([]);
  const serverId = found?.id ?? '';
  // Somebody outside may read the public description of a server, while `get` answers members
  // only.
  expect(await rpc.servers.about({ serverId })).toMatchObject({ members: 4, online: 4 });
  expect(await rpc.servers.get({ serverId })).toBeNull();
  const join = (acceptRules?: boolean) => codeOf(rpc.servers.join({ serverId, acceptRules }));

  // Ann lacks everything at once, and each step mends one thing. This pins the order of the
  // demands: an account first, then a verified address, then the rules.
  backend.tables.accounts.patch(id, { guest: true, email_verified: false });
  expect(await join()).toBe('NEEDS_CLAIM');
  backend.tables.accounts.patch(id, { guest: false });
  expect(await join()).toBe('NEEDS_VERIFIED_EMAIL');
  backend.tables.accounts.patch(id, { email_verified: true });
  expect(await join()).toBe('NEEDS_RULES');
  // The second call doesn't accept the rules and still succeeds, because she is a member by then.
  expect([await join(true), await join()]).toEqual(['in', 'in']);
  expect((await rpc.servers.get({ serverId }))?.members).toHaveLength(5);
});

test('a banned person gets in by no way, and somebody who is in by a used-up link', async () => {
  const backend = await newBackend();
  const [ann, ben, cleo] = [backend.join('ann'), backend.join('ben'), backend.join('cleo')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const code = await ann.rpc.invites.create({ serverId, maxUses: 1 });
  expect(await codeOf(ben.rpc.invites.join({ code }))).toBe('in');
  // Ben's second try must not fail on the spent link, as he is in already; Cleo, who isn't, is
  // told that there is no such link.
  expect(await codeOf(ben.rpc.invites.join({ code }))).toBe('in');
  expect(await codeOf(cleo.rpc.invites.join({ code }))).toBe('NOT_FOUND');

  // Two who run the server do so at once.
  for (const reason of ['Spam', 'Me too']) {
    // The second ban changes nothing: the list below keeps the first reason, and the channel gets
    // a single `banned` line.
    await ann.rpc.members.ban({ serverId, memberId: ben.id, reason });
  }
  const another = await ann.rpc.invites.create({ serverId });
  // This link has uses left, so it is the ban itself that refuses him.
  expect(await codeOf(ben.rpc.invites.join({ code: another }))).toBe('FORBIDDEN');
  expect(await ann.rpc.members.bans({ serverId })).toEqual([
    { id: ben.id, name: 'ben', reason: 'Spam' },
  ]);
  await ann.rpc.members.unban({ serverId, memberId: ben.id });
  expect(await codeOf(ben.rpc.invites.join({ code: another }))).toBe('in');

  const channel = backend.tables.channels.find((one) => one.server_id === serverId);
  const lines = backend.tables.messages.in(channel?._id ?? '');
  // Ben's repeated join through the used-up link leaves no line either, hence one `joined` before
  // the ban.
  expect(lines.map(({ kind, data }) => (data as { action?: string })?.action ?? kind)).toEqual([
    'joined',
    'banned',
    'unbanned',
    'joined',
  ]);
});

test('a server changes hands once the other one agrees', async () => {
  let now = Date.now();
  const backend = await newBackend({ now: () => now });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const offer = () => ann.rpc.servers.offerOwnership({ serverId, memberId: ben.id });
  const answer = (accept: boolean) => ben.rpc.servers.answerOwnership({ serverId, accept });

  // A guest can't be given a server, even as a member of it.
  backend.tables.accounts.patch(ben.id, { guest: true });
  await expect(offer()).rejects.toMatchObject({ code: 'NOT_THEM' });
  backend.tables.accounts.patch(ben.id, { guest: false });
  await offer();
  // An offer stands for seven days, so after eight even a yes is refused and a new offer is
  // needed.
  now += 8 * 24 * 3_600_000;
  await expect(answer(true)).rejects.toThrow('any more');
  await offer();
  await answer(false);
  // A no leaves the owner as she was and clears the offer.
  expect((await ann.rpc.servers.get({ serverId }))?.server).toMatchObject({
    owner_id: ann.id,
    transfer: null,
  });
  await offer();
  // The timeout falls between offer and answer, to show that taking over lifts it.
  await ann.rpc.members.timeout({ serverId, memberId: ben.id, minutes: 60 });
  await answer(true);
  expect(await ann.rpc.servers.get({ serverId })).toMatchObject({
    server: { owner_id: ben.id },
    members: [
      { id: ann.id, role: 'admin' },
      { id: ben.id, role: 'owner', timeout: null },
    ],
  });
  // Ann removes herself, which is how a member leaves. The owner can't do the same before handing
  // the server on.
  await ann.rpc.members.remove({ serverId, memberId: ann.id });
  await expect(ben.rpc.members.remove({ serverId, memberId: ben.id })).rejects.toThrow('Hand');
});

test('who has to go takes their bots along, and keeps nothing that was given to them', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const code = await ann.rpc.invites.create({ serverId });
  await ben.rpc.invites.join({ code });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'plans', type: 'text' });
  // Ben gets access in two ways that name him personally, as a viewer of a private channel and
  // through a grant. Both must be gone when he comes back.
  const viewers = [`user:${ben.id}`];
  await ann.rpc.channels.setAccess({ serverId, channelId, private: true, viewers });
  const grants = [{ permission: 'can_manage_server', subject: `user:${ben.id}` } as const];
  const { tables } = backend;
  tables.servers.patch(serverId, { grants });
  const [pip] = tables.bots.values();
  if (!pip) throw new Error('No bot to copy');
  // One bot of Ben's is in the server and one in another room; only the first may go with him.
  for (const room of [serverId, 'elsewhere']) {
    tables.bots.set(room, { ...pip, id: room, room, channel_id: channelId, by_id: ben.id });
  }
  const rights = async () => {
    const detail = await ben.rpc.servers.get({ serverId });
    return [detail?.can, detail?.channels.some(({ name }) => name === 'plans')];
  };
  // Without this check the empty result at the end would prove nothing.
  expect(await rights()).toEqual([['can_manage_server'], true]);

  await ann.rpc.members.ban({ serverId, memberId: ben.id });
  expect(await ann.rpc.bots.list({ room: serverId })).toEqual([]);
  expect(tables.bots.get('elsewhere')?.room).toBe('elsewhere');
  await ann.rpc.members.unban({ serverId, memberId: ben.id });
  await ben.rpc.invites.join({ code });
  expect(await rights()).toEqual([[], false]);
});

test('a deleted server takes its threads along', async () => {
  const { join, tables } = await newBackend();
  const ann = join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const channelId = (await ann.rpc.servers.get({ serverId }))?.channels[0]?._id ?? '';
  const messageId = await ann.rpc.messages.send({ channelId, text: 'Boats?' });
  const threadId = await ann.rpc.threads.create({ messageId });
  await ann.rpc.messages.send({ channelId: threadId, text: 'Two' });
  await ann.rpc.servers.remove({ serverId });
  // Threads and their messages have tables of their own, so both are looked at.
  expect([tables.threads.has(threadId), tables.messages.in(threadId).length]).toEqual([false, 0]);
});

test('whose timeout has run out can write again', async () => {
  let now = Date.now();
  const { join } = await newBackend({ now: () => now });
  const [ann, ben] = [join('ann'), join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const channelId = (await ann.rpc.servers.get({ serverId }))?.channels[0]?._id ?? '';
  const write = () => ben.rpc.messages.send({ channelId, text: 'Hi' });
  await ann.rpc.members.timeout({ serverId, memberId: ben.id, minutes: 5 });
  // One millisecond before the end he is still refused; at the exact end of the five minutes he
  // may write.
  now += 5 * 60_000 - 1;
  await expect(write()).rejects.toThrow('timed out');
  now += 1;
  await write();
});

test('a catch-up tells what bots have said, too', async () => {
  const backend = await newBackend();
  const { rpc } = backend.join('ann');
  const { bullets } = await rpc.catchup.detailed({ channelId: backend.channel('workshop') });
  // The name in front shows that the bot's message was taken in as something said.
  expect(bullets.map(({ text }) => text).join('\n')).toContain('Pip: ');
});
