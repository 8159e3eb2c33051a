/*
 * Exercises the calls by which a bot uses somebody's screen, from the bot's tool to the answer,
 * and the plain words that order them. Most tests build a workshop, have ann ask the bot, start a
 * tool use without awaiting it, and wait until the call shows in a person's list. Then they answer
 * it, take it back, stop the reply or move the clock, and only afterwards look at how the started
 * use settled. The last table needs no backend and checks the reading of orders alone.
 */
import { expect, onTestFinished, test } from 'vitest';
import { readOrder } from '#backend/local/bot-screen/orders.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

async function workshop() {
  let later = 0;
  // Real time plus an offset that wait raises. Polls and timers keep their normal pace, while
  // every limit compared with this clock can be passed at once.
  const backend = await newBackend({ now: () => Date.now() + later });
  const ann = backend.join('ann');
  const bo = backend.join('bo');
  const channelId = backend.channel('workshop');
  const botId = backend.tables.bots.find(({ name }) => name === 'Pip')?.id ?? '';
  return {
    ...{ backend, ann, bo, channelId, botId },
    wait(ms: number) {
      later += ms;
    },
  };
}

type Person = Awaited<ReturnType<typeof workshop>>['ann'];

/** The one call that waits for a person's screen. */
async function waiting({ rpc }: Person) {
  // A reply stays listed while none of its calls wait, so the lists are flattened to count calls
  // and not replies. Each call takes its messageId along, as the procedures are given both.
  const calls = async () =>
    (await rpc.bots.screenCalls()).flatMap(({ messageId, calls }) =>
      calls.map((call) => ({ ...call, messageId })),
    );
  // The tool use was started without awaiting it, so its call may not be registered yet. Exactly
  // one is expected: a second would make the result ambiguous.
  await expect.poll(calls).toHaveLength(1);
  const [call] = await calls();
  if (!call) throw new Error('No call waits');
  return call;
}

test('a call reaches the screen of whoever asked, runs in one window, and is answered in private', async () => {
  const { backend, ann, bo, channelId } = await workshop();
  const { desk, end } = await askBot(ann, channelId);
  onTestFinished(end);
  // Not awaited here: it settles only when a screen answers, which happens further down, so
  // awaiting it now would hang.
  const used = desk.use('query', { text: 'Theme' });
  const { id, messageId, call, input } = await waiting(ann);
  expect([call, JSON.parse(input)]).toEqual(['read', { text: 'Theme' }]);
  // Calls are listed by the person whose screen is meant, so the other member of the channel sees
  // none.
  expect(await bo.rpc.bots.screenCalls()).toEqual([]);

  const take = (person: Person, window: string) =>
    person.rpc.bots.takeScreenCall({ messageId, id, window });
  expect(await take(bo, 'b')).toBe(false);
  // The first window to ask holds the call. Another one is refused, and the holder may ask again,
  // which renews its sign of life.
  expect([await take(ann, 'a'), await take(ann, 'other'), await take(ann, 'a')]).toEqual([
    true,
    false,
    true,
  ]);
  // An answer from somebody else is dropped without an error. Were it accepted, the use would
  // settle with this text and the later one would come to nothing.
  await bo.rpc.bots.screen({ messageId, id, output: 'from a stranger' });
  await ann.rpc.bots.screen({ messageId, id, output: 'planted' });
  expect(await used).toEqual({ text: 'planted', failed: undefined });
  // The reply hasn't ended, so it is still listed, only with no call left in it.
  expect(await ann.rpc.bots.screenCalls()).toMatchObject([{ messageId, calls: [] }]);
  // The message shows that a call was made and is done. What the screen answered went to the bot
  // alone, so neither text may turn up here.
  const reply = JSON.stringify(backend.tables.messages.get(messageId));
  expect(reply).toContain('"status":"done"');
  expect(reply).not.toMatch(/planted|stranger/);
});

test('a screen is used by others only while it is lent, and never by a bot that was not meant', async () => {
  const { ann, bo, channelId, botId, wait } = await workshop();
  const { desk, end } = await askBot(ann, channelId);
  onTestFinished(end);
  // The at sign and capitals are dropped before names are compared, so this is looked up as bo.
  const use = () => desk.use('act', { steps: [], person: '@Bo' });
  expect(await use()).toMatchObject({ failed: true, text: expect.stringContaining("hasn't lent") });

  await bo.rpc.bots.lendScreen({ key: botId, on: true });
  expect(await bo.rpc.bots.lentScreens()).toMatchObject([{ key: botId }]);
  const used = use();
  await waiting(bo);
  expect(await bo.rpc.bots.screenCalls()).toMatchObject([{ lent: true, bot: 'Pip' }]);
  // Taking the screen back also fails a call that is already waiting, not just later ones.
  await bo.rpc.bots.lendScreen({ key: botId, on: false });
  expect(await used).toMatchObject({ failed: true, text: expect.stringContaining('took') });

  await bo.rpc.bots.lendScreen({ key: botId, on: true });
  // A loan runs for 30 minutes, so one minute more ends it. The list and the tool both compare the
  // time themselves, and don't depend on the row having been deleted.
  wait(31 * 60_000);
  expect([await bo.rpc.bots.lentScreens(), (await use()).failed]).toEqual([[], true]);
  await expect(bo.rpc.bots.lendScreen({ key: 'none', on: true })).rejects.toThrow('bot');
});

// Both limits are exceeded by one millisecond, since the comparison is strictly greater. In the
// second row only 90 seconds have gone by, far from the ten minutes, so it can only be the lost
// window that fails the call.
test.each([
  { name: 'nobody takes it', taken: false, ms: 10 * 60_000 + 1, words: 'Nobody answered' },
  { name: 'its window is gone', taken: true, ms: 90_001, words: 'window closed' },
])('a call fails when $name', async ({ taken, ms, words }) => {
  const { ann, channelId, wait } = await workshop();
  const { desk, end } = await askBot(ann, channelId);
  onTestFinished(end);
  const used = desk.use('snapshot', {});
  const call = await waiting(ann);
  if (taken) await ann.rpc.bots.takeScreenCall({ ...call, window: 'a' });
  wait(ms);
  expect(await used).toMatchObject({ failed: true, text: expect.stringContaining(words) });
});

// The asker's own screen needs no loan, while bo's is reached through one, so the two rows take
// different ways to the same failure.
test.each(['ann', 'bo'] as const)(
  'a bot leaves the screen of %s alone, who has left',
  async (name) => {
    const { backend, channelId, botId, ...people } = await workshop();
    await people.bo.rpc.bots.lendScreen({ key: botId, on: true });
    const { desk, end } = await askBot(people.ann, channelId);
    onTestFinished(end);
    const used = desk.use('snapshot', name === 'bo' ? { person: name } : {});
    const { id, rpc } = people[name];
    await waiting(people[name]);
    const serverId = backend.tables.channels.get(channelId)?.server_id ?? '';
    await rpc.members.remove({ serverId, memberId: id });
    expect(await used).toMatchObject({ failed: true, text: expect.stringContaining('left alone') });
    expect(await rpc.bots.screenCalls()).toMatchObject([{ calls: [] }]);
    // The loan is bo's. It goes when bo leaves, and stays when it is ann who does.
    expect(backend.tables.screenLoans.size).toBe(name === 'bo' ? 0 : 1);
  },
);

test('a call ends with its reply', async () => {
  const { backend, ann, channelId } = await workshop();
  const { desk } = await askBot(ann, channelId);
  const used = desk.use('suggest', { changes: [{ ref: 'Theme', value: 'Dark' }] });
  const { messageId } = await waiting(ann);
  // The expectation is attached before the stop, because the use may reject while the stop is
  // still awaited, and a rejection that nobody handles would fail the run.
  const ended = expect(used).rejects.toThrow();
  await ann.rpc.bots.stop({ messageId });
  await ended;
  // An ended reply is gone from the list altogether, unlike one that merely has no call waiting.
  expect(await ann.rpc.bots.screenCalls()).toEqual([]);
  expect(backend.tables.messages.get(messageId)?.data).toMatchObject({
    parts: [{ type: 'screen_call', status: 'error' }],
  });
});

// Each row gives an order, what the window sends back and the sentence made of it. Components that
// are off the page are left out, refs like "(c1)" are cut from a step's result, and a step without
// a result text counts as done.
test.each([
  {
    name: 'what shows, and not what has left',
    order: 'what do you see?',
    result: [
      { component: 'switch', label: 'Loud' },
      { component: 'input', label: 'Gone', offPage: true },
    ],
    said: '- Loud (switch)',
  },
  {
    name: 'that it is done',
    order: 'set "Volume" to "20"',
    result: { ok: true, steps: [{ step: 0, ref: 'c1' }] },
    said: 'Done.',
  },
  {
    name: 'what was made of it',
    order: 'set "Volume" to "150"',
    result: { ok: true, steps: [{ step: 0, result: 'Volume (c1) made 100 of it.' }] },
    said: 'Volume made 100 of it.',
  },
  {
    name: 'that it still goes on',
    order: 'press "Save"',
    result: { steps: [{ result: 'Pressed "Save". Its action is still running.' }] },
    said: 'Pressed "Save". Its action is still running.',
  },
])('a bot without a model tells $name', async ({ order, result, said }) => {
  const { backend, ann, channelId } = await workshop();
  await ann.rpc.messages.send({ channelId, text: `@pip ${order}` });
  const { id, messageId } = await waiting(ann);
  await ann.rpc.bots.screen({ messageId, id, output: JSON.stringify({ result }) });
  // The bot writes its sentence only after the answer has reached it, so the message is polled.
  await expect
    .poll(() => JSON.stringify(backend.tables.messages.get(messageId)?.data))
    .toContain(JSON.stringify({ type: 'text', text: said }));
});

test('a bot says what was picked on a screen that it has, as plain text', async () => {
  const { backend, bo, channelId, botId } = await workshop();
  const change = { label: '@everyone *Theme*', key: 'value', value: 'Dark', previous: true };
  const moved = { label: 'Volume', key: 'value', value: [85], previous: [60] };
  const tell = () => bo.rpc.bots.screenChanged({ channelId, changes: [change, moved] });
  const last = () => backend.tables.messages.in(channelId).at(-1);
  const before = last();
  await tell();
  // Without a loan nothing is posted, so the last message is still the very same row.
  expect(last()).toBe(before);
  await bo.rpc.bots.lendScreen({ key: botId, on: true });
  await tell();
  // Labels come from a page, so their mark-up is escaped. A boolean reads as on or off, and a list
  // as its items, here “85”.
  expect(last()).toMatchObject({
    author_id: botId,
    data: {
      parts: [
        {
          text: expect.stringContaining(
            '- \\@everyone \\*Theme\\*: “Dark” (it was on)\n- Volume: “85” (it was “60”)',
          ),
        },
      ],
    },
  });
});

// Curly quotes come out straight, pressing something within a named part makes that part the ref,
// and a sentence without an order gives undefined.
test.each([
  ['@pip what do you see?', { kind: 'see' }],
  ['@pip find “Theme”', { kind: 'find', text: 'Theme' }],
  [
    'set "Theme" to "Dark" then press "Done"',
    {
      kind: 'act',
      steps: [
        { ref: 'Theme', action: 'setValue', args: ['Dark'] },
        { ref: 'Done', action: 'press' },
      ],
    },
  ],
  [
    'on Bo Lind\'s screen turn "Loud" off and press "Delete" in "Mira"',
    {
      person: 'Bo Lind',
      kind: 'act',
      steps: [
        { ref: 'Loud', action: 'setChecked', args: [false] },
        { ref: 'Mira', action: 'press', args: ['Delete'] },
      ],
    },
  ],
  [
    'suggest set "Theme" to "Dark"',
    { kind: 'suggest', changes: [{ ref: 'Theme', value: 'Dark' }] },
  ],
  [
    'PRESS "Say “now”" and press "Close"',
    {
      kind: 'act',
      steps: [
        { ref: 'Say "now"', action: 'press' },
        { ref: 'Close', action: 'press' },
      ],
    },
  ],
  ['who has the router?', undefined],
])('%s', (text, order) => {
  expect(readOrder(text)).toEqual(order);
});
