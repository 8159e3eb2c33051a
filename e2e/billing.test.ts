/*
 * Follows one person from guest to paying customer: they verify an account for starter credit,
 * spend it on questions to a bot, get the warning and pay in the browser. The window is driven as
 * a person would, while the backend's tables are changed directly to skip what would take many
 * questions. The test itself plays the browser by fetching the address the program opened.
 */
import { expect, onTestFinished, test } from 'vitest';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';

/**
 * The ledger counts in millionths of a dollar, so 2_000_000 is $2.
 */
const DOLLAR = 1_000_000;

test('a guest gets an account, is told when credits run low, and upgrades in the browser', async () => {
  const mails: string[] = [];
  const backend = await startBackend({ test: true, mail: (_, text) => mails.push(text) });
  onTestFinished(() => backend.close());
  const { tables } = backend;
  const person = createPerson(backend.address);
  const { page } = await person.start();
  const button = (name: string | RegExp) => page.getByRole('button', { name }).first();
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });

  await button('Settings').click();
  await page.getByRole('button', { name: 'Plan & usage' }).click();
  await page.getByText('Verify your email to get $2 of starter credit.').waitFor();
  await button('Upgrade').click();
  await button('Continue to payment').click();
  await field('Email').fill('lena@example.com');
  await field('Username').fill('Lena Brandt');
  await field('Password').fill('correct horse');
  await page.keyboard.press('Enter');
  await button('Send code').click();
  // The code may be mailed before the answer is here, and until then nothing can be sent.
  await page.getByText('We sent a code to').waitFor();
  await expect.poll(() => mails.length).toBeGreaterThan(0);
  await page.keyboard.type(/\d{6}/.exec(mails.at(-1) ?? '')?.[0] ?? '');
  await page.keyboard.press('Enter');
  await page.getByText('You have $2 of free starter credit for bots.').first().waitFor();

  const me = tables.accounts.find(({ email }) => email === 'lena@example.com')?._id ?? '';
  const workshop = tables.servers.find(({ for_everybody }) => for_everybody)?._id ?? '';
  // A limit of 0 for this person in the workshop's wallet makes their questions draw on their own
  // credit, which is the balance watched below.
  tables.wallets.set(serverWallet(workshop), { limits: { [`user:${me}`]: 0 } });
  const ask = async (text: string) => {
    // While it fades, it still takes what is pressed.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
    await page.getByText('workshop', { exact: true }).first().click();
    await page.getByRole('textbox', { name: 'Message #workshop' }).click();
    await page.keyboard.type(`@pip ${text}`);
    await page.keyboard.press('Enter');
  };
  await ask('who has the adze?');
  const own = personWallet(me);
  await expect.poll(() => tables.ledger.balance(own)).toBeGreaterThan(0);
  // A turn still running could change the balance after it is read, and the sum below would be
  // off.
  await expect.poll(() => tables.turns.size).toBe(0);
  // As after many more questions.
  const left = tables.ledger.balance(own) - 401_000;
  const [{ credit } = { credit: '' }] = tables.ledger.creditsIn(own);
  const costs = { turns: 1, tokens: 1, ai: left, sandbox: 0, hosting: 0 };
  // Books one large use that leaves 401_000 micros, about 40 cents. From a balance of 1_990_000,
  // for instance, it takes 1_589_000. The next question then comes off that remainder.
  tables.ledger.set('earlier', {
    id: 'earlier',
    at: Date.now(),
    kind: 'use',
    by_id: me,
    lines: [{ wallet: own, credit, micros: -left }],
    use: { wallet: own, bot_id: 'pip', ...costs },
  });
  await ask('what is on the list?');
  await page.getByText('Your credits are running low.').waitFor();
  await button('Open Plan & usage').click();
  await page
    .getByText(/of starter credit left$/)
    .first()
    .waitFor();

  await button('Upgrade').click();
  await button('Continue to payment').click();
  await page.getByText('Finish in your browser').waitFor();
  await expect.poll(() => person.opened().at(-1)).toContain('/pay/');
  const address = person.opened().at(-1) ?? '';
  expect(await (await fetch(address)).text()).toContain('Nothing is charged');
  // Getting the page only shows it, and posting to it completes the upgrade. fetch follows the
  // redirect, so back.url is where the person ends up.
  const back = await fetch(address, { method: 'POST' });
  expect(new URL(back.url).pathname).toBe('/plan/return');
  // Stands for the person returning from the browser to the window.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByText("You're on Plus. Thanks for upgrading.").waitFor();
  // Worked out from the ledger, since the questions' cost isn't fixed here: 12_398_000 micros
  // would read 12.40.
  const dollars = (tables.ledger.balance(own) / DOLLAR).toFixed(2);
  await page.getByText(`$${dollars}`, { exact: true }).waitFor();
});
