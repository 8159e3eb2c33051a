/** Starts the computer of a bot, in a process that may do nothing on this machine. */
import { fork } from 'node:child_process';
import { join } from 'node:path';
import { z } from 'zod';
import { MAX_BYTES, MAX_FILES } from '#backend/local/computer/files.ts';
import { refused } from '#backend/local/computer/paths.ts';
import { ROOT } from '#scripts/setup.mjs';

/** Commands end by themselves before. */
const MOST_MS = 30_000;

/** A path with its new bytes, or without any where it is gone. */
export type Changed = [path: string, bytes?: Uint8Array];

const done = z.object({
  output: z.string(),
  failed: z.boolean(),
  /** Missing where there are more than anybody would keep. */
  changes: z.array(z.tuple([z.string(), z.instanceof(Uint8Array).optional()])).optional(),
});

export type Computer = ReturnType<typeof startComputer>;

/** Runs a script of this program that may read itself and the packages, and do nothing else here. */
export function forkFenced(file: string) {
  const fence = process.allowedNodeEnvironmentFlags.has('--permission')
    ? '--permission'
    : '--experimental-permission';
  const readable = [file, join(ROOT, 'node_modules/*')];
  return fork(file, {
    env: {},
    execArgv: [
      fence,
      ...readable.map((path) => `--allow-fs-read=${path}`),
      '--max-old-space-size=256',
    ],
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    serialization: 'advanced',
  });
}

export function startComputer(signal: AbortSignal) {
  const computer = forkFenced(join(ROOT, 'backend/local/computer/computer-process.mjs'));
  const end = () => void computer.kill('SIGKILL');
  signal.addEventListener('abort', end, { once: true });
  // Sending to one that has just ended fails; its end is heard below.
  computer.on('error', end);

  return {
    end,
    run: (command: string, changes: Changed[], variables: Record<string, string>) =>
      new Promise<z.infer<typeof done>>((resolve, reject) => {
        const timer = setTimeout(end, MOST_MS);
        function settle() {
          clearTimeout(timer);
          computer.off('message', hear).off('exit', fail);
        }
        function hear(message: unknown) {
          settle();
          const heard = done.safeParse(message);
          if (heard.success) resolve(heard.data);
          else fail();
        }
        function fail() {
          settle();
          reject(refused('The command took too much time or memory, and was ended.'));
        }
        computer.once('message', hear).once('exit', fail);
        if (!computer.connected) fail();
        else
          computer.send({ command, changes, variables, maxFiles: MAX_FILES, maxBytes: MAX_BYTES });
      }),
  };
}
