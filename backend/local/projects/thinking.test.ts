/*
 * Runs projects from end to end against a fake model service whose replies are lined up in advance
 * with service.tell. People act through ann's rpc, the bots answer in the background, and the
 * tests poll records, the team or the last message until the effect shows. What the service was
 * asked is kept in service.asked, which is how the tests prove that an answer reached the model.
 * Since the prepared replies are used up in order, each test has to wait for one turn to get where
 * it should be before it sets off the next.
 */
import { expect, test } from 'vitest';
import { serverWallet } from '#backend/local/billing/credits.ts';
import type { Asked, Told } from '#backend/local/testing/fake-model-service.ts';
import { thinkingWorkshop } from '#backend/local/testing/thinking-workshop.ts';

const use = (name: string, input: unknown) => ({ use: name, input });

test("a model works on tickets with the project's tools, and hears what it is answered", async () => {
  const { backend, service, ann } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const read = async () => (await ann.rpc.projects.get({ groupId }))?.records ?? [];
  const find = async (title: string) => (await read()).find((record) => record.title === title);

  /** Coordinator and worker ask side by side, in any order. */
  const think = ({ messages }: Asked): Told => {
    // The reply is picked by what the conversation contains, since nobody can say whether
    // coordinator or worker asks first. Only a worker's contains 'Work on the ticket'.
    const asked = JSON.stringify(messages);
    // One message means that a turn has just begun, so a tool is used; the next request carries
    // the tool's result and gets closing words. The turn after the answer starts with one message
    // again.
    const isFirst = messages.length === 1;
    if (!asked.includes('Work on the ticket')) {
      const ticket = use('project_record', { title: 'Benches', detail: 'Six of them' });
      const start = use('team_start', { title: 'Benches', ticket: 'benches' });
      return { blocks: isFirst ? [ticket, start] : ['They are being made.'] };
    }
    if (asked.includes('Oak, please')) {
      const done = use('project_record', { key: 'benches', status: 'done' });
      return { blocks: [isFirst ? done : 'Made of oak.'] };
    }
    const question = { kind: 'question', title: 'Which wood?', ticket: 'benches' };
    return { blocks: [isFirst ? use('project_record', question) : 'I wait for your word.'] };
  };
  // Three turns of two requests each: the coordinator makes the ticket and starts the thread, the
  // worker asks its question, and the worker finishes once it is answered. That makes the six
  // counted at the end.
  service.tell(...Array(6).fill(think));
  // A coordinator that thinks hears everything that is said there.
  await ann.rpc.messages.send({
    channelId: groupId,
    text: 'Start with somewhere to sit',
  });
  await expect.poll(() => find('Which wood?')).toMatchObject({ status: 'pending' });
  const asked = await find('Which wood?');
  // The version is that of the record just read, so the answer refers to the question as it stands
  // now.
  const answer = { groupId, recordId: asked?.id ?? '', version: asked?.version ?? 0 };
  await ann.rpc.projects.answer({ ...answer, text: 'Oak, please' });

  await expect.poll(() => find('Benches')).toMatchObject({ status: 'done' });
  const team = async () => (await ann.rpc.projects.get({ groupId }))?.team;
  await expect
    .poll(async () => (await team())?.find(({ task }) => task === 'Benches'))
    .toMatchObject({ status: 'done', lastSaid: 'Made of oak.' });
  // Question and answer reach the model side by side, so that it knows what 'Oak, please' is
  // about.
  expect(JSON.stringify(service.asked)).toContain('Which wood? Oak, please');
  // It was told all there was to tell, once.
  expect(service.asked).toHaveLength(6);
});

/** Somebody's project whose coordinator asks two things, and then waits. */
async function askedProject() {
  // Returns only when the coordinator's reply is 'done', with both questions on record. Later
  // turns then can't mix with this one.
  const { backend, service, ann, tables } = await thinkingWorkshop();
  const groupId = backend.channel('Repair café, March');
  const question = (title: string) => use('project_record', { kind: 'question', title });
  service.tell({ blocks: [question('When?'), question('Where?')] }, { blocks: ['I wait.'] });
  await ann.rpc.messages.send({ channelId: groupId, text: 'Plan the next one' });
  // Reads the newest message of the channel. Right after a person has written, that is theirs and
  // `reply` is undefined, which the polls simply wait out.
  const last = () => {
    const row = tables.messages.in(groupId).at(-1);
    return { id: row?._id ?? '', reply: row?.kind === 'bot' ? row.data : undefined };
  };
  const said = () => JSON.stringify(last().reply?.parts);
  await expect.poll(said).toContain('I wait.');
  await expect.poll(() => last().reply?.status).toBe('done');
  async function answer(title: string, text: string) {
    const records = (await ann.rpc.projects.get({ groupId }))?.records ?? [];
    const { id: recordId = '', version = 0 } = records.find((one) => one.title === title) ?? {};
    await ann.rpc.projects.answer({ groupId, recordId, version, text });
  }
  return { service, ann, tables, groupId, last, said, answer };
}

test('a coordinator hears every answer, also when it is restarted or fails on the way', async () => {
  const { service, ann, tables, groupId, last, said, answer } = await askedProject();
  // With the project paused, both answers are in before the coordinator goes on, so its very first
  // request must already hold them.
  await ann.rpc.groups.setPaused({ groupId, paused: true });
  await answer('When?', 'In May');
  await answer('Where?', 'At the tram stop');
  // One for each attempt: the first hangs until the restart cuts it off, the second is refused by
  // the service, and the third succeeds after the retry.
  service.tell(
    { blocks: ['Then I begin with'], fault: 'hangs' },
    { status: 400, type: 'invalid_request_error', message: 'No credit' },
    { blocks: ['In May, then.'] },
  );
  await ann.rpc.groups.setPaused({ groupId, paused: false });
  // The restart has to hit a reply that has begun, hence the wait for its first words.
  await expect.poll(said).toContain('Then');
  await ann.rpc.groups.restartCoordinator({ groupId });
  await expect.poll(() => last().reply?.error).toContain('No credit');
  await ann.rpc.bots.retry({ messageId: last().id });
  await expect.poll(said).toContain('In May, then.');
  // The last three requests are those three attempts. Each must hold both answers, in the order
  // they were given: neither a restart nor a failure may use them up.
  for (const { messages } of service.asked.slice(-3)) {
    expect(JSON.stringify(messages)).toMatch(/When\?.*In May.*Where\?.*At the tram stop/);
  }

  const wallet = serverWallet(tables.channels.get(groupId)?.server_id ?? '');
  // A limit of 0 leaves the project nothing to spend, so the next message ends in an error about
  // its budget.
  tables.wallets.set(wallet, { limits: { [`project:${groupId}`]: 0 } });
  await ann.rpc.messages.send({ channelId: groupId, text: 'And who cooks?' });
  await expect.poll(() => last().reply?.error).toContain('has used its budget');
});

test('a coordinator that is restarted knows which step was stopped', async () => {
  const { service, ann, groupId, said } = await askedProject();
  service.tell({ blocks: [use('exec', { command: 'sleep 9' }), 'Done.'] }, { blocks: ['Again.'] });
  await ann.rpc.messages.send({ channelId: groupId, text: 'Wait a little' });
  // Restarting before the command shows in the reply would leave no step to be stopped.
  await expect.poll(said).toContain('sleep 9');
  await ann.rpc.groups.restartCoordinator({ groupId });
  await expect.poll(said).toContain('Again.');
  // The new attempt is told which command was interrupted and that ann, who restarted it, stopped
  // it.
  expect(JSON.stringify(service.asked.at(-1)?.messages)).toMatch(
    /interrupted.*sleep 9.*stopped.*ann/,
  );
});

test('a bot that was answered takes one turn, and then waits to be asked', async () => {
  const { service, ann, tables, groupId, answer } = await askedProject();
  const project = async () => ann.rpc.projects.get({ groupId });
  const owner = (await project())?.coordinatorId;
  const worker = async () => (await project())?.team.find(({ task }) => task === 'Benches');
  // In order: the question and the end of that turn, a message that needs approval, the reply to
  // ann while that is held, and the words after the decision.
  service.tell(
    { blocks: [use('project_record', { kind: 'question', title: 'Which wood?' })] },
    { blocks: ['I wait.'] },
    { blocks: [use('app_do', { action: 'messages.send', text: 'Who has oak?' })] },
    { blocks: ['In a minute.'] },
    { blocks: ['Oak is ordered.'] },
  );
  const ticket = { groupId, recordKey: 'b', version: 0, title: 'Benches', detail: 'Six' } as const;
  // A ticket saved with the coordinator as its owner gets a worker, without the coordinator's
  // model being asked.
  await ann.rpc.projects.save({ ...ticket, status: 'open', owner });
  await expect.poll(worker).toMatchObject({ status: 'waiting', lastSaid: 'I wait.' });
  await answer('Which wood?', 'Oak');

  // Whoever writes to it in the middle of that is heard as well.
  const channelId = (await worker())?.threadId ?? '';
  // Finds the first reply that opens with a pending approval and shapes it into what bots.decide
  // takes, already as a refusal.
  const held = () =>
    tables.messages.in(channelId).flatMap(({ _id: messageId, kind, data }) => {
      const [part] = kind === 'bot' ? data.parts : [];
      const isHeld = part?.type === 'approval' && part.status === 'pending';
      return isHeld ? { messageId, key: part.key, approve: false } : [];
    })[0];
  await expect.poll(held).toBeDefined();
  await ann.rpc.messages.send({ channelId, text: 'How far are you?' });
  await expect.poll(async () => (await worker())?.lastSaid).toBe('In a minute.');
  await ann.rpc.bots.decide(held() ?? { messageId: '', key: '', approve: false });
  // Both replies must be finished first; while one is open the worker would show 'working' or
  // 'waiting'.
  await expect.poll(() => tables.messages.unfinished.size).toBe(0);
  expect(JSON.stringify(tables.messages.in(channelId))).toContain('Oak is ordered.');
  // 'idle' and not 'done': the ticket is still unfinished, but the answer bought one turn and no
  // more.
  expect(await worker()).toMatchObject({ status: 'idle' });
});
