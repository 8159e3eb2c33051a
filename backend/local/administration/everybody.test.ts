/*
 * Checks that what the menus offer and what the procedures allow are the same thing. A business
 * server is filled with accounts named after their kind, two per name, so that a kind can also be
 * tried on its own kind. The first test lets one account of each kind try each act on the others
 * and on the bot, and compares the outcomes with what actsOn offers. The second gives a plain
 * member one permission at a time and records which calls go through. Both set up their state by
 * writing to the tables directly.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { PERMISSIONS, type PermissionName } from '#backend/permission-names/index.ts';
import { actsOn } from '#backend/permission-names/ranks.ts';

type Someone = Awaited<ReturnType<typeof company>>['people'][string];

const KINDS = ['owner', 'admin', 'moderator', 'billing', 'chatOnly', 'guest', 'member'];
/**
 * Each of these is a person's name and also the one permission that person gets: company() picks
 * them out by the prefix "can_".
 */
const SINGLE = ['can_kick', 'can_ban', 'can_timeout', 'can_manage_roles', 'can_manage_server'];

/** A business server with two people of each kind, but for the owner, and a bot. */
async function company() {
  const backend = await newBackend();
  const { tables } = backend;
  const kinds = [...KINDS, ...SINGLE];
  const people = Object.fromEntries(
    kinds.flatMap((kind) => [kind, `${kind}2`]).map((name) => [name, backend.join(name)]),
  );
  const owner = people.owner as (typeof people)[string];
  const { serverId } = await owner.rpc.servers.create({ name: 'Ours' });
  const code = await owner.rpc.invites.create({ serverId });
  for (const { rpc } of Object.values(people)) await rpc.invites.join({ code });
  // The second of a kind carries a trailing 2, so "admin" and "admin2" both come out as "admin".
  const nameOf = (id: string) => tables.accounts.get(id)?.name.replace(/2$/, '') ?? '';
  // Read only after everybody has joined, because the patch below rebuilds the list of members
  // from this row.
  const before = tables.servers.get(serverId);
  tables.servers.patch(serverId, {
    kind: 'business',
    seats_paid: 50,
    members: before?.members.map((member) => {
      // The name decides the kind, but the owner is told by the role already held: "owner2"
      // becomes a plain member.
      const kind = nameOf(member.person_id);
      return {
        ...member,
        role: member.role === 'owner' ? 'owner' : kind === 'admin' ? 'admin' : 'member',
        roles: kind === 'moderator' ? ['moderator'] : kind === 'billing' ? ['billing_admin'] : [],
        seat: kind !== 'chatOnly',
      };
    }),
    grants: [
      ...(before?.grants ?? []),
      ...Object.entries(people)
        .filter(([name]) => name.startsWith('can_'))
        .map(([name, { id }]) => ({
          permission: name.replace(/2$/, '') as PermissionName,
          subject: `user:${id}`,
        })),
    ],
  });
  // Being a guest is a mark on the account, not on the member, so it needs a patch of its own.
  for (const name of ['guest', 'guest2']) {
    tables.accounts.patch(people[name]?.id ?? '', { guest: true });
  }
  const [bot] = tables.bots.values();
  // Puts the bot into this server, so that it can be a target beside the people.
  tables.bots.patch(bot?.id ?? '', { room: serverId });
  return { backend, tables, people, serverId, botId: bot?.id ?? '' };
}

/** Each as the menus do it. */
const ACTS: Record<
  keyof ReturnType<typeof actsOn>,
  (someone: Someone, about: { serverId: string; memberId: string }) => Promise<unknown>
> = {
  admin: ({ rpc }, about) => rpc.members.setRole({ ...about, role: 'admin', on: true }),
  moderator: ({ rpc }, about) => rpc.members.setRole({ ...about, role: 'moderator', on: true }),
  billingAdmin: ({ rpc }, about) =>
    rpc.members.setRole({ ...about, role: 'billing_admin', on: true }),
  timeout: ({ rpc }, about) => rpc.members.timeout({ ...about, minutes: 5 }),
  remove: ({ rpc }, about) => rpc.members.remove(about),
  ban: ({ rpc }, about) => rpc.members.ban(about),
  // To give a permission one must hold both it and can_manage_roles. Giving can_manage_roles
  // itself makes these one condition, so the outcome depends on that and on rank alone.
  givePermissions: ({ rpc }, { serverId, memberId }) =>
    rpc.members.grantPermission({
      serverId,
      permission: 'can_manage_roles',
      subject: `user:${memberId}`,
    }),
};

test('everybody can do about everybody what their menus offer, and nothing else', async () => {
  const { tables, people, serverId, botId } = await company();
  // The row as company() left it, to be put back after each act.
  const kept = tables.servers.get(serverId);
  for (const kind of [...KINDS, ...SINGLE]) {
    // Only the first of each kind acts. The second is among the targets, which covers cases such
    // as an admin acting on "admin2".
    const actor = people[kind] as Someone;
    const detail = await actor.rpc.servers.get({ serverId });
    const mine = detail?.members.find(({ id }) => id === actor.id);
    if (!detail || !mine) throw new Error(`${kind} isn't there`);
    const others = detail.members.filter(({ id }) => id !== actor.id);
    // Shaped like a member without any role, so that actsOn can judge it like the others.
    const bot = { id: botId, name: 'bot', role: 'member' as const, roles: [] };

    for (const target of [...others, bot]) {
      const offered = actsOn(target, mine, detail.can, 'business');
      // These are for people.
      const person = { billingAdmin: false, timeout: false, remove: false, ban: false };
      const expected = target === bot ? { ...offered, ...person } : offered;
      const done: Record<string, boolean> = {};
      for (const [name, act] of Object.entries(ACTS)) {
        // A refusal is an expected outcome here, so it is turned into false instead of ending the
        // test.
        const [outcome] = await Promise.allSettled([act(actor, { serverId, memberId: target.id })]);
        done[name] = outcome.status === 'fulfilled';
        // Undoes the act before the next one. Without this, a target who was just removed would be
        // missing when the ban is tried. Bans have a table of their own and are cleared
        // separately.
        if (kept) tables.servers.set(serverId, kept);
        tables.bans.clear();
      }
      // Compares the whole record, so an act that wrongly succeeds fails the test just as one that
      // is wrongly refused.
      expect(done, `${kind} about ${target.name}`).toEqual(expected);
    }
  }
});

test('one permission opens what stands behind it, and nothing else', async () => {
  const { tables, people, serverId } = await company();
  const { id, rpc } = people.member as Someone;
  const channelId = tables.channels.find(({ server_id }) => server_id === serverId)?._id ?? '';
  const channel = { serverId, channelId };
  // Each entry holds the permissions of which any one is enough, a name for the messages, and the
  // call to try.
  const doors: [PermissionName[], string, () => Promise<unknown>][] = [
    [['can_manage_server'], 'name', () => rpc.servers.rename({ serverId, name: 'Theirs' })],
    [['can_manage_server'], 'rules', () => rpc.servers.setRules({ serverId, rules: 'x' })],
    [
      ['can_manage_server', 'can_manage_emoji'],
      'emoji',
      () => rpc.emoji.remove({ serverId, id: 'none' }),
    ],
    [
      ['can_manage_server', 'can_manage_channels'],
      'topic',
      () => rpc.channels.setTopic({ ...channel, topic: 'x' }),
    ],
    [
      ['can_manage_channels'],
      'access',
      () => rpc.channels.setAccess({ ...channel, private: false, viewers: [] }),
    ],
    [['can_invite'], 'invite', () => rpc.invites.create({ serverId })],
    [['can_manage_invites'], 'invites', () => rpc.invites.list({ serverId })],
    [['can_manage_invites'], 'joins', () => rpc.invites.pauseJoins({ serverId, hours: 0 })],
    [['can_view_audit_log'], 'log', () => rpc.members.auditLog({ serverId, limit: 1 })],
    [['can_timeout'], 'reports', () => rpc.reports.list({ serverId })],
    [['can_ban'], 'bans', () => rpc.members.bans({ serverId })],
  ];
  for (const permission of PERMISSIONS) {
    // Replaces all grants of the server, also those that members have as a group, so that this
    // permission is the only one granted.
    tables.servers.patch(serverId, { grants: [{ permission, subject: `user:${id}` }] });
    const opened: string[] = [];
    for (const [, name, open] of doors) {
      const [outcome] = await Promise.allSettled([open()]);
      if (outcome.status === 'fulfilled') opened.push(name);
    }
    // Keeps the order of doors, as opened does, so the lists compare directly. For can_timeout
    // this is ["reports"]; a permission that no door names must open nothing.
    const expected = doors.filter(([keys]) => keys.includes(permission)).map(([, name]) => name);
    expect(opened, permission).toEqual(expected);
  }
});
