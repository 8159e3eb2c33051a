/**
 * The repositories of this machine, which stand in for those on GitHub.
 *
 * They are bare ones, each in the folder of its organization. People fill them with `git push`.
 */
import { createHash } from 'node:crypto';
import { access, mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runGit } from '#backend/local/github/run-git.ts';
import { notSaved } from '#backend/local/storage/records.ts';
import type { ListedRepository } from '#backend/records/github.ts';
import { canonicalRepo } from '#common/github-links.ts';

const ENDING = '.git';

export type Repositories = ReturnType<typeof createRepositories>;

/** Without a folder they end with the process, as the records do. */
export function createRepositories(folder?: string) {
  let made: Promise<string> | undefined;
  const home = () => {
    made ??= folder ? Promise.resolve(folder) : mkdtemp(join(tmpdir(), 'plenora-repositories-'));
    return made;
  };
  const root = async () => join(await home(), 'repositories');

  const copyFolder = async (key: string) =>
    join(await home(), 'copies', createHash('sha256').update(key).digest('hex').slice(0, 40));

  /** Folders alone: a link could lead anywhere. */
  async function foldersIn(path: string): Promise<string[]> {
    const entries = await readdir(path, { withFileTypes: true }).catch(() => []);
    return entries.flatMap((entry) => (entry.isDirectory() ? entry.name : []));
  }

  const called = async (organization: string, folderName: string) => {
    const name = folderName.endsWith(ENDING) ? folderName.slice(0, -ENDING.length) : folderName;
    const path = join(await root(), organization, folderName);
    const full_name = `${organization}/${name}`;
    return { path, full_name, isOne: !!canonicalRepo(full_name) && (await exists(path, 'HEAD')) };
  };

  async function all(organization: string) {
    // It comes from a form, and is to be the name of a folder.
    if (!canonicalRepo(`${organization}/x`)) return [];
    const names = await foldersIn(join(await root(), organization));
    const found = await Promise.all(names.map((name) => called(organization, name)));
    const seen = new Set<string>();
    return found
      .filter(({ isOne }) => isOne)
      .sort((a, b) => (a.full_name < b.full_name ? -1 : 1))
      .filter(({ full_name }) => {
        const key = full_name.toLowerCase();
        return !seen.has(key) && seen.add(key);
      });
  }

  return {
    folder: root,
    isKept: folder !== undefined,

    organizations: async () =>
      (await foldersIn(await root())).filter((name) => canonicalRepo(`${name}/x`)).sort(),

    async list(organization: string): Promise<ListedRepository[]> {
      const found = await all(organization);
      return Promise.all(
        found.map(async ({ path, full_name }) => ({
          id: idOf(full_name),
          full_name,
          // The mark by which git itself offers one to everybody.
          private: !(await exists(path, 'git-daemon-export-ok')),
        })),
      );
    },

    /** Where it is; nothing once it is gone. */
    async find(fullName: string): Promise<string | undefined> {
      const name = canonicalRepo(fullName);
      if (!name) return;
      // Links to pull requests are in small letters, and folders as somebody wrote them.
      const owners = (await foldersIn(await root())).filter((folderName) =>
        name.startsWith(`${folderName.toLowerCase()}/`),
      );
      const found = (await Promise.all(owners.map(all))).flat();
      return found.find(({ full_name }) => full_name.toLowerCase() === name)?.path;
    },

    /** Where a bot's own part of a copy is. */
    copyFolder,

    async create(organization: string, name: string): Promise<string> {
      const path = join(await root(), organization, `${name}${ENDING}`);
      try {
        await mkdir(path, { recursive: true, mode: 0o700 });
      } catch (failure) {
        throw notSaved(failure);
      }
      await runGit(['init', '--bare', '--quiet', '--template=', '--initial-branch=main'], {
        folder: path,
      });
      return path;
    },

    async close() {
      if (!folder && made) await rm(await made, { recursive: true, force: true });
    },
  };
}

const exists = (...path: string[]) =>
  access(join(...path)).then(
    () => true,
    () => false,
  );

/** The same name always has the same number, also after a start with new records. */
const idOf = (fullName: string) =>
  createHash('sha256').update(fullName.toLowerCase()).digest().readUIntBE(0, 6) + 1;
