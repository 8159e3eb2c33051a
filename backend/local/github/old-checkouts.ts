/** Copies from before they were commits: all their files stood among those of the bot. */
import { homeOf } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import { bytesOf, filesAt, saveFiles } from '#backend/local/computer/files.ts';
import { HOME, toPath } from '#backend/local/computer/paths.ts';
import type { Reached } from '#backend/local/github/checkout.ts';
import { copyFolder, copyKey, isOdd, keepCommit, openCopy } from '#backend/local/github/copies.ts';
import { filesIn, type TreeFile } from '#backend/local/github/read-repository.ts';
import type { CopyRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ToolCall } from '#backend/local/replies/tool.ts';
import type { Tables } from '#backend/local/tables.ts';

/** Larger files weren't taken, so they aren't missed either. */
const MAX_TAKEN = 1_000_000;

/** A bot with an open pull request goes on with its branch. */
export function moveOldBranches({ checkouts, workers, botBranches }: Tables) {
  for (const [id, { bot_id, repo, branch, ...checkout }] of checkouts) {
    if (branch === undefined) continue;
    // Branches are held under the worker's `ticket_id` where it has one and under the bot
    // otherwise, with the repository in lower case.
    const key = `${workers.get(bot_id)?.ticket_id ?? bot_id}/${repo.toLowerCase()}`;
    // A branch that is already known under the key wins over the old one.
    if (!botBranches.has(key)) botBranches.set(key, { repo, name: branch });
    // Written back without `branch`, so the row is skipped the next time. Its `commit` stays,
    // because `oldCopy` starts from it.
    checkouts.set(id, { ...checkout, bot_id, repo });
  }
}

/** Makes such a copy a commit, with what the bot had changed in it. */
export async function oldCopy(at: ToolCall, { repo, path }: Reached): Promise<CopyRow | undefined> {
  const { backend, bot, placeId, replyId } = at;
  const { tables, records, now } = backend;
  const { commit: base } = tables.checkouts.get(`${bot.id}/${repo.toLowerCase()}`) ?? {};
  const folder = `${copyFolder(repo)}/`;
  // The slash at the end of `folder` matters: without it, `ferry` would also take in the files of
  // a folder `ferry-two`.
  const own = [...filesAt(at)].filter(([name]) => name.startsWith(folder));
  if (!base || !own.length) return;
  const key = copyKey(at, repo);
  const row = { bot_id: bot.id, place_id: homeOf(tables, placeId), repo, base, files: base };
  const { objects } = await openCopy(at, key, row);
  // The base may no longer be in the repository. Then there is nothing to compare with, and it
  // returns before any row or file is touched.
  const [there] = await objects.read([base]);
  if (!there) return;
  const changed = own
    .map(([name, file]) => ({ path: name.slice(folder.length), bytes: bytesOf(file) }))
    .filter((edit) => !isOdd(edit.path));
  const names = new Set(changed.map((edit) => edit.path));
  const before = await filesIn(await objects.listing(base));
  // Of the files at the base, those that could have been taken and are missing now were deleted by
  // the bot. With `a`, `b` and `c` at the base and `a`, `c` and `bot` in the folder, only `b` is
  // gone.
  const gone = before.filter((file) => wasTaken(file) && !names.has(file.path));
  const entries = (await objects.entries([base], [...names]))[0];
  // The commit stands directly on the old base, so that it holds the bot's changes alone. A path
  // known at the base keeps its mode, and a new one has none to pass on.
  const files = await objects.commit({
    ...{ parents: [base], author: authorName(tables, bot.id), message: 'Work', at: now() },
    edits: [...gone, ...changed.map((edit) => ({ ...edit, mode: entries?.get(edit.path)?.mode }))],
  });
  await keepCommit(path, key, base);
  // Asked after the last wait: a reply stopped until here leaves the tables as they were, and what
  // follows runs without a pause.
  at.signal.throwIfAborted();
  const next = { ...row, files };
  records.together(() => {
    changeThing(backend, 'copies', key, next, replyId);
    saveFiles(at, new Map(own.map(([name]) => [name, undefined])));
  });
  return next;
}

/**
 * Tells whether a missing file says anything: one that could not have been copied in the first
 * place must not turn into a deletion.
 */
function wasTaken({ path, size }: TreeFile): boolean {
  if (size > MAX_TAKEN || isOdd(path)) return false;
  try {
    // Only a path that `toPath` leaves as it is, under `HOME`, could have stood there under its
    // own name.
    return toPath(path) === `${HOME}/${path}`;
  } catch {
    // A path that `toPath` refuses could not be written for the bot, so its absence means nothing.
    return false;
  }
}
