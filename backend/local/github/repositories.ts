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

  /** All of an organization, or the one with that name in small letters. There may be thousands. */
  async function all(organization: string, wanted?: string) {
    const home = await root();
    // People write names in any letter case, and folders keep that of who made them.
    const owners = (await foldersIn(home)).filter(
      (name) => name.toLowerCase() === organization.toLowerCase(),
    );
    const folders = await Promise.all(owners.map((owner) => foldersIn(join(home, owner))));
    const named = owners.flatMap((owner, index) =>
      (folders[index] ?? []).map((name) => ({
        path: join(home, owner, name),
        full_name: `${owner}/${name.endsWith(ENDING) ? name.slice(0, -ENDING.length) : name}`,
      })),
    );
    const found = await Promise.all(
      named
        .filter(({ full_name }) => {
          const name = canonicalRepo(full_name);
          return name && (wanted ?? name) === name;
        })
        .map(async (one) => ({ ...one, isOne: await exists(one.path, 'HEAD') })),
    );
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
      const [found] = name ? await all(name.slice(0, name.indexOf('/')), name) : [];
      return found?.path;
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
