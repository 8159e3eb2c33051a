import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';

const WIDTH = 1400;
const HEIGHT = 900;

/** A display that nobody sees, with keys to press. Its picture lies in a file in `folder`. */
export async function openDisplay(folder?: string) {
  // By itself it begins anew once nobody is connected, and throws out who connects just then.
  const screen = ['-noreset', '-screen', '0', `${WIDTH}x${HEIGHT}x24`];
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', ...screen, ...(folder ? ['-fbdir', folder] : [])],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  const output = server.stdio[3];
  if (!output) throw new Error('Xvfb has no output');
  const [number] = await once(output, 'data');
  const name = `:${String(number).trim()}`;

  return {
    name,
    /** `press('keydown', 'F8')` as xdotool says it. */
    press: (...words: string[]) =>
      execFileSync('xdotool', words, { env: { ...process.env, DISPLAY: name } }),
    /**
     * How bright a place left of the middle is, from 0 to 255; nothing stands there at first. Nothing
     * while only a part of it is painted.
     */
    brightness() {
      const picture = readFileSync(join(folder ?? '', 'Xvfb_screen0'));
      // Four bytes for each dot, after a header of some length.
      const start = picture.length - 4 * WIDTH * HEIGHT;
      const dots = Array.from({ length: 100 }, (_, row) => {
        const dot = (HEIGHT / 2 - 50 + row) * WIDTH + WIDTH / 2 - 250 + row;
        return picture[start + 4 * dot + 1];
      });
      return new Set(dots).size === 1 ? dots[0] : undefined;
    },
    async close() {
      server.kill();
      await once(server, 'exit');
    },
  };
}
