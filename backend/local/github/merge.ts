/**
 * Lets `git` merge two states of the same files.
 *
 * In a folder of its own, since older ones can't do it without. As a sparse one, it gets the files that
 * clash and no others: with an empty one that isn't, those that only one side has kept would be lost.
 * Links are written as plain files, so nothing leads out of it.
 */
import { lstat, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runGit } from '#backend/local/github/run-git.ts';

const CONFIG = `[core]
	bare = false
	symlinks = false
	sparseCheckout = true
[user]
	name = Plenora
	email = plenora@localhost
`;

export type Merged = {
  tree: string;
  /** Files that both have changed in the same place. Where they are text, both versions stand in them. */
  clashes: string[];
  /** What `git` says of them. */
  words: string;
};

/** All three are ids of trees. What comes out stays with the objects of the store. */
export async function mergeIn(
  store: string,
  { base, ours, theirs }: { base: string; ours: string; theirs: string },
): Promise<Merged> {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-merge-'));
  try {
    const [files, heads] = [join(folder, 'files'), join(folder, 'refs/heads')];
    await mkdir(files);
    await mkdir(heads, { recursive: true });
    await writeFile(join(folder, 'config'), CONFIG);
    await mkdir(join(folder, 'info'));
    await writeFile(join(folder, 'info/sparse-checkout'), '/.none\n');
    await writeFile(join(folder, 'HEAD'), 'ref: refs/heads/ours\n');
    const git = (args: string[], input?: string, answers?: number[]) =>
      runGit(args, { folder, files, objects: join(store, 'objects'), input, answers });
    const commit = async (tree: string, parent?: string) => {
      const who = 'Plenora <> 0 +0000';
      const lines = [`tree ${tree}`, ...(parent ? [`parent ${parent}`] : [])];
      const text = `${lines.join('\n')}\nauthor ${who}\ncommitter ${who}\n\nOne side\n`;
      return (await git(['hash-object', '-t', 'commit', '-w', '--stdin'], text)).output
        .toString()
        .trim();
    };
    const first = await commit(base);
    await writeFile(join(heads, 'ours'), await commit(ours, first));
    await writeFile(join(heads, 'yours'), await commit(theirs, first));
    await git(['read-tree', '-m', '-u', 'ours']);
    const args = ['merge', '--no-commit', '--no-ff', '--no-stat', 'yours'];
    const { code, output } = await git(args, '', [1]);
    const sides = code ? [...sidesIn((await git(['ls-files', '-u', '-z'])).output)] : [];
    const written = await Promise.all(sides.map(([path]) => isThere(join(files, path))));
    const lines = sides.map(([path, side], index) => {
      if (written[index]) return '';
      // It has left none there, such as a picture: theirs stays, or what only one side still has.
      return `0 ${'0'.repeat(40)}\t${path}\0${side ? `${side}\t${path}\0` : ''}`;
    });
    await git(['update-index', '-z', '--index-info'], lines.join(''));
    const names = sides.flatMap(([path], index) => (written[index] ? `${path}\0` : []));
    if (names.length) await git(['update-index', '--add', '-z', '--stdin'], names.join(''));
    const clashes = sides.flatMap(([path, side]) => (side ? path : []));
    const words = (output.toString().match(/^CONFLICT.*$/gm) ?? []).join('\n');
    return { tree: (await git(['write-tree'])).output.toString().trim(), clashes, words };
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

const isThere = (path: string) =>
  lstat(path).then(
    () => true,
    () => false,
  );

/**
 * Of each name that isn't settled, mode and id: on the branch, or else in the copy. Nothing where neither has
 * it any more, since each has given the file another name.
 */
function sidesIn(output: Buffer): Map<string, string | undefined> {
  const found = new Map<string, string | undefined>();
  for (const line of output.toString().split('\0')) {
    const [, side, stage, path] = /^(\d+ \w+) (\d)\t(.+)$/s.exec(line) ?? [];
    // In their order: what both began from, the branch, the copy.
    if (path) found.set(path, found.get(path) ?? (stage === '1' ? undefined : side));
  }
  return found;
}
