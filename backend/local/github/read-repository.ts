/** What a repository holds, asked of `git`. */
import { mkdir, mkdtemp, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { mergeIn } from '#backend/local/github/merge.ts';
import { GitFailure, isObjectId, pipeGit, runGit } from '#backend/local/github/run-git.ts';

export type Branches = { heads: ReadonlyMap<string, string>; main?: string };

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
 * differences and merges. What is made there stays in the folder until it is pushed.
 */
export async function openObjects(folder: string, repository: string): Promise<Objects> {
  const alternates = join(folder, 'objects', 'info', 'alternates');
  const lender = `${join(repository, 'objects')}\n`;
  // Another reply may be reading there.
  if ((await readFile(alternates, 'utf8').catch(() => '')) !== lender) {
    await mkdir(join(folder, 'refs'), { recursive: true });
    await mkdir(join(folder, 'objects', 'info'), { recursive: true });
    await writeFile(join(folder, 'HEAD'), 'ref: refs/heads/none\n');
    await writeFile(join(folder, 'config'), '[core]\n\tbare = true\n\tlogAllRefUpdates = false\n');
    await writeFile(`${alternates}.new`, lender);
    await rename(`${alternates}.new`, alternates);
  }
  return objectsIn(folder, repository);
}

/** The same for a moment. */
export async function withObjects<Answer>(
  repository: string,
  work: (objects: Objects) => Promise<Answer>,
): Promise<Answer> {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-git-'));
  try {
    return await work(await openObjects(folder, repository));
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

export type TreeFile = { path: string; size: number };

/** New bytes, or an object that is there; nothing for a file that is to go. */
export type Edit = { path: string; mode?: string; bytes?: Uint8Array; id?: string };

type Commit = {
  parents: readonly string[];
  author: string;
  message: string;
  /** All files, where those of the first parent aren't what it begins from. */
  tree?: string;
  edits?: readonly Edit[];
  at: number;
};

type Found = { id: string; type: string; bytes: Buffer };

/** All that they take are ids, and all that they answer with is `git`'s word. */
function objectsIn(folder: string, repository: string) {
  const git = (args: string[], input?: string | Buffer, answers?: number[]) =>
    runGit(args, { folder, input, answers });
  const text = async (args: string[], input?: string) => (await git(args, input)).output.toString();

  /** What has these names, such as "<commit>:<path>", in their order. */
  async function read(names: readonly string[]): Promise<(Found | undefined)[]> {
    if (!names.length) return [];
    // A line is a name, and one that a browser asked for may have more than one.
    const lines = names.map((name) => `${name.includes('\n') ? NONE : name}\n`);
    const { output } = await git(['cat-file', '--batch'], lines.join(''));
    let at = 0;
    return names.map((name) => {
      const end = output.indexOf('\n', at);
      if (end < 0) throw new GitFailure('cat-file', name);
      const head = output.toString('utf8', at, end);
      at = end + 1;
      const [, id, type, size] = /^(\w{40}) (\w+) (\d+)$/.exec(head) ?? [];
      if (!id || !type) return undefined;
      const bytes = output.subarray(at, at + Number(size));
      at += bytes.length + 1;
      return { id, type, bytes };
    });
  }

  /** The ids of all files together. */
  async function treesOf(commits: readonly string[]): Promise<string[]> {
    const names = commits.map((commit) => `${commit}^{tree}\n`).join('');
    const lines = (await text(['cat-file', '--batch-check'], names)).split('\n');
    return commits.map((commit, index) => {
      const [id = '', type] = lines[index]?.split(' ') ?? [];
      if (type !== 'tree') throw new GitFailure('cat-file', commit);
      return id;
    });
  }

  return {
    read,
    treesOf,
    folder,

    /** All files below a folder, as `git` lists them: to be sent on unread. */
    async listing(commit: string, below = ''): Promise<Buffer> {
      const [tree] = await git(['cat-file', '--batch-check'], `${commit}:${below}\n`).then(
        ({ output }) => output.toString().split(' tree '),
      );
      if (!isObjectId(tree ?? '')) return Buffer.alloc(0);
      return (await git(['ls-tree', '-r', '-z', '-l', '--full-tree', tree ?? ''])).output;
    },

    /** Mode and id of what stands at these paths, for each of the commits. */
    async entries(commits: readonly string[], paths: readonly string[]) {
      const folders = [...new Set(paths.map(folderOf))];
      const names = commits.flatMap((commit) => folders.map((name) => `${commit}:${name}`));
      const trees = await read(names);
      return commits.map((_, place) => {
        const found = new Map<string, { mode: string; id: string }>();
        for (const [index, name] of folders.entries()) {
          const tree = trees[place * folders.length + index];
          if (tree?.type !== 'tree') continue;
          for (const entry of entriesOf(tree.bytes)) {
            found.set(name ? `${name}/${entry.name}` : entry.name, entry);
          }
        }
        return new Map(paths.map((path) => [path, found.get(path)]));
      });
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
      const args = ['diff', '--check', ...PLAIN, before, after];
      return (await runGit(args, { folder, answers: [2], wanted: 0 })).code === 0;
    },

    /** As much of it as anybody would read. */
    async difference(before: string, after: string): Promise<string> {
      const args = ['diff', '--no-color', '--no-renames', ...PLAIN, before, after];
      return (await runGit(args, { folder, wanted: MOST_SHOWN })).output.toString();
    },

    /** Lines with these words, in any letter case, as "<file>\0<line>\0<text>". */
    async grep(commit: string, words: string): Promise<string[]> {
      const args = ['grep', '-F', '-i', '-I', '-n', '-z', '--full-name', '--no-color', '-f', '-'];
      const { output } = await git([...args, commit], `${words}\n`, [1]);
      return output
        .toString()
        .split('\n')
        .filter(Boolean)
        .map((line) => line.slice(commit.length + 1));
    },

    /** What two have made of the same files. */
    async merge(sides: { base: string; ours: string; theirs: string }) {
      const { base: before, ours: one, theirs: other } = sides;
      const [base = '', ours = '', theirs = ''] = await treesOf([before, one, other]);
      if (ours === base || ours === theirs) return { tree: theirs, clashes: [], words: '' };
      if (theirs === base) return { tree: ours, clashes: [], words: '' };
      return mergeIn(folder, { base, ours, theirs });
    },

    /** The same two commits always make the same one. */
    async testMerge(base: string, head: string, tree: string): Promise<string> {
      const lines = [
        `tree ${tree}\nparent ${base}\nparent ${head}`,
        'author Plenora <> 0 +0000\ncommitter Plenora <> 0 +0000\n\nTest merge\n',
      ];
      return (
        await text(['hash-object', '-t', 'commit', '-w', '--stdin'], lines.join('\n'))
      ).trim();
    },

    /** Writes a commit that no branch has yet. */
    async commit({ parents, author, message, tree, edits = [], at }: Commit): Promise<string> {
      const name = author.replace(/[<>\p{Cc}]/gu, '').trim() || 'Plenora';
      const [parent, ...others] = parents;
      const parts = [
        `commit refs/heads/none\nmark :1\ncommitter ${name} <> ${Math.floor(at / 1_000)} +0000\n`,
        ...inLength(Buffer.from(message)),
        parent ? `from ${parent}\n` : '',
        ...others.map((other) => `merge ${other}\n`),
        tree ? `M 040000 ${tree} ""\n` : '',
        // First, since a folder may stand now where there was a file.
        ...edits.flatMap(({ path, bytes, id }) => (bytes || id ? [] : [`D ${quoted(path)}\n`])),
        ...edits.flatMap(({ path, mode = '100644', bytes, id }) => {
          if (bytes) return [`M ${mode} inline ${quoted(path)}\n`, ...inLength(bytes)];
          return id ? [`M ${mode} ${id} ${quoted(path)}\n`] : [];
        }),
        '\nget-mark :1\ndone\n',
      ];
      const input = Buffer.concat(parts.map((part) => Buffer.from(part)));
      const { output } = await git(['fast-import', '--quiet', '--done', '--force'], input);
      return output.toString().trim();
    },

    /** How many bytes are its own, and not borrowed. */
    async size(): Promise<number> {
      const counted = await text(['count-objects', '-v']);
      const sizes = [...counted.matchAll(/^size(?:-pack)?: (\d+)$/gm)];
      return sizes.reduce((sum, [, size]) => sum + Number(size) * 1_024, 0);
    },

    /** Forgets all of its own that these commits don't need. */
    async keepOnly(commits: readonly string[]) {
      const names = [...new Set(commits)].map((id, index) => `${id} refs/kept/${index}\n`);
      // Whatever a branch, or its history, leads to would stay.
      for (const name of ['refs/heads', 'logs']) {
        await rm(join(folder, name), { recursive: true, force: true });
      }
      await writeFile(join(folder, 'packed-refs'), names.join(''));
      await git(['repack', '-a', '-d', '-l', '-q']);
      await git(['prune', '--expire=now']);
    },

    /** Puts a branch on a commit. Answers whether it still stood where it did: nowhere, for a new one. */
    async push({ name, from, to }: { name: string; from: string | undefined; to: string }) {
      const { heads } = await branchesOf(repository);
      const known = [...new Set(heads.values())].map((id) => `^${id}\n`);
      const packing = { args: ['pack-objects', '--revs', '--stdout', '--quiet'], folder };
      const objects = join(repository, 'objects');
      const unpacking = { args: ['unpack-objects', '-q'], folder, objects };
      await pipeGit([packing, unpacking], { input: [`${to}\n`, ...known].join('') });
      try {
        await moveRef(repository, { name: `refs/heads/${name}`, from: from ?? NONE, to });
        return true;
      } catch (failure) {
        if ((await branchesOf(repository)).heads.get(name) === from) throw failure;
        return false;
      }
    },
  };
}

const MOST_SHOWN = 100_000;

const PLAIN = ['--no-ext-diff', '--no-textconv'];

/** A name that stands for no commit. */
const NONE = '0'.repeat(40);

const inLength = (bytes: Uint8Array) => [`data ${bytes.length}\n`, bytes, '\n'];

const quoted = (path: string) => `"${path.replace(/["\\]/g, '\\$&').replaceAll('\n', '\\n')}"`;

export const folderOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')));

/** The bytes of a tree: "<mode> <name>\0", and twenty of an id. */
function* entriesOf(tree: Buffer) {
  for (let at = 0; at < tree.length; ) {
    const [blank, end] = [tree.indexOf(' ', at), tree.indexOf(0, at)];
    const mode = tree.toString('latin1', at, blank);
    const id = tree.toString('hex', end + 1, end + 21);
    yield { mode, id, name: tree.toString('utf8', blank + 1, end) };
    at = end + 21;
  }
}

/**
 * Files alone: no links, and no repositories within this one. There may be tens of thousands, and messages
 * wait for whatever takes long here.
 */
export async function filesIn(listing: Buffer): Promise<TreeFile[]> {
  const text = listing.toString();
  const files: TreeFile[] = [];
  for (let at = 0, end = 0; at < text.length; at = end + 1) {
    end = text.indexOf('\0', at);
    // "100644 blob <id> <size, with blanks before>\t<path>"
    if (!text.startsWith('100', at)) continue;
    const tab = text.indexOf('\t', at);
    files.push({ path: text.slice(tab + 1, end), size: Number(text.slice(at + 53, tab)) });
    if (files.length % AT_ONCE === 0) await setImmediate();
  }
  return files;
}

const AT_ONCE = 2_000;

/** With a `from` only if it still stands there; without a commit it goes. */
export async function moveRef(
  repository: string,
  { name, from, to }: { name: string; from?: string; to?: string },
) {
  const input = `update ${name}\0${to ?? NONE}\0${from ?? ''}\0`;
  await runGit(['update-ref', '--stdin', '-z'], { folder: repository, input });
}
