/** Programs that show a page: ours, and the same Chromium with an empty one beside it. */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { build } from '#scripts/build.mjs';
import { findChromium, ROOT } from '#scripts/setup.mjs';

const PAGE_MS = 5_000;
const PORT = '--remote-debugging-port=0';

/** Starts a program whose Chromium has this profile, and waits for its page. */
async function open(profile: string, start: () => ChildProcess) {
  const portFile = join(profile, 'DevToolsActivePort');
  rmSync(portFile, { force: true });
  const begun = Date.now();
  const program = start();
  const ended = once(program, 'exit');
  const readPort = () => existsSync(portFile) && readFileSync(portFile, 'utf8').split('\n')[0];
  while (!readPort()) await wait(5);

  async function connect() {
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${readPort()}`);
    const context = browser.contexts()[0];
    const page = context?.pages()[0] ?? (await context?.waitForEvent('page', { timeout: PAGE_MS }));
    if (!page) throw new Error('No page was opened');
    return { browser, page };
  }

  const { browser, page } = await connect();
  return {
    page,
    profile,
    begun,
    /** Whoever looks into a page has it keep all that it loads. */
    lookAway: () => browser.close(),
    /** The page that stands there after its process has ended. */
    async nextPage() {
      for (;;) {
        // Who connects while it ends never sees the next one.
        const next = await connect().catch(() => wait(PAGE_MS));
        if (next) return next.page;
      }
    },
    ended,
    async quit() {
      program.kill('SIGTERM');
      await ended;
    },
  };
}

export type OpenProgram = Awaited<ReturnType<typeof open>>;

/** Both keep what they store until `remove`. */
export async function createPrograms(backend: string) {
  await build();
  const folder = mkdtempSync(join(tmpdir(), 'plenora-bench-'));
  // As a login gives one to each of its programs.
  const memory = existsSync('/dev/shm') ? mkdtempSync('/dev/shm/plenora-bench-') : '';
  const site = createServer((_request, response) => {
    response.setHeader('content-type', 'text/html').end('<p>Empty');
  });
  await new Promise<void>((resolve) => site.listen(0, '127.0.0.1', resolve));
  const { port } = site.address() as AddressInfo;
  const env = {
    ...process.env,
    DISPLAY: '',
    WAYLAND_DISPLAY: '',
    PLENORA_BACKEND: backend,
    // The person's own links go on leading to their own Plenora.
    XDG_DATA_HOME: folder,
    XDG_CONFIG_HOME: folder,
    XDG_CACHE_HOME: folder,
    // The bare Chromium leaves a folder there each time.
    TMPDIR: folder,
    XDG_RUNTIME_DIR: memory,
  };
  const program = findChromium() ?? '';
  const empty = join(folder, 'empty');
  const data = join(folder, 'data');

  return {
    /** Where ours keeps what it stores. */
    data,
    bare: () =>
      open(empty, () =>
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
        ),
      ),
    ours: (...flags: string[]) =>
      open(join(data, 'chromium'), () =>
        spawn(
          process.execPath,
          [join(ROOT, 'dist/shell/entry.js'), `--user-data-dir=${data}`, PORT, ...flags],
          // It is ended in the middle of its start, and would say so.
          { stdio: 'ignore', env },
        ),
      ),
    remove() {
      site.close();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
      if (memory) rmSync(memory, { recursive: true, force: true });
    },
  };
}
