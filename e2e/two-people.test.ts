import type { Page } from 'playwright-core';
import { onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name }).first();

const member = (page: Page, name: string) =>
  page.getByRole('complementary', { name: 'Members' }).getByRole('button', { name });

/** By the quick switcher. `kind` is what narrows it: "@" for people, "*" for servers, ">" for actions. */
async function find(page: Page, kind: '@' | '*' | '>', name: string) {
  await page.keyboard.press('Control+k');
  await page
    .getByRole('dialog')
    .getByRole('combobox')
    .fill(kind + name);
  await page.getByRole('option', { name }).first().click();
}

async function changeName(page: Page, name: string) {
  await find(page, '>', 'Edit profile');
  await field(page, 'Display name').fill(name);
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
}

test('two newcomers meet, talk, and one follows the other into a server of their own', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  async function open(program: ReturnType<typeof createPerson>) {
    const { page } = await program.start();
    page.setDefaultTimeout(20_000);
    await page.getByRole('main').waitFor();
    return page;
  }
  const [annsProgram, bobsProgram] = [createPerson(backend.address), createPerson(backend.address)];
  const ann = await open(annsProgram);
  let bob = await open(bobsProgram);

  // Each is on the other's screen, under the name that they have just taken.
  await changeName(ann, 'Ann');
  await changeName(bob, 'Bob');
  await member(ann, 'Bob').click();
  await button(ann, /^Message @/).click();
  await field(ann, /^Message/).fill('Hello Bob!');
  await ann.keyboard.press('Enter');
  await find(bob, '@', 'Ann');
  await bob.getByText('Hello Bob!').waitFor();

  await find(ann, '>', 'Create or join a server');
  await field(ann, 'Server name').fill('Rowing');
  await ann.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  await button(ann, 'Rowing').waitFor();
  await find(ann, '>', 'Invite people to Rowing');
  const link = await field(ann, 'Invite link').inputValue();
  await ann.keyboard.press('Escape');

  await find(bob, '>', 'Create or join a server');
  await bob.getByRole('tab', { name: 'Join' }).click();
  await field(bob, 'Invite link or code').fill(link);
  await bob.getByRole('dialog').getByRole('button', { name: 'Join', exact: true }).click();
  await button(bob, 'Rowing').waitFor();
  await member(ann, 'Bob').waitFor();

  await bobsProgram.quit();
  bob = await open(bobsProgram);
  for (const name of ['Rowing', 'Harbour Lane Workshop']) {
    await find(bob, '*', name);
    await button(bob, name).click();
    await bob.getByRole('menuitem', { name: 'Leave server' }).click();
    await bob.getByRole('alertdialog').getByRole('button', { name: 'Leave server' }).click();
    await bob.getByRole('alertdialog').waitFor({ state: 'detached' });
  }
  await bob.getByRole('heading', { name: 'Welcome, Bob' }).waitFor();
  await field(bob, 'Got an invite? Paste it here').fill(link);
  await bob.keyboard.press('Enter');
  await button(bob, 'Rowing').waitFor();
});
