import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { ROOT } from './setup.mjs';

/** What hasn't written its records down by then hangs. */
const END_MS = 5_000;

/**
 * Starts the backend of this machine, with its records in that folder. One that ends by itself is
 * started again under the same address.
 */
export async function startBackend(folder) {
  let backend;
  let stopped = false;

  async function begin(port) {
    const program = join(ROOT, 'dist', 'backend', 'main.js');
    backend = fork(program, ['--folder', folder, '--port', port], {
      stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
      // Ctrl+C in the terminal is for the shell: the backend outlives it.
      detached: true,
    });
    const ended = once(backend, 'exit');
    const lines = createInterface({ input: backend.stdout });
    const [address] = await Promise.race([
      once(lines, 'line'),
      ended.then(() => {
        throw new Error("The local backend couldn't be started. See the message above.");
      }),
    ]);
    lines.on('line', (line) => console.log(line));
    return { address, ended };
  }

  async function keep({ address, ended }) {
    await ended;
    if (stopped) return;
    console.error('The local backend has ended by itself, and is started again.');
    await keep(await begin(new URL(address).port));
  }

  const first = await begin('0');
  const kept = keep(first).catch((error) => console.error(error.message));

  return {
    address: first.address,
    /** Resolves once its records are written down. */
    async stop() {
      stopped = true;
      backend.kill();
      const patience = setTimeout(() => backend.kill('SIGKILL'), END_MS);
      await kept;
      clearTimeout(patience);
    },
  };
}
