/** For tests: somebody's own `git`, which pushes into the repositories of a backend. */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { onTestFinished } from 'vitest';

/** A folder that ends with the test. */
export function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-test-'));
  // Has to be called while a test runs, as vitest ties the clean-up to that test.
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

export function newClone(repository: string) {
  const folder = newFolder();
  // Name and address are given for each call, so no settings of the machine are needed for them. A
  // command that git refuses throws, and callers build on that.
  const git = (...args: string[]) =>
    execFileSync('git', ['-c', 'user.name=Mia', '-c', 'user.email=mia@example.com', ...args], {
      cwd: folder,
      encoding: 'utf8',
      stdio: ['ignore', 'pipe', 'pipe'],
    }).trim();
  // Nothing is fetched here: the folder begins without a commit, and whoever needs a branch
  // fetches it.
  git('init', '--quiet', '--initial-branch=main');
  git('remote', 'add', 'origin', repository);
  return {
    folder,
    git,
    write(files: Record<string, string>, message = 'Change it') {
      for (const [path, text] of Object.entries(files)) {
        mkdirSync(dirname(join(folder, path)), { recursive: true });
        writeFileSync(join(folder, path), text);
      }
      git('add', '-A');
      // Throws where the files are as before, since git refuses an empty commit.
      git('commit', '--quiet', '-m', message);
    },
  };
}
