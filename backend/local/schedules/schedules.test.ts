/*
 * Runs requests for bot work through a backend whose time the tests set, and checks when they go
 * out, when they are left out and for what reason. openProject lays the common ground, a server of
 * ann's that ben has joined and a channel made into a project, and returns helpers to schedule, to
 * read the rows and to collect what bots replied. The tests then move the clock and poll, since
 * the backend acts by itself once a time has come. One test instead runs two backends in turn on
 * the same folder.
 */
import { expect, test } from 'vitest';
import { newFolder } from '#backend/local/github/testing.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import { createRpc } from '#realtime/rpc.ts';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

async function openProject(start: string, options = {}) {
  const backend = await insideBackend({ now: () => Date.parse(start), ...options });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const groupId = await ann.rpc.channels.create({ serverId, name: 'Boat', type: 'text' });
  // The flag is written straight into the row, before the project is initialized on that channel.
  backend.tables.channels.patch(groupId, { bot_project: true });
  await ann.rpc.projects.initialize({ groupId, purpose: 'A boat' });
  const read = () => ann.rpc.groups.schedules({ groupId });
  // Reads the project first, to name one of its bots and the epoch it has now. `more` is spread
  // last, so a test can replace any field, such as the requestKey that is otherwise new for each
  // call.
  const schedule = async (localDateTime: string, timeZone: string, more = {}, who = ann) => {
    const { bots, epoch } = await read();
    await who.rpc.groups.schedule({
      ...{ groupId, localDateTime, timeZone, text: 'Suggest new oars', expectedEpoch: epoch },
      ...{ botId: bots[0]?.id ?? '', requestKey: crypto.randomUUID(), ...more },
    });
  };
  const replies = () => backend.tables.messages.in(groupId).filter(({ kind }) => kind === 'bot');
  return { backend, serverId, groupId, ann, ben, read, schedule, replies, clock: backend.clock };
}

type Project = Awaited<ReturnType<typeof openProject>>;

// All are made on March 1, but Chicago, Oslo and Lord Howe change their clocks before the day
// asked for. Chicago is 6 hours behind UTC when the request is made and 5 when it is due, so 09:30
// there has to become 14:30Z and not 15:30Z.
test.each([
  ['America/Chicago', '2026-03-09T09:30', '2026-03-09T14:30Z'],
  ['Europe/Oslo', '2026-03-30T02:30', '2026-03-30T00:30Z'],
  ['Asia/Kolkata', '2026-03-09T09:30', '2026-03-09T04:00Z'],
  ['Australia/Lord_Howe', '2026-04-06T02:00', '2026-04-05T15:30Z'],
  ['UTC', '2026-03-09T00:00', '2026-03-09T00:00Z'],
])('a request for %s goes out once, at its time', async (zone, local, at) => {
  const { clock, read, schedule, replies, ann, groupId } = await openProject('2026-03-01T12:00Z');
  await schedule(local, zone);
  // The clock stands one millisecond short of the due time while more than a second really passes,
  // so anything sent too early would show up as a reply.
  clock.now = Date.parse(at) - 1;
  await new Promise((resolve) => setTimeout(resolve, 1_100));
  expect(replies()).toHaveLength(0);
  clock.now += 1;
  await expect.poll(() => replies().length).toBe(1);
  await expect.poll(async () => (await read()).rows[0]?.outcome?.state).toBe('finished');
  const [row] = (await read()).rows;
  expect(row).toMatchObject({ state: 'dispatched', target: expect.any(String) });
  // A reply is looked up by its request, the occurrence it belongs to and its own id, the last two
  // taken from the row's outcome.
  const source = { groupId, id: row?.id ?? '', occurrenceAt: row?.outcome?.occurrenceAt ?? 0 };
  const reply = { ...source, replyId: row?.outcome?.replyId ?? '' };
  expect(await ann.rpc.groups.scheduleReply(reply)).toMatchObject({
    viewerId: ann.id,
    message: { id: replies()[0]?._id },
  });
  expect(replies()).toHaveLength(1);
});

/**
 * The last test of daily requests compares with this very object to count the days on which
 * something went out, so the tables have to use it and not a copy.
 */
const SENT = { lastState: 'dispatched' };
const CHANGED = { lastState: 'skipped', lastReason: expect.stringMatching('clocks') };

// The middle day of the first three is the odd one. In Chicago 02:30 doesn't exist on March 8, as
// clocks jump from 02:00 to 03:00; in Oslo 02:30 comes twice on October 25, and the first, 00:30Z,
// is the one noted. Either way that day is skipped and the next goes out at the same local time
// with the new offset. Kolkata and UTC change nothing, so no day is lost.
test.each([
  {
    zone: 'America/Chicago',
    local: '2026-03-07T02:30',
    days: { '2026-03-07T08:30Z': SENT, '2026-03-08T08:30Z': CHANGED, '2026-03-09T07:30Z': SENT },
  },
  {
    zone: 'Europe/Oslo',
    local: '2026-10-24T02:30',
    days: { '2026-10-24T00:30Z': SENT, '2026-10-25T00:30Z': CHANGED, '2026-10-26T01:30Z': SENT },
  },
  {
    // Half an hour is all that changes there.
    zone: 'Australia/Lord_Howe',
    local: '2026-10-03T02:15',
    days: { '2026-10-02T15:45Z': SENT, '2026-10-03T15:45Z': CHANGED, '2026-10-04T15:15Z': SENT },
  },
  {
    zone: 'Asia/Kolkata',
    local: '2026-03-29T02:30',
    days: { '2026-03-28T21:00Z': SENT, '2026-03-29T21:00Z': SENT },
  },
  {
    zone: 'UTC',
    local: '2026-10-25T01:30',
    days: { '2026-10-25T01:30Z': SENT, '2026-10-26T01:30Z': SENT },
  },
])('a daily request for $zone leaves out the day on which its clocks change', async (daily) => {
  const { zone, local, days } = daily;
  const { clock, read, schedule, replies } = await openProject('2026-03-01T12:00Z');
  await schedule(local, zone, { daily: true });
  const next = async () => (await read()).rows[0];
  for (const [at, last] of Object.entries(days)) {
    clock.now = Date.parse(at);
    // The row is pending again right after each day, so lastAt is what shows that this day has
    // been dealt with.
    await expect.poll(next).toMatchObject({ state: 'pending', lastAt: clock.now, ...last });
    // The bot has to be done before the clock jumps to the next day, or that day would be skipped
    // because it was still at work. A day without an outcome counts as finished.
    await expect.poll(async () => (await next())?.outcome?.state ?? 'finished').toBe('finished');
  }
  expect(replies()).toHaveLength(Object.values(days).filter((day) => day === SENT).length);
});

// The limit of 15 minutes lies between the two cases.
test.each([
  { minutes: 10, row: { state: 'dispatched', outcome: { state: 'finished' } }, sent: 1 },
  { minutes: 20, row: { state: 'invalidated', reason: expect.stringMatching('off') }, sent: 0 },
])('a request is due while the program is off for $minutes minutes', async (off) => {
  const folder = newFolder();
  const before = await openProject('2026-03-01T12:00Z', { folder });
  const { ann, groupId, schedule } = before;
  await schedule('2026-03-01T13:00', 'UTC');
  await before.backend.close();

  // The second backend opens the folder of the first with its time already past 13:00Z, so the
  // request came due while neither was running.
  const now = Date.parse('2026-03-01T13:00Z') + off.minutes * MINUTE_MS;
  const backend = await insideBackend({ folder, now: () => now });
  // ann's token from the first backend is used again, as nobody joins the second one.
  const rpc = createRpc({ baseUrl: `${backend.address}/${ann.token}` });
  const rows = async () => (await rpc.groups.schedules({ groupId })).rows;
  await expect.poll(rows).toMatchObject([off.row]);
  const replies = backend.tables.messages.in(groupId).filter(({ kind }) => kind === 'bot');
  expect(replies).toHaveLength(off.sent);
});

/**
 * A case without a reason is expected to go out; one with a reason must send nothing and give that
 * reason.
 */
const whileAway: {
  name: string;
  late: number;
  meanwhile?: (project: Project) => unknown;
  reason?: RegExp;
}[] = [
  { name: 'ten minutes late', late: 10 * MINUTE_MS },
  { name: 'twenty minutes late', late: 20 * MINUTE_MS, reason: /15 minutes/ },
  {
    name: 'paused',
    late: 0,
    meanwhile: ({ ann, groupId }) => ann.rpc.groups.setPaused({ groupId, paused: true }),
    reason: /paused/,
  },
  {
    name: 'without its author',
    late: 0,
    // Taking ben out of the server also takes away his right to ask, so the request is over for
    // good.
    meanwhile: ({ ann, ben, serverId }) => ann.rpc.members.remove({ serverId, memberId: ben.id }),
    reason: /may not ask/,
  },
  {
    name: 'of somebody who is timed out',
    late: 0,
    // Sixty minutes from 12:59:59 still cover 13:00, when the request is due.
    meanwhile: ({ ann, ben, serverId }) =>
      ann.rpc.members.timeout({ serverId, memberId: ben.id, minutes: 60 }),
    reason: /timed out/,
  },
  {
    name: 'with other instructions',
    late: 0,
    meanwhile: async ({ ann, groupId, read }) => {
      // New instructions raise the project's epoch, which no longer matches the one the request
      // was made with.
      await ann.rpc.projects.context({ groupId, instructions: 'Row', expectedEpoch: 0 });
      // Nobody has to wait until it is due to hear of it.
      expect((await read()).rows).toMatchObject([{ state: 'invalidated' }]);
    },
    reason: /changed since/,
  },
  {
    name: 'with another goal',
    late: 0,
    // A new goal leaves the epoch alone, so the request still goes out.
    meanwhile: ({ ann, groupId }) => ann.rpc.projects.setGoal({ groupId, purpose: 'A raft' }),
  },
  {
    name: 'canceled in the last second',
    late: 0,
    meanwhile: async ({ backend, ann, serverId, groupId, read }) => {
      const id = (await read()).rows[0]?.id ?? '';
      const { rpc } = backend.join('cleo');
      await rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
      // cleo is a plain newcomer and may not cancel what ben scheduled, while ann, who owns the
      // server, may.
      const refused = rpc.groups.cancelScheduled({ groupId, id });
      await expect(refused).rejects.toMatchObject({ status: 403 });
      expect(await ann.rpc.groups.cancelScheduled({ groupId, id })).toBe('canceled');
      // Canceling again changes nothing and says so with another answer instead of failing.
      expect(await ann.rpc.groups.cancelScheduled({ groupId, id })).toBe('left');
    },
    reason: /Canceled by ann/,
  },
];

test.each(whileAway)('a request that is $name', async ({ late, meanwhile, reason }) => {
  const project = await openProject('2026-03-01T12:00Z');
  const { ann, ben, serverId, clock, read, schedule, replies } = project;
  // Being a member isn't enough to schedule; ben is refused until the permission is granted by
  // name below.
  await expect(schedule('2026-03-01T13:00', 'UTC', {}, ben)).rejects.toMatchObject({ status: 403 });
  const permission = 'can_schedule_bot_work';
  await ann.rpc.members.grantPermission({ serverId, permission, subject: `user:${ben.id}` });
  const requestKey = 'the same';
  // Asking twice with one key must leave a single row, as when a client repeats a request whose
  // answer it never got.
  for (let tries = 0; tries < 2; tries++) {
    await schedule('2026-03-01T13:00', 'UTC', { requestKey }, ben);
  }
  expect((await read()).rows).toHaveLength(1);
  // One second before it is due, so that whatever happens meanwhile finds the request still
  // pending.
  clock.now = Date.parse('2026-03-01T12:59:59Z');
  await meanwhile?.(project);
  clock.now = Date.parse('2026-03-01T13:00Z') + late;
  const row = async () => (await read()).rows[0];
  await expect.poll(async () => (await row())?.state).not.toBe('pending');
  if (reason) expect(await row()).toMatchObject({ reason: expect.stringMatching(reason) });
  expect(replies()).toHaveLength(reason ? 0 : 1);
  // A day later the settled request is still listed, and no second row has appeared for the new
  // day.
  clock.now += DAY_MS;
  expect((await read()).rows).toHaveLength(1);
});
