/**
 * Copies of repositories on the computers of bots.
 *
 * A copy is a commit in a folder of the bot's own, which borrows all that it hasn't changed from the
 * repository. So it costs next to nothing, however large that is, and nothing of it is ever a file of
 * this machine.
 */
import { isUtf8 } from 'node:buffer';
import { createHash } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { homeOf } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import { HOME, refused } from '#backend/local/computer/paths.ts';
import {
  type Edit,
  moveRef,
  type Objects,
  openObjects,
} from '#backend/local/github/read-repository.ts';
import { runGit } from '#backend/local/github/run-git.ts';
import type { CopyRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { OpenReply } from '#backend/local/replies/open-reply.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { repoName } from '#common/github-links.ts';
import { createTurnsByKey } from '#common/turns.ts';

export type Copy = {
  key: string;
  /** As it was when it was opened. */
  row: CopyRow;
  /** Where the bot finds it. */
  folder: string;
  objects: Objects;
};

/** Of the replies of a bot, one at a time changes a copy. */
export const inTurn = createTurnsByKey();

/** A folder of that name would be a repository of its own to whoever gets it. */
const ODD = /^(\.{0,2}|\.git|git~\d+)$/i;

export const isOdd = (path: string): boolean => path.split('/').some((name) => ODD.test(name));

export const copyKey = ({ backend, bot, placeId }: Maker, repo: string) =>
  `${bot.id}/${homeOf(backend.tables, placeId)}/${repo.toLowerCase()}`;

export const copyFolder = (repo: string) => `${HOME}/${repoName(repo)}`;

/** What the bot has copied where it answers. */
export function copyRowsAt({ backend, bot, placeId }: Maker): [key: string, row: CopyRow][] {
  const place = homeOf(backend.tables, placeId);
  return [...backend.tables.copies].filter(
    ([, { bot_id, place_id }]) => bot_id === bot.id && place_id === place,
  );
}

export async function openCopy(
  { backend }: Pick<Maker, 'backend'>,
  key: string,
  row: CopyRow,
): Promise<Copy> {
  const { repositories } = backend;
  const path = await repositories.find(row.repo);
  if (!path) throw notFound('repository');
  const objects = await openObjects(await repositories.copyFolder(key), path);
  return { key, row, folder: copyFolder(row.repo), objects };
}

/** The copy that a path leads into, and the way from there. */
export async function copyAt(maker: Maker, path: string) {
  const found = copyRowsAt(maker).find(
    ([, { repo }]) => path === copyFolder(repo) || path.startsWith(`${copyFolder(repo)}/`),
  );
  if (!found) return;
  const copy = await openCopy(maker, ...found);
  return { copy, inner: path.slice(copy.folder.length + 1) };
}

export type Copied = NonNullable<Awaited<ReturnType<typeof copyAt>>>;

/** What a file of a copy holds; nothing where there is none. */
export async function readCopied(maker: Maker, path: string): Promise<Buffer | undefined> {
  const { copy, inner } = (await copyAt(maker, path)) ?? {};
  const [file] = copy ? await copy.objects.read([`${copy.row.files}:${inner}`]) : [];
  return file?.type === 'blob' ? file.bytes : undefined;
}

export const copiesAt = (maker: Maker): Promise<Copy[]> =>
  Promise.all(copyRowsAt(maker).map(([key, row]) => openCopy(maker, key, row)));

/** The files as a reply found them, and the ids of those that it has read or written since. */
export type Seen = { files: string; since: Map<string, string | undefined> };

const seenBy = new WeakMap<OpenReply, Map<string, Seen>>();

export function seenAt({ reply }: ToolCall, { key, row }: Copy): Seen {
  const all = seenBy.get(reply) ?? new Map<string, Seen>();
  seenBy.set(reply, all);
  const seen = all.get(key) ?? { files: row.files, since: new Map() };
  all.set(key, seen);
  return seen;
}

/**
 * Changes files of a copy: all of it, or nothing. Whoever does it has seen them so; what others have
 * written since isn't written over.
 */
export async function changeCopy(
  maker: Maker,
  { key, folder, objects }: Copy,
  edits: readonly Edit[],
  seen: Seen,
): Promise<CopyRow> {
  const { backend, bot, replyId } = maker;
  const { tables, records, now } = backend;
  const odd = edits.find(({ path }) => isOdd(path));
  if (odd) throw refused(`No file of a repository can be called "${odd.path}".`);
  const paths = edits.map(({ path }) => path);
  return inTurn(key, async () => {
    const current = tables.copies.get(key);
    if (!current) throw refused('That copy is gone.');
    const [before, known] = await objects.entries([current.files, seen.files], paths);
    const taken = paths.find((path) => {
      const id = seen.since.has(path) ? seen.since.get(path) : known?.get(path)?.id;
      return id !== before?.get(path)?.id;
    });
    if (taken !== undefined) {
      const [file] = await objects.read([before?.get(taken)?.id ?? `${current.files}:${taken}`]);
      seen.since.set(taken, file?.id);
      throw new Refusal(
        409,
        'CHANGED',
        `Nothing was kept: ${folder}/${taken} was changed meanwhile. Keep what others wrote. It says now:\n${file ? (textIn(file.bytes) ?? "(It isn't a text file.)") : '(It is gone.)'}`,
      );
    }
    const files = await objects.commit({
      parents: [current.files],
      author: authorName(tables, bot.id),
      message: 'Work',
      edits: edits.map((edit) => ({ ...edit, mode: edit.mode ?? modeOf(before?.get(edit.path)) })),
      at: now(),
    });
    if (tables.copies.get(key) !== current) throw takenBack();
    const next = { ...current, files };
    records.together(() => changeThing(backend, 'copies', key, next, replyId));
    for (const { path, bytes, id } of edits) seen.since.set(path, bytes ? idOf(bytes) : id);
    return next;
  });
}

/** Somebody has taken back a reply, and with it the copy as it was. */
export const takenBack = () =>
  new Refusal(409, 'CHANGED', 'The copy was changed meanwhile. Look at it, and try it again.');

/** As `git` counts it. */
const idOf = (bytes: Uint8Array) =>
  createHash('sha1').update(`blob ${bytes.length}\0`).update(bytes).digest('hex');

/** What was a program stays one. A link, or another repository, gives way to the file. */
const modeOf = (entry: { mode: string } | undefined) =>
  entry?.mode === '100755' ? entry.mode : '100644';

/** Nothing for what isn't text. */
export const textIn = (bytes: Buffer): string | undefined =>
  isUtf8(bytes) && !bytes.includes(0) ? bytes.toString() : undefined;

/** The branch that keeps what a copy stands on, also where others let go of it. */
const keptRef = (key: string) => `${HIDDEN}/${key.replaceAll(/[^\w-]+/g, '-')}`;

export async function keepCommit(path: string, key: string, to: string) {
  await hideCopies(path);
  await moveRef(path, { name: keptRef(key), to });
}

/** Nobody who pulls from the repository or mirrors it has to do with these branches. */
async function hideCopies(path: string) {
  const config = await readFile(join(path, 'config'), 'utf8').catch(() => '');
  if (config.includes(HIDDEN)) return;
  await runGit(['config', '--add', 'transfer.hideRefs', HIDDEN], { folder: path }).catch(() => {
    // Somebody else is changing it. The next time does.
  });
}

const HIDDEN = 'refs/copies';

const MOST_LEFT = 50_000_000;

/** Gives back the room of what no state of the copy needs any more, those included that can be undone. */
export async function clearCopy(
  { tables }: Backend,
  key: string,
  { objects }: Pick<Copy, 'objects'>,
) {
  if ((await objects.size()) < MOST_LEFT) return;
  const befores = tables.botChanges.filter(({ table, id }) => table === 'copies' && id === key);
  const rows = [tables.copies.get(key), ...befores.map(({ before }) => before as CopyRow | null)];
  const needed = rows.flatMap((row) =>
    row ? [row.base, row.files, row.merges, row.sent?.commit, row.sent?.files] : [],
  );
  try {
    await objects.keepOnly(needed.filter((commit) => commit !== undefined));
  } catch (failure) {
    // Others may have cleared away what an old state stood on. The copy itself is as it was.
    console.error('[backend]', failure);
  }
}

export async function forgetCopy({ repositories }: Backend, key: string, { repo }: CopyRow) {
  // Somebody may be keeping an app of it.
  await inTurn(key, async () => {
    const path = await repositories.find(repo);
    if (path) await moveRef(path, { name: keptRef(key) });
    await rm(await repositories.copyFolder(key), { recursive: true, force: true });
  });
}
