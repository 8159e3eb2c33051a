/*
 * Hands a bot from one person to another by mail, and then turns the clock to see it work for the
 * new one. Both programs talk to one backend inside the test, which lends it a clock and a
 * mailbox: mails land in a list where the link is looked up, and the time can be moved forward
 * without waiting for the evening.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();

test('a bot is handed on by its link, and does its daily work for its new owner', async () => {
  // Added to the real time whenever the backend asks for it. The programs keep the machine's own
  // clock.
  let ahead = 0;
  const mails: string[] = [];
  const backend = await startBackend({
    test: true,
    now: () => Date.now() + ahead,
    mail: (_, text) => mails.push(text),
  });
  onTestFinished(() => backend.close());
  const [first, second] = [createPerson(backend.address), createPerson(backend.address)];
  const { page: ann } = await first.start();
  await ann.getByRole('main').waitFor();

  // In a conversation, a bot gets one of its own.
  await ann.keyboard.press('Control+k');
  await ann.getByRole('combobox', { name: 'Where would you like to go?' }).fill('>New message');
  await ann.getByRole('option').first().click();
  await ann.getByRole('combobox', { name: 'Find people and bots' }).fill('pip');
  await ann.getByRole('option', { name: 'Pip' }).click();
  await button(ann, 'Start chat').click();
  await ann.getByRole('textbox', { name: /^Message/ }).click();
  await ann.keyboard.type('/bot --ttl 3d Post a trivia question every evening');
  await ann.keyboard.press('Enter');
  await ann.getByText('posts a trivia question every day at 19:00').waitFor();

  await ann.getByRole('main').getByRole('log').getByText('Wren', { exact: true }).last().click();
  await button(ann, 'Copy share link').click();
  await ann.getByRole('textbox', { name: "Friend's email 1" }).fill('bob@example.com');
  await ann.keyboard.press('Enter');
  await ann.getByText('Sent to 1 person.').waitFor();
  // Takes everything from `http` up to the next space or line break.
  const link = /http\S+/.exec(mails.at(-1) ?? '')?.[0] ?? '';
  expect(await ann.getByRole('textbox', { name: 'Bot link' }).inputValue()).toBe(link);

  // A browser opens it before the friend has the program: its first start leads there.
  expect(await (await fetch(link)).text()).toContain('plenora://bot/');
  // The second program gets no link at its start, and its home is new.
  const { page: bob } = await second.start();
  await bob.getByText('shared a bot').waitFor();
  await button(bob, 'Add bot').click();
  await bob.getByText('Wren is yours').waitFor();
  await button(bob, 'Open chat').click();
  await bob.getByRole('textbox', { name: /^Message/ }).waitFor();

  // One second past seven, so that the bot's time has surely come. At 18:00 that is 3,601,000 ms
  // away. At 20:00 it is 3,599,000 ms ago, and a day is added: 82,801,000 ms, which is tomorrow
  // evening.
  const evening = new Date();
  evening.setHours(19, 0, 1, 0);
  const until = evening.getTime() - Date.now();
  // Its clock has to have been set before.
  await expect.poll(() => backend.tables.alarms.size).toBeGreaterThanOrEqual(3);
  ahead = until > 0 ? until : until + 86_400_000;
  // The spoiler comes with the trivia question, and shows up in Bob's window.
  await button(bob, /^Spoiler/).waitFor();
});
