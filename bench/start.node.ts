import type { Page } from 'playwright-core';
import { startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createPrograms, type OpenProgram } from '#bench/program.ts';

const ROUNDS = 7;

/** The moment when something could first be seen, in milliseconds since 1970. */
const firstPaint = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) => {
          const [paint] = list.getEntries();
          if (paint) resolve(performance.timeOrigin + paint.startTime);
        }).observe({ type: 'paint', buffered: true });
      }),
  );

async function timeStart(open: () => Promise<OpenProgram>) {
  const { page, begun, quit } = await open();
  const painted = await firstPaint(page);
  await quit();
  return painted - begun;
}

/** From the shell's start to its page's first paint, beside the same Chromium with an empty page. */
export default async function benchStart(): Promise<Figure[]> {
  const backend = await startBackend();
  const programs = await createPrograms(backend.address);
  const times = { ours: [] as number[], bare: [] as number[] };
  try {
    // The first round makes the profiles and doesn't count.
    for (let round = 0; round <= ROUNDS; round++) {
      const next = { bare: await timeStart(programs.bare), ours: await timeStart(programs.ours) };
      if (!round) continue;
      times.bare.push(next.bare);
      times.ours.push(next.ours);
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
  ];
}
