/*
 * Takes one person through the life of an account: joining as a guest, coming back by password,
 * mailed code and browser, losing the session, and deleting the account. Then a second person
 * signs up. All tests share one backend, one program and one page, and run in order, each starting
 * from the screen and account the previous one left. The address and passwords set early on are
 * therefore needed again later. Mails from the backend queue up in an array, and the tests take
 * their codes from it.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { createHome, createProgram } from '#e2e/plenora.ts';
import { createRpc } from '#realtime/rpc.ts';

/**
 * Cleanups, pushed as soon as each resource exists. They run in reverse, one after the other, so
 * the program has quit before its backend closes and its home folder is removed.
 */
const ends: (() => unknown)[] = [];
const mails: string[] = [];
let backend: LocalBackend;
let program: ReturnType<typeof createProgram>;
let page: Page;

beforeAll(async () => {
  const home = createHome();
  ends.push(home.remove);
  backend = await startBackend({ test: true, mail: (_, text) => mails.push(text) });
  ends.push(backend.close);
  program = createProgram(home.folder, {
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    PLENORA_BACKEND: backend.address,
  });
  ends.push(program.quit);
  ({ page } = await program.start());
});

afterAll(async () => {
  for (const end of ends.reverse()) await end();
});

const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * Takes the oldest mail off the queue, so each mail is read once and the next call waits for a new
 * one. Without the shift, the reset would be given the code from the sign-up.
 */
async function mailedCode() {
  await expect.poll(() => mails.length).toBeGreaterThan(0);
  return /\d{6}/.exec(mails.shift() ?? '')?.[0] ?? '';
}

async function signOut() {
  await button('Settings').click();
  await button('Sign out').click();
  await field('Email').waitFor();
}

/**
 * Filling a field focuses it, so Enter goes to the last one named and sends its form. With no
 * pairs at all, it would go to whatever has the focus.
 */
async function submit(...texts: [name: string, text: string][]) {
  for (const [name, text] of texts) await field(name).fill(text);
  await page.keyboard.press('Enter');
}

/**
 * Counts instead of finding, because a repeated request that made a second account would show up
 * here as 2.
 */
const accountsOf = (email: string) =>
  backend.tables.accounts.filter((account) => account.email === email).length;

test('a guest joins a public server by one press, though answers get lost on the way', async () => {
  await button('Harbour Lane Workshop').waitFor();
  const findServers = () =>
    page.evaluate(() => {
      // Changing only the hash adds a step to the history without loading the page again, and Back
      // has to lead from there to the garden channel.
      location.hash = '/servers';
    });
  await button('garden').click();
  await findServers();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await page.getByRole('heading', { name: 'garden', level: 1 }).waitFor();
  await findServers();
  await button('Join Saltmarsh Birdwatch').click();

  // Whoever turns back finds everything as it was.
  await button('Not now').click();
  await button('Join Saltmarsh Birdwatch').click();

  // Has to be set before the form is sent. It applies to one request, so the second Enter gets
  // through with the fields still filled in.
  backend.misbehave({ to: '/api/claim', how: 'drop', times: 1 });
  await submit(
    ['Email', 'lena@example.com'],
    ['Username', 'Lena Brandt'],
    ['Password', 'correct horse'],
  );
  await page.getByRole('alert').getByText("Can't reach Plenora.").waitFor();
  await page.keyboard.press('Enter');

  await button('Send code').click();
  // The code may be mailed before the answer is here, and until then nothing can be sent.
  await page.getByText('We sent a code to').waitFor();
  await page.keyboard.type(await mailedCode());
  await page.keyboard.press('Enter');
  await button('Accept and join').waitFor();
  // No alert is awaited this time: a single press has to be enough, although the first try at
  // joining goes wrong.
  backend.misbehave({ to: 'servers.join', how: 'drop', times: 1 });
  await button('Accept and join').click();
  await button('Saltmarsh Birdwatch').waitFor();
  expect(accountsOf('lena@example.com')).toBe(1);
});

test('they come back by their password, a mailed code, and through the browser', async () => {
  // What adds the token to requests sleeps by then, and wakes for the next one.
  await expect.poll(program.extensionRuns).toBe(false);
  await signOut();
  expect(await field('Email').inputValue()).toBe('lena@example.com');
  await submit(['Password', 'wrong']);
  await page.getByRole('alert').getByText("That email and password don't match.").waitFor();
  // It says nothing about the next step.
  await button('Forgot password?').click();
  await button('I have a code').click();
  await field('New password').waitFor();
  // count() doesn't wait, so the new form has to be there first. Otherwise the old alert could
  // still be counted.
  expect(await page.getByText("don't match").count()).toBe(0);
  await button('Back to sign in').click();
  await submit(['Password', 'correct horse']);
  await button('Settings').waitFor();
  await page.locator('footer').getByText('Lena Brandt').waitFor();

  await signOut();
  await button('Forgot password?').click();
  await button('Email me a code').click();
  // The password is set, but the way in fails: the same code then leads in all the same.
  backend.misbehave({
    to: '/api/auth/sign-in/email',
    how: { status: 503, code: 'BUSY' },
    times: 1,
  });
  await submit(['Reset code', await mailedCode()], ['New password', 'battery staple']);
  await page.getByRole('alert').getByText("Can't reach Plenora.").waitFor();
  await page.keyboard.press('Enter');
  await button('Settings').waitFor();

  await signOut();
  // Also forgets the remembered address, so when the form shows it further down, it can only have
  // come from signing in through the browser.
  await page.evaluate(() => localStorage.clear());
  await button('Continue with Discord').click();
  await expect.poll(() => program.opened().at(-1)).toContain('/sign-in/discord');
  const answer = await fetch(program.opened().at(-1) ?? '', {
    method: 'POST',
    body: new URLSearchParams({ email: 'lena@example.com', password: 'battery staple' }),
  });
  // In the page's HTML each & is written as &#38; and has to be turned back: x?a=1&#38;b=2 becomes
  // x?a=1&b=2. Left alone, its # would cut off the rest as a fragment.
  const link = /plenora:\/\/signed-in[^"]*/.exec(await answer.text())?.[0] ?? '';
  await program.startAgain(link.replaceAll('&#38;', '&'));
  await page.locator('footer').getByText('Lena Brandt').waitFor();
  // They haven't typed it here, and find it all the same when they come back.
  await signOut();
  await expect.poll(() => field('Email').inputValue()).toBe('lena@example.com');
  await submit(['Password', 'battery staple']);
  await page.locator('footer').getByText('Lena Brandt').waitFor();
});

test('whose session is ended elsewhere finds the form, and joins by the invite they came with', async () => {
  const bob = backend.newPerson('bob');
  const asBob = createRpc({ baseUrl: bob.address });
  const { serverId } = await asBob.servers.create({ name: 'Rowing on Thursdays' });
  const code = await asBob.invites.create({ serverId, maxUses: 1 });
  await page.evaluate((path) => {
    location.hash = path;
  }, `/invite/${code}`);
  await page.getByRole('heading', { name: 'Rowing on Thursdays' }).waitFor();

  // As when the password is reset on another device.
  for (const [hash] of backend.tables.sessions) backend.tables.sessions.delete(hash);
  // Comes after the sessions are deleted. The other way round, the window could connect again
  // while its session still existed.
  backend.closeLines();
  await page.getByRole('heading', { name: 'Join Rowing on Thursdays' }).waitFor();
  await submit(['Password', 'battery staple']);
  await button('Rowing on Thursdays').waitFor();
});

test('a deleted account leaves the form without its address', async () => {
  await button('Settings').click();
  await button('Delete account').click();
  await field('Password').fill('battery staple');
  // Small letters and a trailing space have to be accepted as confirmation too.
  await field('Type DELETE to confirm').fill('delete ');
  // It waits until it is known what the account asks for.
  await page.getByRole('dialog').locator('[type=submit]').click();
  await page.getByRole('heading', { name: 'Welcome to Plenora' }).waitFor();
  // Signing out keeps the address in the form, but deleting the account must not.
  expect(await field('Email').inputValue()).toBe('');
  expect(accountsOf('lena@example.com')).toBe(0);
});

test('a new account has its name as it was typed, and is there once though the answer got lost', async () => {
  await button('Create an account').click();
  backend.misbehave({ to: '/api/auth/sign-up/email', how: 'drop', times: 1 });
  await submit(
    ['Email', 'zoe@example.com'],
    ['Username', 'Zoë Márquez'],
    ['Password', 'correct horse'],
  );
  await page.locator('footer').getByText('Zoë Márquez').waitFor();
  expect(accountsOf('zoe@example.com')).toBe(1);
});
