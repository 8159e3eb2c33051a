import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';

/** A display that nobody sees, with keys to press. */
export async function openDisplay() {
  const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1400x900x24'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const output = server.stdio[3];
  if (!output) throw new Error('Xvfb has no output');
  const [number] = await once(output, 'data');
  const name = `:${String(number).trim()}`;

  return {
    name,
    /** `press('keydown', 'F8')` as xdotool says it. */
    press: (...words: string[]) =>
      execFileSync('xdotool', words, { env: { ...process.env, DISPLAY: name } }),
    async close() {
      server.kill();
      await once(server, 'exit');
    },
  };
}
