/** Two whole programs in a voice channel, by what reaches the speakers of each. */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import settings from '#app/stores/settings.store.ts';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createPrograms } from '#bench/program.ts';
import { openEar, voiceFlags } from '#e2e/voice.ts';

const HEARD_DB = -50;
const ROUNDS = 10;
const LISTENED_MS = 10_000;

/** A steady tone has to pass as it is. */
const PLAIN = {
  ...settings.initial,
  enhancedNoise: false,
  noiseSuppression: false,
  echoCancellation: false,
  autoGainControl: false,
  autoSensitivity: false,
};

/**
 * The settings are written before the program starts, so that it can find them there. The pitch
 * tells the callers apart: what one of them hears can be traced to the other by its frequency.
 */
async function openCaller(backend: LocalBackend, pitch: number) {
  const programs = await createPrograms(backend.address);
  mkdirSync(programs.data, { recursive: true });
  writeFileSync(join(programs.data, 'stores.json'), JSON.stringify({ settings: PLAIN }));
  const { page, quit } = await programs.ours(...voiceFlags(programs.data, pitch, 600));
  await button(page, 'Workbench').waitFor();
  await openEar(page);
  return {
    page,
    async close() {
      await quit();
      programs.remove();
    },
  };
}

const button = (page: Page, name: string) => page.getByRole('button', { name }).first();

/** When a pitch was first heard, or no more, in milliseconds since 1970. */
const whenHeard = (page: Page, pitch: number, isHeard: boolean) =>
  page.evaluate(
    async ([wanted, least, expected]) => {
      // Goes on while being louder than the limit differs from what is expected. Waiting for a
      // tone, -70 is not above -50, so it looks again 2 ms later. It has no time limit of its own.
      while (globalThis.hear(wanted) > least !== expected) {
        await new Promise((resolve) => setTimeout(resolve, 2));
      }
      // The wall clock, because the press happens in another program and performance.now() has a
      // different origin in each page.
      return Date.now();
    },
    [pitch, HEARD_DB, isHeard] as const,
  );

/** Files of calls that the page has loaded. */
const countLoaded = (page: Page) =>
  page.evaluate(
    () =>
      performance
        .getEntriesByType('resource')
        .filter(({ name }) => /call-media|kit-|gate-worklet|rnnoise/.test(name)).length,
  );

async function timeJoins(ann: Page, ben: Page) {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Listening starts before the press, so a tone that arrives quickly isn't noticed late.
    const heard = whenHeard(ben, 440, true);
    // The button is looked up beforehand, which keeps the search for it out of the measured time.
    const row = await button(ann, 'Workbench').elementHandle();
    const pressed = await ann.evaluate((element) => {
      (element as HTMLElement | null)?.click();
      return Date.now();
    }, row);
    times.push((await heard) - pressed);
    await ann.getByRole('button', { name: 'Leave call' }).first().click();
    // The old tone has to be gone, or the next round would hear it and end at once.
    await whenHeard(ben, 440, false);
  }
  return median(times);
}

/** Hundredths of a second in which a steady tone was broken. */
async function countGaps(page: Page) {
  const levels = await page.evaluate((ms) => globalThis.record(ms), LISTENED_MS);
  // The median serves as the normal level, since a few gaps hardly move it. With a median of -20,
  // a level of -24 counts as broken and one of -23 does not.
  const usual = median(levels);
  return levels.filter((level) => Math.abs(level - usual) > 3).length;
}

/**
 * Runs for as long as countGaps records, so the scrolling spans the whole recording.
 */
async function scroll(page: Page) {
  for (const end = Date.now() + LISTENED_MS; Date.now() < end; ) {
    await page.mouse.wheel(0, -1_500);
    await wait(50);
  }
}

export default async function benchCall(): Promise<Figure[]> {
  const backend = await startBackend({ test: true, mail: () => {} });
  const [ann, ben] = [await openCaller(backend, 440), await openCaller(backend, 660)];
  try {
    // Counted before Ann has joined any call; the same count after her calls stands beside it in
    // the figures.
    const loaded = await countLoaded(ann.page);
    // Ben stays in the channel throughout, and Ann joins and leaves around him.
    await button(ben.page, 'Workbench').click();
    const joined = await timeJoins(ann.page, ben.page);
    await button(ann.page, 'Workbench').click();
    await whenHeard(ann.page, 660, true);
    // Lets the call settle, so that its start isn't counted as gaps.
    await wait(2_000);
    const atRest = await countGaps(ann.page);

    const { channels, accounts } = backend.tables;
    const general = channels.find(({ name }) => name === 'general');
    const author = accounts.find(({ resident }) => resident);
    backend.writeMessages(general?._id ?? '', author?._id ?? '', 5_000);
    await button(ann.page, 'general').click();
    // Wheel events go to whatever lies under the pointer, so it has to be over the messages first.
    await ann.page.mouse.move(640, 400);
    // Recording and scrolling run side by side; one after the other, the recording would be of a
    // page at rest.
    const [gaps] = await Promise.all([countGaps(ann.page), scroll(ann.page)]);
    return [
      {
        name: 'files of calls that a start loads, beside a call',
        ours: loaded,
        bare: await countLoaded(ann.page),
        unit: 'count',
      },
      { name: 'from the press on a voice channel to being heard', ours: joined, unit: 'ms' },
      {
        name: 'hundredths of a second of a tone that broke in ten, at rest',
        ours: atRest,
        unit: 'count',
      },
      { name: '… while 5,000 messages are scrolled', ours: gaps, unit: 'count' },
    ];
  } finally {
    await ann.close();
    await ben.close();
    await backend.close();
  }
}
