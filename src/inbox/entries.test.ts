/*
 * Checks that an unread message from a bot keeps the bot's own look on its way from the backend to
 * the inbox.
 */
import { expect, test } from 'vitest';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { unreadEntries } from '#src/inbox/entries.ts';

test('what waits from a bot has its face, not the letters of a person', async () => {
  const backend = await newBackend();
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  const { desk, end } = await askBot(ann, backend.channel('workshop'));
  await desk.say('The router is back.');
  end();

  // The person lookup gives only a name here, so `bot: true` can come only from the branch for
  // bots.
  const list = async () =>
    unreadEntries(await ben.rpc.unread.list(), await ben.rpc.servers.list(), [], (_, name) => ({
      name,
    }));
  await expect
    .poll(list)
    .toMatchObject([{ text: 'The router is back.', author: { name: 'Pip', bot: true } }]);
});
