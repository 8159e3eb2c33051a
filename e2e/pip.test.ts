/*
 * Brings two people into one channel and checks that Ann can deny, stop, undo, retry and approve
 * what Pip does by keyboard alone, while Ben sees what comes of it. Each round asks from the
 * composer and then walks back from there to a button. Before the last round ends, the backend is
 * restarted while both programs stay open.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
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

/**
 * Falls back to the text where an element has no label.
 */
const focused = (page: Page) =>
  page.evaluate(() => document.activeElement?.ariaLabel || document.activeElement?.textContent);

/** Goes back from the composer to a button, as somebody without a mouse does. */
async function pressBackAt(page: Page, name: string) {
  await composer(page).focus();
  // A name matches by its beginning, so a longer label will do. If nothing matches, this gives up
  // after 31 presses.
  for (let stops = 0; !(await focused(page))?.startsWith(name); stops++) {
    if (stops > 30) throw new Error(`Tab doesn't lead to "${name}"`);
    await page.keyboard.press('Shift+Tab');
  }
  // A question has to be read before it takes an answer.
  await page.waitForFunction(() => !document.activeElement?.closest('[aria-disabled=true]'));
  await page.keyboard.press('Enter');
}

test('Pip works for somebody without a mouse while another person looks on', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-pip-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  let backend = await startBackend({ folder });
  // Reads the variable only at the end, so it closes the backend that was started last. Vitest
  // runs these hooks in reverse, so the folder is removed after that.
  onTestFinished(() => backend.close());
  const [ann, ben] = await Promise.all([
    openWorkshop(backend.address),
    openWorkshop(backend.address),
  ]);
  const ask = async (text: string) => {
    await composer(ann).focus();
    await ann.keyboard.type(`@pip ${text}`);
    await ann.keyboard.press('Enter');
  };

  await ask('empty the list');
  await ben.getByText(/^Waiting for guest-\d+ or Tomas Brill$/).waitFor();
  // Ben's waiting line is there already, so a button for him would have shown too.
  expect(await ben.getByRole('button', { name: 'Approve' }).count()).toBe(0);
  await pressBackAt(ann, 'Deny');
  await ben.getByText(/^Denied by guest/).waitFor();
  // The button is gone, and its reader is where it was.
  await expect.poll(() => focused(ann)).toBe('Messages');

  await ask('how do we look after the tools?');
  // Part of the answer has arrived, so there is something under way to stop.
  await ben.getByText('Edges.').waitFor();
  await pressBackAt(ann, 'Stop');
  await ben.getByText(/ stopped Pip$/).waitFor();

  await ask('add an adze');
  await ann.getByRole('button', { name: 'Undo changes' }).waitFor();
  await pressBackAt(ann, 'Undo changes');
  await ben.getByText('Changes undone').waitFor();

  await ask('empty the list');
  await ben.getByText(/^Waiting for/).waitFor();
  // The programs hold the old address, so the new backend must take the same port to be found, and
  // the same folder to know the channel's past.
  const port = Number(new URL(backend.address).port);
  await backend.close();
  backend = await startBackend({ folder, port });
  await ann.getByRole('button', { name: 'Try again' }).waitFor();
  await pressBackAt(ann, 'Try again');
  await ann.getByRole('button', { name: 'Approve' }).waitFor();
  await pressBackAt(ann, 'Approve');
  await ben.getByText('The list is empty.').waitFor();
});
