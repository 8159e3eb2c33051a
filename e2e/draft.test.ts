import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

/** From the last letter until the program is killed. */
const KILL_MS = 30;

test('whoever comes back is where they were, with what they were writing', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);

  const open = async () => {
    const { page } = await program.start();
    const field = page.getByRole('textbox', { name: /^Message #/ });
    await field.waitFor();
    return { page, field };
  };
  let { page, field } = await open();
  await page.getByRole('button', { name: 'garden' }).click();
  await page.getByRole('textbox', { name: 'Message #garden' }).click();
  await page.keyboard.type('Half a');
  await page.reload();
  await page.getByText('Half a').waitFor();
  await field.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' word');
  // The program ends before the page comes to anything else.
  await page.evaluate(() =>
    setTimeout(() => {
      const end = performance.now() + 1_000;
      while (performance.now() < end);
    }),
  );
  await program.quit();
  ({ page, field } = await open());
  await page.getByText('Half a word').waitFor();
});

test('what is written for a project is there after the program was killed, also without a network', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);
  const openTickets = async () => {
    const { page } = await program.start();
    await page.getByRole('button', { name: 'Repair café, March', exact: true }).click();
    await page.getByRole('tab', { name: 'Tickets' }).click();
    return page;
  };
  const kept = () => readFileSync(join(program.userData, 'stores.json'), 'utf8');

  const keptInCards = () =>
    [...kept().matchAll(/card:[^"\\]*\\*":\s*\\*"([^"\\]*)/g)]
      .map(([, state = '']) => Buffer.from(state, 'base64'))
      .join();

  let page = await openTickets();
  await page.getByRole('button', { name: 'New ticket' }).click();
  await page.getByRole('textbox', { name: 'Title' }).fill('Half a ticket');
  await expect.poll(kept).toContain('Half a ticket');
  program.kill('shell');
  program.kill('chromium');

  page = await openTickets();
  await page.getByRole('button', { name: 'New ticket' }).click();
  expect(await page.getByRole('textbox', { name: 'Title' }).inputValue()).toBe('Half a ticket');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await page.getByRole('button', { name: /^REP-\d+ Umbrellas/ }).click();
  const description = page.getByRole('textbox', { name: 'Description' });
  await description.waitFor();
  await backend.goDown();
  await description.press('Control+End');
  await page.keyboard.type(' Two are mine.');
  // Its first letters are there before the rest.
  await expect.poll(keptInCards).toContain('Two are mine.');
  program.kill('shell');
  program.kill('chromium');

  await backend.comeBack();
  await program.start();
  const arrived = () =>
    [...backend.tables.cardTexts.values()].map(({ state }) => Buffer.from(state, 'base64')).join();
  await expect.poll(arrived, { timeout: 60_000 }).toContain('Two are mine.');
});

test('the last letter before a kill is there after the start, whoever was killed', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);
  const endings: Record<string, () => unknown> = {
    page: () => program.kill('helpers'),
    shell: () => program.kill('shell'),
    program() {
      program.kill('shell');
      program.kill('chromium');
    },
  };

  let written = '';
  let { page } = await program.start();
  const field = () => page.getByRole('textbox', { name: /^Message #/ });
  for (const [what, end] of Object.entries(endings)) {
    const words = `The ${what} ended.`;
    await field().press('Control+End');
    await page.keyboard.type(words);
    written += words;
    await wait(KILL_MS);
    end();
    ({ page } = await (what === 'page' ? program.reach() : program.start()));
    await field().waitFor();
    expect(await field().innerText()).toBe(written);
  }
});
