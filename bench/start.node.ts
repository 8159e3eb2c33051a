/*
 * Starts the shell and a bare Chromium in turn, ten times each, and reports medians of the last
 * seven. Both are timed from the moment just before the process is spawned to the first paint, and
 * the shell also until its message field is there. One backend serves all rounds, and the profiles
 * stay in place from one start to the next until `remove`.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createPrograms, type OpenProgram } from '#bench/program.ts';

const ROUNDS = 7;
/** They make the profiles, and then the compiled code that Chromium keeps of a page at rest. */
const WARM_UPS = 3;
/**
 * Only the shell rests, and only in the warm-up rounds.
 */
const REST_MS = 4_000;

/** The moment when something could first be seen, in milliseconds since 1970. */
const firstPaint = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // The page may have painted before anyone connected to it; `buffered` delivers those
        // entries, too. Adding `timeOrigin` turns the page's own clock into one that can be
        // compared with `Date.now()` here: an origin 300 ms after `begun` and a paint at 250 make
        // 550 ms.
        new PerformanceObserver((list) => {
          const [paint] = list.getEntries();
          if (paint) resolve(performance.timeOrigin + paint.startTime);
        }).observe({ type: 'paint', buffered: true });
      }),
  );

async function timeStart(open: () => Promise<OpenProgram>, until?: string, restMs = 0) {
  const { page, begun, quit } = await open();
  const painted = (await firstPaint(page)) - begun;
  if (until) await page.locator(until).first().waitFor();
  // Read before the rest, so that resting never counts. Without `until` it is simply the time
  // after the first paint was reported.
  const ready = Date.now() - begun;
  await wait(restMs);
  await quit();
  return { painted, ready };
}

/** The shell's start, beside that of the same Chromium with an empty page. */
export default async function benchStart(): Promise<Figure[]> {
  const backend = await startBackend();
  const programs = await createPrograms(backend.address);
  const times = { ours: [] as number[], bare: [] as number[], ready: [] as number[] };
  try {
    // Runs from -3 to 6, and the negative rounds are dropped below.
    for (let round = -WARM_UPS; round < ROUNDS; round++) {
      const bare = await timeStart(programs.bare);
      const ours = await timeStart(programs.ours, '[contenteditable]', round < 0 ? REST_MS : 0);
      if (round < 0) continue;
      times.bare.push(bare.painted);
      times.ours.push(ours.painted);
      times.ready.push(ours.ready);
    }
  } finally {
    await backend.close();
    programs.remove();
  }
  return [
    {
      name: 'from the start to the first paint, beside an empty page',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
    },
    {
      name: 'from the start to a conversation that one can write in',
      ours: median(times.ready),
      unit: 'ms',
    },
  ];
}
