/** The whole program, started as a person starts it and watched through a debugging port. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { vi } from 'vitest';
import { WebSocket } from 'ws';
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

/** Nothing before Chromium has written it there. */
const readPort = (file: string) =>
  existsSync(file) ? readFileSync(file, 'utf8').split('\n')[0] : undefined;

/** Ends the process of the only page, as a fault in it would. */
async function crashPage(address: string) {
  const targets = await (await fetch(`${address}/json/list`)).json();
  const target = targets.find((each: { type: string }) => each.type === 'page');
  const socket = new WebSocket(target.webSocketDebuggerUrl);
  await once(socket, 'open');
  let crashed = false;
  socket.on('message', (data) => {
    crashed ||= String(data).includes('crashed');
  });
  // A page that is still on its way somewhere refuses.
  await vi.waitUntil(() => {
    if (!crashed) socket.send(JSON.stringify({ id: 1, method: 'Page.crash' }));
    return crashed;
  }, PATIENCE);
  socket.close();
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

  const words = [fileOf('scripts/start.mjs'), `--user-data-dir=${userData}`];
  const run = (...more: string[]) =>
    spawn(process.execPath, [...words, ...more], { env, stdio: ['ignore', 'inherit', 'inherit'] });
  let running: ReturnType<typeof run> | undefined;

  return {
    /** Gives the window's page once it can be reached. */
    async start(...flags: string[]) {
      rmSync(portFile, { force: true });
      running = run('--remote-debugging-port=0', ...flags);
      const port = await vi.waitUntil(() => readPort(portFile), PATIENCE);
      const address = `http://127.0.0.1:${port}`;
      const browser = await chromium.connectOverCDP(address);
      const page = await vi.waitUntil(() => browser.contexts()[0]?.pages()[0], PATIENCE);
      return {
        page,
        /** Watches the page no more. */
        leave: () => browser.close(),
        crashPage: () => crashPage(address),
      };
    },

    /** Starts it once more while it runs, and gives the exit code. */
    async startAgain(...more: string[]) {
      const [code] = await once(run(...more), 'exit');
      return code;
    },

    /** Gives the exit code once nothing of it runs any more. */
    async quit() {
      const program = running;
      running = undefined;
      if (!program) return;
      const ended = once(program, 'exit');
      program.kill('SIGTERM');
      const [code] = await ended;
      await vi.waitUntil(() => !processesOf(home).length, PATIENCE);
      return code;
    },
  };
}
