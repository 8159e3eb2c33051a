/*
 * Follows a worker through its ticket with bots that need no model: each filled line of the detail
 * is a step, one that ends in a question mark asks people, and '- fail' goes wrong. openWork gives
 * the tests short ways to save, change and answer by title. They poll where a bot has to take its
 * turn first, and read at once where a saved change must show immediately. Together they hold that
 * work survives its ticket being closed, taken away or edited.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/**
 * `read` and `record` throw when something is missing, so that a plain read stops the test there;
 * within a poll it is just tried again.
 */
async function openWork() {
  const backend = await newBackend();
  const groupId = backend.channel('Repair café, March');
  const ann = backend.join('ann');
  const { projects } = ann.rpc;
  const read = async () => {
    const project = await projects.get({ groupId });
    if (!project) throw new Error('No project');
    return project;
  };
  const record = async (title: string) => {
    const found = (await read()).records.find((each) => each.title === title);
    if (!found) throw new Error(`No "${title}"`);
    return found;
  };

  return {
    ...{ backend, groupId, ann, read, record },
    worker: async (task: string) => (await read()).team.find((bot) => bot.task === task),

    // Version 0 stands for a ticket that doesn't exist yet. The coordinator owns it, which gets it
    // a worker.
    give: async (title: string, detail: string) => {
      const { coordinatorId: owner } = await read();
      const ticket = { groupId, recordKey: title, version: 0, title, detail, owner };
      await projects.save({ ...ticket, status: 'open' });
    },

    // Reads the record anew each time, because the version grows stale with every save. `change`
    // is spread last and so wins over the present title, detail and status.
    async change(title: string, change: object) {
      const { key: recordKey, version, status, ...words } = await record(title);
      const ticket = { groupId, recordKey, version, title: words.title, detail: words.detail };
      await projects.save({ ...ticket, status: status as 'open', ...change });
    },

    async answer(title: string, text: string, { rpc } = ann) {
      const { id: recordId, version } = await record(title);
      await rpc.projects.answer({ groupId, recordId, version, text });
    },
  };
}

test('who takes a ticket away and back finds the work on it as it was', async () => {
  const { read, record, worker, give, change, answer } = await openWork();
  // Three lines but two steps, as the last one is empty. 'sweep' gets done and the question is
  // then what the work waits for.
  await give('Gate', '- sweep\n- red or blue?\n- ');
  const status = async () => (await worker('Gate'))?.status;
  await expect.poll(status).toBe('waiting');
  const { coordinatorId: owner } = await read();
  const ways = [
    { away: { status: 'done' }, back: { status: 'in_progress' }, rests: 'done' },
    { away: { owner: null }, back: { owner }, rests: 'idle' },
  ];
  for (const { away, back, rests } of ways) {
    await change('Gate', away);
    await expect.poll(status).toBe(rests);
    // Nobody should be asked about work that has stopped, so the question closes with the ticket
    // and opens again when it comes back.
    expect(await record('red or blue?')).toMatchObject({ status: 'closed' });
    await change('Gate', back);
    // No poll here: the old state has to be there as soon as the change is saved, not after
    // another turn.
    expect(await status()).toBe('waiting');
  }
  const plan = async () => (await worker('Gate'))?.steps?.map((step) => step.status);
  expect(await plan()).toEqual(['done', 'active']);
  await change('Gate', { detail: '- fetch a ladder\n- sweep\n- red or blue?' });
  // Steps keep their standing when they move: 'sweep' is still done in second place. The new
  // ladder step comes first but is only pending, because planOf prefers the step whose question is
  // open.
  expect(await plan()).toEqual(['pending', 'done', 'active']);

  await answer('red or blue?', 'blue');
  await expect.poll(() => record('Gate')).toMatchObject({ status: 'done' });
  expect(await plan()).toEqual(['done', 'done', 'done']);
});

test('a ticket that is dropped on "Done" by mistake goes on, and one that failed stays so', async () => {
  const { worker, give, change } = await openWork();
  // Thirty steps keep the first bot at work long enough for the statuses to be read.
  const jobs = { busy: '- sweep\n'.repeat(30), fails: '- fail' };
  for (const [title, detail] of Object.entries(jobs)) await give(title, detail);
  const statuses = async () => [(await worker('busy'))?.status, (await worker('fails'))?.status];
  await expect.poll(statuses).toEqual(['working', 'error']);
  for (const title of Object.keys(jobs)) await change(title, { status: 'done' });
  // Its turn is ended first.
  await expect.poll(statuses).toEqual(['done', 'done']);
  for (const title of Object.keys(jobs)) await change(title, { status: 'in_progress' });
  // The failure is remembered while the ticket is done, and taking it back doesn't by itself start
  // another try.
  expect(await statuses()).toEqual(['working', 'error']);
});

test('what the workshop begins with can be answered and tried again by anybody, who then has it', async () => {
  const { backend, ann, read, worker, answer } = await openWork();
  await answer('How many repairs can one afternoon take?', '24');
  const asked = () => worker('Booking page asks what is broken');
  // Whoever answers becomes the one on whose word the bot works, and the same goes for the retry
  // below.
  expect(await asked()).toMatchObject({ askedBy: 'ann', status: 'working' });

  const failed = async () => (await read()).team.find(({ status }) => status === 'error');
  const { threadId = '', task = '' } = (await failed()) ?? {};
  const reply = backend.tables.messages.in(threadId).at(-1);
  expect(reply?.data).toMatchObject({ status: 'error', error: expect.any(String) });
  await ann.rpc.bots.retry({ messageId: reply?._id ?? '' });
  expect(await worker(task)).toMatchObject({ askedBy: 'ann', status: 'working' });
});

test('a question may be long', async () => {
  const { read, worker, give } = await openWork();
  // 20 times 14 characters and the question mark make 281. The whole of it has to be found in a
  // record's detail.
  const question = `${'Which of them '.repeat(20)}?`;
  await give('Long', `- ${question}`);
  await expect.poll(async () => (await worker('Long'))?.status).toBe('waiting');
  const details = (await read()).records.map(({ detail }) => detail);
  expect(details).toContain(question);
});
