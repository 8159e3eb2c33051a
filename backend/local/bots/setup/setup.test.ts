/*
 * Checks how Setup understands a line and what then becomes of the bot. The table at the top feeds
 * single texts to `readWish`, with no backend. The other tests each start a backend of their own
 * through `openSetup`, talk to Setup as ann, and look at the card in the reply and at the bots and
 * routines that are stored. Replies come later than the message, so the tests poll for them.
 */
import { expect, test } from 'vitest';
import { readWish } from '#backend/local/bots/setup/read-words.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { botText } from '#backend/records/bot-reply.ts';

/**
 * Builds the message that saves an edited draft. `job` may hold line breaks, even one that looks
 * like a field, and `rest` follows the face, so a request such as “Yes, make it” can ride along.
 */
const saved = (job: string, rest = '') =>
  `Save what I changed in the draft:\nName: Wren\nJob: ${job}\nTone: \nFace: frost${rest}`;

test.each([
  ['Yes, make it', { act: 'make' }],
  ['ok, go ahead!', { act: 'make' }],
  ['Let me try it', { act: 'try' }],
  ['Call it Moss Green.', { change: { name: 'Moss Green' } }],
  ['tone: dry', { change: { tone: 'Dry.' } }],
  ['Give it the frost face', { change: { face: 'frost' } }],
  ['it should also sing', { change: { more: 'It should also sing.' } }],
  ['greet [@ann\\_lee](person:u1)', { change: { more: 'Greet @ann_lee.' } }],
  ['Make a list of films', { change: { more: 'Make a list of films.' } }],
  [
    saved('Sing\nTone: low'),
    { draft: { name: 'Wren', job: 'Sing\nTone: low', tone: '', face: 'frost' } },
  ],
  [
    saved('Sing', '\n\nYes, make it'),
    { act: 'make', draft: { name: 'Wren', job: 'Sing', tone: '', face: 'frost' } },
  ],
])('Setup understands “%s”', (text, wish) => {
  // `toEqual` compares the whole wish, so a row also fails when something more is read from the
  // text than it lists.
  expect(readWish(text)).toEqual(wish);
});

async function openSetup() {
  const backend = await newBackend();
  const ann = backend.join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Shed' });
  const [channel] = (await ann.rpc.servers.get({ serverId }))?.channels ?? [];
  const channelId = channel?._id ?? '';
  const { dmId } = await ann.rpc.bots.setup({ channelId });
  // Gives nothing until the last message is a finished one from a bot. A reply without a card
  // still gives `says`, but no name, job or status.
  const profileIn = async (id = dmId) => {
    const page = await ann.rpc.messages.list({ channelId: id, limit: 50 });
    const last = page?.messages.at(-1);
    if (last?.kind !== 'bot' || last.data.status !== 'done') return;
    const profile = last.data.parts.find(({ type }) => type === 'profile');
    return { says: botText(last.data), ...profile };
  };
  const say = async (text: string, id = dmId) => {
    await ann.rpc.messages.send({ channelId: id, text });
    // The person's own message is last right after sending, so the poll can't take the reply
    // before it for the new one.
    await expect.poll(() => profileIn(id)).toBeDefined();
    return profileIn(id);
  };
  return { backend, ann, serverId, channelId, dmId, say, profileIn };
}

test('Setup tells what a bot will do, lets it be changed, and makes it once', async () => {
  const { backend, ann, serverId, channelId, dmId, say } = await openSetup();
  // The talk with Setup is open by now, yet it isn't listed among ann's conversations.
  expect(await ann.rpc.dms.list()).toEqual([]);
  expect(await say('Welcome new people, @pip')).toMatchObject({
    says: expect.stringContaining('It greets whoever joins'),
    status: 'draft',
    job: 'Welcome new people, @pip.',
    place: '#general',
  });
  // Until the bot is made, asking again for the same channel leads back to the same chat.
  expect(await ann.rpc.bots.setup({ channelId })).toEqual({ dmId });
  expect((await ann.rpc.unread.list()).all).not.toContain(dmId);

  // One message both edits the draft and asks to make it, and the edits have to be in the bot that
  // is made.
  const renamed = await say(saved('Welcome new people', '\n\nYes, make it'));
  const link = `/channels/${serverId}/${channelId}`;
  expect(renamed).toMatchObject({ name: 'Wren', face: 'frost', status: 'saved', link });
  expect(await say('Yes, make it')).toMatchObject({ says: expect.stringContaining('already') });
  // The list has to match in length, too, so a second bot from the repeated “make it” would fail
  // here.
  expect(await ann.rpc.bots.list({ room: serverId })).toMatchObject([
    { name: 'Wren', prompt: 'Welcome new people', channel_id: channelId },
  ]);
  // The next one is another bot.
  const next = await ann.rpc.bots.setup({ channelId });
  expect(next.dmId).not.toBe(dmId);
  // Asking from within a Setup chat gives that chat back instead of beginning one about itself.
  expect(await ann.rpc.bots.setup({ channelId: next.dmId })).toEqual(next);
  await ann.rpc.channels.remove({ serverId, channelId });
  expect(backend.tables.conversations.has(next.dmId)).toBe(false);
});

test('what a bot can’t do without a model is said before it is made', async () => {
  const { say } = await openSetup();
  // Both parts have to stand in this order on one line, as `.` doesn't match a line break.
  expect((await say('Keep our films, and tell us the weather every Friday'))?.says).toMatch(
    /each day.*add an Anthropic key/,
  );
});

test('who wants something else instead gets that', async () => {
  const { say } = await openSetup();
  // A reply without a card has no job, so this gives something falsy. That is how “Undo that” is
  // told apart from a line that changed the draft.
  const jobAfter = async (text: string) => {
    const said = await say(text);
    return said && 'job' in said && said.job;
  };
  await say('Tell a joke, and keep our films');
  expect(await jobAfter('No, books instead of films')).toBe('Tell a joke, and keep our books.');
  // The job says “a joke” and the person “jokes”, so the singular “riddle” has to go in. The books
  // from the line before have to be there still.
  expect(await jobAfter('riddles instead of jokes')).toBe('Tell a riddle, and keep our books.');
  expect(await jobAfter('Undo that')).toBeFalsy();
  // The job never mentioned coffee, so there is nothing to replace and a sentence is added at its
  // end.
  expect(await jobAfter('tea instead of coffee')).toMatch(/books\. Rather tea than coffee\.$/);
});

test('a bot that is there is changed at once, by those who may', async () => {
  const { backend, ann, serverId, channelId, say, profileIn } = await openSetup();
  await ann.rpc.bots.command({ channelId, text: '/bot post a line every evening' });
  const [bot] = await ann.rpc.bots.mine();
  const key = bot?.id ?? '';
  const { dmId } = await ann.rpc.bots.setup({ channelId, editing: bot?.name ?? '' });
  expect(await profileIn(dmId)).toMatchObject({ name: bot?.name, status: 'saved' });
  await say('Call it Øre Nr. 1!', dmId);
  // With “instead”, the new work takes the place of the whole job, and the routine moves along to
  // the morning.
  await say('It should instead post a line every morning', dmId);
  expect(await ann.rpc.bots.list({ room: serverId })).toMatchObject([
    { name: 're-Nr', prompt: 'Post a line every morning.' },
  ]);
  expect(await ann.rpc.bots.routines({ key })).toMatchObject([{ time: '08:00' }]);

  const ben = backend.join('ben');
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  // Ben is a member by now, but may not change the bot until he is given `can_manage_bots` below.
  const open = () => ben.rpc.bots.setup({ channelId, editing: 're-Nr' });
  await expect(open()).rejects.toMatchObject({ code: 'FORBIDDEN' });

  // Two change it at once, each in a chat of their own.
  const subject = `user:${ben.id}`;
  await ann.rpc.members.grantPermission({ serverId, permission: 'can_manage_bots', subject });
  const { dmId: chat } = await open();
  await say('It should instead sing', dmId);
  // Ben's card was shown before ann changed the job to “Sing.”, and he sends the old job back
  // untouched. So the job has to stay ann's, while the name and the tone are his.
  const shown = 'Job: Post a line every morning.\nTone: Dry.\nFace: frost';
  const text = `Save what I changed in the draft:\nName: Moss\n${shown}`;
  // This goes out directly because `say` writes as ann.
  await ben.rpc.messages.send({ channelId: chat, text });
  await expect
    .poll(() => ann.rpc.bots.list({ room: serverId }))
    .toMatchObject([{ name: 'Moss', prompt: 'Sing.', personality: 'Dry.', face: 'frost' }]);
});

test('a bot is made for a conversation, too, and works there', async () => {
  const { backend, ann, say } = await openSetup();
  const ben = backend.join('ben');
  const chat = await ann.rpc.dms.open({ userId: ben.id });
  const { dmId } = await ann.rpc.bots.setup({ channelId: chat });
  await say('Keep our films', dmId);
  const made = await say('Yes, make it', dmId);
  expect(made).toMatchObject({ status: 'saved', place: 'ben', link: `/channels/dms/${chat}` });
  const [bot] = await ben.rpc.bots.list({ room: `dm:${chat}` });
  await ben.rpc.messages.send({ channelId: chat, text: `@${bot?.name} what is on the list?` });
  const authors = async () =>
    (await ann.rpc.messages.list({ channelId: chat, limit: 5 }))?.messages.map(
      ({ author_id }) => author_id,
    );
  await expect.poll(authors).toContain(bot?.id);
});

test('what is written in quick succession counts in full, and thanks change nothing', async () => {
  const { ann, serverId, dmId, say } = await openSetup();
  const lines = ['Post a joke every evening', 'Call it ann', 'Looks good!', 'make it'];
  // The four lines go out without waiting for replies. The bot has the right job and name only if
  // each line is heard after the one before it, and “Looks good!” must not lose the draft.
  for (const text of lines) await ann.rpc.messages.send({ channelId: dmId, text });
  const bots = () => ann.rpc.bots.list({ room: serverId });
  // She is called so herself.
  await expect
    .poll(bots, { timeout: 5_000 })
    .toMatchObject([{ name: 'ann2', prompt: 'Post a joke every evening.' }]);
  const [{ id: key = '' } = {}] = await bots();

  expect(await say('Thanks!')).toMatchObject({ says: "You're welcome." });
  // The 9 is taken with the evening the job already speaks of, which gives 21:00 and not 09:00.
  await say('make it 9');
  expect(await ann.rpc.bots.routines({ key })).toMatchObject([{ time: '21:00' }]);
  await say('Stop posting every day');
  expect(await ann.rpc.bots.routines({ key })).toEqual([]);
  await say('Post riddles every day at 7');
  expect(await ann.rpc.bots.routines({ key })).toMatchObject([{ time: '07:00' }]);
  // The bot can be told to stop in its own chat, too, and not just through Setup.
  const { dmId: own } = await ann.rpc.bots.chat({ key });
  await ann.rpc.messages.send({ channelId: own, text: 'stop posting every day' });
  await expect.poll(() => ann.rpc.bots.routines({ key })).toEqual([]);
  // An empty name in a saved draft leaves the bot the name it has.
  await say('Save what I changed in the draft:\nName: \nJob: Post a joke.\nTone: \nFace: ');
  expect(await bots()).toMatchObject([{ name: 'ann2', prompt: 'Post a joke.' }]);
});
