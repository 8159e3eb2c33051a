/** How a bot puts the changes in its copy on a branch of its own. */
import { changeThing } from '#backend/local/bot-things/changes.ts';
import {
  branchKey,
  type Reached,
  reachRepository,
  type Stand,
  standOf,
} from '#backend/local/github/checkout.ts';
import {
  type Copy,
  clearCopy,
  copyKey,
  inTurn,
  keepCommit,
  openCopy,
  takenBack,
} from '#backend/local/github/copies.ts';
import { oldCopy } from '#backend/local/github/old-checkouts.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import type { CopyRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import { forbidden, Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import { freeSlug, slugOf } from '#common/slug.ts';

type Wish = {
  named: string | undefined;
  message: string;
  /** Only tells what the difference would be. */
  isTrial?: boolean;
};

/** Puts it there together with what others have pushed since, and answers with the difference. */
export async function putOnBranch(at: ToolCall, wish: Wish): Promise<string> {
  const reached = await reachRepository(at, wish.named);
  return inTurn(copyKey(at, reached.repo), () => putNewest(at, reached, wish));
}

async function putNewest(at: ToolCall, { repo, path }: Reached, wish: Wish): Promise<string> {
  const { message, isTrial } = wish;
  const { backend, bot, signal, replyId } = at;
  const { tables, records, now } = backend;
  const key = copyKey(at, repo);
  let row = tables.copies.get(key) ?? (await oldCopy(at, { repo, path }));
  if (!row) throw new Refusal(409, 'NO_COPY', `Copy ${repo} first, by github_clone.`);
  const copy = await openCopy(at, key, row);
  const { objects, folder } = copy;
  await requireMended(copy);
  const { heads, main, own } = await standOf(at, repo, path, copy);
  const onto = own?.head ?? main;
  const author = authorName(tables, bot.id);
  const { bot_id, place_id, files, merges } = row;
  const save = (next: CopyRow) => {
    if (tables.copies.get(key) !== row) throw takenBack();
    records.together(() => changeThing(backend, 'copies', key, next, replyId));
    row = next;
  };

  const base = await baseOf(copy, { main, own });
  const { tree, clashes, words } = await objects.merge({ base, ours: onto, theirs: files });
  if (clashes.length) {
    const both = await objects.commit({
      ...{ parents: [onto], author, message: 'Work', tree, at: now() },
    });
    await keepCommit(path, key, onto);
    signal.throwIfAborted();
    save({ bot_id, place_id, repo, base: onto, files: both, clashes, ...(merges && { merges }) });
    throw clash(folder, clashes, words);
  }
  const [there] = await objects.treesOf([onto]);
  if (tree === there) {
    if (!own) throw new Refusal(409, 'SAME', `Nothing in ${folder} has changed.`);
    await keepCommit(path, key, onto);
    save({ bot_id, place_id, repo, base: onto, files: onto });
    return '';
  }
  const isNew = merges && !(await objects.isPartOf(merges, onto));
  const parents = isNew ? [onto, merges] : [onto];
  const commit = await objects.commit({ parents, author, message, tree, at: now() });
  const difference = await objects.difference(isNew ? merges : onto, commit);
  if (isTrial) return difference;
  // The project may have lost the repository meanwhile.
  if (!reachedRepositories(tables, bot.channel_id).includes(repo)) throw forbidden();
  signal.throwIfAborted();
  const ownKey = branchKey(at, repo);
  const branch = own?.name ?? freeSlug(slugOf(message, 'work'), isTakenIn(tables, ownKey, heads));
  // Before, so that it is known whose branch that is, also where the program ends right after.
  records.together(() => {
    tables.botBranches.set(ownKey, { repo, name: branch });
    const push = {
      bot_id,
      repo,
      branch,
      commit,
      parents,
      message,
      isFirst: !own,
      by_id: at.by?._id,
    };
    changeThing(backend, 'pushes', commit, push, replyId);
    save({ ...row, bot_id, place_id, repo, base, files, sent: { commit, files } });
  });
  if (!(await objects.push({ name: branch, from: own?.head, to: commit }))) {
    // Somebody has pushed to it at this moment. That is merged, too, unless the name was new: then the
    // branch is theirs.
    if (!own) tables.botBranches.delete(ownKey);
    return putNewest(at, { repo, path }, wish);
  }
  await keepCommit(path, key, commit);
  save({ bot_id, place_id, repo, base: commit, files: commit });
  await clearCopy(backend, key, copy);
  return difference;
}

/** The state from which both the branch and the copy have gone on. */
async function baseOf(
  { row: { base, sent }, objects }: Copy,
  { main, own }: Pick<Stand, 'main' | 'own'>,
): Promise<string> {
  if (sent && (await objects.isPartOf(sent.commit, own?.head ?? main))) return sent.files;
  // Without its branch, all that the copy has beyond the others is new again.
  return own ? base : ((await objects.forkOf(base, main)) ?? base);
}

const clash = (folder: string, paths: readonly string[], words = '') =>
  new Refusal(
    409,
    'CLASH',
    [
      'Others have changed the same as you. Nothing was pushed. In texts, both versions stand now, theirs first; of anything else, theirs. Make one of them, and try it again:',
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
 * A branch can't stand where others have a folder, and none is called like that of another ticket, or like
 * one that had a pull request: it would be taken for that one.
 */
function isTakenIn(tables: Tables, ownKey: string, heads: ReadonlyMap<string, string>) {
  const repo = ownKey.slice(ownKey.indexOf('/') + 1);
  const isHere = (row: { repo: string }) => row.repo.toLowerCase() === repo;
  const others = [...tables.botBranches].filter(([key, row]) => key !== ownKey && isHere(row));
  const names = new Set([
    ...others.map(([, { name }]) => name),
    ...tables.pulls.filter(isHere).map(({ branch }) => branch),
  ]);
  return (name: string) =>
    names.has(name) || [...heads.keys()].some((head) => `${head}/`.startsWith(`${name}/`));
}
