/** How a bot takes a copy of a repository, and puts its changes on a branch of its own. */
import { homeOf } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import { filesAt, saveFiles } from '#backend/local/computer/files.ts';
import {
  type Copy,
  copyFolder,
  copyKey,
  copyRowsAt,
  inTurn,
  keepCommit,
  openCopy,
  takenBack,
} from '#backend/local/github/copies.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import { branchesOf } from '#backend/local/github/read-repository.ts';
import type { CopyRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import { repoName } from '#common/github-links.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

/** The repository of that name, or the project's own, as long as its server reaches it. */
export async function reachRepository({ backend, bot }: Maker, named: string | undefined) {
  const { tables, repositories } = backend;
  const reached = reachedRepositories(tables, bot.channel_id);
  const wanted = named?.toLowerCase();
  const repo = wanted
    ? reached.find((name) => [name, repoName(name)].some((one) => one.toLowerCase() === wanted))
    : reached[0];
  const path = repo && (await repositories.find(repo));
  if (!repo || !path) throw notFound('repository');
  return { repo, path };
}

/** Whoever takes over a ticket goes on with its branch. */
export const branchKey = ({ backend: { tables }, bot }: Maker, repo: string) =>
  `${tables.workers.get(bot.id)?.ticket_id ?? bot.id}/${repo.toLowerCase()}`;

type Stand = {
  heads: ReadonlyMap<string, string>;
  /** What others are merged into. */
  main: string;
  /** The branch of the ticket, unless it was merged or deleted. */
  own?: { name: string; head: string };
};

async function standOf(
  maker: Maker,
  repo: string,
  path: string,
  { objects }: Copy,
): Promise<Stand> {
  const { heads, main: name = '' } = await branchesOf(path);
  const main = heads.get(name);
  if (!main) throw nothingPushed(repo);
  const branch = maker.backend.tables.botBranches.get(branchKey(maker, repo));
  const head = branch && heads.get(branch.name);
  const isOpen = branch && head && !(await objects.isPartOf(head, main));
  return { heads, main, ...(isOpen && { own: { name: branch.name, head } }) };
}

const nothingPushed = (repo: string) =>
  new Refusal(409, 'EMPTY', `Nothing has been pushed to ${repo} yet.`);

/** Takes the newest state, in place of the copy before: the ticket's branch, with what was merged since. */
export async function takeCopy(at: ToolCall, named: string | undefined): Promise<Copy> {
  const reached = await reachRepository(at, named);
  return inTurn(copyKey(at, reached.repo), () => copyNewest(at, reached));
}

type Reached = Awaited<ReturnType<typeof reachRepository>>;

async function copyNewest(at: ToolCall, { repo, path }: Reached): Promise<Copy> {
  const { backend, bot, placeId, replyId } = at;
  const { tables, records, now } = backend;
  const key = copyKey(at, repo);
  const place_id = homeOf(tables, placeId);
  const row: CopyRow = { bot_id: bot.id, place_id, repo, base: '', files: '' };
  const copy = await openCopy(at, key, row);
  const { objects } = copy;
  const { main, own } = await standOf(at, repo, path, copy);
  const base = own?.head ?? main;
  const next: CopyRow = { ...row, base, files: base };
  const fork = own && (await objects.forkOf(base, main));
  if (fork && fork !== main) {
    const { tree, clashes } = await objects.merge({ base: fork, ours: base, theirs: main });
    const author = authorName(tables, bot.id);
    next.files = await objects.commit({
      ...{ parents: [base], author, message: 'Work', tree, at: now() },
    });
    next.merges = main;
    if (clashes.length) next.clashes = clashes;
  }
  await keepCommit(path, key, base);
  at.signal.throwIfAborted();
  const folder = copyFolder(repo);
  const left = [...filesAt(at).keys()].filter((name) => `${name}/`.startsWith(`${folder}/`));
  records.together(() => {
    if (left.length) saveFiles(at, new Map(left.map((name) => [name, undefined])));
    // Another owner may have one of that name.
    for (const [other, { repo: there }] of copyRowsAt(at)) {
      if (other !== key && copyFolder(there) === folder) {
        changeThing(backend, 'copies', other, undefined, replyId);
      }
    }
    changeThing(backend, 'copies', key, next, replyId);
  });
  return { ...copy, row: next };
}

export type Put = { branch: string; difference: string };

/** Puts what the bot has changed on its branch, together with what others have pushed there since. */
export async function putOnBranch(
  at: ToolCall,
  named: string | undefined,
  words: Words,
): Promise<Put> {
  const reached = await reachRepository(at, named);
  return inTurn(copyKey(at, reached.repo), () => putNewest(at, reached, words));
}

type Words = { word: string; message: string };

async function putNewest(
  at: ToolCall,
  { repo, path }: Reached,
  { word, message }: Words,
): Promise<Put> {
  const { backend, bot, signal, replyId } = at;
  const { tables, records, now } = backend;
  const key = copyKey(at, repo);
  const row = tables.copies.get(key);
  if (!row) throw new Refusal(409, 'NO_COPY', `Copy ${repo} first, by github_clone.`);
  const copy = await openCopy(at, key, row);
  const { objects, folder } = copy;
  await requireMended(copy);
  const { heads, main, own } = await standOf(at, repo, path, copy);
  const onto = own?.head ?? main;
  const author = authorName(tables, bot.id);
  const { base, files, merges } = row;
  const save = (next: CopyRow) => {
    if (tables.copies.get(key) !== row) throw takenBack();
    records.together(() => changeThing(backend, 'copies', key, next, replyId));
  };

  const { tree, clashes, words } = await objects.merge({ base, ours: onto, theirs: files });
  if (clashes.length) {
    const both = await objects.commit({
      ...{ parents: [onto], author, message: 'Work', tree, at: now() },
    });
    await keepCommit(path, key, onto);
    signal.throwIfAborted();
    save({ ...row, base: onto, files: both, clashes });
    throw clash(folder, clashes, words);
  }
  const [there] = await objects.treesOf([onto]);
  if (tree === there) {
    if (!own) throw new Refusal(409, 'SAME', `Nothing in ${folder} has changed.`);
    return { branch: own.name, difference: '' };
  }
  const isNew = merges && !(await objects.isPartOf(merges, onto));
  const parents = isNew ? [onto, merges] : [onto];
  const commit = await objects.commit({ parents, author, message, tree, at: now() });
  const difference = await objects.difference(isNew ? merges : onto, commit);
  // The project may have lost the repository meanwhile.
  if (!reachedRepositories(tables, bot.channel_id).includes(repo)) throw forbidden();
  signal.throwIfAborted();
  const name = own?.name ?? freeSlug(slugOf(word, 'work'), isTakenIn(tables, repo, heads));
  // Before, so that it is known whose branch that is, also where the program ends right after.
  records.together(() => tables.botBranches.set(branchKey(at, repo), { repo, name }));
  const isFirst = await objects.push({ name, from: own?.head, to: commit });
  // Somebody has pushed to it at this moment. That is merged, too.
  if (!isFirst) return putNewest(at, { repo, path }, { word, message });
  await keepCommit(path, key, commit);
  save({ bot_id: row.bot_id, place_id: row.place_id, repo, base: commit, files: commit });
  return { branch: name, difference };
}

const clash = (folder: string, paths: readonly string[], words = '') =>
  new Refusal(
    409,
    'CLASH',
    [
      'Others have changed the same as you. Nothing was pushed. In texts, both versions stand now, theirs first. Make one of them, and try it again:',
      ...paths.map((path) => `${folder}/${path}`),
      words && `Git says, with HEAD for their version and "yours" for yours:\n${words}`,
    ]
      .filter(Boolean)
      .join('\n'),
  );

const MARKS = /^(<{7}|>{7}) /m;

async function requireMended({ row, objects, folder }: Copy) {
  const paths = row.clashes ?? [];
  const found = await objects.read(paths.map((path) => `${row.files}:${path}`));
  const left = paths.filter((_, index) => MARKS.test(found[index]?.bytes.toString() ?? ''));
  if (left.length) throw clash(folder, left);
}

/**
 * A branch can't stand where others have a folder, and none is called like one that had a pull request:
 * it would be taken for that one.
 */
const isTakenIn =
  (tables: Tables, repo: string, heads: ReadonlyMap<string, string>) => (name: string) =>
    [...heads.keys()].some((head) => head === name || head.startsWith(`${name}/`)) ||
    !!tables.pulls.find((pull) => pull.repo === repo && pull.branch === name);
