/*
 * Lets six people with different roles try the same six actions on a server's wallet and compares
 * what succeeded with a table, once for each kind of server. It also checks that the wallet's
 * status offers just what wasn't refused. All of them work on one server in turn, so what the
 * owner changes is there for those who follow.
 */
import { expect, test } from 'vitest';
import { serverWallet } from '#backend/local/billing/credits.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';

const DOLLAR = 1_000_000;

test.each([
  {
    kind: 'community',
    may: {
      owner: 'see add topUp limit key',
      admin: 'see add',
      billing: 'see add',
      member: 'see add',
      guest: 'see',
      stranger: '',
    },
  },
  {
    kind: 'business',
    may: {
      owner: 'see add topUp limit key quote',
      admin: 'see',
      billing: 'see add topUp limit key quote',
      member: 'see',
      guest: 'see',
      stranger: '',
    },
  },
] as const)('who may do what with the money of a $kind server', async ({ kind, may }) => {
  const { tables, join } = await insideBackend();
  const names = ['owner', 'admin', 'billing', 'member', 'guest', 'stranger'] as const;
  const people = names.map((name) => ({ ...join(name), name }));
  const [owner, admin, billing, member, guest] = people;
  if (!owner || !admin || !billing || !member || !guest) throw new Error('Nobody');
  const { serverId } = await owner.rpc.servers.create({ name: 'Ours' });
  const code = await owner.rpc.invites.create({ serverId });
  for (const { rpc } of [admin, billing, member, guest]) await rpc.invites.join({ code });
  // Done after joining, so the guest is a member of the server whose account is a guest's.
  tables.accounts.patch(guest.id, { guest: true });
  const { members } = tables.servers.get(serverId) ?? { members: [] };
  tables.servers.patch(serverId, {
    kind,
    members: members.map((one) => ({
      ...one,
      role: one.person_id === admin.id ? 'admin' : one.role,
      roles: one.person_id === billing.id ? ['billing_admin'] : [],
    })),
  });

  const walletId = serverWallet(serverId);
  const subject = `user:${member.id}`;
  const topUp = {
    enabled: false,
    thresholdMicros: DOLLAR,
    amountMicros: 20 * DOLLAR,
    monthlyLimitMicros: 0,
  };
  // The owner has to come first: their `limit` try sets the one limit whose visibility is checked
  // for everybody after them.
  for (const { name, rpc } of people) {
    const tries = {
      see: () => rpc.wallet.status({ walletId }),
      add: () => rpc.wallet.buy({ walletId, amountMicros: 20 * DOLLAR }),
      topUp: () => rpc.wallet.setAutoTopUp({ walletId, ...topUp }),
      limit: () => rpc.wallet.setLimit({ walletId, subject, monthlyLimitMicros: 5 }),
      key: () => rpc.keys.clear({ walletId }),
      quote: () => rpc.seats.quote({ serverId, memberId: member.id }),
    };
    const done: string[] = [];
    // Follows the order of the keys in `tries`, so the words in `may` have to be in that order
    // too.
    for (const [what, attempt] of Object.entries(tries)) {
      // A try may fail with 403 or 404 alone; another failure breaks the test instead of passing
      // for a refusal.
      await attempt().then(
        () => done.push(what),
        (failure) => expect([403, 404]).toContain(failure.status),
      );
    }
    expect(done.join(' '), name).toBe(may[name]);
    if (!may[name]) continue;
    // What the page offers is what isn't refused, and nobody reads of others.
    const status = await rpc.wallet.status({ walletId });
    expect([status.buying, status.controls], name).toEqual([
      done.includes('add'),
      done.includes('limit'),
    ]);
    // The limit is on `member`, who may read it as their own; others without control get an empty
    // list.
    const sees = status.controls || name === 'member';
    expect(status.limits, name).toHaveLength(sees ? 1 : 0);
  }

  // Who left keeps the limit for when they come back, and it can still be changed.
  await member.rpc.members.remove({ serverId, memberId: member.id });
  // Without an amount the subject stays listed but has no figure, and the name is still found
  // after the member has left.
  await owner.rpc.wallet.setLimit({ walletId, subject });
  const { limits } = await owner.rpc.wallet.status({ walletId });
  expect(limits).toEqual([{ subject, name: 'member' }]);
});
