/** The whole program, started as a person starts it and watched through a debugging port. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { vi } from 'vitest';
import { fileOf } from '#app/platform/chromium/program.ts';

const PATIENCE = { timeout: 40_000, interval: 50 };

/** A home of its own for the program: its data, and where it would register links and logins. */
export function createHome() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-e2e-'));
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) };
}

function processesOf(folder: string) {
  return readdirSync('/proc').filter((id) => {
    if (!/^\d+$/.test(id)) return false;
    try {
      return readFileSync(`/proc/${id}/cmdline`, 'utf8').includes(folder);
    } catch {
      // It ended while we looked.
      return false;
    }
  });
}

export function createProgram(home: string, settings: NodeJS.ProcessEnv = {}) {
  const userData = join(home, 'data');
  const portFile = join(userData, 'chromium', 'DevToolsActivePort');
  const env = {
    ...process.env,
    HOME: home,
    XDG_CONFIG_HOME: join(home, 'config'),
    XDG_DATA_HOME: join(home, 'share'),
    // No panel, key store or notification of the machine's own takes part.
    DBUS_SESSION_BUS_ADDRESS: '',
    XDG_RUNTIME_DIR: home,
    ...settings,
  };

  const run = (...words: string[]) =>
    spawn(
      process.execPath,
      [fileOf('scripts/start.mjs'), `--user-data-dir=${userData}`, ...words],
      {
        env,
        stdio: ['ignore', 'inherit', 'inherit'],
      },
    );

  return {
    /** Gives the window's page once it can be reached. */
    async start(...flags: string[]) {
      rmSync(portFile, { force: true });
      const program = run('--remote-debugging-port=0', ...flags);
      const ended = once(program, 'exit');

      async function connect() {
        await vi.waitUntil(() => existsSync(portFile), PATIENCE);
        const [port] = readFileSync(portFile, 'utf8').split('\n');
        const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
        const page = await vi.waitUntil(() => browser.contexts()[0]?.pages()[0], PATIENCE);
        return { browser, page };
      }

      return {
        ...(await connect()),
        /** A page that has crashed can't be watched any more, but by a new watcher. */
        connect,
        async quit() {
          program.kill('SIGTERM');
          const [code] = await ended;
          await vi.waitUntil(() => !processesOf(home).length, PATIENCE);
          return code;
        },
      };
    },

    /** Starts it once more while it runs, and gives the exit code. */
    async startAgain(...words: string[]) {
      const [code] = await once(run(...words), 'exit');
      return code;
    },
  };
}
