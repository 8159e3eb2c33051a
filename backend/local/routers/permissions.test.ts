/*
 * Lets people of each rank try things in a server and compares who succeeds with a written list.
 * `crew` sets up the server and its people anew for a test. The first test pairs an actor with a
 * target, for what is done to somebody; the second goes through what is done to the server and its
 * channel, where only the actor counts. Both put the stored rows back after a try, so that one
 * person's success doesn't change what the next one finds.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/**
 * Somebody from `crew`, with their `id` and the `rpc` that acts in their name.
 */
type Someone = Awaited<ReturnType<typeof crew>>['people'][Name];
type Name = (typeof NAMES)[number];

/**
 * The second of a rank is there to be acted on by the first. `as const` keeps the single names,
 * without which `Name` would be any string.
 */
const NAMES = ['owner', 'admin', 'admin2', 'mod', 'mod2', 'member', 'member2', 'stranger'] as const;

const CAN_BAN = { permission: 'can_ban' } as const;

/** A server with two people of each rank, and somebody who isn't in it. */
async function crew() {
  const backend = await newBackend();
  // `Object.fromEntries` forgets which keys it was given, so the type is stated here.
  const people = Object.fromEntries(NAMES.map((name) => [name, backend.join(name)])) as Record<
    Name,
    ReturnType<typeof backend.join>
  >;
  const { owner } = people;
  const { serverId } = await owner.rpc.servers.create({ name: 'Ours' });
  const code = await owner.rpc.invites.create({ serverId });
  // The owner goes through this too, so joining a server one is already in must not fail.
  for (const name of NAMES) {
    if (name !== 'stranger') await people[name].rpc.invites.join({ code });
  }
  // Roles are given after joining, as they go to members. "member" and "member2" stay without one.
  for (const [name, role] of [
    ['admin', 'admin'],
    ['admin2', 'admin'],
    ['mod', 'moderator'],
    ['mod2', 'moderator'],
  ] as const) {
    await owner.rpc.members.setRole({ serverId, memberId: people[name].id, role, on: true });
  }
  // No channel is made here: the tests count on a new server coming with one.
  const channel = backend.tables.channels.find((one) => one.server_id === serverId);
  return { backend, people, serverId, channelId: channel?._id ?? '' };
}

// A row gives the title, the calls to try and the expected result. "admin > mod, member" reads: an
// admin may do it to a moderator and to a plain member, but not to the owner or another admin.
test.each([
  {
    act: 'remove, time out',
    // Functions and not promises, so that nothing is sent before the test calls them. Those of one
    // row have to be allowed or refused together.
    run: (serverId: string, { rpc }: Someone, memberId: string) => [
      () => rpc.members.timeout({ serverId, memberId, minutes: 5 }),
      () => rpc.members.remove({ serverId, memberId }),
    ],
    may: ['owner > admin, mod, member', 'admin > mod, member', 'mod > member'],
  },
  {
    act: 'ban',
    // Apart from removing, because a moderator may remove a member but not ban one.
    run: (serverId: string, { rpc }: Someone, memberId: string) => [
      () => rpc.members.ban({ serverId, memberId }),
    ],
    may: ['owner > admin, mod, member', 'admin > mod, member'],
  },
  {
    act: 'make a moderator',
    run: (serverId: string, { rpc }: Someone, memberId: string) => [
      () => rpc.members.setRole({ serverId, memberId, role: 'moderator', on: true }),
    ],
    may: ['owner > admin, mod, member', 'admin > mod, member'],
  },
  {
    act: 'make an admin',
    // Here rank alone isn't enough: an admin may make moderators, but no admins, not even out of
    // lower ranks.
    run: (serverId: string, { rpc }: Someone, memberId: string) => [
      () => rpc.members.setRole({ serverId, memberId, role: 'admin', on: true }),
    ],
    may: ['owner > admin, mod, member'],
  },
  {
    act: 'give a permission to',
    run: (serverId: string, { rpc }: Someone, memberId: string) => [
      () => rpc.members.grantPermission({ serverId, ...CAN_BAN, subject: `user:${memberId}` }),
      () => rpc.members.revokePermission({ serverId, ...CAN_BAN, subject: `user:${memberId}` }),
    ],
    may: ['owner > admin, mod, member', 'admin > mod, member'],
  },
])('who may $act whom', async ({ run, may }) => {
  const { backend, people, serverId } = await crew();
  const { servers } = backend.tables;
  // This row and the bans are the only things reset between tries, so membership, roles and
  // permissions have to come back with it.
  const before = servers.get(serverId);
  const found: string[] = [];
  // A stranger is tried as well. They appear in no expected list, so a single success of theirs
  // fails the test.
  for (const actor of ['owner', 'admin', 'mod', 'member', 'stranger'] as const) {
    // Of their own rank it is the other one.
    const others = { owner: 'owner', admin: 'admin2', mod: 'mod2', member: 'member2' } as const;
    const allowed: string[] = [];
    for (const target of ['owner', 'admin', 'mod', 'member'] as const) {
      // An admin aiming at "admin" gets admin2, while one aiming at "mod" gets mod. The owner has
      // no equal and aims at themselves.
      const memberId = people[actor === target ? others[target] : target].id;
      // Refusals are expected here, so they are gathered as outcomes and don't end the test.
      const outcomes = await Promise.allSettled(
        run(serverId, people[actor], memberId).map((act) => act()),
      );
      // Two outcomes of different kinds leave two entries, and the failure then names the pair,
      // such as "mod > member".
      const ways = new Set(outcomes.map(({ status }) => status));
      expect(ways.size, `${actor} > ${target}`).toBe(1);
      if (ways.has('fulfilled')) allowed.push(target);
      // Without this a member removed by the owner would be missing when the admin's turn comes.
      if (before) servers.set(serverId, before);
      backend.tables.bans.clear();
    }
    // Targets are joined in the order of the loop, so the expected lines must keep to owner,
    // admin, mod, member.
    if (allowed.length) found.push(`${actor} > ${allowed.join(', ')}`);
  }
  expect(found).toEqual(may);
});

const PUBLIC = { visibility: 'public' } as const;

/**
 * Highest rank first in these three, because the comparison at the end minds the order.
 */
const RUNNING = ['owner', 'admin'];
const MODERATING = [...RUNNING, 'mod'];
const EVERYBODY = [...MODERATING, 'member'];

test('who may change what in a server', async () => {
  const { backend, people, serverId, channelId } = await crew();
  const { tables } = backend;
  // Written by member2, who is never the one trying, so nobody succeeds merely by being the
  // author.
  const message = () => people.member2.rpc.messages.send({ channelId, text: 'Mine' });
  const id = await message();
  const threadId = await people.member2.rpc.threads.create({ messageId: await message() });
  // Also by member2, which is why nobody in the table may end it, not even the owner.
  const pollId = await people.member2.rpc.messages.poll({
    channelId,
    question: 'Tea?',
    answers: ['Yes', 'No'],
    multi: false,
  });
  const channel = { serverId, channelId };
  const [icon, color] = ['star', null];
  // Who may, highest first, then a name for the failure message, then the deed. The order matters
  // towards the end: removing the channel and then the server come last, as the cases before need
  // what is in them.
  const cases: [may: string[], name: string, (someone: Someone) => Promise<unknown>][] = [
    [RUNNING, 'rename', ({ rpc }) => rpc.channels.rename({ ...channel, name: 'new' })],
    [RUNNING, 'topic', ({ rpc }) => rpc.channels.setTopic({ ...channel, topic: 'x' })],
    [RUNNING, 'slow', ({ rpc }) => rpc.channels.setSlowMode({ ...channel, seconds: 0 })],
    [RUNNING, 'mark', ({ rpc }) => rpc.channels.setMark({ ...channel, icon, color })],
    [
      RUNNING,
      'access',
      ({ rpc }) => rpc.channels.setAccess({ ...channel, private: false, viewers: [] }),
    ],
    [RUNNING, 'order', ({ rpc }) => rpc.channels.reorder({ serverId, ids: [channelId] })],
    [RUNNING, 'create', ({ rpc }) => rpc.channels.create({ serverId, name: 'x', type: 'text' })],
    [RUNNING, 'server name', ({ rpc }) => rpc.servers.rename({ serverId, name: 'Theirs' })],
    [
      RUNNING,
      'server picture',
      ({ rpc }) => rpc.servers.setImage({ serverId, which: 'icon', key: null }),
    ],
    [RUNNING, 'bans', ({ rpc }) => rpc.members.bans({ serverId })],
    [RUNNING, 'invites', ({ rpc }) => rpc.invites.list({ serverId })],
    [RUNNING, 'revoke invites', ({ rpc }) => rpc.invites.revoke({ serverId, code: 'none' })],
    [RUNNING, 'pause joins', ({ rpc }) => rpc.invites.pauseJoins({ serverId, hours: 1 })],
    [RUNNING, 'remove emoji', ({ rpc }) => rpc.emoji.remove({ serverId, id: 'none' })],
    [RUNNING, 'rules', ({ rpc }) => rpc.servers.setRules({ serverId, rules: 'Be kind' })],
    [
      RUNNING,
      'description',
      ({ rpc }) => rpc.servers.setDescription({ serverId, description: 'Boats' }),
    ],
    [RUNNING, 'log', ({ rpc }) => rpc.members.auditLog({ serverId, limit: 5 })],
    [MODERATING, 'reports', ({ rpc }) => rpc.reports.list({ serverId })],
    [EVERYBODY, 'permissions', ({ rpc }) => rpc.members.permissions({ serverId })],
    [['owner'], 'open', ({ rpc }) => rpc.servers.setVisibility({ serverId, ...PUBLIC })],
    [MODERATING, 'pin', ({ rpc }) => rpc.pins.pin({ id })],
    [MODERATING, 'archive', ({ rpc }) => rpc.threads.archive({ threadId, archived: false })],
    [EVERYBODY, 'vote', ({ rpc }) => rpc.messages.vote({ id: pollId, answer: 0 })],
    [[], 'end a poll', ({ rpc }) => rpc.messages.closePoll({ id: pollId })],
    [EVERYBODY, 'pins', ({ rpc }) => rpc.pins.list({ channelId })],
    [EVERYBODY, 'threads', ({ rpc }) => rpc.threads.list({ channelId })],
    [EVERYBODY, 'forum', ({ rpc }) => rpc.threads.forum({ channelId, tags: [], limit: 5 })],
    [EVERYBODY, 'emoji', ({ rpc }) => rpc.emoji.list({ serverId })],
    [EVERYBODY, 'commands', ({ rpc }) => rpc.connectors.commands({ channelId })],
    [EVERYBODY, 'mute', ({ rpc }) => rpc.notifications.mute({ id: channelId, minutes: 5 })],
    [EVERYBODY, 'read', ({ rpc }) => rpc.unread.markRoomRead({ room: serverId })],
    [
      ['owner'],
      'offer',
      ({ rpc }) => rpc.servers.offerOwnership({ serverId, memberId: people.member2.id }),
    ],
    [['owner'], 'withdraw', ({ rpc }) => rpc.servers.withdrawOwnership({ serverId })],
    [[], 'take over', ({ rpc }) => rpc.servers.answerOwnership({ serverId, accept: true })],
    [RUNNING, 'remove', ({ rpc }) => rpc.channels.remove(channel)],
    [['owner'], 'remove the server', ({ rpc }) => rpc.servers.remove({ serverId })],
  ];

  for (const [may, name, act] of cases) {
    // Only the server and the channel are put back. A pin, for one, stays after the moderator's
    // try, and the admin's and owner's still succeed because pinning again is quietly accepted.
    const kept = { server: tables.servers.get(serverId), channel: tables.channels.get(channelId) };
    const allowed: string[] = [];
    // The least first, so that what is gone in the end was there for everybody.
    for (const who of ['stranger', 'member', 'mod', 'admin', 'owner'] as const) {
      const [outcome] = await Promise.allSettled([act(people[who])]);
      // Tries run from the lowest rank up, so adding in front turns mod, admin, owner into owner,
      // admin, mod. A failure counts as a refusal only with one of these statuses, so a crash
      // can't pass for one.
      if (outcome.status === 'fulfilled') allowed.unshift(who);
      else expect([400, 403, 404], `${name}: ${outcome.reason}`).toContain(outcome.reason.status);
      if (kept.server) tables.servers.set(serverId, kept.server);
      if (kept.channel) tables.channels.set(channelId, kept.channel);
    }
    expect(allowed, name).toEqual(may);
  }
  // These two answer a stranger with null and don't refuse, so in the table they would have
  // counted as allowed.
  expect(await people.stranger.rpc.threads.get({ threadId })).toBeNull();
  expect(
    await people.stranger.rpc.search.messages({ room: serverId, query: 'x', page: 0, tz: 'UTC' }),
  ).toBeNull();
});
