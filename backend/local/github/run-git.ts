/**
 * Starts `git`, as a program that can do nothing but read and write repositories.
 *
 * It gets no hooks, no network and nobody's configuration, and little time. What people, bots and
 * pushes have named never stands among its arguments: those are words of ours and object ids, all
 * else reaches it through its input.
 */
import { type ChildProcess, fork, spawn } from 'node:child_process';
import type { Socket } from 'node:net';
import { devNull } from 'node:os';
import { join } from 'node:path';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { ROOT } from '#scripts/setup.mjs';

const MOST_MS = 60_000;
const MOST_BYTES = 50_000_000;

const ALWAYS = [
  `core.hooksPath=${devNull}`,
  `core.attributesFile=${devNull}`,
  'core.fsmonitor=false',
  'gc.auto=0',
  'maintenance.auto=false',
  'protocol.allow=never',
].flatMap((setting) => ['-c', setting]);

const surroundings = () => ({
  PATH: process.env.PATH,
  LC_ALL: 'C',
  HOME: devNull,
  GIT_CONFIG_NOSYSTEM: '1',
  GIT_CONFIG_GLOBAL: devNull,
  GIT_ATTR_NOSYSTEM: '1',
  GIT_NO_REPLACE_OBJECTS: '1',
  GIT_TERMINAL_PROMPT: '0',
  GIT_ALLOW_PROTOCOL: 'none',
});

export type GitRun = { code: number; output: Buffer };

type Step = {
  args: readonly string[];
  /** The repository itself, or what stands for it. */
  folder: string;
  /** Where new objects go, if not there. */
  objects?: string;
  /** A folder for files, where it needs one. */
  files?: string;
};

type GitOptions = {
  input?: string | Buffer;
  /** Exit codes that are answers, beside 0. */
  answers?: number[];
  /** How much of the output is wanted, where it may be cut. */
  wanted?: number;
};

export const runGit = (
  args: readonly string[],
  { folder, objects, files, ...options }: Omit<Step, 'args'> & GitOptions,
): Promise<GitRun> => pipeGit([{ args, folder, objects, files }], options);

/** Runs it several times at once: each reads what the one before has written. */
export async function pipeGit(
  steps: readonly Step[],
  { input = '', answers = [], wanted }: GitOptions = {},
): Promise<GitRun> {
  const { codes, output, problem, ...went } = await askStarter({
    steps: steps.map(({ args, folder, objects, files }) => ({
      args: [...ALWAYS, ...args],
      cwd: files ?? folder,
      env: {
        GIT_DIR: folder,
        ...(objects && { GIT_OBJECT_DIRECTORY: objects }),
        ...(files && { GIT_WORK_TREE: files }),
      },
    })),
    ...{ input, most: wanted ?? MOST_BYTES, isCut: wanted !== undefined, time: MOST_MS },
  });
  if (went.isMissing) throw noGit();
  if (went.isLate) throw new Refusal(504, 'TIMEOUT', 'Git took too long.');
  if (went.isLarge)
    throw new Refusal(413, 'TOO_LARGE', 'That is more than 50 MB, which is too much.');
  const failed = codes.findIndex((code) => code !== 0 && !answers.includes(code ?? -1));
  if (failed >= 0) throw new GitFailure(steps[failed]?.args[0], problem);
  return { code: codes.at(-1) ?? 0, output };
}

type Work = {
  steps: { args: string[]; cwd: string; env: NodeJS.ProcessEnv }[];
  input: string | Buffer;
  most: number;
  isCut: boolean;
  time: number;
};

type Went = {
  codes: (number | null)[];
  output: Buffer;
  problem: string;
  isLarge: boolean;
  isLate: boolean;
  isMissing: boolean;
};

type Starter = { process: ChildProcess; waiting: Map<number, (went?: Went) => void> };

let starter: Starter | undefined;
let asked = 0;

/** The process that starts `git` is there from the first time on, and ends with this one. */
function openStarter(): Starter {
  const opened: Starter = {
    process: fork(join(ROOT, 'backend/local/github/git-process.mjs'), {
      env: surroundings(),
      execArgv: [],
      serialization: 'advanced',
    }),
    waiting: new Map(),
  };
  const { process: child, waiting } = opened;
  child.on('message', ({ id, ...went }: Went & { id: number }) => waiting.get(id)?.(went));
  const end = () => {
    if (starter === opened) starter = undefined;
    for (const settle of waiting.values()) settle();
  };
  child.on('exit', end).on('error', end);
  child.unref();
  return opened;
}

function askStarter(work: Work): Promise<Went> {
  starter ??= openStarter();
  const { process: child, waiting } = starter;
  const id = ++asked;
  return new Promise((resolve, reject) => {
    // This process ends only once it has heard, or had nothing asked.
    if (!waiting.size) child.channel?.ref();
    waiting.set(id, (went) => {
      waiting.delete(id);
      if (!waiting.size) child.channel?.unref();
      if (went) resolve(went);
      else reject(new GitFailure(work.steps[0]?.args.at(-1), 'Its process has ended.'));
    });
    child.send({ id, ...work }, (failure) => {
      if (failure) waiting.get(id)?.();
    });
  });
}

/**
 * Hands out objects to whoever holds the other end of the line, until they close it. None of it passes
 * through this process, which has messages to see to.
 */
export function serveObjects(folder: string, line: Socket) {
  const git = spawn('git', [...ALWAYS, 'cat-file', '--batch'], {
    cwd: folder,
    env: { ...surroundings(), GIT_DIR: folder },
    stdio: [line, line, 'ignore'],
  });
  git.on('error', () => {});
  line.destroy();
}

/** A repository that is damaged, or isn't there. */
export class GitFailure extends Refusal {
  constructor(command = '', problem = '') {
    super(502, 'GIT_FAILED', 'The repository can’t be read.');
    this.cause = `git ${command}: ${problem}`;
  }
}

/** Also where its folder is missing: a program can't be started in one that isn't there. */
const noGit = () =>
  new Refusal(503, 'NO_GIT', 'The repository is gone, or git isn’t installed on this machine.');

export const isObjectId = (text: string): boolean => /^[0-9a-f]{40}$/.test(text);

/** Before that, a new repository couldn't say what its first branch is called. */
const OLDEST = [2, 28] as const;

/** What keeps repositories from working on this machine, in words for people. */
export async function gitProblem(): Promise<string | undefined> {
  const found = await runGit(['--version'], { folder: process.cwd() }).catch(() => undefined);
  return found ? tooOld(found.output.toString()) : 'Repositories on this machine need git.';
}

export function tooOld(said: string): string | undefined {
  const [, major = 0, minor = 0] = /(\d+)\.(\d+)/.exec(said)?.map(Number) ?? [];
  if (major > OLDEST[0] || (major === OLDEST[0] && minor >= OLDEST[1])) return;
  return `Repositories on this machine need git ${OLDEST.join('.')} or newer, and this is ${major}.${minor}.`;
}
