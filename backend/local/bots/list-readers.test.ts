/*
 * Plays through who may hear of a bot's list, with a whole backend and three people. Cleo makes
 * the bot in a private channel, Dora is let in as a viewer, and Ben never joins the server. Cleo
 * fills the list at the bot's home, Ben then tries to read and change it from a chat with her, and
 * at last she changes it from her own chat with the bot. The steps build on each other: the list
 * filled first is what the later checks look for.
 */
import { expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { botText } from '#backend/records/bot-reply.ts';

test('a list is told to nobody, and changed by nobody, who can’t read where its bot lives', async () => {
  const { tables, ...backend } = await newBackend();
  const [cleo, ben, dora] = [backend.join('cleo'), backend.join('ben'), backend.join('dora')];
  const { serverId } = await cleo.rpc.servers.create({ name: 'Shed' });
  const channelId = await cleo.rpc.channels.create({ serverId, name: 'board', type: 'text' });
  await dora.rpc.invites.join({ code: await cleo.rpc.invites.create({ serverId }) });
  const viewers = [`user:${dora.id}` as const];
  await cleo.rpc.channels.setAccess({ serverId, channelId, private: true, viewers });
  await cleo.rpc.bots.command({ channelId, text: '/bot keep our names and run votes' });
  const [{ id: key = '', name = '' } = {}] = await cleo.rpc.bots.mine();
  const listed = () => tables.tools.filter(({ bot_id }) => bot_id === key).map((one) => one.name);

  const ask = async ({ rpc }: typeof cleo, place: string, words: string) => {
    const id = await rpc.messages.send({ channelId: place, text: `@${name} ${words}` });
    const reply = () => {
      const row = tables.messages.find(({ request_id }) => request_id === id);
      return row?.kind === 'bot' ? row : undefined;
    };
    // A reply that asks for approval counts as settled here whatever its status is, as nobody in
    // this test approves anything.
    const state = () => {
      const { status, parts } = reply()?.data ?? {};
      return parts?.some((part) => part.type === 'approval') ? 'asks' : status;
    };
    await expect.poll(state, { timeout: 5_000 }).toMatch(/asks|done|error/);
    const row = reply();
    if (!row) throw new Error('No reply');
    return { messageId: row._id, said: JSON.stringify(row.data.parts), text: botText(row.data) };
  };
  await ask(cleo, channelId, 'add Xyzzy and Plugh');
  expect(listed()).toEqual(['Xyzzy', 'Plugh']);

  const chat = await cleo.rpc.dms.open({ userId: ben.id });
  await ask(cleo, chat, 'hello');
  for (const words of [
    'which names do we have?',
    'empty the list',
    'vote',
    'pick one',
    'add Ben',
  ]) {
    const { said } = await ask(ben, chat, words);
    // This looks through all parts of the reply, not just its text. No "approval" in them means
    // that Ben is refused before anybody is asked.
    expect(said, words).not.toMatch(/Xyzzy|Plugh|board|approval/);
  }
  expect(listed()).toEqual(['Xyzzy', 'Plugh']);

  // In her own chat she reads it, and is asked before others hear of a change.
  const { dmId } = await cleo.rpc.bots.chat({ key });
  expect((await ask(cleo, dmId, 'which names do we have?')).text).toContain('Xyzzy');
  const added = await ask(cleo, dmId, 'add Frotz');
  // Dora reads #board but not this chat, so the change has to be approved first, and until then
  // the list stays as it was.
  expect(added.said).toMatch(/Tell everybody in #board by the list of names: “Frotz” on it/);
  expect(listed()).not.toContain('Frotz');
});
