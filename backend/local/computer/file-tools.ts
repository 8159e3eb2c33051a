/** How bots read and write their files without a command. */
import { z } from 'zod';
import type { FileRow } from '#backend/local/bot-things/tables.ts';
import { noteRead, requireKnown } from '#backend/local/bots/known-words.ts';
import { filesAt, othersWroteAt, saveFiles, textOf } from '#backend/local/computer/files.ts';
import { HOME, refused, toPath } from '#backend/local/computer/paths.ts';
import {
  type Copied,
  changeCopy,
  copiesAt,
  copyAt,
  seenAt,
  textIn,
} from '#backend/local/github/copies.ts';
import { filesIn } from '#backend/local/github/read-repository.ts';
import { botTool, type ToolCall } from '#backend/local/replies/tool.ts';

const path = z.string().min(1).describe('Under /workspace, or relative to it');
const folder = path.default(HOME);
const words = z.string().min(1).max(1_000);

const MAX_FOUND = 200;

/**
 * A path leads to one of two places. `copyAt` tells whether it lies in the copy of a repository,
 * where `changeCopy` keeps changes; otherwise it is among the bot's own files, which `saveFiles`
 * keeps.
 */
export const fileTools = {
  read: botTool({
    text: 'Reads a text file. A long one is cut in the middle: read the rest by line numbers.',
    input: z.object({
      path,
      from: z.int().min(1).default(1).describe('The first line'),
      lines: z.int().min(1).optional().describe('How many lines'),
    }),
    arg: ({ path }) => path,
    async run({ path, from, lines }, at) {
      const all = (await read(at, path)).split('\n');
      // Lines count from 1: `from` 3 with `lines` 2 gives `slice(2, 4)`, the third and the fourth.
      // Without `lines` the end is undefined, which means the rest.
      return all.slice(from - 1, lines && from - 1 + lines).join('\n');
    },
  }),

  write: botTool({
    text: 'Writes a text file whole, with the folders that it needs.',
    input: z.object({ path, text: z.string() }),
    arg: ({ path }) => path,
    async run({ path, text }, at) {
      const copied = await copyAt(at, toPath(path));
      if (copied) return saveCopied(at, copied, text);
      const file = filesAt(at).get(toPath(path));
      // A new file needs no check. One that is there must be known as it is now, or the words of
      // another reply would be lost unread.
      if (file) requireKnownFile(at, file);
      return save(at, path, text);
    },
  }),

  edit: botTool({
    text: 'Replaces a piece of a text file, which has to stand there exactly once.',
    input: z.object({ path, old: z.string().min(1), new: z.string() }),
    arg: ({ path }) => path,
    async run({ path, old, new: next }, at) {
      const copied = await copyAt(at, toPath(path));
      const text = copied ? await textInCopy(at, copied) : textInFile(fileAt(at, path));
      // Cutting at the old text gives one piece more than it occurs: `a` cuts `banana` into 4, so
      // it is there 3 times. Joining two pieces puts in the new text just as it is, while
      // `replace` would give signs such as `$&` a meaning.
      const pieces = text.split(old);
      if (pieces.length === 1) throw refused('The old text is nowhere in that file.');
      if (pieces.length > 2) {
        throw refused(`The old text is there ${pieces.length - 1} times. Give more of it.`);
      }
      return copied ? saveCopied(at, copied, pieces.join(next)) : save(at, path, pieces.join(next));
    },
  }),

  delete: botTool({
    text: 'Deletes a file, or a folder with all that is in it.',
    input: z.object({ path }),
    arg: ({ path }) => path,
    async run({ path }, at) {
      const copied = await copyAt(at, toPath(path));
      if (copied) return deleteCopied(at, copied);
      const gone = below(at, path);
      if (!gone.length) throw refused(`There is nothing at ${toPath(path)}.`);
      // The whole folder is checked before anything is deleted, so a single unknown file keeps all
      // of it.
      for (const file of gone) requireKnownFile(at, file);
      saveFiles(at, new Map(gone.map((file) => [file.path, undefined])));
      return gone.length === 1 ? 'Deleted' : `Deleted ${gone.length} files`;
    },
  }),

  ls: botTool({
    text: 'Lists the files of a folder and of those in it, with their sizes in bytes.',
    input: z.object({ path: folder }),
    arg: ({ path }) => path,
    run: async ({ path }, at) =>
      list((await allBelow(at, path)).map((file) => `${file.size}\t${file.path}`)),
  }),

  find: botTool({
    text: 'Finds files by a part of their path, in any letter case.',
    input: z.object({ name: words, path: folder }),
    arg: ({ name }) => name,
    async run({ name, path }, at) {
      // The whole path is searched and not just the name, so `work` finds whatever lies under
      // /workspace.
      const searched = name.toLowerCase();
      const found = (await allBelow(at, path)).filter((file) =>
        file.path.toLowerCase().includes(searched),
      );
      return list(found.map((file) => file.path));
    },
  }),

  grep: botTool({
    text: 'Finds lines of text files by words in them, in any letter case. For patterns, use grep as a command.',
    input: z.object({ words, path: folder }),
    arg: ({ words }) => words,
    async run({ words, path }, at) {
      const searched = words.toLowerCase();
      // What isn't text counts as empty here, and so has no line with the words. Files in
      // repositories are searched apart, by `grepCopied`.
      const found = below(at, path).flatMap((file) =>
        (textOf(file) ?? '')
          .split('\n')
          .flatMap((line, index) =>
            line.toLowerCase().includes(searched) ? `${file.path}:${index + 1}: ${line}` : [],
          ),
      );
      return list([...found, ...(await grepCopied(at, toPath(path), words))]);
    },
  }),
};

/** The file at that path, or all of the folder. */
function below(at: ToolCall, text: string) {
  const path = toPath(text);
  // With the slash, `list` takes in `list/a` but not `lists/a`.
  return [...filesAt(at).values()].filter(
    (file) => file.path === path || file.path.startsWith(`${path}/`),
  );
}

/** The copies that a folder holds, or the one that it lies in. */
async function copiesBelow(at: ToolCall, path: string): Promise<Copied[]> {
  // Inside a copy there is just that one. From the top come all of them, with an empty `inner` for
  // the whole copy. Any other folder gives none.
  const inside = await copyAt(at, path);
  if (inside) return [inside];
  if (path !== HOME) return [];
  return (await copiesAt(at)).map((copy) => ({ copy, inner: '' }));
}

/** With the files of repositories. */
async function allBelow(at: ToolCall, text: string): Promise<Pick<FileRow, 'path' | 'size'>[]> {
  const found = await Promise.all(
    (await copiesBelow(at, toPath(text))).map(async ({ copy, inner }) => {
      const { row, objects, folder } = copy;
      // Files are named from the folder that was listed, so the part above goes back in front:
      // `a.js` in `src` becomes `src/a.js` under the copy's folder.
      const above = inner ? `${folder}/${inner}/` : `${folder}/`;
      const files = await filesIn(await objects.listing(row.files, inner));
      return files.map(({ path, size }) => ({ path: above + path, size }));
    }),
  );
  return [...below(at, text), ...found.flat()];
}

async function grepCopied(at: ToolCall, path: string, words: string): Promise<string[]> {
  const found = await Promise.all(
    (await copiesBelow(at, path)).map(async ({ copy: { row, objects, folder }, inner }) =>
      (await objects.grep(row.files, words)).flatMap((line) => {
        // Zero bytes part the name, the line number and the line, so a colon in a name does no
        // harm. The search goes over the whole copy, and what lies outside `inner` falls out here.
        const [name = '', number, text] = line.split('\0');
        const isBelow = !inner || name === inner || name.startsWith(`${inner}/`);
        return isBelow ? `${folder}/${name}:${number}: ${text}` : [];
      }),
    ),
  );
  return found.flat();
}

async function textInCopy(at: ToolCall, { copy, inner }: Copied): Promise<string> {
  const { row, folder, objects } = copy;
  // `git` takes a version, a colon and a path for the object at that path. A folder is a tree and
  // not a blob, so it is refused below.
  const [file] = await objects.read([`${row.files}:${inner}`]);
  if (file?.type !== 'blob') throw refused(`There is no file at ${folder}/${inner}.`);
  // `saveCopied` and `deleteCopied` hand these notes to `changeCopy`, which so learns which
  // version of the file was read.
  seenAt(at, copy).since.set(inner, file.id);
  const text = textIn(file.bytes);
  if (text === undefined) throw refused(`${folder}/${inner} isn't a text file.`);
  return text;
}

async function saveCopied(at: ToolCall, { copy, inner }: Copied, text: string): Promise<string> {
  if (!inner) throw refused(`${copy.folder} is a folder.`);
  const bytes = Buffer.from(text);
  await changeCopy(at, copy, [{ path: inner, bytes }], seenAt(at, copy));
  // These are bytes and not letters: `é` counts as two.
  return `${copy.folder}/${inner} has ${bytes.length} bytes now`;
}

async function deleteCopied(at: ToolCall, { copy, inner }: Copied): Promise<string> {
  const { row, folder, objects } = copy;
  // An empty `inner` is the copy itself, which isn't looked up and so can't be deleted here.
  const [there] = inner ? await objects.read([`${row.files}:${inner}`]) : [];
  if (!there) throw refused(`There is nothing at ${folder}/${inner} that can be deleted.`);
  await changeCopy(at, copy, [{ path: inner }], seenAt(at, copy));
  return there.type === 'tree' ? 'Deleted the folder' : 'Deleted';
}

function fileAt(at: ToolCall, text: string) {
  const path = toPath(text);
  const file = filesAt(at).get(path);
  if (!file) throw refused(`There is no file at ${path}.`);
  return file;
}

function textInFile(file: FileRow): string {
  const found = textOf(file);
  // An empty file is text too, so only undefined is refused.
  if (found === undefined) throw refused(`${file.path} isn't a text file.`);
  return found;
}

async function read(at: ToolCall, path: string): Promise<string> {
  const copied = await copyAt(at, toPath(path));
  if (copied) return textInCopy(at, copied);
  const file = fileAt(at, path);
  // Noted with the same path and time that `requireKnownFile` asks about before a write or a
  // delete.
  noteRead(at, file.path, othersWroteAt(file, at.replyId));
  return textInFile(file);
}

/** By its path: in a place with fewer people, what is written gets another id. */
function requireKnownFile(at: ToolCall, file: FileRow) {
  const changedAt = othersWroteAt(file, at.replyId);
  // The last argument makes the text for a refusal. It also notes the file as read in its present
  // state, so the bot sees the newest words there and its next try goes through, unless somebody
  // has written again.
  requireKnown(at, file.path, changedAt, () => {
    noteRead(at, file.path, changedAt);
    // Of a folder, it may be any file.
    return `==> ${file.path} <==\n${textOf(file) ?? "(It isn't a text file.)"}`;
  });
}

function save(at: ToolCall, text: string, content: string) {
  const path = toPath(text);
  if (path === HOME) throw refused(`${HOME} is a folder.`);
  const bytes = Buffer.from(content);
  saveFiles(at, new Map([[path, bytes]]));
  return `${path} has ${bytes.length} bytes now`;
}

/**
 * Of 205 lines, 200 are shown and then `And 5 more`. Without any, the bot reads `Nothing` instead
 * of an empty answer.
 */
const list = (lines: string[]) =>
  lines.length > MAX_FOUND
    ? [...lines.slice(0, MAX_FOUND), `And ${lines.length - MAX_FOUND} more`].join('\n')
    : lines.join('\n') || 'Nothing';
