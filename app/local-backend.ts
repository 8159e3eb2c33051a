/**
 * The backend of this machine, which runs as long as the shell does.
 *
 * Invite links name its address, so its port stays the same from start to start.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as wait } from 'node:timers/promises';
import { fileOf } from '#app/platform/chromium/program.ts';
import { tryToReplaceFile } from '#common/stored-file.ts';

/** The one of the last start may still write its records down. */
const FREE_MS = 5_000;
const LOOK_AGAIN_MS = 50;
/** Somebody may have taken its port a moment before it did, and be gone soon. */
const TRIES = 3;
/** One that ends at once would otherwise keep the machine busy. */
const PAUSE_MS = 1_000;

export type LocalBackend = {
  address: string;
  /** Resolves once it answers for the first time. */
  ready: Promise<void>;
  /** Starts it, and again whenever it ends by itself. */
  start(): void;
};

/** `failed` hears when it can't be started at all. */
export async function createLocalBackend(
  userData: string,
  failed: (error: Error) => void,
): Promise<LocalBackend> {
  const portFile = join(userData, 'backend-port');
  const kept = readPort(portFile);
  const port = await choosePort(kept);
  const address = `http://127.0.0.1:${port}`;
  let isReady = false;
  let tellReady = () => {};
  const ready = new Promise<void>((resolve) => {
    tellReady = resolve;
  });

  function answers() {
    if (isReady) return;
    console.log(`The backend of this machine answers at ${address}`);
    isReady = true;
    tellReady();
  }

  async function run() {
    const words = ['--folder', join(userData, 'backend'), '--port', `${port}`];
    const backend = fork(fileOf('dist/backend/main.js'), words, {
      stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
      // Ctrl+C in the terminal is for the shell. This one hears when the shell ends, and ends too.
      detached: true,
    });
    if (backend.stdout) {
      // What follows its address is for the person: mails that it can't send.
      createInterface({ input: backend.stdout })
        .once('line', answers)
        .on('line', (line) => line !== address && console.log(line));
    }
    await once(backend, 'exit');
  }

  async function keepRunning() {
    if (port !== kept) tryToReplaceFile(portFile, `${port}`);
    for (let tries = 1; ; tries++) {
      const begun = Date.now();
      await run();
      if (!isReady && tries === TRIES) {
        throw new Error("The local backend couldn't be started. See the message above.");
      }
      console.error('The local backend has ended by itself, and is started again.');
      if (Date.now() - begun < PAUSE_MS) await wait(PAUSE_MS);
    }
  }

  return { address, ready, start: () => void keepRunning().catch(failed) };
}

/** The port of the last start, or nothing. */
function readPort(file: string) {
  try {
    const port = Number(readFileSync(file, 'utf8'));
    return port > 0 && port < 65_536 ? Math.floor(port) : undefined;
  } catch {
    // The first start, or something that is no file.
  }
}

/** The kept one, unless somebody else has it now. */
async function choosePort(kept: number | undefined) {
  const patience = Date.now() + FREE_MS;
  while (kept && Date.now() < patience) {
    if (await findFree(kept)) return kept;
    await wait(LOOK_AGAIN_MS);
  }
  return findFree(0);
}

/** That port, any for 0, or nothing when it is taken. */
async function findFree(port: number) {
  const server = createServer().listen(port, '127.0.0.1');
  try {
    await once(server, 'listening');
  } catch {
    return;
  }
  const address = server.address();
  server.close();
  return typeof address === 'object' ? address?.port : undefined;
}
