import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { build } from '#scripts/build.mjs';
import { findChromium, ROOT } from '#scripts/setup.mjs';

const ROUNDS = 7;
const PORT = '--remote-debugging-port=0';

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

/** Starts a program whose Chromium has this profile, and gives the time until its first paint. */
async function timeStart(profile: string, start: () => ChildProcess) {
  const portFile = join(profile, 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  const begun = Date.now();
  const program = start();
  const ended = once(program, 'exit');
  const readPort = () => existsSync(portFile) && readFileSync(portFile, 'utf8').split('\n')[0];
  while (!readPort()) await wait(5);
  const port = readPort();
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const context = browser.contexts()[0];
  const page = context?.pages()[0] ?? (await context?.waitForEvent('page'));
  if (!page) throw new Error('No page was opened');
  const painted = await firstPaint(page);
  program.kill('SIGTERM');
  await ended;
  return painted - begun;
}

/** From the shell's start to its page's first paint, beside the same Chromium with an empty page. */
export default async function benchStart(): Promise<Figure[]> {
  build();
  const folder = mkdtempSync(join(tmpdir(), 'plenora-bench-'));
  const backend = await startBackend();
  const site = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end('<p>Empty');
  });
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  const { port } = site.address() as AddressInfo;
  const env = {
    ...process.env,
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    PLENORA_BACKEND: backend.address,
    // The person's own links go on leading to their own Plenora.
    XDG_DATA_HOME: folder,
    XDG_CONFIG_HOME: folder,
    // The bare Chromium leaves a folder there each time.
    TMPDIR: folder,
  };
  const program = findChromium() ?? '';
  const empty = join(folder, 'empty');
  const data = join(folder, 'data');

  const bare = () =>
    spawn(
      program,
      [
        `--user-data-dir=${empty}`,
        PORT,
        '--headless=new',
        '--no-first-run',
        ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
        `--app=http://127.0.0.1:${port}/`,
      ],
      { stdio: 'ignore', env },
    );
  const ours = () =>
    spawn(process.execPath, [join(ROOT, 'dist/shell/entry.js'), `--user-data-dir=${data}`, PORT], {
      // It is ended in the middle of its start, and would say so.
      stdio: 'ignore',
      env,
    });

  const times = { ours: [] as number[], bare: [] as number[] };
  try {
    // The first round makes the profiles and doesn't count.
    for (let round = 0; round <= ROUNDS; round++) {
      const next = {
        bare: await timeStart(empty, bare),
        ours: await timeStart(join(data, 'chromium'), ours),
      };
      if (!round) continue;
      times.bare.push(next.bare);
      times.ours.push(next.ours);
    }
  } finally {
    site.close();
    await backend.close();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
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
