/*
 * Checks what bots make of a job given in words, from the sentences that describe it to greetings,
 * daily lines, votes and forum posts. The tests with a backend start from makeBotFor, act through
 * the procedures as people would, and poll the tables, since bots answer in their own time. Where
 * the hour matters, a test moves its own clock.
 */
import { expect, test, vi } from 'vitest';
import { DAILY_LINE, jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { botText } from '#backend/records/bot-reply.ts';

test.each([
  ['Pick a movie for game night and run a quick vote', ['starts a poll']],
  ['Welcome new people and show them around', ['greets whoever joins']],
  ['Post a trivia question every evening', ['posts a trivia question every day at 19:00']],
  ["Sum up what I missed when I've been away", ['tells the newest messages']],
  ['Draw a boat', []],
])('“%s” is work that bots can do', (job, says) => {
  // Compares whole arrays, so a job found in excess or in another order fails too, while each
  // sentence need only contain the given words.
  expect(jobsOf(job).map((one) => one.says(job))).toEqual(
    says.map((words) => expect.stringContaining(words)),
  );
});

/** Somebody's server with a bot for a job, and what the bot has said there. */
type Home = { now?: () => number; type?: 'text' | 'forum' };

async function makeBotFor(job: string, { now = Date.now, type = 'text' }: Home = {}) {
  const backend = await newBackend({ now });
  const ann = backend.join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Shed' });
  const channelId = await ann.rpc.channels.create({ serverId, name: 'home', type });
  await ann.rpc.bots.command({ channelId, text: `/bot --ttl 30d ${job}` });
  const [bot] = await ann.rpc.bots.mine();
  // Gathers the bot's finished replies from every place, so posts in a forum's threads count as
  // well. A reply that is still streaming is left out.
  const said = () =>
    backend.tables.messages
      .filter(({ author_id }) => author_id === bot?.id)
      .flatMap(({ kind, data }) => (kind === 'bot' && data.status === 'done' ? botText(data) : []));
  // The bot's first message, about its new job, has to be done before a test goes on. All later
  // counts therefore start from one.
  await expect.poll(said).toHaveLength(1);
  const ask = (text: string) => ann.rpc.messages.send({ channelId, text: `@${bot?.name} ${text}` });
  return { backend, ann, serverId, channelId, key: bot?.id ?? '', said, ask };
}

test('a bot posts a line at its time, and skips what came while the program was off', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A date and time without a zone is read as local time, so this is noon on whatever machine runs
  // the test.
  let now = new Date('2026-07-01T12:00').getTime();
  const { backend, key, said } = await makeBotFor('Post a trivia question every evening', {
    now: () => now,
  });
  const [routine] = backend.tables.routines.filter(({ bot_id }) => bot_id === key);
  expect(routine).toMatchObject({ text: DAILY_LINE, time: '19:00', paused: false });
  const last = () => backend.tables.routines.get(routine?.id ?? '')?.last;

  // The clock moves only once the alarm is there. Moved sooner, 19:00 could be past before
  // anything waits for it.
  await expect.poll(() => backend.tables.alarms.has(routine?.id ?? '')).toBe(true);
  now = new Date('2026-07-01T19:00:01').getTime();
  await expect.poll(last).toBe('Ran');
  await expect.poll(said).toHaveLength(2);
  expect(said().at(-1)).toMatch(/\? \|\|.+\|\|$/);

  // The run of 2 July at 19:00 is now 13 hours late, so it is marked as skipped, and the count of
  // messages stays at two.
  now = new Date('2026-07-03T08:00').getTime();
  await expect.poll(last).toBe('Skipped: Plenora was off then');
  expect(said()).toHaveLength(2);
});

test('a bot greets whoever joins', async () => {
  const { backend, ann, serverId, said } = await makeBotFor('Welcome new people');
  const ben = backend.join('ben');
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  await expect.poll(said).toContainEqual(expect.stringContaining('Welcome, [@ben]'));
});

test('whoever is shown around hears of no channel that others who read along don’t know', async () => {
  const { backend, ann, key } = await makeBotFor('Welcome new people');
  const ben = backend.join('ben');
  // Ben is in this group but never joins the server where the bot lives, so its channels must not
  // be named here.
  const dmId = await ann.rpc.dms.createGroup({ userIds: [ben.id], name: 'Two' });
  await ann.rpc.bots.addToDm({ dmId, key });
  const [bot] = await ann.rpc.bots.mine();
  await ann.rpc.messages.send({ channelId: dmId, text: `@${bot?.name} welcome me` });
  // Gives false until the newest row is a finished reply of a bot, and the poll tries again on
  // that.
  const last = () => {
    const row = backend.tables.messages.in(dmId).at(-1);
    return row?.kind === 'bot' && row.data.status === 'done' && botText(row.data);
  };
  // The pattern ends right after the greeting, so a single channel named behind it would fail the
  // test.
  await expect.poll(last).toMatch(/^Welcome, \[@ann\]\S+!$/);
});

test('a bot runs a vote once somebody agrees, and tells what was missed', async () => {
  const { backend, ann, channelId, said, ask } = await makeBotFor('Keep our films');
  await ask('vote: Heat, Jaws or Up?');
  // Collects the approvals along with the id of their message, because deciding needs both that id
  // and the key.
  const held = () =>
    backend.tables.messages
      .in(channelId)
      .flatMap((row) =>
        row.kind === 'bot'
          ? row.data.parts.flatMap((part) =>
              part.type === 'approval' ? { messageId: row._id, ...part } : [],
            )
          : [],
      );
  await expect.poll(held).toHaveLength(1);
  const [{ messageId, key } = { messageId: '', key: '' }] = held();
  // The poll is expected only after this: the bot's step waits for the decision.
  await ann.rpc.bots.decide({ messageId, key, approve: true });
  const polls = () =>
    backend.tables.messages.in(channelId).flatMap(({ poll }) => poll?.answers ?? []);
  await expect.poll(polls).toEqual(['Heat', 'Jaws', 'Up']);

  await ask('what did I miss?');
  await expect.poll(() => said().at(-1)).toContain('ann: What shall it be?');
  // The question is itself among the newest messages, and the summary has to leave it out.
  expect(said().at(-1)).not.toContain('what did I miss');
});

test('in a forum, a bot goes on in posts of its own', async () => {
  let now = new Date('2026-07-01T12:00').getTime();
  const job = 'Welcome new people. Say hello every evening.';
  const made = await makeBotFor(job, { now: () => now, type: 'forum' });
  const { backend, ann, serverId, channelId, said } = made;
  for (const name of ['ben', 'cleo']) {
    const { rpc } = backend.join(name);
    await rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  }
  // One message about the job and one greeting for each of the two newcomers.
  await expect.poll(said).toHaveLength(3);
  const alarm = () => [...backend.tables.alarms.values()].at(-1)?.due_at ?? 0;
  for (const count of [4, 5]) {
    // Waits for an alarm that lies ahead. Without this the second round could pick up the one that
    // has just gone off, and the clock would hardly move.
    await expect.poll(alarm).toBeGreaterThan(now);
    now = alarm() + 1;
    await expect.poll(said).toHaveLength(count);
  }
  const { posts } = await ann.rpc.threads.forum({ channelId, tags: [], limit: 9 });
  // Five messages make three posts: both greetings share “Welcome”, both evening lines share the
  // daily sentence, and the first message has its own.
  expect(posts.map(({ name }) => name).sort()).toEqual([
    'Say hello every evening',
    'Welcome',
    'Welcome new people',
  ]);
  // The forum's channel itself holds none of the bot's messages; they are all in threads.
  expect(backend.tables.messages.in(channelId).filter(({ kind }) => kind === 'bot')).toEqual([]);
});

test('a newcomer is greeted who may not ask bots yet', async () => {
  const { backend, ann, serverId, said } = await makeBotFor('Welcome new people');
  const { url = '' } = await ann.rpc.seats.checkout({ serverId, plan: 'business' });
  // Completes the checkout. The redirect that may come back isn't followed, as only the change of
  // plan matters here.
  await fetch(url, { method: 'POST', redirect: 'manual' });
  const ben = backend.join('ben');
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  await expect.poll(said).toContainEqual(expect.stringContaining('Welcome, [@ben]'));
});
