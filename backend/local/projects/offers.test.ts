/*
 * Checks that what a project offers each person is what the backend lets them do. A table pairs
 * each offer with a test on the project's flags and the request behind it. People with different
 * roles and permissions make each request, first on a running project, then on an archived one,
 * and the status is compared with what the flags promised. A stranger comes last and must get 404.
 * The requests really change the one project they share, so they have to work for several people
 * in turn.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { Project } from '#backend/records/project.ts';

type Person = ReturnType<Awaited<ReturnType<typeof newBackend>>['join']>;

/** What a project's screens offer, by what they go by, and what that does. */
const OFFERS: Record<
  string,
  [
    isOffered: (project: Project, mayAsk: boolean) => boolean,
    act: (person: Person, at: { serverId: string; groupId: string }) => Promise<unknown>,
  ]
> = {
  name: [
    ({ canManage }) => canManage,
    ({ rpc }, { serverId, groupId: channelId }) =>
      rpc.channels.rename({ serverId, channelId, name: 'Boat' }),
  ],
  goal: [
    ({ canEdit }) => canEdit,
    ({ rpc }, { groupId }) => rpc.projects.setGoal({ groupId, purpose: 'A boat' }),
  ],
  models: [
    ({ canEdit }) => canEdit,
    ({ rpc }, { groupId }) => rpc.projects.setModels({ groupId, effort: { threads: 'low' } }),
  ],
  memory: [
    ({ canEdit }) => canEdit,
    ({ rpc, name }, { groupId }) => {
      // Named after the person, as create refuses a name that somebody else has used. In the
      // second round the same person sends the same words, which the backend takes for a repeat.
      const file = { name, description: 'd', text: 't' };
      return rpc.projects.memory({ groupId, operation: 'write', create: true, ...file });
    },
  ],
  'pull requests': [
    ({ canEdit, access }) => canEdit && access.repos,
    ({ rpc }, { groupId }) => rpc.projects.setAlwaysPr({ groupId, on: true }),
  ],
  repositories: [
    ({ canEdit, canManage, access }) => canEdit && canManage && access.repos,
    ({ rpc }, { groupId }) => rpc.projects.repos({ groupId, remove: 'a/b' }),
  ],
  environment: [
    ({ canEdit, access }) => canEdit && access.environment,
    ({ rpc }, { groupId }) => rpc.projects.setEnvironment({ groupId, variables: 'A=b' }),
  ],
  'own environment': [
    ({ canEdit, access }) => canEdit && access.environment,
    ({ rpc }, { groupId }) => rpc.environments.detach({ target: `project:${groupId}` }),
  ],
  secrets: [
    ({ canEdit, access }) => canEdit && access.secrets,
    ({ rpc, name }, { groupId }) =>
      rpc.projects.addSecret({
        ...{ groupId, name, hosts: ['a.example'], header: 'X-Key', prefix: '', value: 'sesame' },
      }),
  ],
  connectors: [
    ({ canEdit, access }) => canEdit && access.connectors,
    ({ rpc }, { groupId }) =>
      rpc.projects.setEnvironment({
        ...{ groupId, connectors: [{ name: 'Tides', url: 'https://tides.invalid/mcp' }] },
      }),
  ],
  schedules: [
    (_, mayAsk) => mayAsk,
    async ({ rpc }, { groupId }) => {
      // The epoch is fetched right before it is sent back as expectedEpoch, because schedules made
      // by others in the loop may have moved it on.
      const { bots, epoch } = await rpc.groups.schedules({ groupId });
      await rpc.groups.schedule({
        ...{ groupId, botId: bots[0]?.id ?? '', text: 'Row', requestKey: crypto.randomUUID() },
        ...{ localDateTime: '2099-01-01T10:00', timeZone: 'UTC', expectedEpoch: epoch },
      });
    },
  ],
  pause: [
    ({ canEdit, canRunWork }) => canEdit && canRunWork,
    ({ rpc }, { groupId }) => rpc.groups.setPaused({ groupId, paused: false }),
  ],
};

test('nobody is refused what a project offers them, and everybody what it doesn’t', async () => {
  const backend = await newBackend();
  const owner = backend.join('owner');
  const { serverId } = await owner.rpc.servers.create({ name: 'Rowing' });
  const code = await owner.rpc.invites.create({ serverId });
  // Joins by the one invite code, then has the owner grant the permissions one by one.
  const join = async (name: string, ...permissions: PermissionName[]) => {
    const person = backend.join(name);
    await person.rpc.invites.join({ code });
    for (const permission of permissions) {
      const subject = `user:${person.id}`;
      await owner.rpc.members.grantPermission({ serverId, permission, subject });
    }
    return person;
  };
  const guest = await join('guest');
  // Set straight in the table, after joining as anybody would.
  backend.tables.accounts.patch(guest.id, { guest: true });
  const maker = await join('maker', 'can_create_projects');
  const admin = await join('admin');
  await owner.rpc.members.setRole({ serverId, memberId: admin.id, role: 'admin', on: true });
  // Most hold a single permission, so a flag that goes by the wrong one shows up. The last holds
  // two, since an offer such as the repositories needs several flags at once.
  const people = [
    ...[guest, maker, admin, owner, await join('member')],
    await join('secrets', 'can_manage_secrets'),
    await join('connectors', 'can_manage_connectors'),
    await join('environments', 'can_manage_environments'),
    await join('repositories', 'can_manage_github'),
    await join('schedules', 'can_schedule_bot_work'),
    await join('channels', 'can_manage_channels', 'can_manage_github'),
  ];
  // Made by the maker and not by the owner, so the one who created the project and the one who
  // owns the server are tried apart.
  const { groupId } = await maker.rpc.projects.create({ serverId, name: 'Boat', purpose: 'Boat' });
  const at = { serverId, groupId };
  // Known to the backend, but never joined to the server.
  const stranger = backend.join('stranger');
  // Mismatches are gathered and compared at the end, so one run shows them all.
  const wrong: string[] = [];
  async function tryAll(offers: typeof OFFERS, refusals: number[]) {
    for (const person of people) {
      for (const [name, [isOffered, act]] of Object.entries(offers)) {
        // Read anew before each request, as those before it may have changed what is offered.
        const project = (await person.rpc.projects.get({ groupId })) as Project;
        const { canCreate } = await person.rpc.groups.schedules({ groupId });
        // An offer must succeed. Without one, success is the mistake: a member who could set the
        // goal unasked would be noted as "member: goal 200".
        const expected = isOffered(project, canCreate) ? [200] : refusals;
        // A failure that carries no status gives undefined, which is in neither list and so is
        // noted as well.
        const status = await act(person, at).then(
          () => 200,
          (failure) => failure.status,
        );
        if (!expected.includes(status)) wrong.push(`${person.name}: ${name} ${status}`);
      }
    }
  }
  await tryAll(OFFERS, [403]);
  // An archived project rests, and nobody schedules anything there.
  await owner.rpc.groups.setArchived({ groupId, archived: true });
  // The request behind pause sets paused to false. Wherever it went through, it would end the rest
  // under which the others are to be tried.
  const { pause: _, ...others } = OFFERS;
  // The flags are judged as before, but a refusal may now also be a 409.
  await tryAll(others, [403, 409]);
  expect(wrong).toEqual([]);
  for (const [, act] of Object.values(OFFERS)) {
    // A 403 would give away that the project exists.
    await expect(act(stranger, at)).rejects.toMatchObject({ status: 404 });
  }
});
