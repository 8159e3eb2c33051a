/** Starts the computer of a bot, in a process that may do nothing on this machine. */
import { fork } from 'node:child_process';
import { Socket } from 'node:net';
import { join } from 'node:path';
import { z } from 'zod';
import { MAX_BYTES, MAX_FILES } from '#backend/local/computer/files.ts';
import { refused } from '#backend/local/computer/paths.ts';
import { serveObjects } from '#backend/local/github/run-git.ts';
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
  /** The same for each copy of a repository, where a file may also be one that `git` has already. */
  copied: z.array(
    z.array(
      z.tuple([
        z.string(),
        z
          .object({
            bytes: z.instanceof(Uint8Array).optional(),
            id: z
              .string()
              .regex(/^[0-9a-f]{40}$/)
              .optional(),
            mode: z.enum(['100644', '100755']),
          })
          .optional(),
      ]),
    ),
  ),
});

export type Computer = ReturnType<typeof startComputer>;

/** Runs a script of this program that may read itself and the packages, and do nothing else here. */
export function forkFenced(file: string, beside: string[] = [], folders: string[] = []) {
  const fence = process.allowedNodeEnvironmentFlags.has('--permission')
    ? '--permission'
    : '--experimental-permission';
  const readable = [file, ...beside, join(ROOT, 'node_modules/*')];
  return fork(file, folders, {
    env: {},
    execArgv: [
      fence,
      ...readable.map((path) => `--allow-fs-read=${path}`),
      '--max-old-space-size=256',
    ],
    stdio: ['ignore', 'ignore', 'ignore', 'ipc', ...folders.map(() => 'pipe' as const)],
    serialization: 'advanced',
  });
}

/** A copy of a repository: where the bot finds it, and where its objects are. */
export type Mounted = { folder: string; store: string };

const OWN = join(ROOT, 'backend/local/computer');

export function startComputer(signal: AbortSignal, mounted: readonly Mounted[] = []) {
  const computer = forkFenced(
    join(OWN, 'computer-process.mjs'),
    [join(OWN, 'copied-files.mjs')],
    mounted.map(({ folder }) => folder),
  );
  for (const [index, { store }] of mounted.entries()) {
    const line = computer.stdio[index + 4];
    if (line instanceof Socket) serveObjects(store, line);
  }
  const end = () => void computer.kill('SIGKILL');
  signal.addEventListener('abort', end, { once: true });
  // Sending to one that has just ended fails; its end is heard below.
  computer.on('error', end);

  return {
    end,
    run: (
      command: string,
      changes: Changed[],
      /** Of each copy, where the computer doesn't have it as it is now. */
      listings: (Buffer | undefined)[],
      variables: Record<string, string>,
    ) =>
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
          computer.send({
            ...{ command, changes, listings, variables },
            ...{ maxFiles: MAX_FILES, maxBytes: MAX_BYTES },
          });
      }),
  };
}
