/** Typing while a bot works the same window, in a server of 200 channels and 500 people. */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startBackend } from '#backend/local/start-backend.ts';
import type { Figure } from '#bench/figure.ts';
import { createPrograms, type OpenProgram } from '#bench/program.ts';
import { createRpc } from '#realtime/rpc.ts';

/**
 * With the pause after each letter, one run of typing takes at least 11 seconds.
 */
const LETTERS = 100;
const STEPS = 20;
/** As quickly as people type. */
const LETTER_MS = 110;
const PROMPT_MS = 50;
/**
 * Used in the request to the bot and again to find the switch on the page, so it has to match the
 * label there exactly.
 */
const SWITCH = 'Let people from public servers message me';

/** Of each letter typed from now on: from the key until the page has painted it, in milliseconds. */
const watchLetters = (page: Page) =>
  page.evaluate(() => {
    // Kept on the window because this function runs inside the page. A later evaluate reads the
    // same array by its name, letterTimes.
    const times: number[] = [];
    Object.assign(window, { letterTimes: times });
    document.addEventListener(
      'keydown',
      ({ timeStamp }) => {
        // An animation frame callback runs before the page paints. The message posted from it is
        // handled as a task of its own afterwards, so the time includes the paint. Both timeStamp
        // and performance.now() count from the same origin and can be subtracted.
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => times.push(performance.now() - timeStamp);
          port2.postMessage(undefined);
        });
      },
      { capture: true },
    );
  });

async function typeLetters(page: Page) {
  await watchLetters(page);
  for (let count = 0; count < LETTERS; count++) {
    await page.keyboard.press('a');
    await wait(LETTER_MS);
  }
  const times = await page.evaluate<number[]>('letterTimes');
  // Sorted from quickest to slowest, which the function at relies on.
  return times.sort((a, b) => a - b);
}

/**
 * Takes the smallest time that covers the given share. Of 100 times, 0.95 gives index 94, the
 * 95th, and 1 gives index 99, the slowest. Without any times the index is -1 and the result 0.
 */
const at = (times: readonly number[], share: number) =>
  times[Math.ceil(times.length * share) - 1] ?? 0;

export default async function benchBotScreen(): Promise<Figure[]> {
  const backend = await startBackend({ test: true, mail: () => {} });
  const programs = await createPrograms(backend.address);
  // Each program is added as soon as it has opened, so the finally block also quits it when a
  // later step throws.
  const open: OpenProgram[] = [];
  try {
    const owner = createRpc({ baseUrl: backend.newPerson('owner').address });
    const { serverId } = await owner.servers.create({ name: 'Rowing' });
    await owner.channels.create({ serverId, name: 'boats', type: 'text' });
    backend.growServer(serverId, { channels: 198, people: 498 });
    const code = await owner.invites.create({ serverId });

    const bare = await programs.bare();
    open.push(bare);
    // The reference is a lone text field in an otherwise empty page, typed into before the app is
    // opened.
    await bare.page.evaluate(() => {
      document.body.innerHTML = '<textarea></textarea>';
      document.querySelector('textarea')?.focus();
    });
    const plain = await typeLetters(bare.page);

    const ours = await programs.ours();
    open.push(ours);
    const { page } = ours;
    const row = (name: string) => page.locator('[data-sidebar=menu-button]', { hasText: name });
    await row('workshop').click();
    await page.getByRole('textbox', { name: 'Message #workshop' }).click();
    // Ten pairs make 20 steps. The switch goes off, on, off and so on, and the status gets another
    // number in each pair, so successive steps ask for different values.
    const steps = Array.from({ length: STEPS / 2 }, (_, step) => [
      `turn "${SWITCH}" ${step % 2 ? 'on' : 'off'}`,
      `set "Custom status" to "Step ${step}"`,
    ]).flat();
    await page.keyboard.insertText(`@pip ${steps.join(' then ')}`);
    await page.keyboard.press('Escape');
    await page.keyboard.press('Enter');
    // The bot waits for this button. It is left alone until the other server and its settings are
    // open, so that the work falls into the time of the typing.
    await page.getByRole('button', { name: 'Go ahead' }).waitFor();
    // The path goes in as an argument, since a function evaluated in the page can't see variables
    // of this program. Setting the hash moves the app without loading the page again.
    await page.evaluate((path) => {
      location.hash = path;
    }, `/invite/${code}`);
    await page.getByRole('button', { name: /^Join/ }).click();
    await row('boats').click();
    await page.getByRole('textbox', { name: 'Message #boats' }).waitFor();
    await page.getByRole('button', { name: 'Settings', exact: true }).click();
    await page.getByRole('switch', { name: SWITCH }).waitFor();
    await page.getByRole('button', { name: 'Go ahead' }).click();
    // Pressed right after the bot was let go, so the letters land in a field of the same settings.
    await page.getByRole('textbox', { name: 'Display name' }).click();
    const times = await typeLetters(page);
    const reply = [...backend.tables.messages.values()].findLast(({ kind }) => kind === 'bot');
    // Without a finished reply, the letters may have been typed beside an idle bot, and the
    // figures would say nothing.
    if (!JSON.stringify(reply).includes('Done.')) throw new Error('The bot did not get through');
    return [
      {
        name: `of ${LETTERS} letters typed meanwhile, painted within ${PROMPT_MS} ms`,
        ours: times.filter((time) => time <= PROMPT_MS).length,
        bare: plain.filter((time) => time <= PROMPT_MS).length,
        unit: 'count',
      },
      { name: 'the 95th of them', ours: at(times, 0.95), bare: at(plain, 0.95), unit: 'ms' },
      { name: 'the slowest', ours: at(times, 1), bare: at(plain, 1), unit: 'ms' },
    ];
  } finally {
    // The programs quit while their backend is still there, and what they leave behind is removed
    // last.
    for (const { quit } of open) await quit();
    await backend.close();
    programs.remove();
  }
}
