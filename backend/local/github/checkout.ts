/** A bot's copy of a repository, among its own files, and what becomes of its changes. */

import { bytesOf, filesAt, saveFiles } from '#backend/local/computer/files.ts';
import { HOME, toPath } from '#backend/local/computer/paths.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import {
  branchesOf,
  type Edit,
  moveBranch,
  type Objects,
  type TreeFile,
  withObjects,
} from '#backend/local/github/read-repository.ts';
import type { CheckoutRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { repoName } from '#common/github-links.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

/** Bigger ones stay where they are, and aren't missed in the copy. */
const MAX_FILE = 1_000_000;

/** A folder of that name would be a repository of its own to whoever gets it. */
const ODD = /^(\.{0,2}|\.git|git~\d+)$/i;

type Checkout = {
  repo: string;
  /** Where the repository is. */
  path: string;
  /** Where the copy is. */
  folder: string;
  key: string;
};

/** The repository of that name, or the project's own, as long as its server reaches it. */
export async function openCheckout(
  { backend, bot }: ToolCall,
  named: string | undefined,
): Promise<Checkout> {
  const { tables, repositories } = backend;
  const reached = reachedRepositories(tables, bot.channel_id);
  const wanted = named?.toLowerCase();
  const repo = wanted
    ? reached.find((name) => [name, repoName(name)].some((one) => one.toLowerCase() === wanted))
    : reached[0];
  const path = repo && (await repositories.find(repo));
  if (!repo || !path) throw notFound('repository');
  const key = `${bot.id}/${repo.toLowerCase()}`;
  return { repo, path, key, folder: `${HOME}/${repoName(repo)}` };
}

const isTaken = ({ path, size }: TreeFile) => size <= MAX_FILE && isSound(path);

function isSound(path: string): boolean {
  if (path.split('/').some((name) => ODD.test(name))) return false;
  try {
    return toPath(path) === `${HOME}/${path}`;
  } catch {
    return false;
  }
}

/** Copies the newest state, in place of the copy before. */
export async function takeCopy(at: ToolCall, { repo, path, folder, key }: Checkout) {
  const { heads, main } = await branchesOf(path);
  const commit = heads.get(main ?? '');
  if (!commit) throw new Refusal(409, 'EMPTY', `Nothing has been pushed to ${repo} yet.`);
  return withObjects(path, async (objects) => {
    const files = (await objects.files(commit)).filter(isTaken);
    const bytes = await objects.read([...new Set(files.map(({ id }) => id))]);
    const before = [...filesAt(at).keys()].filter((name) => name.startsWith(`${folder}/`));
    const changes = new Map<string, Uint8Array | undefined>(
      before.map((name) => [name, undefined]),
    );
    for (const file of files) changes.set(`${folder}/${file.path}`, bytes.get(file.id));
    at.signal.throwIfAborted();
    at.backend.records.together(() => {
      saveFiles(at, changes);
      at.backend.tables.checkouts.set(key, { bot_id: at.bot.id, repo, commit });
    });
    return files.map((file) => file.path);
  });
}

export type Put = { checkout: CheckoutRow; difference: string };

/** Puts what the bot has changed on a branch of its own, and answers with the difference. */
export async function putOnBranch(
  at: ToolCall,
  { repo, path, folder, key }: Checkout,
  { branch, message }: { branch: string; message: string },
): Promise<Put> {
  const { backend, bot, signal } = at;
  const { tables, records, now } = backend;
  const checkout = tables.checkouts.get(key);
  if (!checkout) throw new Refusal(409, 'NO_COPY', `Copy ${repo} first, by github_clone.`);
  const { heads } = await branchesOf(path);
  const own = checkout.branch && heads.get(checkout.branch);
  const parent = own ?? checkout.commit;
  return withObjects(path, async (objects) => {
    const edits = await editsOf(at, objects, checkout.commit, folder);
    const author = authorName(tables, bot.id);
    const commit = await objects.commit({ parent, author, message, edits, at: now() });
    const difference = await objects.difference(parent, commit);
    if (!difference && !own) throw new Refusal(409, 'SAME', `Nothing in ${folder} has changed.`);
    // The program may have ended right after it had put just this on a branch.
    const word = slugOf(branch, 'work');
    const left = checkout.branch === undefined ? heads.get(word) : undefined;
    // Others may have merged something since, so what counts is the change, not what came of it.
    const fork = left && (await objects.forkOf(left, parent));
    const isThere = !!fork && (await objects.difference(fork, left)) === difference;
    const name = checkout.branch ?? (isThere ? word : freeSlug(word, isTakenIn(heads)));
    // The project may have lost the repository meanwhile.
    if (!reachedRepositories(tables, bot.channel_id).includes(repo)) throw forbidden();
    signal.throwIfAborted();
    if (difference && !isThere) await moveBranch(path, { name, from: own, to: commit });
    const next = { ...checkout, branch: name };
    records.together(() => tables.checkouts.set(key, next));
    return { checkout: next, difference };
  });
}

/** A branch can't stand where others have a folder either. */
const isTakenIn = (heads: ReadonlyMap<string, string>) => (name: string) =>
  [...heads.keys()].some((head) => head === name || head.startsWith(`${name}/`));

/** What differs from the commit that the copy was made from. */
async function editsOf(
  at: ToolCall,
  objects: Objects,
  commit: string,
  folder: string,
): Promise<Edit[]> {
  const files = (await objects.files(commit)).filter(isTaken);
  const bytes = await objects.read([...new Set(files.map(({ id }) => id))]);
  const before = new Map(files.map((file) => [file.path, file]));
  const own = new Map(
    [...filesAt(at)].flatMap(([name, file]) =>
      name.startsWith(`${folder}/`) ? [[name.slice(folder.length + 1), bytesOf(file)]] : [],
    ),
  );
  const changed = [...own].flatMap(([path, now]): Edit[] => {
    const known = before.get(path);
    if (!isSound(path) || (known && bytes.get(known.id)?.equals(now))) return [];
    return [{ path, bytes: now, ...(known && { mode: known.mode }) }];
  });
  const gone = [...before.keys()].filter((path) => !own.has(path));
  // First, since a folder may stand now where there was a file.
  return [...gone.map((path) => ({ path, bytes: undefined })), ...changed];
}
