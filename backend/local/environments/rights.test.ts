/*
 * Runs whole backends and checks, mostly through the rpc of several people, who may see, change
 * and lend out environments with their connectors and variables. Each test has a backend of its
 * own, most of them from openProject, which sets up one server with one project in it. The
 * statuses carry the meaning: 404 is for somebody who may not even know that the thing exists, 403
 * for somebody who knows it and lacks the right. Where rpc can't show or make a state, tests turn
 * to the tables or to the file of records.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { newFolder } from '#backend/local/github/testing.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { createRpc } from '#realtime/rpc.ts';

type Backend = Awaited<ReturnType<typeof newBackend>>;
type Person = ReturnType<Backend['join']>;

const SECRET = { name: 'Key', hosts: ['a.example'], header: 'X-Key', prefix: '', value: 'sesame' };
const LINK = { name: 'Tides', url: 'https://tides.invalid/mcp' };

/** A project, and somebody for each thing that a server can let people do with its tools. */
async function openProject() {
  const backend = await newBackend();
  const join = (name: string) => backend.join(name);
  // Eve has an account and never joins the server, so she stands for everybody outside it.
  const [owner, member, eve] = [join('owner'), join('member'), join('eve')];
  const { serverId } = await owner.rpc.servers.create({ name: 'Rowing' });
  const code = await owner.rpc.invites.create({ serverId });
  await member.rpc.invites.join({ code });
  const { groupId } = await owner.rpc.projects.create({ serverId, name: 'Boat', purpose: 'Boat' });
  // Gives a new member exactly one permission, so that whatever they may do beyond a plain member
  // comes from that permission alone.
  const holder = async (permission: PermissionName) => {
    const person = join(permission.replaceAll('_', '-'));
    await person.rpc.invites.join({ code });
    const subject = `user:${person.id}`;
    await owner.rpc.members.grantPermission({ serverId, permission, subject });
    return person;
  };
  return { backend, serverId, groupId, owner, member, eve, holder };
}

test('each part of an environment changes by those who may change it, and by nobody else', async () => {
  const { serverId, groupId, owner, member, eve, holder } = await openProject();
  const people = {
    environment: await holder('can_manage_environments'),
    secrets: await holder('can_manage_secrets'),
    connectors: await holder('can_manage_connectors'),
  };
  // Its keys are those of people, which lets the loop pair each act with the one person who may do
  // it. They are functions, so nothing is sent before its turn.
  const change = ({ rpc }: Person) => ({
    environment: () => rpc.projects.setEnvironment({ groupId, variables: 'A=b' }),
    secrets: () => rpc.projects.addSecret({ groupId, ...SECRET }),
    connectors: () => rpc.projects.setEnvironment({ groupId, connectors: [LINK] }),
  });
  // The same before there is an environment, and once the first connector has brought one.
  for (let round = 0; round < 2; round++) {
    // The part 'none' equals no act's name, so the plain member has to be refused all three.
    for (const [part, person] of [...Object.entries(people), ['none', member]] as const) {
      const project = await person.rpc.projects.get({ groupId });
      for (const [name, act] of Object.entries(change(person))) {
        // For the holder of 'secrets' this is false, true, false over the three acts.
        const may = name === part;
        // What a project says about access has to agree with what the act then really does;
        // otherwise people would be offered changes that get refused.
        expect(project?.access[name as keyof typeof people], `${part}: ${name}`).toBe(may);
        if (may) await act();
        else await expect(act(), `${part}: ${name}`).rejects.toMatchObject({ status: 403 });
      }
    }
  }
  for (const act of Object.values(change(eve))) {
    await expect(act()).rejects.toMatchObject({ status: 404 });
  }

  const project = await member.rpc.projects.get({ groupId });
  const environmentId = project?.environmentRef?.id ?? '';
  const { connectors } = await member.rpc.connectors.list({ environmentId, serverId });
  expect(connectors).toMatchObject([LINK]);
  const one = { environmentId, name: LINK.name };
  // The member has just listed this connector, hence a 403: seeing it doesn't bring the right to
  // sign it in.
  const signIn = member.rpc.connectors.signIn({ ...one, callbackUrl: '' });
  await expect(signIn).rejects.toMatchObject({ status: 403 });
  for (const call of [
    () => eve.rpc.connectors.list({ environmentId }),
    () => eve.rpc.connectors.check(one),
    () => eve.rpc.environments.attached({ target: `project:${groupId}` }),
    () => eve.rpc.environments.list({ serverId }),
  ]) {
    await expect(call()).rejects.toMatchObject({ status: 404 });
  }
  await owner.rpc.connectors.signOut(one);
});

test('a server gets one environment for everybody, whoever asks for it at once', async () => {
  const { serverId, owner, member, eve, holder } = await openProject();
  const mia = await holder('can_manage_connectors');
  // Both requests go out before either is answered. Whichever is handled second has to find the
  // environment of the first, or the two ids would differ.
  const asked = await Promise.all(
    [owner, mia].map(({ rpc }) => rpc.environments.global({ serverId })),
  );
  const [{ id } = { id: '' }] = await owner.rpc.environments.list({ serverId });
  expect(asked).toEqual([{ id }, { id }]);
  expect(await owner.rpc.environments.list({ serverId })).toHaveLength(1);
  expect(await member.rpc.environments.attached({ target: `server:${serverId}` })).toEqual({ id });
  await expect(member.rpc.environments.global({ serverId })).rejects.toMatchObject({ status: 403 });
  await expect(eve.rpc.environments.global({ serverId })).rejects.toMatchObject({ status: 404 });
});

test('variables that older records hold as they are get sealed, and leave no trace', async () => {
  const folder = newFolder();
  // The folder is named here so that a second backend can open the same records later.
  const first = await newBackend({ folder });
  const ann = first.join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const { groupId } = await ann.rpc.projects.create({ serverId, name: 'Boat', purpose: 'Boat' });
  await ann.rpc.projects.setEnvironment({ groupId, network: 'none' });
  // Rows have no field for open variables any more, so the cast is needed to write one in the
  // older form.
  const old = { variables: 'KEY=sesame' } as object;
  first.tables.environments.patch(`project:${groupId}`, old);
  // Closed before the file is read, and before another backend opens it.
  await first.close();
  const isOpen = () => readFileSync(join(folder, 'records.db')).includes('sesame');
  // Shows that the search finds the value while it is open; without this, the false at the end
  // would prove nothing.
  expect(isOpen()).toBe(true);

  // Starting is what seals: the environments feature goes through the old rows then, before it
  // answers any call.
  const second = await newBackend({ folder });
  // Ann's account is in the records already, so her old token is used instead of joining again.
  const rpc = createRpc({ baseUrl: `${second.address}/${ann.token}` });
  const project = await rpc.projects.get({ groupId });
  expect(project?.environment).toMatchObject({ network: 'none', variables: 'KEY=sesame' });
  await second.close();
  expect(isOpen()).toBe(false);
});

test('somebody lends out only what is theirs, and takes it along when they leave', async () => {
  const { serverId, groupId, owner, member, eve, holder } = await openProject();
  const mia = await holder('can_manage_environments');
  // With an empty serverId the environment belongs to Eve herself, and it is attached to nothing
  // that the others meet.
  const own = await eve.rpc.environments.create({ serverId: '', name: 'Eve’s' });
  await eve.rpc.environments.update({ id: own.id, connectors: [LINK] });
  const target = `project:${groupId}`;
  for (const { rpc } of [owner, mia, member]) {
    // The number is left open because the refusals differ: the member fails at the target with a
    // 403, while the owner and Mia get past it and fail at the environment, unknown to them, with
    // a 404.
    await expect(rpc.environments.attach({ id: own.id, target })).rejects.toMatchObject({
      status: expect.any(Number),
    });
  }

  const { id } = await mia.rpc.environments.create({ serverId: '', name: 'Mia’s' });
  await mia.rpc.environments.attach({ id, target });
  const read = async () => (await owner.rpc.projects.get({ groupId }))?.environmentRef;
  expect(await read()).toEqual({ id, name: 'Mia’s', canEdit: false });
  // Owning the server doesn't help: the project now runs with Mia's environment, whose server_id
  // is empty, so by_id alone decides.
  const change = owner.rpc.projects.setEnvironment({ groupId, variables: 'A=b' });
  await expect(change).rejects.toMatchObject({ status: 403 });
  // What everybody in a server gets belongs to the server.
  const everybody = mia.rpc.environments.attach({ id, target: `server:${serverId}` });
  // Her permission lets her set the server's target, so it is the environment, being her own, that
  // is refused here.
  await expect(everybody).rejects.toMatchObject({ status: 403 });
  // Leaving sends the event on which the environments feature calls takeAlong.
  await owner.rpc.members.remove({ serverId, memberId: mia.id });
  expect(await read()).toBeUndefined();
});

test('the own setup of a project stays with it, also once it has connectors', async () => {
  const { backend, serverId, owner, holder } = await openProject();
  const mia = await holder('can_manage_environments');
  const wish = { serverId, name: 'Secret boat', purpose: 'A surprise' };
  const { groupId } = await owner.rpc.projects.create(wish);
  // Private and without viewers, the project is hidden from Mia although she may manage
  // environments in this server.
  const access = { serverId, channelId: groupId, private: true, viewers: [] };
  await owner.rpc.channels.setAccess(access);
  const target = `project:${groupId}`;
  await owner.rpc.projects.setEnvironment({ groupId, variables: 'A=b' });
  await owner.rpc.projects.setEnvironment({ groupId, connectors: [LINK] });
  const read = async () => (await owner.rpc.projects.get({ groupId }))?.environment;
  // Read from the table, since a project's own setup has no name and stands in no list.
  const { environment_id: id = '' } = backend.tables.attached.get(target) ?? {};

  // With a project of her own Mia has a target that she may attach to, so the 404 below can't come
  // from the target.
  const { groupId: own } = await mia.rpc.projects.create({ serverId, name: 'Raft', purpose: 'R' });
  expect(await mia.rpc.environments.list({ serverId })).toEqual([]);
  for (const act of [
    () => mia.rpc.environments.attach({ id, target: `project:${own}` }),
    () => mia.rpc.environments.update({ id, variables: '' }),
    () => mia.rpc.connectors.list({ environmentId: id }),
  ]) {
    await expect(act()).rejects.toMatchObject({ status: 404 });
  }

  const other = await owner.rpc.environments.create({ serverId, name: 'Staging' });
  await owner.rpc.environments.attach({ id: other.id, target });
  // The other environment only covers the own setup. Nothing of it may be lost, as detaching has
  // to bring it back whole.
  expect(await read()).toMatchObject({ variables: '', connectors: [] });
  await owner.rpc.environments.detach({ target });
  expect(await read()).toMatchObject({ variables: 'A=b', connectors: [LINK] });
});

test('a shared bot brings its connectors along, and none of their sign-ins', async () => {
  const { backend, serverId, owner, eve } = await openProject();
  const { tables } = backend;
  const channelId = await owner.rpc.channels.create({ serverId, name: 'boats', type: 'text' });
  await owner.rpc.bots.command({ channelId, text: '/bot Keep our notes' });
  const [bot] = await owner.rpc.bots.mine();
  const key = bot?.id ?? '';
  const { id } = await owner.rpc.environments.create({ serverId: '', name: 'Notes' });
  await owner.rpc.environments.update({ id, connectors: [LINK], variables: 'TOKEN=mine' });
  await owner.rpc.environments.attach({ id, target: `user:${key}` });
  const sealed = 'a sign-in';
  // Set straight in the table, so that there is a sign-in which the copy could wrongly take along.
  tables.connectors.set(`${id}/${LINK.name}`, {
    environment_id: id,
    status: 'ready',
    tools: [],
    sealed,
  });

  const { code } = await owner.rpc.bots.share({ key });
  expect(await eve.rpc.bots.template({ code })).toMatchObject({ connectors: [LINK.name] });
  const { environmentId = '' } = await eve.rpc.bots.add({ code, timeZone: 'UTC' });
  const { connectors, canEdit } = await eve.rpc.connectors.list({ environmentId });
  // The original stands at 'ready' with something sealed, while the copy has to begin at 'unknown'
  // and signed out. It is Eve's own, so she may edit it.
  expect({ connectors, canEdit }).toMatchObject({
    connectors: [{ ...LINK, status: 'unknown', signedIn: false }],
    canEdit: true,
  });
  // Variables are kept under sealed, so its absence shows that TOKEN=mine stayed behind.
  expect(tables.environments.get(environmentId)).not.toHaveProperty('sealed');
  const [copy] = await eve.rpc.bots.mine();
  await eve.rpc.bots.remove({ key: copy?.id ?? '' });
  // The copy was made for this bot and serves nothing else, so it has to go with it.
  expect(tables.environments.has(environmentId)).toBe(false);
});
