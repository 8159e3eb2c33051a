/*
 * Follows one line of a list from a chat message to a ticket that is done, with two windows on the
 * same backend. One person writes the ticket and assigns it, the other answers the bot's question,
 * and the backend is replaced between that answer and the approval. Both pages stay open all the
 * way, so each step also checks that news reaches them without a reload.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

const CAFE = 'Repair café, March';

async function openProject(backend: string) {
  const { page } = await createPerson(backend).start();
  await page.getByRole('button', { name: CAFE, exact: true }).click();
  // The tab belongs to the opened project, so whoever gets the page can go on at once.
  await page.getByRole('tab', { name: 'Tickets' }).waitFor();
  return page;
}

const cards = (page: Page) => page.getByRole('region', { name: 'Decisions waiting on you' });

test('a list becomes tickets, and a bot works on one of them, through questions and a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-e2e-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Kept apart so that the second start gets the same folder and finds what the first one wrote.
  // Mail goes nowhere.
  const options = { test: true, folder, mail: () => {} };
  let backend = await startBackend(options);
  onTestFinished(() => backend.close());
  const [ann, bob] = await Promise.all([
    openProject(backend.address),
    openProject(backend.address),
  ]);

  // What speaks to the coordinator needs no name.
  await ann.getByRole('textbox', { name: 'Message the coordinator' }).click();
  await ann.keyboard.type('Please:');
  await ann.keyboard.press('Shift+Enter');
  // Both lines go out as one message, as Shift+Enter only breaks the line. Its single list item is
  // to become a single ticket, which Bob's window reports.
  await ann.keyboard.type('- Shelf for the paint');
  await ann.keyboard.press('Enter');
  await bob.getByText('A ticket is on the list.').waitFor();

  await ann.getByRole('tab', { name: 'Tickets' }).click();
  await ann.getByRole('button', { name: /^REP-\d+ Shelf/ }).click();
  await ann.getByRole('button', { name: 'Source', exact: true }).click();
  await ann.getByRole('textbox', { name: 'Ticket as Markdown' }).click();
  await ann.keyboard.press('Control+End');
  // The empty first entry leaves a blank line between what the ticket already says and the new
  // list.
  for (const line of ['', '- oak or pine?', '- put it up']) {
    await ann.keyboard.press('Enter');
    // The field may go on with a list by itself.
    await ann.keyboard.type(line);
  }
  await ann.keyboard.press('Control+Enter');
  await ann.getByRole('button', { name: /^Assignee for / }).click();
  await ann.getByRole('menuitemradio', { name: 'Heron' }).click();

  // Whoever answers first has answered for everybody.
  const asked = (page: Page) => cards(page).getByRole('heading', { name: 'oak or pine?' });
  // Both have to see the question before one of them answers, or its going away would prove
  // nothing.
  for (const page of [ann, bob]) {
    await expect
      .poll(async () => {
        if (await asked(page).isVisible()) return true;
        // The cards may stand at another decision. Each round that doesn't see the question moves
        // on by one and answers false, which makes the poll come back.
        await page.getByRole('button', { name: 'Next decision' }).click();
        return false;
      })
      .toBe(true);
  }
  // Bob's answer has to take the card from Ann as well.
  await cards(bob).getByRole('button', { name: /pine/ }).click();
  for (const page of [ann, bob]) await asked(page).waitFor({ state: 'detached' });

  // The programs hold on to the address from their start, so the next backend has to listen on the
  // very same port. It is added to the first options, folder included.
  const port = Number(new URL(backend.address).port);
  await backend.close();
  backend = await startBackend({ ...options, port });

  // An open ticket leads back to its list first.
  await ann.getByRole('button', { name: 'Tickets', exact: true }).click();
  await ann.getByRole('tab', { name: /^Threads/ }).click();
  // The thread was begun under the old backend and has to be there under the new one.
  await ann.getByRole('button', { name: /^Open shelf-paint.md/ }).click();
  const thread = ann.getByRole('region', { name: 'Project work' }).getByRole('log');
  // What leaves the project needs somebody's word.
  await thread.getByRole('button', { name: /^Approve/ }).click();
  await thread.getByText('“Shelf for the paint” is done.').waitFor();
  await thread.getByText('shelf-paint.md', { exact: true }).waitFor();

  // Guests have no entry for the cards, but may look at them.
  await bob.evaluate(() => {
    // Swaps what follows the last slash and keeps the rest: `#/a/b` becomes `#/a/cards`. It runs
    // in Bob's page, so `location` is that of his window.
    location.hash = location.hash.replace(/[^/]+$/, 'cards');
  });
  await bob.getByRole('button', { name: 'List view' }).click();
  const done = bob.getByRole('region', { name: 'Done' });
  await done.getByRole('button', { name: /: Shelf for the paint/ }).waitFor();
});
