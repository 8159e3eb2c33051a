import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

async function openWorkshop(backend: string): Promise<Page> {
  const { page } = await createPerson(backend).start();
  await page.getByText('workshop', { exact: true }).first().click();
  await composer(page).waitFor();
  return page;
}

const composer = (page: Page) => page.getByRole('textbox', { name: 'Message #workshop' });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function tell(page: Page, order: string) {
  await composer(page).click();
  await page.keyboard.insertText(`@pip ${order}`);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Enter');
}

const openPage = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Settings' }).getByRole('button', { name }).click();

test('Pip changes settings on two pages and leaves for another channel, and all of it is undone', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(() => backend.close());
  const [ann, ben] = await Promise.all([
    openWorkshop(backend.address),
    openWorkshop(backend.address),
  ]);
  await tell(
    ann,
    'press "Members", then press "Members", press "Settings", press "Appearance", turn "Reduce motion" on, ' +
      'turn "Show member list" off, press "Desktop app", turn "Keep running when closed" off, ' +
      'press "Close" and press "general"',
  );
  const asks = ann.getByRole('alertdialog');
  await button(ann, 'Go ahead').click();
  await asks.waitFor({ state: 'detached' });
  // Whoever looks at the same channel sees where it works.
  await ben.locator('[data-slot=presence-cursors]', { hasText: 'Pip' }).waitFor();
  await ann.getByRole('textbox', { name: 'Message #general' }).waitFor();
  await ann.getByText('Pip changed 3 things on your screen').waitFor();
  expect(await asks.count()).toBe(0);

  await button(ann, 'Undo').click();
  await ann.getByText('Open Settings to undo this').waitFor();
  await button(ann, 'Settings').click();
  await button(ann, 'Undo').click();
  await button(ann, 'Undo').waitFor({ state: 'detached' });
  const isOn = (name: string) => ann.getByRole('switch', { name }).getAttribute('aria-checked');
  await openPage(ann, 'Appearance');
  expect([await isOn('Reduce motion'), await isOn('Show member list')]).toEqual(['false', 'true']);
  await openPage(ann, 'Desktop app');
  expect(await isOn('Keep running when closed')).toBe('true');
});

test('a window that is loaded again leaves its call alone, and the reply ends', async () => {
  let later = 0;
  const backend = await startBackend({ test: true, now: () => Date.now() + later });
  onTestFinished(() => backend.close());
  const ann = await openWorkshop(backend.address);
  await tell(ann, 'press "Settings" and press "Sign out"');
  await button(ann, 'Go ahead').click();
  await ann.getByRole('alertdialog').getByText('Signs you out').waitFor();
  await ann.reload();
  await composer(ann).waitFor();
  later = 91_000;
  await ann.getByText('Their window closed while it worked on this').waitFor();
  expect(await ann.getByRole('alertdialog').count()).toBe(0);
});
