/*
 * Checks the bot's replies, from the reading of a message to undoing, stopping and starting again.
 * A helper joins two members to a new backend, sends a message to the bot and hands back functions
 * that read the reply's row afresh at each call. Since a reply grows while a test goes on, tests
 * poll for the state they need before they act on it. Two of them copy the data folder at a chosen
 * moment and open the copy with a second backend, which stands for the start after a process that
 * ended right there.
 */
import { cpSync } from 'node:fs';
import { cp, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { readRequests } from '#backend/local/bots/requests.ts';
import { features } from '#backend/local/features.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';
import { createRpc } from '#realtime/rpc.ts';

test.each([
  ['@pip who has the router?', { kind: 'who', tool: 'router' }],
  ['[@Pip](bot:b1) Where’s my drill', { kind: 'who', tool: 'drill' }],
  ['@Pip, I took the long clamps.', { kind: 'take', tool: 'long clamps' }],
  ['hey @pip I have the drill!', { kind: 'take', tool: 'drill' }],
  ['@pip the drill is back', { kind: 'return', tool: 'drill' }],
  ['@pip I put the drill back, thanks!', { kind: 'return', tool: 'drill' }],
  ['@pip I brought the drill back', { kind: 'return', tool: 'drill' }],
  [
    '@pip add a spokeshave, an adze and The Japanese saw please',
    { kind: 'add', tools: ['spokeshave', 'adze', 'Japanese saw'] },
  ],
  ['@pip please remove the drill from the list', { kind: 'strike', tools: ['drill'] }],
  ['@pip empty the list', { kind: 'empty' }],
  ['@pip take stock please', { kind: 'stock' }],
  ['@pip how do we look after the tools?', { kind: 'care' }],
  ['@pip what is on the list?', { kind: 'list' }],
  ['@pip take the drill off the list', { kind: 'strike', tools: ['drill'] }],
  ['@pip I gave the drill back', { kind: 'return', tool: 'drill' }],
  ['@pip add a film: Heat', { kind: 'add', tools: ['Heat'] }],
  [
    '@pip remove the drill and add a plane',
    { kind: 'strike', tools: ['drill'] },
    { kind: 'add', tools: ['plane'] },
  ],
  ['@pip sort the list'],
  ['@pip'],
])('"%s" is understood', (text, ...requests) => {
  // Requests are compared as a list in the order of the text: remove the drill and add a plane
  // gives a strike, then an add. The rows with a text alone expect an empty list.
  expect(readRequests(text)).toEqual(requests);
});

/** Ann asks, and Ben looks on. */
async function workshop(options?: Parameters<typeof newBackend>[0]) {
  const backend = await newBackend(options);
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const channelId = backend.channel('workshop');
  const replyTo = (messageId: string) =>
    backend.tables.messages.find(({ request_id }) => request_id === messageId);

  return {
    backend,
    ann,
    ben,
    channelId,
    async ask(text: string, { rpc } = ann) {
      const id = await rpc.messages.send({ channelId, text: `@pip ${text}` });
      // Read right after the send, with no polling, so the reply must have been posted by then.
      // Where the bot stays silent the id is empty, and the functions below have no row to read.
      const messageId = replyTo(id)?._id ?? '';
      const reply = () => backend.tables.messages.get(messageId)?.data as BotReply;
      // Text parts give their words and others just their type, so an approval, a step and a
      // sentence read as approval step The list is empty.
      const words = () =>
        reply()
          .parts.map((part) => (part.type === 'text' ? part.text : part.type))
          .join(' ');
      // An error ends the wait too, so what came of the request has to be checked afterwards.
      const finished = () => expect.poll(() => reply().status).toMatch(/done|error/);
      return { messageId, reply, words, finished };
    },
  };
}

test('one message grows, and is unread once it is finished', async () => {
  const { backend, ann, ben, channelId, ask } = await workshop();
  const { reply, finished } = await ask('I took the cordless drill');
  expect(reply()).toMatchObject({ status: 'thinking', for: 'ann', routing: { model: /script/ } });
  await expect.poll(() => reply().parts[0]).toMatchObject({ type: 'step', status: 'running' });
  // Ben reads on meanwhile; what isn't finished can't be read.
  await ann.rpc.messages.send({ channelId, text: 'While it works' });
  await ben.rpc.unread.markRead({ channelId });
  const unread = async () => (await ben.rpc.unread.list()).all.includes(channelId);
  // The unfinished reply stands in the channel but doesn't count as unread. It does once it ends,
  // although Ben marked the channel read after it was posted.
  expect(await unread()).toBe(false);

  await finished();
  expect(await unread()).toBe(true);
  await ben.rpc.unread.markRead({ channelId });
  expect(await unread()).toBe(false);
  expect(reply().parts).toMatchObject([
    { type: 'step', status: 'done', output: 'Cordless drill: free, cupboard B' },
    { type: 'step', status: 'done' },
    { type: 'text', text: 'Noted: the Cordless drill is with you.' },
  ]);
  const tool = backend.tables.tools.find(({ name }) => name === 'Cordless drill');
  expect(tool?.holder).toBe(ann.id);
});

test('changes are undone, the newest first', async () => {
  const { backend, ann, ben, channelId, ask } = await workshop();
  const first = await ask('add an adze');
  await first.finished();
  const second = await ask('remove the adze');
  await second.finished();
  const listed = () => backend.tables.tools.find(({ name }) => name === 'adze') !== undefined;
  expect(listed()).toBe(false);

  const undo = ({ messageId }: typeof first, { rpc } = ann) => rpc.bots.undo({ messageId });
  await expect(undo(second, ben)).rejects.toMatchObject({ status: 403 });
  // The removal is a newer change to the same adze, so the adding can't be undone before it.
  await expect(undo(first)).rejects.toThrow('newer');
  // Another tool is another matter.
  const other = await ask('add a plane', ben);
  await other.finished();
  await undo(second);
  expect([listed(), second.reply().undo]).toEqual([true, 'done']);

  // Whoever looks after the bots here may, too.
  const { servers, channels } = backend.tables;
  const serverId = channels.get(channelId)?.server_id ?? '';
  const { grants = [] } = servers.get(serverId) ?? {};
  const grant = { permission: 'can_manage_bots', subject: `user:${ben.id}` } as const;
  servers.patch(serverId, { grants: [...grants, grant] });
  // Ben's grant lets him through now, and with the removal undone nothing newer stands in the way.
  await undo(first, ben);
  expect(listed()).toBe(false);
});

test('emptying the list waits for whoever may decide', async () => {
  const { backend, ann, ben, ask } = await workshop();
  const { messageId, reply, words, finished } = await ask('empty the list');
  await expect.poll(() => reply().parts[0]).toMatchObject({ type: 'approval', status: 'pending' });
  const step = { messageId, key: 'empty' };
  // Ben is told whom the step waits for; null for Ann means that it is hers to decide.
  expect(await ben.rpc.bots.stepAccess(step)).toEqual({ waitingFor: 'ann or Tomas Brill' });
  expect(await ann.rpc.bots.stepAccess(step)).toEqual({ waitingFor: null });
  await expect(ben.rpc.bots.decide({ ...step, approve: true })).rejects.toMatchObject({
    status: 403,
  });

  await ann.rpc.bots.decide({ ...step, approve: true });
  await finished();
  expect(reply().parts[0]).toMatchObject({ status: 'approved', by: 'ann' });
  expect([words(), backend.tables.tools.size]).toEqual(['approval step The list is empty.', 0]);
});

test('a stopped reply leaves nothing running, and no more comes', async () => {
  const { ann, ben, ask } = await workshop();
  const long = await ask('how do we look after the tools?');
  const held = await ask('empty the list');
  const step = await ask('take stock');
  // Each reply has to be midway when it is stopped: one is writing text, one waits for approval,
  // one has a step under way.
  await expect.poll(() => long.words().length).toBeGreaterThan(20);
  await expect.poll(() => held.reply().parts.length).toBe(1);
  await expect.poll(() => step.reply().parts.length).toBe(2);
  await expect(ben.rpc.bots.stop(long)).rejects.toMatchObject({ status: 403 });
  for (const { messageId } of [long, held, step]) await ann.rpc.bots.stop({ messageId });

  const before = long.words();
  expect(long.reply()).toMatchObject({ status: 'done', stopped: { by: 'ann' } });
  expect(held.reply().parts).toMatchObject([{ status: 'refused' }]);
  expect(step.reply().parts[1]).toMatchObject({ type: 'step', status: 'stopped' });
  // Gives leftover work 300 ms to write; the text taken before must still be the same.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(long.words()).toBe(before);
});

test('what the end of the process cut off has failed at the next start, and can be tried again', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-pip-'));
  const left = `${folder}-left`;
  onTestFinished(async () => {
    for (const path of [folder, left]) await rm(path, { recursive: true });
  });
  const { ann, ben, channelId, ask } = await workshop({ folder });
  const { messageId, reply } = await ask('take stock');
  // Two parts show that the work has begun, so the next start takes the reply as cut off and
  // doesn't answer it by itself.
  await expect.poll(() => reply().parts.length).toBe(2);
  await cp(folder, left, { recursive: true });

  const next = await newBackend({ folder: left });
  const now = () => next.tables.messages.get(messageId)?.data as BotReply;
  // The second backend finds the row unfinished with nobody working on it, so its first look
  // around ends it with an error.
  expect(now()).toMatchObject({ status: 'error', parts: [{}, { status: 'stopped' }] });
  const rpc = createRpc({ baseUrl: next.address, token: ben.token });
  await rpc.bots.retry({ messageId });
  expect(now()).toMatchObject({ status: 'thinking', for: 'ben', parts: [] });
  await expect.poll(() => now().status).toBe('done');
  expect(now().parts[0]).toMatchObject({ type: 'plan', steps: { 2: { status: 'done' } } });
  // Trying again fills the same row, so the id stays and the reply is still the last in the
  // channel.
  expect(next.tables.messages.in(channelId).at(-1)?._id).toBe(messageId);
  await ann.rpc.bots.stop({ messageId });
});

test('what was asked right before the process ended is answered at the next start', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-pip-'));
  const left = `${folder}-left`;
  onTestFinished(async () => {
    for (const path of [folder, left]) await rm(path, { recursive: true });
  });
  /** The process ends as soon as the message is saved. */
  const end: Feature = {
    start({ events, records }) {
      events.posted.listen(({ text }) => {
        if (text.startsWith('@pip')) {
          // The synchronous copy runs once the records are saved and blocks the process, so no
          // work on the reply can slip in while it copies.
          records.onceSaved(() => cpSync(folder, left, { recursive: true }));
        }
      });
      return {};
    },
  };
  const first = await newBackend({ folder, features: { end, ...features } });
  const channelId = first.channel('workshop');
  const id = await first.join('ann').rpc.messages.send({ channelId, text: '@pip hello' });

  const next = await newBackend({ folder: left });
  const answers = () => next.tables.messages.in(channelId).filter((row) => row.request_id === id);
  // The saved reply has no parts and no steps taken, so beginAnew retries it in its own row: one
  // answer, not two.
  await expect.poll(() => answers().map(({ data }) => (data as BotReply).status)).toEqual(['done']);
});

test('only those who may ask bots are answered, and only where it lives', async () => {
  const { backend, ann, ask } = await workshop();
  const replies = () => backend.tables.messages.unfinished.size;
  // Sent while Ann may still ask, so the place alone keeps the bot silent. The grants go
  // afterwards, to test the asker in the right place.
  await ann.rpc.messages.send({ channelId: backend.channel('garden'), text: '@pip hello' });
  const server = backend.tables.servers.find(({ for_everybody }) => for_everybody);
  backend.tables.servers.patch(server?._id ?? '', { grants: [] });
  await ask('hello');
  expect(replies()).toBe(0);
});
