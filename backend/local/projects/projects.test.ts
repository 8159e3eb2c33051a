/*
 * Runs projects end to end: tickets and their versions, bots that work, ask, wait and fail, chats
 * handed over, memory files and a restart. All tests but the last begin with openProject, which
 * gives a backend with sample data and ann as the caller; the last starts two backends on one
 * folder. Calls go through a person's rpc, and results are read back through it or straight from
 * the backend's tables. Where a bot's work takes time, expect.poll waits for it. Changes carry the
 * version or time of what was read, so a test reads afresh before a change that should succeed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createRpc } from '#realtime/rpc.ts';

const CAFE = 'Repair café, March';

/**
 * Joins ann to a new backend and hands out two readers bound to the sample project. Both fetch
 * again at each call, so a result that a test keeps grows old as soon as something is saved, which
 * the version tests make use of.
 */
async function openProject() {
  const backend = await newBackend();
  const groupId = backend.channel(CAFE);
  const ann = backend.join('ann');
  const read = async () => {
    const project = await ann.rpc.projects.get({ groupId });
    if (!project) throw new Error('No project');
    return project;
  };
  const ticket = async (title: string) => {
    // Titles have to match exactly and the first hit wins. A missing ticket throws here, so a
    // wrong title doesn't surface later as an undefined record.
    const found = (await read()).records.find((record) => record.title === title);
    if (!found) throw new Error(`No ticket "${title}"`);
    return found;
  };
  return { backend, groupId, ann, read, ticket };
}

/**
 * Turns a record that was read into the input of a save. The key becomes recordKey, and the
 * version goes along to say which state the change is based on. Status and owner are left out, so
 * callers add the status, and the owner where it matters.
 */
const saveOf = (groupId: string, { key, version, title, detail }: ProjectRecord) => ({
  ...{ groupId, recordKey: key, version, title, detail },
});

test('the workshop has projects at all stages', async () => {
  const { backend, ann, read } = await openProject();
  const { records, threads, team } = await read();
  expect(records.filter(({ kind }) => kind === 'goal')).toHaveLength(30);
  // Comparing sets asks for each of these four statuses at least once and for no other, however
  // many bots share one.
  expect(new Set(team.map(({ status }) => status))).toEqual(
    new Set(['idle', 'waiting', 'done', 'error']),
  );
  expect(threads.some(({ files }) => files)).toBe(true);
  // This channel exists but has no project yet, so get answers null and doesn't fail. Archiving
  // has to work on it all the same.
  const group = backend.channel('Cold frame for the yard');
  expect(await ann.rpc.projects.get({ groupId: group })).toBeNull();
  // The order matters: the loop ends with false, because an archived channel is left off the board
  // that is read below.
  for (const archived of [true, false]) {
    await ann.rpc.groups.setArchived({ groupId: group, archived });
    expect(backend.tables.channels.get(group)?.bot_archived).toBe(archived);
  }
  await ann.rpc.projects.initialize({ groupId: group, purpose: 'Lettuce' });
  expect(await ann.rpc.projects.get({ groupId: group })).toMatchObject({ canManage: true });

  const serverId = backend.tables.channels.get(group)?.server_id ?? '';
  const board = await ann.rpc.projects.board({ serverId });
  // The group in the middle is made of loose cards: its channel has a name, but the board blanks
  // it and sets loose instead. The last one is there because it was initialized above.
  expect(board.map(({ name, loose }) => [name, loose])).toEqual([
    [CAFE, false],
    ['', true],
    ['Cold frame for the yard', false],
  ]);
});

test('a ticket changes only from its newest version, and keeps its key and number', async () => {
  const { groupId, ann, ticket } = await openProject();
  const old = await ticket('Umbrellas');
  // The save is based on the version just read, say 3, and gives back 4. The number stays, since
  // it belongs to the ticket and not to its version.
  const saved = await ann.rpc.projects.save({ ...saveOf(groupId, old), status: 'blocked' });
  expect(saved).toMatchObject({ version: old.version + 1, number: old.number, status: 'blocked' });
  expect(saved.changes?.at(-1)).toMatchObject({ field: 'status', to: 'blocked', by: ann.id });
  // Still sends the version from before the save above, so it counts as outdated even though it
  // comes from the same person.
  const outdated = ann.rpc.projects.save({ ...saveOf(groupId, old), status: 'done' });
  await expect(outdated).rejects.toMatchObject({ code: 'RECORD_CHANGED' });
  // Version 0 stands for a ticket that doesn't exist yet. With a key that is in use it is refused
  // as a second ticket, which is another error than an outdated version.
  const second = { ...saveOf(groupId, old), version: 0, status: 'open' } as const;
  await expect(ann.rpc.projects.save(second)).rejects.toMatchObject({ code: 'KEY_TAKEN' });
  const made = await ann.rpc.projects.save({ ...second, recordKey: 'new' });
  // The sample project has 30 goals, so the next one is number 31. The two refused saves have used
  // up no number.
  expect(made.number).toBe(31);
});

test('a list becomes tickets, and a bot works on one of them until it is done', async () => {
  const { backend, groupId, ann, read, ticket } = await openProject();
  const bob = backend.join('bob');
  const text = 'Please:\n- Paint the gate\n- Oil it, [@bob](person:u1)';
  await ann.rpc.messages.send({ channelId: groupId, text });
  await expect
    .poll(async () => (await read()).records.map(({ title }) => title))
    .toContain('Oil it, @bob');

  const { coordinatorId } = await read();
  // Giving the ticket to the coordinator while it is open sets a bot to work on it. The three
  // lines of the detail become its steps, and each tries something else: plain work with escaped
  // asterisks, a question, and a purchase that needs approval.
  const given = await ann.rpc.projects.save({
    ...saveOf(groupId, await ticket('Paint the gate')),
    detail: '- Sand \\*it\\*\n- red or green?\n- buy the paint',
    status: 'open',
    owner: coordinatorId,
  });
  // Looks the bot up by its task at each poll, since it joins the team only some time after the
  // save.
  const worker = async () => (await read()).team.find(({ task }) => task === 'Paint the gate');
  await expect.poll(worker).toMatchObject({ status: 'waiting', leaderId: coordinatorId });
  // The question holds the bot up: the step before it is done, the question itself is active, and
  // the one after it hasn't begun. The escaped asterisks come out as plain ones.
  expect((await worker())?.steps).toEqual([
    { text: 'Sand *it*', status: 'done' },
    { text: 'red or green?', status: 'active' },
    { text: 'buy the paint', status: 'pending' },
  ]);
  // The question has become a record of its own, tied to the ticket by goalId. Its choices are
  // taken from the wording: "red or green?" gives red and green.
  const question = await ticket('red or green?');
  expect(question).toMatchObject({ goalId: given.id, choices: ['red', 'green'] });

  const answer = { groupId, recordId: question.id, version: question.version };
  await bob.rpc.projects.answer({ ...answer, text: 'green' });
  // Sends the same version as bob's answer, which has been taken by now, so the first answer
  // stands and ann is told whose it was.
  const late = ann.rpc.projects.answer({ ...answer, text: 'red' });
  await expect(late).rejects.toThrow('bob has answered this already.');

  // It asks before it spends anything.
  const waiting = async () => (await ann.rpc.projects.attention({ limit: 30 })).items;
  await expect.poll(waiting).toContainEqual(expect.objectContaining({ kind: 'approval' }));
  // Follows the way a person takes from the attention list to the bot's message: the item is
  // opened for its messageId, and the approval part in that message holds the key that decide
  // needs. The empty fallbacks only satisfy the types; with them the decision would find nothing
  // to approve.
  const [item] = (await waiting()).filter(({ kind }) => kind === 'approval');
  const source = item && (await ann.rpc.projects.attentionOpen(item));
  const messageId = source?.messageId ?? '';
  const reply = backend.tables.messages.get(messageId);
  const parts = reply?.kind === 'bot' ? reply.data.parts : [];
  const [key = ''] = parts.flatMap((part) => (part.type === 'approval' ? part.key : []));
  await ann.rpc.bots.decide({ messageId, key, approve: true });

  await expect.poll(() => ticket('Paint the gate')).toMatchObject({ status: 'done' });
  const lastSaid = '“Paint the gate” is done.';
  await expect.poll(worker).toMatchObject({ status: 'done', lastSaid });
  // With a limit of 1 and bots as the source, the file that this bot made has to come first, and
  // it names the thread it was made in.
  const { files } = await ann.rpc.projects.files({ groupId, limit: 1, source: 'bot' });
  expect(files).toMatchObject([{ name: 'paint-gate.md', threadName: 'Paint the gate' }]);
});

test('whoever is alone with a coordinator is answered, and people who talk with each other are not', async () => {
  const { backend, ann, groupId: cafe } = await openProject();
  const bob = backend.join('bob');
  const serverId = backend.tables.channels.get(cafe)?.server_id ?? '';
  const { groupId } = await ann.rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  // Gives the kind of the last message in the channel right after sending. There is no poll, so a
  // bot's reply must already have its row when send returns; otherwise the person's own text is
  // the last one.
  const say = async ({ rpc }: typeof ann, text: string) => {
    await rpc.messages.send({ channelId: groupId, text });
    return backend.tables.messages.in(groupId).at(-1)?.kind;
  };
  expect(await say(ann, 'It has to float')).toBe('bot');
  // Bob speaks up where ann has been talking with the coordinator, which makes it a conversation
  // between people. From then on ann isn't answered either.
  expect(await say(bob, 'And to look nice')).toBe('text');
  expect(await say(ann, 'Sure')).toBe('text');
});

test('pausing, archiving and trying again hold for bots that work, wait and failed', async () => {
  const { backend, groupId, ann, read, ticket } = await openProject();
  const serverId = backend.tables.channels.get(groupId)?.server_id ?? '';
  const { coordinatorId: owner } = await read();
  const status = 'open';
  // Repeats one list line: lines('fail', 2) gives "- fail" twice. The 30 lines of the busy job
  // keep its bot at work long enough to be paused and resumed below.
  const lines = (line: string, count = 1) => Array(count).fill(`- ${line}`).join('\n');
  const jobs = { busy: lines('sweep', 30), asks: lines('now or later?'), fails: lines('fail', 2) };
  for (const [title, detail] of Object.entries(jobs)) {
    // Shadows the reader of the same name inside the loop. Version 0 makes a new ticket, and its
    // title doubles as the key and as the name by which the jobs are found later.
    const ticket = { groupId, recordKey: title, version: 0, title, detail, status, owner } as const;
    await ann.rpc.projects.save(ticket);
  }
  // Gives the statuses in the order of jobs: busy, asks, fails, so index 2 below is the failing
  // one. On the way it checks that the board and the project agree on the whole team, and that
  // there is one thread for each job however often work was resumed.
  const statuses = async () => {
    const { team, threads } = await read();
    const board = await ann.rpc.projects.board({ serverId });
    const card = board.find((group) => group.groupId === groupId);
    // An archived group isn't on the board, so there is no card to compare while the project is
    // archived.
    if (card) expect(card.team.map((bot) => bot.status)).toEqual(team.map((bot) => bot.status));
    const find = (job: string) => team.find(({ task }) => task === job);
    expect(threads.filter(({ name }) => name in jobs)).toHaveLength(3);
    return Object.keys(jobs).map((job) => find(job)?.status);
  };
  // Joins the reasons into one string, so the checks below look for a piece of text and not for a
  // whole item.
  const waiting = async () =>
    (await ann.rpc.projects.attention({ limit: 9 })).items.map(({ reason }) => reason).join();
  await expect.poll(statuses).toEqual(['working', 'waiting', 'error']);
  // There may be hundreds of them: each is listed for its own thread.
  const listed = await ann.rpc.bots.list({ room: serverId });
  const { team } = await read();
  // The first entry of the team is left out. For the others, join gives the bare thread id only if
  // the bot is listed for exactly one group; two would come out as "a,b" and fail.
  expect(
    team.slice(1).every(({ id, threadId }) => {
      const { groups } = listed.find((bot) => bot.id === id) ?? {};
      return groups?.join() === threadId;
    }),
  ).toBe(true);

  await ann.rpc.groups.setPaused({ groupId, paused: true });
  // Pausing shows on the bot that works. Those that wait or have failed keep their status, so it
  // stays visible what they need.
  await expect.poll(statuses).toEqual(['paused', 'waiting', 'error']);
  await ann.rpc.groups.setPaused({ groupId, paused: false });
  await expect.poll(statuses).toEqual(['working', 'waiting', 'error']);

  expect(await waiting()).toContain('now or later?');
  // An archived project asks nothing of anybody, so the question leaves the attention list, but
  // the bot goes on waiting and the question is back once the project is.
  await ann.rpc.groups.setArchived({ groupId, archived: true });
  expect(await waiting()).not.toContain('now or later?');
  await expect.poll(statuses).toEqual(['paused', 'waiting', 'error']);
  await ann.rpc.groups.setArchived({ groupId, archived: false });
  await ann.rpc.groups.restartCoordinator({ groupId });
  await expect.poll(statuses).toEqual(['working', 'waiting', 'error']);
  expect(await waiting()).toContain('now or later?');

  const failing = team.find(({ task }) => task === 'fails')?.threadId ?? '';
  // Retrying takes the id of the message that failed, so it is searched in the job's own thread.
  // The check for the kind comes first, because only then is a status known to be in the data.
  const failed = backend.tables.messages
    .in(failing)
    .find((row) => row.kind === 'bot' && row.data.status === 'error');
  await ann.rpc.bots.retry({ messageId: failed?._id ?? '' });
  await expect.poll(async () => (await statuses())[2]).toBe('working');

  // A thread that is put away rests, too, until its ticket is given anew.
  const threadId = team.find(({ task }) => task === 'busy')?.threadId ?? '';
  await ann.rpc.threads.archive({ threadId, archived: true });
  await expect.poll(async () => (await statuses())[0]).toBe('idle');
  // Blocking and opening the ticket again gives it anew, which wakes the bot although its thread
  // was archived. The ticket is read before each save, since the first save raises the version
  // that the second must send.
  for (const next of ['blocked', 'open'] as const) {
    await ann.rpc.projects.save({ ...saveOf(groupId, await ticket('busy')), status: next });
  }
  await expect.poll(async () => (await statuses())[0]).toBe('working');

  // What is done needs no answer.
  await ann.rpc.projects.save({ ...saveOf(groupId, await ticket('asks')), status: 'done' });
  expect(await waiting()).not.toContain('now or later?');
  await expect.poll(async () => (await statuses())[1]).toBe('done');

  // Whoever takes a ticket away ends the work on it.
  const busy = (await read()).records.find(({ title }) => title === 'busy') as ProjectRecord;
  // The ticket stays open but has no owner any more, and that alone is enough to stop its bot.
  await ann.rpc.projects.save({ ...saveOf(groupId, busy), status, owner: null });
  await expect.poll(async () => (await statuses())[0]).toBe('idle');
});

test('a project that starts from a chat gets its lists once somebody who reads it lets all know them', async () => {
  const { backend, ann, groupId: cafe } = await openProject();
  const [bob, eve] = [backend.join('bob'), backend.join('eve')];
  const dmId = await ann.rpc.dms.open({ userId: bob.id });
  await bob.rpc.messages.send({ channelId: dmId, text: 'So:\n- Find a hall\n- Book it' });
  // Repeats an item of bob's list, so the project must end up with "Find a hall" once and not
  // twice.
  await ann.rpc.messages.send({ channelId: dmId, text: 'Yes:\n- Find a hall' });
  // Part of the chat but not of a list. It is the marker for what must not reach the project's
  // messages.
  await bob.rpc.messages.send({ channelId: dmId, text: 'I earn 4711 a month, tell nobody' });
  const link = `plenora://channels/dms/${dmId}`;
  const from = { name: 'my chat with bob', channelId: dmId, link };
  const serverId = backend.tables.channels.get(cafe)?.server_id ?? '';
  const wish = { serverId, name: 'Dance', purpose: 'A dance', from };
  // Eve isn't in that chat. She gets the same 404 as for a chat that doesn't exist, and no project
  // is made.
  await expect(eve.rpc.projects.create(wish)).rejects.toMatchObject({ status: 404 });
  const { groupId } = await ann.rpc.projects.create(wish);
  const titles = async () =>
    (await ann.rpc.projects.get({ groupId }))?.records.map(({ title }) => title);
  // Waits until exactly one approval is pending in the project, then grants it as the given
  // person. Messages without parts are skipped. Approvals that were decided earlier no longer
  // count, so the helper can be used again in the same project.
  const approve = async ({ rpc }: typeof ann) => {
    const pending = () =>
      backend.tables.messages
        .in(groupId)
        .flatMap(({ _id: messageId, data }) =>
          (data && 'parts' in data ? data.parts : []).flatMap((part) =>
            part.type === 'approval' && part.status === 'pending'
              ? [{ messageId, key: part.key }]
              : [],
          ),
        );
    await expect.poll(pending).toHaveLength(1);
    for (const one of pending()) await rpc.bots.decide({ ...one, approve: true });
  };
  await approve(ann);
  await expect.poll(titles).toEqual(['Find a hall', 'Book it']);

  // Handed on by somebody who can't read it, it stays closed.
  const text = `Pick up from my chat with bob: ${link}. Read it and carry on where it left off.`;
  const said = () =>
    backend.tables.messages
      .in(groupId)
      .map((row) => JSON.stringify(row.data))
      .join();
  // Waiting for this sentence lets the first reading come to its end before the occurrences are
  // counted; a count taken sooner could still grow.
  await expect.poll(said).toContain('2 tickets on the list.');
  expect(said()).not.toContain('4711');
  // Splitting gives one piece more than there are occurrences, so an equal length later means that
  // the list wasn't repeated for eve.
  const before = said().split('Find a hall').length;
  await eve.rpc.messages.send({ channelId: groupId, text });
  await expect.poll(said).toContain("can't see it");
  expect(said().split('Find a hall')).toHaveLength(before);

  // And nobody lets others know what they can't read themselves.
  const secret = await bob.rpc.dms.open({ userId: eve.id });
  await bob.rpc.messages.send({ channelId: secret, text: 'For ann:\n- Buy a cake' });
  // Swaps the chat in the link for one between bob and eve. Ann approves it but isn't in it, so
  // her consent doesn't count, and no ticket for the cake is added.
  await bob.rpc.messages.send({ channelId: groupId, text: text.replace(dmId, secret) });
  await approve(ann);
  await expect.poll(said).toContain('Only somebody who reads that chat');
  expect(await titles()).toHaveLength(2);
});

test('a memory file is changed only as it was read, and a repeated try does nothing', async () => {
  const { ann, backend, groupId, read } = await openProject();
  const bob = backend.join('bob');
  const file = { groupId, operation: 'write', name: 'Gate', description: 'd', text: 't' } as const;
  await ann.rpc.projects.memory({ ...file, create: true });
  // The very same call again is taken as a repeat, for instance after a lost reply, and not as a
  // second file of that name.
  await ann.rpc.projects.memory({ ...file, create: true });
  // Differs from the existing name in letter case alone, which is still the same name.
  const taken = bob.rpc.projects.memory({ ...file, name: 'gate', create: true });
  await expect(taken).rejects.toMatchObject({ code: 'NAME_TAKEN' });
  // Searches by text because the name changes on the way.
  const kept = async () => (await read()).memoryFiles.find(({ text }) => text === 't');
  const { at = 0 } = (await kept()) ?? {};
  const renamed = { ...file, name: 'door', from: 'Gate', at };
  await bob.rpc.projects.memory(renamed);
  // By now there is no "Gate" left to rename, yet the repeat passes, because the file already is
  // what it asks for.
  await bob.rpc.projects.memory(renamed);
  // Names the file rightly but sends the time from before bob's change, so ann's text would
  // replace something she hasn't seen.
  const old = ann.rpc.projects.memory({ ...renamed, from: 'door', text: 'mine' });
  await expect(old).rejects.toMatchObject({ code: 'MEMORY_CHANGED' });
  expect(await kept()).toMatchObject({ name: 'door', by: 'bob' });
});

test('a bot finds a memory file by its name in any letter case, also to forget it', async () => {
  const { ann, groupId, read } = await openProject();
  const { team, coordinatorId } = await read();
  const coordinator = team.find(({ id }) => id === coordinatorId)?.name;
  const { desk, end } = await askBot(ann, groupId, `@${coordinator} work with me`);
  await desk.use('group_remember', { name: 'Gate', description: 'd', text: 'It sticks' });
  // Saved as "Gate" and asked for as "gate". Forgetting it below must remove the file under its
  // original spelling.
  expect(await desk.use('group_memory', { name: 'gate' })).toMatchObject({ text: 'It sticks' });
  expect(await desk.use('group_forget', { name: 'gate' })).toMatchObject({ text: 'Deleted' });
  expect((await read()).memoryFiles.map(({ name }) => name)).not.toContain('Gate');
  end();
});

test('a bot writes over nothing that somebody has changed since it was read', async () => {
  const { ann, groupId, read } = await openProject();
  const { team, coordinatorId } = await read();
  const coordinator = team.find(({ id }) => id === coordinatorId)?.name;
  const ticket = { groupId, recordKey: 'benches', title: 'Benches', status: 'open' } as const;
  await ann.rpc.projects.save({ ...ticket, version: 0, detail: 'Six' });
  const file = { name: 'Gate', description: 'd' };
  const { desk, end } = await askBot(ann, groupId, `@${coordinator} work with me`);
  // Reading the project shows the bot the benches at version 1. The changes that ann makes next
  // are measured against this reading.
  await desk.use('project_read', {});
  await desk.use('group_remember', { ...file, text: 'It sticks' });

  // Ann changes both things behind the bot's back: the ticket from the version it has read, and
  // the file from the time at which the bot wrote it.
  await ann.rpc.projects.save({ ...ticket, version: 1, detail: 'Six, of oak' });
  const at = (await read()).memoryFiles.find(({ name }) => name === file.name)?.at;
  const oiled = { groupId, operation: 'write', ...file, text: 'I oiled it', at } as const;
  await ann.rpc.projects.memory(oiled);
  const wishes = [
    { tool: 'project_record', input: { key: 'benches', detail: 'Seven' }, theirs: 'of oak' },
    { tool: 'group_remember', input: { ...file, text: 'It squeaks' }, theirs: oiled.text },
  ];
  // The refusal carries what ann wrote, and that counts as having read it. The same input
  // therefore passes at the second try, with no separate read in between.
  for (const { tool, input, theirs } of wishes) {
    const refused = await desk.use(tool, input);
    expect(refused).toMatchObject({ failed: true, text: expect.stringContaining(theirs) });
    // Now it knows.
    expect((await desk.use(tool, input)).failed).toBeFalsy();
  }
  end();
});

test('bots go on after a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-'));
  // Vitest runs these hooks in reverse order, so the second backend, registered later, is closed
  // before its folder is removed.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const first = await startBackend({ test: true, folder, mail: () => {} });
  const ann = first.newPerson('ann');
  const groupId = first.tables.projects.find(({ paused }) => !paused)?.id ?? '';
  const { projects } = createRpc({ baseUrl: ann.address });
  const owner = (await projects.get({ groupId }))?.coordinatorId;
  // The first step can be done at once, while the purchase needs approval, so the bot comes to
  // rest halfway with a request open.
  const detail = '- sweep\n- buy a broom';
  const ticket = {
    groupId,
    recordKey: 'sweep',
    version: 0,
    title: 'Sweep',
    detail,
    owner,
  } as const;
  const { id } = await projects.save({ ...ticket, status: 'open' });
  const worker = () => first.tables.workers.find(({ ticket_id }) => ticket_id === id);
  // It waits for somebody to agree.
  const waits = async () =>
    (await projects.get({ groupId }))?.team.find(({ task }) => task === 'Sweep')?.status;
  await expect.poll(waits).toBe('waiting');
  expect(worker()?.done).toEqual(['sweep']);
  // Both backends use the same folder, so the first has to be closed before the second opens it.
  await first.close();

  const second = await startBackend({ test: true, folder, mail: () => {} });
  onTestFinished(second.close);
  // Looks in the second backend for unfinished messages by the same bot that still have something
  // pending. The bot's id comes from the first one's tables, which can still be read after
  // closing. Exactly one means that the request was neither lost nor asked twice.
  const again = () =>
    [...second.tables.messages.unfinished].filter((each) => {
      const row = second.tables.messages.get(each);
      return row?.author_id === worker()?.bot_id && JSON.stringify(row?.data).includes('pending');
    });
  await expect.poll(again).toHaveLength(1);
});
