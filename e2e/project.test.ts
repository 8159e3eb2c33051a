/*
 * Lets two programs share one local backend and one project, and drives both windows as two people
 * would. The backend runs inside the test, on a folder and a port that outlive it, so it can be
 * ended and started again while both windows stay open. Ann writes the list and finds somebody for
 * a ticket, Bob answers the question that comes of it, and what one does has to show at the other.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

const PROJECT = 'Cold frame for the yard';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const work = (page: Page) => page.getByRole('region', { name: 'Project work' });
const chat = (page: Page) => page.getByRole('region', { name: 'Project chat' });
/**
 * The number is left open, so the order in which tickets were made doesn't matter. The title goes
 * into the pattern as it is, and must hold no character that means something there.
 */
const row = (page: Page, title: string) => button(page, new RegExp(`^COL-\\d+ ${title}$`));

/** Ann and Bob in a project, whose backend can end in the middle of everything. */
async function openProject() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-project-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // The clean-up below reads this variable when the test ends, and so closes whichever backend
  // runs last.
  let backend = await startBackend({ folder, test: true });
  onTestFinished(() => backend.close());
  const port = Number(new URL(backend.address).port);
  const [ann, bob] = await Promise.all(
    ['ann', 'bob'].map(async () => {
      const { page } = await createPerson(backend.address).start();
      await page.getByRole('main').waitFor();
      await button(page, PROJECT).click();
      await chat(page).waitFor();
      return page;
    }),
  );
  if (!ann || !bob) throw new Error('Nobody came');
  return {
    ann,
    bob,
    async endAndStart() {
      // The old one has to be gone first, as the new one takes the same folder and the same port.
      // Both programs were given the address at their start and know no other.
      await backend.close();
      backend = await startBackend({ folder, port, test: true });
    },
  };
}

/** Each line is typed, and all of them sent together. */
async function say(page: Page, ...lines: string[]) {
  for (const [index, line] of lines.entries()) {
    // Enter alone would send. Two lines give: first line, Shift+Enter, second line, Enter.
    if (index) await page.keyboard.press('Shift+Enter');
    await page.keyboard.type(line);
  }
  await page.keyboard.press('Enter');
}

test('two people and their bots bring a list to its end, though the program ends in between', async () => {
  const { ann, bob, endAndStart } = await openProject();
  await work(ann).getByRole('button', { name: 'Create project overview' }).click();
  await chat(ann).getByRole('textbox', { name: 'Message the coordinator' }).click();
  await say(ann, '- Oil the hinges', '- Wood for the lid');
  await work(ann).getByRole('tab', { name: 'Tickets' }).click();
  await row(ann, 'Wood for the lid').click();
  await work(ann).getByRole('textbox', { name: 'Description' }).click();
  for (const line of ['measure the frame', 'oak or pine?', 'cut it']) {
    await ann.keyboard.type(line);
    await ann.keyboard.press('Enter');
  }
  await ann.reload();
  // After the reload, the text has to come from what was kept, no longer from the field it was
  // typed into.
  await work(ann).getByText('oak or pine?').waitFor();
  await button(ann, 'Tickets').click();

  // Whoever coordinates finds somebody for it.
  await button(ann, /^Assignee for COL-\d+: Unassigned$/).waitFor();
  // The list has two tickets. One step up from the title's button is what holds this ticket's own
  // assignee.
  const assignee = row(ann, 'Wood for the lid').locator('xpath=..');
  await assignee.getByRole('button', { name: /^Assignee/ }).click();
  await ann.getByRole('menuitemradio').last().click();

  const question = (page: Page) => chat(page).getByText('oak or pine?');
  await Promise.all([question(ann).waitFor(), question(bob).waitFor()]);
  await endAndStart();
  // Asked before the restart and answered after it. Neither page is reloaded, so both have to find
  // the new backend by themselves.
  await chat(bob).getByRole('button', { name: /oak/ }).click();
  for (const page of [ann, bob]) await question(page).waitFor({ state: 'detached' });

  await work(bob).getByRole('tab', { name: 'Threads' }).click();
  await work(bob).getByText('wood-lid.md').first().waitFor();
  await work(ann)
    .getByRole('button', { name: /^Status for COL-\d+: Done/ })
    .waitFor();
});
