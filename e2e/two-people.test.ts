/*
 * Drives several programs against one local backend through what people see: roles, labels and
 * headings. The first test follows two newcomers from a new name over a direct message to a server
 * that one founds and the other joins, leaves and joins again. The second signs one person in on
 * two computers and checks that both windows follow when a channel or server is taken from them.
 * The helpers wait for a visible result where the next step depends on it, so their order matters.
 */
import { cpSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

/**
 * A plain string matches any part of the name here, whatever its case, and the first hit in the
 * page is taken. Pass a pattern where that is too loose, as with /^Message @/.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name }).first();

const title = (page: Page, name: string) =>
  page.getByRole('main').getByRole('heading', { name, exact: true, level: 1 });

/** By the menu of the open channel. */
async function change(page: Page, entry: string) {
  // A notice may lie over it, which stays for as long as the pointer rests there.
  await button(page, 'Channel options').press('Enter');
  await page.getByRole('menuitem', { name: entry }).click();
}

const member = (page: Page, name: string) =>
  page.getByRole('complementary', { name: 'Members' }).getByRole('button', { name });

/** By the quick switcher. `kind` is what narrows it: "@" for people, "*" for servers, "#" for channels, ">" for actions. */
async function find(page: Page, kind: '@' | '*' | '#' | '>', name: string) {
  // The switcher is opened by its keys, so it works from whatever channel or server the page
  // shows.
  await page.keyboard.press('Control+k');
  const search = page.getByRole('combobox', { name: 'Where would you like to go?' });
  // For "#" and "ropes" this types "#ropes", while the option is then looked up by "ropes" alone.
  await search.fill(kind + name);
  await page.getByRole('option', { name }).first().click();
  // While it fades, a press is taken for a second one on it.
  await search.waitFor({ state: 'detached' });
}

/**
 * Gives a function that makes one more person on the same backend; people from one world can meet.
 * It has to be called inside a running test, since it registers the closing of the backend there.
 */
async function startWorld() {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  return () => createPerson(backend.address);
}

async function open(program: ReturnType<typeof createPerson>) {
  const { page } = await program.start();
  await page.getByRole('main').waitFor();
  return page;
}

/** Gives the link that leads in. */
async function foundRowing(page: Page) {
  await find(page, '>', 'Create or join a server');
  await field(page, 'Server name').fill('Rowing');
  await page.getByRole('dialog').getByRole('button', { name: 'Create', exact: true }).click();
  // The server has to exist in the page before the switcher can offer the action that bears its
  // name.
  await button(page, 'Rowing').waitFor();
  await find(page, '>', 'Invite people to Rowing');
  const link = await field(page, 'Invite link').inputValue();
  await page.keyboard.press('Escape');
  return link;
}

async function join(page: Page, link: string) {
  await find(page, '>', 'Create or join a server');
  await page.getByRole('tab', { name: 'Join' }).click();
  await field(page, 'Invite link or code').fill(link);
  await page.getByRole('dialog').getByRole('button', { name: 'Join', exact: true }).click();
  // The server's button is the sign that joining is through; callers go on to open or leave the
  // server at once.
  await button(page, 'Rowing').waitFor();
}

async function leave(page: Page, server: string) {
  // The server is opened first, and its name is then a button that opens the menu with the entry
  // to leave.
  await find(page, '*', server);
  await button(page, server).click();
  await page.getByRole('menuitem', { name: 'Leave server' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Leave server' }).click();
  // Until the question is gone it lies over the page and would catch what the caller does next.
  await page.getByRole('alertdialog').waitFor({ state: 'detached' });
}

async function changeName(page: Page, name: string) {
  await find(page, '>', 'Edit profile');
  await field(page, 'Display name').fill(name);
  await page.keyboard.press('Enter');
  // Enter hands in the name, Escape then closes what is still open, so that the next keys reach
  // the page.
  await page.keyboard.press('Escape');
}

test('two newcomers meet, talk, and one follows the other into a server of their own', async () => {
  const createComputer = await startWorld();
  const bobsComputer = createComputer();
  const ann = await open(createComputer());
  let bob = await open(bobsComputer);

  // Each is on the other's screen, under the name that they have just taken.
  await changeName(ann, 'Ann');
  await changeName(bob, 'Bob');
  await member(ann, 'Bob').click();
  await button(ann, /^Message @/).click();
  await field(ann, 'Message @Bob').fill('Hello Bob!');
  await ann.keyboard.press('Enter');
  await find(bob, '@', 'Ann');
  await bob.getByText('Hello Bob!').waitFor();

  const link = await foundRowing(ann);
  await find(ann, '@', 'Bob');
  await field(ann, 'Message @Bob').fill(`Come along: ${link}`);
  await ann.keyboard.press('Enter');
  // The bare link in Ann's message has to show up as an invitation with her name. Bob's page still
  // has their conversation open from the step before.
  await bob.getByText('Ann invites you to join.').waitFor();
  await join(bob, link);
  await find(ann, '*', 'Rowing');
  await member(ann, 'Bob').waitFor();

  await bobsComputer.quit();
  // The old page died with the program, hence the new one under the same name. That Bob can leave
  // Rowing next shows that his account and membership outlast a restart.
  bob = await open(bobsComputer);
  await leave(bob, 'Rowing');
  await leave(bob, 'Harbour Lane Workshop');
  await bob.getByRole('heading', { name: 'Welcome, Bob' }).waitFor();
  // The same link has to work a second time, for somebody who has joined by it and left, and from
  // the welcome page of a person without a server.
  await field(bob, 'Got an invite? Paste it here').fill(link);
  await bob.keyboard.press('Enter');
  await button(bob, 'Rowing').waitFor();
});

test("what happens to the open channel and server shows in each of a person's windows", async () => {
  const createComputer = await startWorld();
  const [bobsComputer, bobsLaptop] = [createComputer(), createComputer()];
  const ann = await open(createComputer());
  const link = await foundRowing(ann);
  for (const name of ['boats', 'oars', 'ropes']) {
    await find(ann, '>', 'Create a channel');
    await field(ann, 'Create channel').fill(name);
    await ann.keyboard.press('Enter');
    await title(ann, name).waitFor();
  }

  await join(await open(bobsComputer), link);
  // The copy is taken from a program that has ended, so that nothing writes to the folder
  // meanwhile.
  await bobsComputer.quit();
  // A copy of the program's data is signed in as the same person.
  cpSync(bobsComputer.userData, bobsLaptop.userData, { recursive: true });
  const windows = [await open(bobsComputer), await open(bobsLaptop)];
  const bob = windows[0] as Page;
  // Acts in both windows at the same time and fails when one of them does; a notice that goes away
  // again is thus awaited in both from the start.
  const inBoth = (act: (page: Page) => Promise<unknown>) => Promise.all(windows.map(act));
  const notice = (text: string) => inBoth((page) => page.getByText(text).first().waitFor());
  const openBoth = (name: string) => inBoth((page) => find(page, '#', name));

  await find(bob, '#', 'ropes');
  // Never sent: the draft has to outlast the loss of two other channels and of a server, and is
  // looked for further down.
  await field(bob, 'Message #ropes').fill('Half a knot');

  await openBoth('boats');
  await find(ann, '#', 'boats');
  await change(ann, 'Rename channel');
  await field(ann, 'Rename channel').fill('ships');
  await ann.keyboard.press('Enter');
  await inBoth((page) => title(page, 'ships').waitFor());

  // Saved without choosing anybody, so Bob loses sight of the channel that both his windows have
  // open. They must say so under its new name and move on to another channel.
  await change(ann, 'Who can see this');
  await ann.getByText('Chosen people').click();
  await button(ann, 'Save').click();
  await notice('#ships is gone: it was deleted or made private');
  await inBoth((page) => title(page, 'general').waitFor());

  await openBoth('oars');
  await find(ann, '#', 'oars');
  await change(ann, 'Delete channel');
  // The button wants to be held: the delay keeps the mouse down for 1.5 seconds between press and
  // release.
  await button(ann, 'Hold to delete channel').click({ delay: 1_500 });
  await notice('#oars is gone: it was deleted or made private');
  await inBoth((page) => title(page, 'general').waitFor());
  await title(ann, 'general').waitFor();

  await leave(bob, 'Harbour Lane Workshop');
  await inBoth((page) => title(page, 'general').waitFor());
  await find(bob, '#', 'ropes');
  await bob.getByText('Half a knot').waitFor();

  await find(ann, '>', 'Show members');
  await button(ann, /^Moderate /).click();
  await ann.getByRole('menuitem', { name: /^Remove/ }).click();
  await ann.getByRole('alertdialog').getByRole('button', { name: 'Remove' }).click();
  await notice("You're no longer in Rowing");
  await inBoth((page) => page.getByRole('heading', { name: /^Welcome/ }).waitFor());
  for (const page of [ann, bob]) {
    // Bob left that server of his own will, so the words for a removal must not appear. The count
    // doesn't wait; it looks at the page as it stands after the last notice.
    expect(await page.getByText("You're no longer in Harbour Lane Workshop").count()).toBe(0);
  }
});
