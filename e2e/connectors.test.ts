import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createPerson } from '#e2e/plenora.ts';

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).first();

async function find(page: Page, name: string) {
  await page.keyboard.press('Control+k');
  const search = page.getByRole('combobox', { name: 'Where would you like to go?' });
  await search.fill(`>${name}`);
  await page.getByRole('option', { name }).first().click();
  await search.waitFor({ state: 'detached' });
}

async function write(page: Page, text: string) {
  await page
    .getByRole('textbox', { name: /^Message/ })
    .first()
    .click();
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

test('the list of tools is connected for a server, and a bot uses it by its command', async () => {
  const program = createPerson();
  const { page } = await program.start();
  await page.getByRole('main').waitFor();
  await find(page, 'Create or join a server');
  await page.getByRole('textbox', { name: 'Server name' }).fill('Rowing');
  await page.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('main').getByRole('heading', { name: 'general', level: 1 }).waitFor();

  await find(page, 'Server settings');
  await button(page, 'Connections').click();
  await button(page, 'Add connector').click();
  await button(page, 'Add Tool list').click();
  await expect.poll(() => program.opened().at(-1)).toContain('/tools/sign-in?');
  const agreed = await fetch(program.opened().at(-1) ?? '', { method: 'POST' });
  expect(await agreed.text()).toContain('Connected');
  await page.getByText('5 tools · /global:tool-list').waitFor();
  await page.keyboard.press('Escape');

  await write(page, '/bot Keep our notes');
  await page.getByText('Keep our notes').first().waitFor();
  await write(page, '/global:tool-list find_tool cordless');
  await page.getByText('Cordless drill: free, cupboard B').last().waitFor();
});
