/*
 * Tests how bots are named, how "/bot" texts are read, and what comes of such commands in a
 * running backend. The first two tables call botName and readCommand directly. The other tests
 * send commands through rpc and look at the bots, messages, lists and files that follow, polling
 * where a bot has to answer first.
 */
import { expect, test } from 'vitest';
import { botName } from '#backend/local/bots/making/bot-name.ts';
import { readCommand } from '#backend/local/bots/making/read-command.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

// A new backend already has a bot called pip, so that wish gets a 2 at its end. The long name is
// cut at 20 characters. Nothing of 木村 is left once all but plain letters, digits, "_" and "-" are
// gone, so the first free stock name is taken.
test.each([
  ['Böt Ümlaut!', 'Bot-Umlaut'],
  ['pip', 'pip2'],
  ['--x', 'x'],
  ['The quite extraordinarily long name', 'The-quite-extraordin'],
  ['木村', 'Wren'],
])('a bot that is to be called “%s” is “%s”', async (wish, name) => {
  const { tables } = await newBackend();
  const [pip] = tables.bots.values();
  expect(botName(tables, pip?.room ?? '', wish)).toBe(name);
});

// Three days are 3 × 86,400,000 = 259,200,000 ms. "soon" is no span, and that voids the whole
// command instead of making a bot without one.
test.each([
  ['/bot sort mail', { kind: 'make', job: 'sort mail' }],
  [
    '/bot expert --model a/b --ttl 3d sort',
    { kind: 'make', job: 'sort', mode: 'expert', model: 'a/b', lasts: 259_200_000 },
  ],
  ['/bot remix @Fern for roses', { kind: 'make', job: 'for roses', from: 'Fern' }],
  ['/BOT dismiss @Fern ', { kind: 'dismiss', name: 'Fern' }],
  [
    '/bot remember Fern roses\nlike sun',
    { kind: 'remember', name: 'Fern', text: 'roses\nlike sun' },
  ],
  ['/bot --ttl soon sort', undefined],
  ['/bot dismiss', undefined],
])('%s is read', (text, command) => {
  const read = readCommand(text);
  // toMatchObject leaves fields that a row doesn't list unchecked, such as a mode that is
  // undefined.
  if (command) expect(read).toMatchObject(command);
  else expect(read).toBeUndefined();
});

test('people and bots whom somebody picked are names in a command', async () => {
  const { rpc } = (await newBackend()).join('ann');
  const { serverId } = await rpc.servers.create({ name: 'Boats' });
  const [channel] = (await rpc.servers.get({ serverId }))?.channels ?? [];
  const command = (text: string) => rpc.bots.command({ channelId: channel?._id ?? '', text });

  await command('/bot greet [@ben](person:u1)');
  const [bot] = await rpc.bots.list({ room: serverId });
  expect(bot?.prompt).toBe('greet @ben');
  const [key = '', picked] = [bot?.id, `[@${bot?.name}](bot:${bot?.id})`];
  await command(`/bot remember ${picked} [@ben](person:u1) is new`);
  expect(await rpc.bots.memories({ key })).toMatchObject([{ text: '@ben is new' }]);
  await command(`/bot dismiss ${picked} `);
  expect(await rpc.bots.list({ room: serverId })).toEqual([]);
});

test('a bot that is made in a thread begins there', async () => {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const channelId = backend.channel('workshop');
  const messageId = await ann.rpc.messages.send({ channelId, text: 'So many links' });
  const threadId = await ann.rpc.threads.create({ messageId });
  await ann.rpc.bots.command({ channelId: threadId, text: '/bot sort our links' });
  const kinds = async () =>
    (await ann.rpc.messages.list({ channelId: threadId, limit: 9 }))?.messages.map(
      ({ kind }) => kind,
    );
  // The bot's home is the channel above, yet both the line that tells of it and its first reply
  // have to be in the thread.
  await expect.poll(kinds).toEqual(['spawned', 'bot']);
});

test('a remix begins with the list that it copies, and the two go apart from there', async () => {
  const { tables, ...backend } = await newBackend();
  const { rpc } = backend.join('ann');
  const { serverId } = await rpc.servers.create({ name: 'Boats' });
  const [{ _id: channelId = '' } = {}] = (await rpc.servers.get({ serverId }))?.channels ?? [];
  await rpc.bots.command({ channelId, text: '/bot keep our films' });
  const [{ name = '' } = {}] = await rpc.bots.list({ room: serverId });
  const listOf = (key = '') =>
    tables.tools.filter(({ bot_id }) => bot_id === key).map((line) => line.name);
  await rpc.messages.send({ channelId, text: `@${name} add Heat` });
  // The remix copies the list as it is at that moment, so Heat has to be on it before the command
  // is sent.
  await expect.poll(() => tables.tools.find((line) => line.name === 'Heat')).toBeDefined();
  await rpc.bots.command({ channelId, text: `/bot remix ${name} keep our old films` });
  // The first bot is the source, so the second one is the remix.
  const [, { id: key = '', name: remix = '' } = {}] = await rpc.bots.list({ room: serverId });
  await rpc.messages.send({ channelId, text: `@${remix} add Jaws` });
  await expect.poll(() => listOf(key)).toEqual(['Heat', 'Jaws']);
  const file = tables.botFiles.find(({ bot_id, path }) => bot_id === key && /txt$/.test(path));
  expect(file?.content).toBe('Heat\nJaws\n');
  const [source] = await rpc.bots.list({ room: serverId });
  // Jaws went to the remix alone, so the source still has just Heat.
  expect(listOf(source?.id)).toEqual(['Heat']);
});
