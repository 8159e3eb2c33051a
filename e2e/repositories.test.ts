/*
 * Plays two stories in which making a project is interrupted. In the first, the program quits in
 * the middle of the form, goes on to link a repository, and takes a bot's branch through a pull
 * request to its merge, with real git commands in a clone playing the other side. In the second,
 * the program is killed while the backend holds back its answer. Both start the program again on
 * the same home, so whatever comes back was read from disk or from the backend.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { newClone } from '#backend/local/github/testing.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

/**
 * `exact` counts for strings alone: 'Done' doesn't find a longer name that has it inside, while a
 * pattern matches as it is written.
 */
const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first();
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name }).first();

/**
 * Leaves the page in the new server's first channel. Its heading is waited for, as the steps that
 * follow need the server to be there.
 */
async function foundServer(page: Page) {
  await page.keyboard.press('Control+k');
  await page.getByRole('combobox', { name: 'Where would you like to go?' }).fill('>Create or join');
  await page.getByRole('option', { name: 'Create or join a server' }).click();
  await field(page, 'Server name').fill('Rowing');
  await page.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('main').getByRole('heading', { name: 'general', level: 1 }).waitFor();
}

test('a project with a repository, from its first words to a merged pull request', async () => {
  const program = createPerson();
  // Each start gives another page, and the one before it is of no use once the program has quit.
  let { page } = await program.start();
  await page.getByRole('main').waitFor();
  await foundServer(page);
  await button(page, 'New project').click();
  await field(page, 'Project name').fill('A boat');
  await field(page, /^Goal/).fill('It floats');
  await page.getByRole('tab', { name: 'From GitHub' }).click();
  await button(page, 'Open Server settings').click();

  // The program ends on the way, and the draft is still there.
  await program.quit();
  ({ page } = await program.start());
  await button(page, 'New project').click();
  await button(page, 'Open Server settings').click();
  await button(page, 'Connect').click();
  await button(page, 'Connect GitHub').click();
  // The program's `xdg-open` is a script that writes addresses to a file. It runs in a process of
  // its own, so the address may come a little later.
  await expect.poll(() => program.opened().at(-1)).toContain('/github/connect/');
  const body = new URLSearchParams({ organization: 'rowing', repository: 'boat' });
  // Does what a person would do in the browser: answers the page that was opened, and names the
  // organization and the repository.
  await fetch(program.opened().at(-1) ?? '', { method: 'POST', body });
  await page.getByText('rowing · All repositories').waitFor();
  await button(page, 'Done').click();
  // While the dialog is still closing, Escape could go to it instead of to what lies beneath.
  await button(page, 'Done').waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await button(page, 'Select rowing/boat').click();
  // The name and goal were typed before the program quit, and have since outlasted the way through
  // the settings.
  expect(await field(page, 'Project name').inputValue()).toBe('A boat');
  expect(await field(page, /^Goal/).inputValue()).toBe('It floats');
  await button(page, 'Create project').click();
  // A press beside a dialog that still goes is nobody's.
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await page.getByRole('tab', { name: 'Context' }).click();
  await page.getByText('Linked through this server’s GitHub connection').waitFor();

  // The backend that the program started keeps its repositories here, so the test can push to one
  // directly.
  const repository = join(program.userData, 'backend', 'repositories', 'rowing', 'boat.git');
  const clone = newClone(repository);
  // Gives the repository a first commit on `main`, into which the bot's branch is merged later.
  clone.write({ 'README.md': '# Boat\n' });
  clone.git('push', '--quiet', 'origin', 'main');

  await page
    .getByRole('textbox', { name: /^Message/ })
    .first()
    .click();
  // The words after `start` name the thread, and with dashes the branch: `lay the keel` is checked
  // out below as `lay-the-keel`.
  await page.keyboard.type('start lay the keel');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /Open thread lay the keel from the chat/i }).click();
  await button(page, /^Approve: Open a pull request in rowing\/boat/).click();
  await page.getByRole('button', { name: 'Back to threads' }).click();
  await page.getByRole('tab', { name: 'Pull requests' }).click();
  await page
    .locator('[data-pulls]')
    .getByRole('button', { name: /lay the keel/i })
    .click();
  const seen = page.getByRole('region', { name: 'GitHub snapshot' });
  await seen.getByText('Observed current').waitFor();

  // The bot made the branch in the repository, and this clone knows nothing of it before it
  // fetches.
  clone.git('fetch', '--quiet', 'origin');
  clone.git('checkout', '--quiet', 'lay-the-keel');
  clone.write({ 'keel.txt': 'Oak\n' });
  clone.git('push', '--quiet', 'origin', 'lay-the-keel');
  await seen.getByRole('button', { name: 'Refresh from GitHub' }).click();
  // `HEAD` is the commit that was just pushed. Its id can't have been on the page before, so
  // seeing it proves that the refresh brought something new.
  await seen.getByText(clone.git('rev-parse', 'HEAD')).first().waitFor();
  clone.git('checkout', '--quiet', 'main');
  // `main` hasn't moved since the branch began, and git would just move it forward. `--no-ff`
  // makes a true merge commit, and `--no-edit` keeps git from opening an editor.
  clone.git('merge', '--quiet', '--no-ff', '--no-edit', 'lay-the-keel');
  clone.git('push', '--quiet', 'origin', 'main');
  await seen.getByRole('button', { name: 'Refresh from GitHub' }).click();
  await seen.getByText('Merged').waitFor();

  // What may hold keys is shown to the project's people, and lies open nowhere.
  await button(page, 'A boat, project actions').click();
  await page.getByRole('menuitem', { name: 'Project settings' }).click();
  await page.getByRole('tab', { name: 'Environment' }).click();
  await page.getByLabel('Environment variables').fill('KEY=sesame');
  await button(page, 'Add secret').click();
  await page.getByLabel('Value').fill('sesame');
  // The search of the files below would find nothing either if the values had not been saved yet.
  await page.getByText('Saved').waitFor();
  // Once the program has quit, nothing writes to its home any more, and the search reads files
  // that stand still.
  await program.quit();
  expect(filesWith(program.home, 'sesame')).toEqual([]);
  ({ page } = await program.start());
  await button(page, 'A boat, project actions').click();
  await page.getByRole('menuitem', { name: 'Project settings' }).click();
  await page.getByRole('tab', { name: 'Environment' }).click();
  // The other half of the proof: the value was kept, though no file holds it as plain text.
  expect(await page.getByLabel('Environment variables').inputValue()).toBe('KEY=sesame');
});

test('a program that is killed while a project is made finds it again, and makes no second one', async () => {
  // This one runs in the test's own process, so it outlives the killed program and its tables can
  // be read throughout.
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const program = createPerson(backend.address);
  let { page } = await program.start();
  await page.getByRole('main').waitFor();
  await foundServer(page);
  await button(page, 'New project').click();
  await field(page, 'Project name').fill('A boat');
  await field(page, /^Goal/).fill('It floats');
  // Holds back one answer. The project is made all the same, as the count below shows, but the
  // program doesn't hear of it.
  backend.misbehave({ to: 'projects.create', how: 'hold', times: 1 });
  await button(page, 'Create project').click();
  const made = () => backend.tables.channels.filter(({ name }) => name === 'A boat').length;
  await expect.poll(made).toBe(1);
  const stores = () => readFileSync(join(program.userData, 'stores.json'), 'utf8');
  // Both have to be on disk before the kill, or the next start would have nothing to go on from.
  for (const kept of ['wishes', 'new-project']) await expect.poll(stores).toContain(kept);
  const { hash } = new URL(page.url());
  // The shell goes before Chromium, since a living shell would bring a killed Chromium back.
  for (const process of ['starter', 'shell', 'chromium'] as const) program.kill(process);
  await program.quit();

  ({ page } = await program.start());
  await page.getByRole('main').waitFor();
  // Where somebody was is written down a little later, and may be lost.
  await page.evaluate((last) => {
    location.hash = last;
  }, hash);
  await page.getByRole('button', { name: 'Rowing' }).first().waitFor();
  await button(page, 'New project').click();
  expect(await field(page, 'Project name').inputValue()).toBe('A boat');
  expect(await field(page, /^Goal/).inputValue()).toBe('It floats');
  // Pressed a second time for a project that exists already. The count has to stay at one.
  await button(page, 'Create project').click();
  await button(page, 'A boat, project actions').waitFor();
  expect(made()).toBe(1);
});

/** Also as Chromium writes what stood in a page. */
function filesWith(folder: string, text: string): string[] {
  // `sesame` takes 6 bytes in UTF-8 and 12 in UTF-16, with a zero after each letter, so a search
  // for one form misses the other.
  const forms = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name))
    .filter((path) => forms.some((form) => readFileSync(path).includes(form)));
}
