/*
 * Checks that half-written text in many different forms outlives a killed program. A table maps
 * what is written to the way that leads to its field, and the test walks it twice: once to fill
 * the fields, and once after the restart to read them. Before that, the person is made owner of
 * the shared server and a bot is put into the garden, since some of the forms need such a role or
 * a bot. None of the forms is ever sent.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';
import { createRpc } from '#realtime/rpc.ts';

/**
 * Strings have to match the whole name here. The setting has no effect on a pattern, so /garden/
 * also finds a button whose name says more than that.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first();
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const choose = (page: Page, name: string) =>
  page.getByRole('menuitem', { name, exact: true }).click();

async function openSettings(page: Page, name: string) {
  await button(page, 'Settings').click();
  await button(page, name).click();
}

/** How people get to a field, which it gives. */
const FIELDS: Record<string, (page: Page, bot: string) => Promise<Locator>> = {
  async 'a report'(page) {
    await button(page, 'welcome').click();
    await page.getByText('I moved in round the corner').first().click({ button: 'right' });
    await choose(page, 'Report');
    return field(page, 'What happened (optional)');
  },
  async 'the reason for a ban'(page) {
    await openSettings(page, 'People');
    await button(page, 'Moderate Wen Ashby').click();
    await choose(page, 'Ban');
    return field(page, 'Reason (optional)');
  },
  async 'what a server is about'(page) {
    await openSettings(page, 'Overview');
    return field(page, 'Description');
  },
  async 'the rules of a server'(page) {
    await openSettings(page, 'Overview');
    return field(page, 'Rules');
  },
  async 'a status'(page) {
    await openSettings(page, 'Profile');
    return field(page, 'Custom status');
  },
  async 'the topic of a channel'(page) {
    await button(page, /garden/).click({ button: 'right' });
    await choose(page, 'Edit topic');
    return field(page, 'Topic of #garden');
  },
  async 'the goal of a project'(page) {
    await button(page, 'Cold frame for the yard').click();
    return field(page, 'What are you working on?');
  },
  async 'a card'(page) {
    await button(page, 'Cards').click();
    await button(page, 'New card').click();
    return field(page, 'Title');
  },
  async 'what a copy of a bot is to do'(page, bot) {
    await button(page, /garden/).click();
    await page.getByRole('complementary', { name: 'Members' }).getByText(bot).click();
    await button(page, 'Remix').click();
    return field(page, `Remix ${bot}`);
  },
  async 'the routing of a bot'(page, bot) {
    await button(page, /garden/).click();
    await page.getByRole('complementary', { name: 'Members' }).getByText(bot).click();
    await button(page, 'Model').click();
    // Typing narrows the list of models; the entry for the routing is looked for after "custom"
    // was confirmed.
    await page.keyboard.type('custom');
    await page.keyboard.press('Enter');
    await page
      .getByRole('option', { name: /^Edit routing for/ })
      .first()
      .click();
    return field(page, 'Routing instructions');
  },
};

/** The newest account becomes a full one, which owns the server that everybody is in. */
function giveServer({ tables }: LocalBackend) {
  // Takes the last account in the table, so this has to run once the program's person has arrived
  // and before another one is made.
  const account = [...tables.accounts.values()].at(-1);
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  if (!account || !server) throw new Error('Nobody has come');
  tables.accounts.patch(account._id, { guest: false });
  // The list is replaced as a whole: the other members must be carried over as they are, or they
  // would drop out of the server.
  const members = server.members.map((member) =>
    member.person_id === account._id ? { ...member, role: 'owner' as const } : member,
  );
  tables.servers.patch(server._id, { members });
}

/** In the garden, and gives its name. */
async function makeBot({ tables, newPerson }: LocalBackend) {
  const rpc = createRpc({ baseUrl: newPerson('bob').address });
  // Without a garden the id is empty, and the mistake shows in the command below, not here.
  const channelId = tables.channels.find(({ name }) => name === 'garden')?._id ?? '';
  await rpc.bots.command({ channelId, text: '/bot remind whoever waters next' });
  const [bot] = await rpc.bots.mine();
  return bot?.name ?? '';
}

test('what is written in a form is there again after the program was killed', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);
  // Reads the file on disk anew at each call, since that is what a killed program leaves behind.
  const kept = () => readFileSync(join(program.userData, 'stores.json'), 'utf8');
  let { page } = await program.start();
  await page.getByRole('main').waitFor();
  giveServer(backend);
  const bot = await makeBot(backend);

  for (const [what, open] of Object.entries(FIELDS)) {
    await (await open(page, bot)).fill(`Half of ${what}`);
    // Writing to disk comes some time after the typing. Going on sooner would test how quick the
    // program is and not whether it keeps the text.
    await expect.poll(kept).toContain(`Half of ${what}`);
    // Closes the form without sending it and gives the next way in a fresh page to start from.
    await page.reload();
  }
  // Killed, not quit: the program gets no chance to save on its way out, so what comes back was on
  // disk before.
  program.kill('shell');
  program.kill('chromium');

  ({ page } = await program.start());
  for (const [what, open] of Object.entries(FIELDS)) {
    // The field is read once, as soon as it is found: the text has to be there when the form
    // opens. For "a card" that is "Half of a card".
    expect(await (await open(page, bot)).inputValue()).toBe(`Half of ${what}`);
    await page.reload();
  }
});
