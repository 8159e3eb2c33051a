/*
 * Lets the bot Pip work people's own windows on a written order, and checks what they are asked,
 * what changes and what is left afterwards. An order goes out as a message, the person agrees in
 * an alert dialog, and the window carries out the steps while the backend keeps track of the call.
 * Each test starts its own backend and goes for one awkward case: undoing, a reload, two windows
 * of one person, or a lost network.
 */
import { cpSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

/**
 * Starts a program for a new person on each call, so two calls give two people in the same
 * channel. It returns once the composer is there, which tell needs.
 */
async function openWorkshop(backend: string): Promise<Page> {
  const { page } = await createPerson(backend).start();
  await page.getByText('workshop', { exact: true }).first().click();
  await composer(page).waitFor();
  return page;
}

const composer = (page: Page) => page.getByRole('textbox', { name: 'Message #workshop' });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * The order is inserted in one go instead of key by key. Escape comes before Enter so that a list
 * of suggestions opened by the @ can't take the Enter for itself.
 */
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
  // One agreement covers the whole order: no further question may be left open after its three
  // changes.
  expect(await asks.count()).toBe(0);

  // Pressed in the channel, Undo only points to Settings. The one pressed there does the work, and
  // its disappearance shows that it is done. The switches are read just once, without waiting for
  // a value, so they must not be read earlier.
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
  // The clock is worked out on each reading, so raising later moves the backend's time on without
  // any waiting.
  const backend = await startBackend({ test: true, now: () => Date.now() + later });
  onTestFinished(() => backend.close());
  const ann = await openWorkshop(backend.address);
  await tell(ann, 'press "Settings" and press "Sign out"');
  await button(ann, 'Go ahead').click();
  // Signing out is asked about separately, even after the first agreement. The reload comes while
  // this question is open, so the call is left unfinished.
  await ann.getByRole('alertdialog').getByText('Signs you out').waitFor();
  await ann.reload();
  await composer(ann).waitFor();
  // Moves the clock on by 91 seconds, but only once the page is back. The reloaded window has thus
  // had its chance to take up the call again, and must not have done so.
  later = 91_000;
  await ann.getByText('Their window closed while it worked on this').waitFor();
  expect(await ann.getByRole('alertdialog').count()).toBe(0);
});

async function foundServer(page: Page, name: string) {
  await page.keyboard.press('Control+k');
  await page
    .getByRole('combobox', { name: 'Where would you like to go?' })
    .fill('>Create or join a server');
  await page.getByRole('option', { name: 'Create or join a server' }).click();
  await page.getByRole('textbox', { name: 'Server name' }).fill(name);
  await page.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  await page.getByRole('textbox', { name: 'Message #general' }).waitFor();
}

test('a lent screen is worked once, in the window in use, wherever its owner is meanwhile', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(() => backend.close());
  const computer = createPerson(backend.address);
  const laptop = createPerson(backend.address);
  const first = (await computer.start()).page;
  await first.getByText('workshop', { exact: true }).first().click();
  await button(first, 'Members').waitFor();
  // The last account in the table belongs to the person just started. It is taken now because
  // Ann's account is added later.
  const [owner] = [...backend.tables.accounts.values()].slice(-1);
  await first.getByRole('complementary', { name: 'Members' }).getByText('Pip').click();
  await button(first, 'Lend my screen').click();
  await first.getByRole('button', { name: /^Take back my screen/ }).waitFor();
  await first.keyboard.press('Escape');
  await foundServer(first, 'Rowing');
  // The program has to quit before its folder is copied, so that nothing is still being written.
  await computer.quit();
  // A copy of the program's data is signed in as the same person.
  cpSync(computer.userData, laptop.userData, { recursive: true });
  // Promise.all keeps the order of the list, so the computer is the used window and the laptop the
  // other, whichever is ready first.
  const [used, other] = await Promise.all(
    [computer, laptop].map(async (program) => {
      const { page } = await program.start();
      // Where they were, though it has only just ended.
      await page.getByRole('textbox', { name: 'Message #general' }).waitFor();
      return page;
    }),
  );
  if (!used || !other) throw new Error('No windows');
  await other.evaluate(() => {
    // Both windows could claim the focus here. This one now denies it, so the order has to go to
    // the other.
    document.hasFocus = () => false;
  });

  const ann = await openWorkshop(backend.address);
  await tell(ann, `on ${owner?.name}'s screen set "Message #general" to "Rowed" then press "Send"`);
  await button(used, 'Go ahead').click();
  await ann.getByText('Done.', { exact: true }).waitFor();
  // Looks for a double: had both windows worked the order, there would be two messages. The other
  // window's composer must have stayed empty as well.
  expect(backend.tables.messages.filter(({ text }) => text === 'Rowed')).toHaveLength(1);
  const written = await other.getByRole('textbox', { name: 'Message #general' }).textContent();
  expect(written?.trim()).toBe('');
});

/** Of the page alone: what adds the token to its requests may be asleep, and would never answer. */
async function networkOf(page: Page) {
  const session = await page.context().newCDPSession(page);
  // No added latency, and -1 for no limit on speed, so offline is the only thing that changes.
  const speed = { latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
  return (offline: boolean) =>
    session.send('Network.emulateNetworkConditions', { offline, ...speed });
}

test('while the network is gone, a call goes on, and is done and answered once', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(() => backend.close());
  const ann = await openWorkshop(backend.address);
  await tell(ann, 'set "Message #workshop" to "Once" then press "Send"');
  const asks = ann.getByRole('alertdialog');
  await asks.getByText('wants to use your screen').waitFor();
  const setOffline = await networkOf(ann);
  await setOffline(true);
  // Both agreements, to using the screen and to sending the message, are given while offline. The
  // dialog has to close all the same, so the steps can't depend on an answer from the backend.
  await button(ann, 'Go ahead').click();
  await asks.getByText('Sends this message as you').waitFor();
  await button(ann, 'Go ahead').click();
  await asks.waitFor({ state: 'detached' });
  await setOffline(false);
  await ann.getByText('Done.', { exact: true }).waitFor();
  await expect
    .poll(() => backend.tables.messages.filter(({ text }) => text === 'Once').length)
    .toBe(1);
});
