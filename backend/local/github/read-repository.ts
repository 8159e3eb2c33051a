/** What a repository holds, asked of `git`. */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { GitFailure, isObjectId, runGit } from '#backend/local/github/run-git.ts';

type Branches = { heads: ReadonlyMap<string, string>; main?: string };

/** Each branch with its newest commit, and the one that others are merged into. */
export async function branchesOf(repository: string): Promise<Branches> {
  const format = '--format=%(objectname) %(HEAD) %(refname)';
  const { output } = await runGit(['for-each-ref', format, 'refs/heads'], { folder: repository });
  const heads = new Map<string, string>();
  let main: string | undefined;
  for (const line of output.toString().split('\n')) {
    const [, id = '', mark, name] = /^(\w+) (.) refs\/heads\/(.+)$/.exec(line) ?? [];
    if (!name || !isObjectId(id)) continue;
    heads.set(name, id);
    if (mark === '*') main = name;
  }
  // Somebody may have pushed another one first than the repository was made for.
  main ??= ['main', 'master', ...heads.keys()].find((name) => heads.has(name));
  return { heads, ...(main !== undefined && { main }) };
}

export type Objects = ReturnType<typeof objectsIn>;

/**
 * Opens the objects of a repository apart from its own configuration, which may name programs for
 * differences and merges.
 */
export async function withObjects<Answer>(
  repository: string,
  work: (objects: Objects) => Promise<Answer>,
): Promise<Answer> {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-git-'));
  try {
    await mkdir(join(folder, 'refs'));
    await mkdir(join(folder, 'objects', 'info'), { recursive: true });
    await writeFile(join(folder, 'HEAD'), 'ref: refs/heads/none\n');
    await writeFile(join(folder, 'config'), '[core]\n\tbare = true\n');
    const alternates = join(folder, 'objects', 'info', 'alternates');
    await writeFile(alternates, `${join(repository, 'objects')}\n`);
    return await work(objectsIn(folder, repository));
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

export type TreeFile = { path: string; id: string; mode: string; size: number };

export type Edit = { path: string; mode?: string; bytes: Buffer | undefined };

type Commit = { parent?: string; author: string; message: string; edits: Edit[]; at: number };

/** All that they take are ids, and all that they answer with is `git`'s word. */
function objectsIn(folder: string, repository: string) {
  const git = (args: string[], input?: string | Buffer, answers?: number[]) =>
    runGit(args, { folder, input, answers });
  const text = async (args: string[], input?: string) => (await git(args, input)).output.toString();

  return {
    /** Files alone: no links, and no repositories within this one. */
    async files(commit: string): Promise<TreeFile[]> {
      const lines = await text(['ls-tree', '-r', '-z', '-l', '--full-tree', commit]);
      return lines.split('\0').flatMap((line) => {
        const [, mode, id, size, path] = /^(100\d+) blob (\w+) +(\d+)\t(.+)$/s.exec(line) ?? [];
        return mode && id && path ? [{ path, id, mode, size: Number(size) }] : [];
      });
    },

    async read(ids: readonly string[]): Promise<Map<string, Buffer>> {
      const { output } = await git(['cat-file', '--batch'], ids.map((id) => `${id}\n`).join(''));
      const found = new Map<string, Buffer>();
      for (let at = 0; at < output.length; ) {
        const end = output.indexOf('\n', at);
        const [id = '', , size] = output.subarray(at, end).toString().split(' ');
        if (end < 0 || size === undefined) throw new GitFailure('cat-file', id);
        found.set(id, output.subarray(end + 1, end + 1 + Number(size)));
        at = end + 1 + Number(size) + 1;
      }
      return found;
    },

    async isPartOf(commit: string, other: string): Promise<boolean> {
      const { code } = await git(['merge-base', '--is-ancestor', commit, other], '', [1]);
      return code === 0;
    },

    /** Where two lines of work parted; nothing where they never met. */
    async forkOf(one: string, other: string): Promise<string | undefined> {
      const { code, output } = await git(['merge-base', one, other], '', [1]);
      return code ? undefined : output.toString().trim();
    },

    /** Whether what was changed leaves blanks at the ends of lines, or marks of a conflict. */
    async isClean(before: string, after: string): Promise<boolean> {
      const { code } = await git(['diff', '--check', ...PLAIN, before, after], '', [2]);
      return code === 0;
    },

    difference: (before: string, after: string) =>
      text(['diff', '--no-color', '--no-renames', ...PLAIN, before, after]),

    /** Tries the merge. The same two commits always make the same one; nothing where they clash. */
    async merge(base: string, head: string): Promise<string | undefined> {
      const { code, output } = await git(['merge-tree', '--write-tree', base, head], '', [1]);
      const tree = output.toString().split('\n')[0] ?? '';
      if (code || !isObjectId(tree)) return;
      const lines = [
        `tree ${tree}\nparent ${base}\nparent ${head}`,
        'author Plenora <> 0 +0000\ncommitter Plenora <> 0 +0000\n\nTest merge\n',
      ];
      return (
        await text(['hash-object', '-t', 'commit', '-w', '--stdin'], lines.join('\n'))
      ).trim();
    },

    /** Writes a commit into the repository itself. No branch has it yet. */
    async commit({ parent, author, message, edits, at }: Commit): Promise<string> {
      const name = author.replace(/[<>\p{Cc}]/gu, '').trim() || 'Plenora';
      const when = `${Math.floor(at / 1_000)} +0000`;
      const parts = [
        `commit refs/heads/none\ncommitter ${name} <> ${when}\n`,
        ...inLength(Buffer.from(message)),
        parent ? `from ${parent}\n` : '',
        ...edits.flatMap(({ path, mode = '100644', bytes }) =>
          bytes
            ? [`M ${mode} inline ${quoted(path)}\n`, ...inLength(bytes)]
            : [`D ${quoted(path)}\n`],
        ),
        'done\n',
      ];
      const input = Buffer.concat(parts.map((part) => Buffer.from(part)));
      const objects = join(repository, 'objects');
      await runGit(['fast-import', '--quiet', '--done'], { folder, objects, input });
      return (await text(['rev-parse', 'refs/heads/none'])).trim();
    },
  };
}

const PLAIN = ['--no-ext-diff', '--no-textconv'];

const inLength = (bytes: Buffer) => [`data ${bytes.length}\n`, bytes, '\n'];

const quoted = (path: string) => `"${path.replace(/["\\]/g, '\\$&').replaceAll('\n', '\\n')}"`;

/** Puts a branch on a commit, if it still stands where it did: nothing for a new one. */
export async function moveBranch(
  repository: string,
  { name, from, to }: { name: string; from: string | undefined; to: string },
) {
  const was = from ?? '0'.repeat(40);
  const input = `update refs/heads/${name}\0${to}\0${was}\0`;
  await runGit(['update-ref', '--stdin', '-z'], { folder: repository, input });
}
