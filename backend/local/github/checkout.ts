/** How a bot takes a copy of a repository. */
import { homeOf } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import { filesAt, saveFiles } from '#backend/local/computer/files.ts';
import {
  type Copy,
  clearCopy,
  copyFolder,
  copyKey,
  copyRowsAt,
  inTurn,
  keepCommit,
  openCopy,
} from '#backend/local/github/copies.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import { branchesOf } from '#backend/local/github/read-repository.ts';
import type { CopyRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { repoName } from '#common/github-links.ts';

/** The repository of that name, or the project's own, as long as its server reaches it. */
export function reachedName({ backend, bot }: Maker, named: string | undefined) {
  const reached = reachedRepositories(backend.tables, bot.channel_id);
  const wanted = named?.toLowerCase();
  // Capitals don't count, and a name matches either as listed or by what repoName makes of it.
  // Where two listed repositories share that shorter name, the first in the list wins. An empty
  // string counts as no name, and so gets the first one too.
  return wanted
    ? reached.find((name) => [name, repoName(name)].some((one) => one.toLowerCase() === wanted))
    : reached[0];
}

/**
 * A name out of reach and a repository that isn't found end in the same refusal, so whoever asks
 * can't tell the two apart.
 */
export async function reachRepository(maker: Maker, named: string | undefined) {
  const repo = reachedName(maker, named);
  const path = repo && (await maker.backend.repositories.find(repo));
  if (!repo || !path) throw notFound('repository');
  return { repo, path };
}

/** Whoever takes over a ticket goes on with its branch. */
export const branchKey = ({ backend: { tables }, bot }: Maker, repo: string) =>
  `${tables.workers.get(bot.id)?.ticket_id ?? bot.id}/${repo.toLowerCase()}`;

export type Stand = {
  heads: ReadonlyMap<string, string>;
  /** What others are merged into. */
  main: string;
  /** The branch of the ticket, unless it was merged or deleted. */
  own?: { name: string; head: string };
};

export async function standOf(
  maker: Maker,
  repo: string,
  path: string,
  { objects }: Copy,
): Promise<Stand> {
  const { heads, main: name = '' } = await branchesOf(path);
  const main = heads.get(name);
  // A repository without a main branch, or whose main branch has no head yet, stops here, so
  // whoever gets a Stand can count on a commit in `main`.
  if (!main) throw nothingPushed(repo);
  const branch = maker.backend.tables.botBranches.get(branchKey(maker, repo));
  const head = branch && heads.get(branch.name);
  // A branch whose head is already part of main counts as merged. `own` is then left out, and the
  // next copy starts from main again.
  const isOpen = branch && head && !(await objects.isPartOf(head, main));
  return { heads, main, ...(isOpen && { own: { name: branch.name, head } }) };
}

const nothingPushed = (repo: string) =>
  new Refusal(409, 'EMPTY', `Nothing has been pushed to ${repo} yet.`);

/** Takes the newest state, in place of the copy before: the ticket's branch, with what was merged since. */
export async function takeCopy(at: ToolCall, named: string | undefined): Promise<Copy> {
  const reached = await reachRepository(at, named);
  // The lookup happens before the turn, but the branches are read within it, so the copy starts
  // from heads read when its turn has come.
  return inTurn(copyKey(at, reached.repo), () => copyNewest(at, reached));
}

export type Reached = Awaited<ReturnType<typeof reachRepository>>;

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
  // If main stands at M1 and the branch B began there, the fork is M1, which is main itself, and
  // the files are those of B. Once main has moved on to M2, the fork is still M1, so M2 is merged
  // into B.
  const fork = own && (await objects.forkOf(base, main));
  if (fork && fork !== main) {
    const { tree, clashes } = await objects.merge({ base: fork, ours: base, theirs: main });
    const author = authorName(tables, bot.id);
    // This commit names just the branch's head as its parent. That main is in it as well stands in
    // `merges` on the row, and has to be read from there.
    next.files = await objects.commit({
      ...{ parents: [base], author, message: 'Work', tree, at: now() },
    });
    next.merges = main;
    if (clashes.length) next.clashes = clashes;
  }
  await keepCommit(path, key, base);
  // A reply that was stopped during the waits above leaves files and rows as they were. From here
  // to the end of `together` nothing is awaited.
  at.signal.throwIfAborted();
  const folder = copyFolder(repo);
  // The slash on both sides keeps neighbours out: for the folder `ferry`, `ferry` and
  // `ferry/a.txt` match, but `ferry2/a.txt` doesn't.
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
  // The copy was opened with a row that had no commits yet, so the caller gets it back with the
  // row that has just been written.
  await clearCopy(backend, key, copy);
  return { ...copy, row: next };
}
