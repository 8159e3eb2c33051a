/** The whole program, started as a person starts it and watched through a debugging port. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright-core';
import { onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { fileOf } from '#app/platform/chromium/program.ts';

/** On a busy machine the program takes its time to start, and so does all that it shows. */
const PATIENCE = { timeout: 60_000, interval: 50 };

/** A home of its own for the program: its data, and where it would register links and logins. */
export function createHome() {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-e2e-'));
  return { folder, remove: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }) };
}

/**
 * The program of one more person, which ends with the test. Without a display its window is there all the
 * same, only nobody sees it; without a backend it starts one of its own. `bus` is the desktop's, by which
 * a panel shows its icon.
 */
export function createPerson(backend?: string, display = '', bus = '') {
  const home = createHome();
  onTestFinished(home.remove);
  const program = createProgram(home.folder, {
    DISPLAY: display,
    WAYLAND_DISPLAY: '',
    DBUS_SESSION_BUS_ADDRESS: bus,
    PLENORA_BACKEND: backend,
  });
  onTestFinished(async () => void (await program.quit()));
  return program;
}

const isChromium = (command: string) => command.includes('--remote-debugging-pipe');
const PROCESSES = {
  starter: (command: string) => command.includes('scripts/start.mjs'),
  shell: (command: string) => command.includes('dist/shell/entry.js'),
  backend: (command: string) => command.includes('dist/backend/main.js'),
  chromium: (command: string) => isChromium(command) && !command.includes('--type='),
  /** All at once: the page's own, graphics, network and the rest. */
  helpers: (command: string) => command.includes('--type='),
};

/** The processes that name this folder in their command lines. */
function processesOf(folder: string) {
  const ids = readdirSync('/proc').filter((name) => /^\d+$/.test(name));
  return ids.flatMap((id) => {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8');
      if (!command.includes(folder)) return [];
      const [, parent] = /^PPid:\s*(\d+)/m.exec(readFileSync(`/proc/${id}/status`, 'utf8')) ?? [];
      return [{ id: Number(id), parent: Number(parent), command }];
    } catch {
      // It ended while we looked.
      return [];
    }
  });
}

/** Nothing before Chromium has written it there. */
const readPort = (file: string) =>
  existsSync(file) ? readFileSync(file, 'utf8').split('\n')[0] : undefined;

async function onlyPage(address: string): Promise<{ id: string; webSocketDebuggerUrl: string }> {
  const targets = await (await fetch(`${address}/json/list`)).json();
  return targets.find((each: { type: string }) => each.type === 'page');
}

async function connect(address: string) {
  const browser = await chromium.connectOverCDP(address, { timeout: 10_000 });
  const findPage = () => browser.contexts()[0]?.pages()[0];
  try {
    return { browser, page: await vi.waitUntil(findPage, { timeout: 5_000, interval: 50 }) };
  } catch (error) {
    // Who connects while a page crashes never sees it come back, and has to connect again.
    await browser.close();
    throw error;
  }
}

/** Ends the process of the only page, as a fault in it would. */
async function crashPage(address: string) {
  const socket = new WebSocket((await onlyPage(address)).webSocketDebuggerUrl);
  await once(socket, 'open');
  // Asked for once more before it is known how that went, the next page could crash as well.
  const crash = () => socket.send(JSON.stringify({ id: 1, method: 'Page.crash' }));
  let crashed = false;
  socket.on('message', (data) => {
    const { id, error, method } = JSON.parse(String(data));
    crashed ||= method === 'Inspector.targetCrashed';
    // A page that is still on its way somewhere refuses.
    if (id === 1 && error) setTimeout(crash, 50);
  });
  crash();
  await vi.waitUntil(() => crashed, PATIENCE);
  socket.close();
}

async function askToClose(address: string) {
  const socket = new WebSocket((await onlyPage(address)).webSocketDebuggerUrl);
  await once(socket, 'open');
  socket.send(JSON.stringify({ id: 1, method: 'Page.close' }));
  await once(socket, 'message');
  socket.close();
}

export function createProgram(home: string, settings: NodeJS.ProcessEnv = {}) {
  const userData = join(home, 'data');
  const portFile = join(userData, 'chromium', 'DevToolsActivePort');
  const opened = join(home, 'opened');
  const programs = join(home, 'programs');
  mkdirSync(programs);
  writeFileSync(join(programs, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${opened}'\n`, {
    mode: 0o755,
  });
  const env = {
    ...process.env,
    PATH: programs + delimiter + process.env.PATH,
    HOME: home,
    XDG_CONFIG_HOME: join(home, 'config'),
    XDG_DATA_HOME: join(home, 'share'),
    // No panel, key store or notification of the machine's own takes part.
    DBUS_SESSION_BUS_ADDRESS: '',
    XDG_RUNTIME_DIR: home,
    // A Chromium that is killed leaves a folder there.
    TMPDIR: home,
    ...settings,
  };

  const words = [
    fileOf('scripts/start.mjs'),
    `--user-data-dir=${userData}`,
    // Coarse as on an old screen: without a graphics card, each point of it takes its time.
    '--force-device-scale-factor=0.5',
  ];
  const run = (...more: string[]) =>
    spawn(process.execPath, [...words, ...more], { env, stdio: ['ignore', 'inherit', 'inherit'] });
  const running = new Set<ReturnType<typeof run>>();
  /** Gives how many there were. */
  function signal(name: keyof typeof PROCESSES, word: NodeJS.Signals) {
    const hit = processesOf(home).filter(({ command }) => PROCESSES[name](command));
    for (const { id } of hit) process.kill(id, word);
    return hit.length;
  }
  function beginToQuit() {
    for (const program of running) program.kill('SIGTERM');
    const left = processesOf(home).map(({ command }) => command);
    // Nobody passes it on to a shell whose starter was killed.
    if (!left.some(PROCESSES.starter)) signal('shell', 'SIGTERM');
  }

  return {
    home,
    userData,

    async start(...flags: string[]) {
      rmSync(portFile, { force: true });
      running.add(run('--remote-debugging-port=0', ...flags));
      return this.reach();
    },

    /** Gives the window's page once it can be reached. */
    async reach() {
      let address = '';
      const { browser, page } = await vi.waitUntil(() => {
        address = `http://127.0.0.1:${readPort(portFile)}`;
        // The port may still be that of a Chromium which has ended.
        return connect(address).catch(() => undefined);
      }, PATIENCE);
      page.setDefaultTimeout(PATIENCE.timeout);
      return {
        page,
        /** Watches the page no more. */
        leave: () => browser.close(),
        crashPage: () => crashPage(address),
        /** Another one after the window was closed and opened again. */
        pageId: async () => (await onlyPage(address)).id,
        /** As the button of the window does: the page is asked, and may refuse. */
        askToClose: () => askToClose(address),
        closePage: async () => fetch(`${address}/json/close/${(await onlyPage(address)).id}`),
      };
    },

    /** Starts it once more while it runs, and gives the exit code. */
    async startAgain(...more: string[]) {
      const again = run(...more);
      running.add(again);
      const [code] = await once(again, 'exit');
      running.delete(again);
      return code;
    },

    /** Ends processes of the running program at once, as a crash or the system would. */
    kill: (name: keyof typeof PROCESSES) => signal(name, 'SIGKILL'),

    /** Has its whole Chromium stand still, as on a machine that sleeps, until the answer is called. */
    halt() {
      const all = ['chromium', 'helpers'] as const;
      for (const name of all) signal(name, 'SIGSTOP');
      return () => {
        for (const name of all) signal(name, 'SIGCONT');
      };
    },

    /** The addresses that were given to the system to open. */
    opened: () => (existsSync(opened) ? readFileSync(opened, 'utf8').trim().split('\n') : []),

    /** The local backends that run for it. */
    backends() {
      const found = processesOf(join(userData, 'backend'));
      const ids = found.map(({ id }) => id);
      // What one starts, such as git, has its command line for a moment.
      return found.filter(({ parent }) => !ids.includes(parent)).map(({ id }) => id);
    },

    /** Whether the extension that adds the account's token to requests is awake. */
    extensionRuns: () =>
      processesOf(userData).some(({ command }) => command.includes('--extension-process')),

    beginToQuit,

    /** Gives the exit codes of all starts once nothing of them runs any more. */
    async quit() {
      const codes = [...running].map(
        async (program) =>
          program.exitCode ?? program.signalCode ?? (await once(program, 'exit'))[0],
      );
      beginToQuit();
      running.clear();
      await vi.waitUntil(() => !processesOf(home).length, PATIENCE);
      return Promise.all(codes);
    },
  };
}
