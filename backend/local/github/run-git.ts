/**
 * Starts `git`, as a program that can do nothing but read and write repositories.
 *
 * It gets no hooks, no network and nobody's configuration, and little time. What people, bots and
 * pushes have named never stands among its arguments: those are words of ours and object ids, all
 * else reaches it through its input.
 */
import { spawn } from 'node:child_process';
import type { Socket } from 'node:net';
import { devNull } from 'node:os';
import { Refusal } from '#backend/local/shared/refusal.ts';

const MOST_MS = 20_000;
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

type GitOptions = {
  /** The repository itself, or what stands for it. */
  folder: string;
  /** Where new objects go, if not there. */
  objects?: string;
  /** A folder for files, where it needs one. */
  files?: string;
  input?: string | Buffer;
  /** Exit codes that are answers, beside 0. */
  answers?: number[];
};

export function runGit(
  args: readonly string[],
  { folder, objects, files, input = '', answers = [] }: GitOptions,
): Promise<GitRun> {
  return new Promise((resolve, reject) => {
    const git = spawn('git', [...ALWAYS, ...args], {
      cwd: files ?? folder,
      env: {
        ...surroundings(),
        GIT_DIR: folder,
        ...(objects && { GIT_OBJECT_DIRECTORY: objects }),
        ...(files && { GIT_WORK_TREE: files }),
      },
      shell: false,
      timeout: MOST_MS,
      killSignal: 'SIGKILL',
      stdio: ['pipe', 'pipe', 'pipe'],
    });
    const chunks: Buffer[] = [];
    let size = 0;
    let problem = '';
    git.stdout.on('data', (chunk: Buffer) => {
      size += chunk.length;
      if (size > MOST_BYTES) git.kill('SIGKILL');
      else chunks.push(chunk);
    });
    git.stderr.on('data', (chunk: Buffer) => {
      problem = (problem + chunk).slice(0, 2_000);
    });
    // It may end before it has read everything.
    git.stdin.on('error', () => {});
    git.on('error', (failure: NodeJS.ErrnoException) =>
      reject(failure.code === 'ENOENT' ? noGit() : failure),
    );
    git.on('close', (code) => {
      if (code === null) return reject(new Refusal(504, 'TIMEOUT', 'Git took too long.'));
      if (code && !answers.includes(code)) return reject(new GitFailure(args[0], problem));
      resolve({ code, output: Buffer.concat(chunks) });
    });
    git.stdin.end(input);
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

export async function hasGit(): Promise<boolean> {
  const started = runGit(['--version'], { folder: process.cwd() });
  return started.then(
    () => true,
    () => false,
  );
}
