/*
 * Checks the rights around bots by sending real requests to a fresh backend as five different
 * people. Two bots are made by the same person, one in a public and one in a private channel. Then
 * every request is tried by everybody on both, and the outcome is compared with the list of what
 * each may do. Last, the permission to create bots is taken back and must be refused from then on.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { routingPreset } from '#common/routing/presets.ts';

/** Who asks for what, of a bot in a public channel and of one in a private one. */
test('who may do what with a bot, whatever is asked of the backend directly', async () => {
  const backend = await newBackend();
  const [owner, maker, member, guest, stranger] = [
    'owner',
    'maker',
    'member',
    'guest',
    'stranger',
  ].map(backend.join) as [Person, Person, Person, Person, Person];
  backend.tables.accounts.patch(guest.id, { guest: true });
  const { serverId } = await owner.rpc.servers.create({ name: 'Shed' });
  const code = await owner.rpc.invites.create({ serverId });
  // The stranger is left out, and so never belongs to the server.
  for (const { rpc } of [maker, member, guest]) await rpc.invites.join({ code });
  const subject = `server:${serverId}#member`;
  const permission = 'can_create_bots';
  // All members may now create bots. That the plain member is still expected to fail at changing
  // the maker's bots shows that this permission gives no rights over those of others.
  await owner.rpc.members.grantPermission({ serverId, permission, subject });

  const bots: { name: string; key: string; channelId: string; isPrivate: boolean }[] = [];
  for (const isPrivate of [false, true]) {
    const channelId = await owner.rpc.channels.create({
      serverId,
      name: `${isPrivate}`,
      type: 'text',
    });
    // Only the maker is named as a viewer, so member and guest can't see the private channel,
    // while the owner is expected to keep all rights without being named.
    const viewers = [`user:${maker.id}`];
    if (isPrivate) {
      await owner.rpc.channels.setAccess({ serverId, channelId, private: true, viewers });
    }
    await maker.rpc.bots.command({ channelId, text: '/bot keep our plans' });
    const bot = (await maker.rpc.bots.mine()).find(({ channel }) => channel === channelId);
    bots.push({ name: bot?.name ?? '', key: bot?.id ?? '', channelId, isPrivate });
  }

  const { models } = await owner.rpc.bots.models();
  const policy = routingPreset('faster', models);
  for (const { name, key, channelId, isPrivate } of bots) {
    // Requests are kept as functions, so that the same one can be sent as each person and found
    // again in `may` by identity.
    const change: Ask[] = [
      ({ bots }) => bots.routing({ key }),
      ({ bots }) => bots.setRouting({ key, policy }),
      ({ bots }) => bots.setModel({ key, model: 'openai/gpt-6-luna' }),
      ({ bots }) => bots.draftRoutingSettings({ key, policy, request: 'Luna' }),
      ({ bots }) => bots.tryRouting({ key, policy, text: 'Hi' }),
      ({ bots }) => bots.share({ key }),
      ({ bots }) => bots.command({ channelId, text: `/bot remember ${name} plans` }),
    ];
    const talk: Ask[] = [({ bots }) => bots.chat({ key })];
    for (const { person, may } of [
      { person: owner, may: [...change, ...talk] },
      { person: maker, may: [...change, ...talk] },
      { person: member, may: isPrivate ? [] : talk },
      { person: guest, may: isPrivate ? [] : talk },
      { person: stranger, may: [] },
    ]) {
      for (const ask of [...change, ...talk]) {
        // Only 403 and 404 count as refused. A request that fails in another way, say with 400,
        // has got past the check of rights, which is all that matters here.
        const isDone = await ask(person.rpc).then(
          () => true,
          ({ status }) => ![403, 404].includes(status),
        );
        // Name, channel and request stand on both sides just so that a failure tells which of the
        // 80 cases it was: 2 bots, 5 people, 8 requests.
        expect([person.name, isPrivate, `${ask}`, isDone]).toEqual([
          person.name,
          isPrivate,
          `${ask}`,
          may.includes(ask),
        ]);
      }
    }
  }

  await owner.rpc.members.revokePermission({ serverId, permission, subject });
  const text = '/bot sort our links';
  const { channelId = '' } = bots[0] ?? {};
  await expect(member.rpc.bots.command({ channelId, text })).rejects.toMatchObject({ status: 403 });
});

type Person = ReturnType<Awaited<ReturnType<typeof newBackend>>['join']>;
type Ask = (rpc: Person['rpc']) => Promise<unknown>;
