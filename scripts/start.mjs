/**
 * Opens the Plenora window. What a new machine lacks is brought first, and what has changed is
 * built. The words after `npm start --` reach the shell, such as a `plenora://` link.
 */
import { fork, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { build } from './build.mjs';
import { handOver, instanceAddress, namedUserData, usualUserData } from './instance.mjs';
import { ROOT, setUp } from './setup.mjs';

/** What hasn't written its records down by then hangs. */
const END_MS = 5_000;

const words = process.argv.slice(2);
const userData = namedUserData(words) ?? usualUserData();
const isFirst = async () => !(await handOver(instanceAddress(userData), words));

/** The backend of this machine, which ends with this process. */
async function startBackend() {
  const folder = join(userData, 'backend');
  const backend = fork(join(ROOT, 'dist', 'backend', 'main.js'), ['--folder', folder], {
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
    // Ctrl+C in the terminal is for the shell: the backend outlives it.
    detached: true,
  });
  const lines = createInterface({ input: backend.stdout });
  const [address] = await Promise.race([
    once(lines, 'line'),
    once(backend, 'exit').then(() => {
      throw new Error("The local backend couldn't be started. See the message above.");
    }),
  ]);
  lines.on('line', (line) => console.log(line));
  return {
    address,
    stop() {
      backend.kill();
      setTimeout(() => backend.kill('SIGKILL'), END_MS).unref();
    },
  };
}

async function start() {
  if (!(await isFirst())) return 0;
  // Nobody else is to read what stands there.
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  const chromium = setUp();
  build();
  // Another start may have been quicker.
  if (!(await isFirst())) return 0;

  const backend = process.env.PLENORA_BACKEND
    ? { address: process.env.PLENORA_BACKEND, stop() {} }
    : await startBackend();
  const shell = spawn(process.execPath, [join(ROOT, 'dist', 'shell', 'entry.js'), ...words], {
    stdio: 'inherit',
    env: { ...process.env, PLENORA_BACKEND: backend.address, PLENORA_CHROMIUM: chromium },
  });
  // The shell decides when it ends, and this process ends after it.
  process.on('SIGINT', () => {});
  for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => shell.kill(signal));
  const [code] = await once(shell, 'exit');
  backend.stop();
  return code ?? 1;
}

try {
  process.exitCode = await start();
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
