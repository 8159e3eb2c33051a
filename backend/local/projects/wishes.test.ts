/*
 * Sends messages through a local backend and checks what a project's coordinator makes of them,
 * judged by the project's records and the number of workers. The tests share one setup: a project
 * with its own chat, and a general channel that it listens to. Replies come after a message is
 * sent, so the tests poll until work has settled before they count.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';

/**
 * None of these may turn the ending after it into an order: “Can we start the poster” is talk,
 * while “Could you start with the flyer, please?” in ORDERS is not.
 */
const BEGINNINGS = [
  ...['Hi all! When do we', 'Can we', 'I think we should', 'Did they ever', 'Tomas will'],
  ...['We can’t', 'Who wants to', 'Yesterday I forgot to', 'It would be nice to', 'Let’s not'],
  ...['Noor said she would', 'Somebody has to', 'No need to', 'I would suggest that we', 'Why not'],
];

const ENDS = [
  ...['start on Saturday?', 'start the poster', 'begin with the chairs.', 'suggest a date?'],
  ...['work on the sign', 'listen to the neighbours', 'start: it is late', 'make a list'],
  ...['ask Heron about it', 'bring the drill', 'begin now', 'start over'],
];

/**
 * Near misses: order words that open a remark, lists that nobody asked for, and the coordinator's
 * name where it is only spoken about. Even a list that did read as tickets would go no further
 * when overheard, as overheardWish passes on only a start.
 */
const SAID = [
  ...['Start on Saturday?', 'Starting at 8 then', 'The start was slow', 'Begin is a nice word'],
  ...['I ate\n- cake\n- soup\nand went home', 'To buy:\n- eggs\n- flour', '- eggs\n- flour'],
  ...['Heron was quick', 'Heron has started the poster', 'I asked Heron to start the poster'],
  ...[
    'Thanks, everybody!',
    'ok',
    '😀',
    'See “Start here.md”',
    'Added to the library: Start here.md',
  ],
  ...['Start here.md', 'The 2 to 3 shift. 4) is free', 'What a start!', 'Who begins?', 'Start'],
];

/**
 * 15 beginnings with 12 ends make 180, and 20 from SAID make 200, just enough for the first test:
 * one entry fewer anywhere fails it.
 */
const TALK = [...BEGINNINGS.flatMap((one) => ENDS.map((other) => `${one} ${other}`)), ...SAID];

/**
 * Each title is exactly what must be left without greeting, name, courtesy and closing mark. Keep
 * the titles distinct, since the second test finds records by them.
 */
const ORDERS: [text: string, title: string][] = [
  ['Start a poster', 'a poster'],
  ['start: the banner', 'the banner'],
  ['Please start a map of the yard.', 'a map of the yard'],
  ['Could you start with the flyer, please?', 'the flyer'],
  ['Begin working on the menu', 'the menu'],
  ['OK, begin with the song list!', 'the song list'],
  ['Heron, start the raffle', 'the raffle'],
  ['@Heron start a timetable', 'a timetable'],
  ['Hi Heron! Please start the seating plan', 'the seating plan'],
  ['Start the thank-you cards, Heron', 'the thank-you cards'],
];

async function openProject() {
  const backend = await newBackend();
  const groupId = backend.channel('Repair café, March');
  const general = backend.channel('general');
  const [ann, bob] = [backend.join('ann'), backend.join('bob')];
  // Nobody is alone with its coordinator.
  await bob.rpc.messages.send({ channelId: groupId, text: 'Here I am' });
  const records = async () => (await ann.rpc.projects.get({ groupId }))?.records ?? [];
  const count = async (kind: string) => (await records()).filter((one) => one.kind === kind).length;
  const workers = () => backend.tables.workers.size;
  const say = (channelId: string, text: string) => ann.rpc.messages.send({ channelId, text });
  return { backend, groupId, general, records, count, workers, say };
}

test('ordinary talk in a channel that a project listens to begins nothing', async () => {
  expect(TALK.length).toBeGreaterThan(199);
  const { backend, general, records, count, workers, say } = await openProject();
  const before = { tickets: await count('goal'), workers: workers() };
  for (const text of TALK) await say(general, text);
  // Without this wait the counts could be read before a late reply had begun something, and the
  // test would pass too early.
  await expect.poll(() => backend.tables.messages.unfinished.size).toBe(0);
  expect({ tickets: await count('goal'), workers: workers() }).toEqual(before);
  const suggested = (await records()).filter(({ kind }) => kind === 'suggestion');
  expect(suggested.map(({ title }) => title)).toEqual([]);
});

test('each order to a coordinator begins its work, in its own chat and wherever it is called', async () => {
  const { groupId, general, records, workers, say } = await openProject();
  const before = workers();
  for (const [text] of ORDERS) await say(groupId, text);
  // The added “again” keeps these titles apart from those ordered in the project's own chat, so
  // one record can't stand for both.
  const called = ORDERS.map(([text, title]) => ({
    title: `${title} again`,
    text: `Heron, start ${title} again`,
    from: text,
  }));
  for (const { text } of called) await say(general, text);
  const wanted = [...ORDERS.map(([, title]) => title), ...called.map(({ title }) => title)];
  // Gives the titles that still lack a record with an owner, so an empty list means that all have
  // begun.
  const begun = async () => {
    const all = await records();
    return wanted.filter((title) => !all.some((one) => one.title === title && one.owner));
  };
  await expect.poll(begun).toEqual([]);
  // 10 orders in each of two places make 20 new workers, one for each order.
  expect(workers()).toBe(before + wanted.length);
});

test('what a coordinator overhears it suggests, until somebody starts it', async () => {
  const { general, groupId, records, workers, say } = await openProject();
  const before = workers();
  // No name is called here, so it counts as overheard; in the project's own chat the same words
  // would start work.
  await say(general, 'Start the poster');
  const suggested = async () => (await records()).filter(({ kind }) => kind === 'suggestion');
  // The array must match in length too, so a second suggestion would fail this.
  await expect.poll(suggested).toMatchObject([{ title: 'the poster', status: 'pending' }]);
  expect(workers()).toBe(before);
  expect(groupId).not.toBe(general);
});
