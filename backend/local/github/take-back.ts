/** Takes back what a reply has put on branches. */
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import { refreshPull } from '#backend/local/github/pull-records.ts';
import {
  branchesOf,
  moveRef,
  type Objects,
  withObjects,
} from '#backend/local/github/read-repository.ts';
import type { PushRow } from '#backend/local/github/tables.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

/** Fails where that can't be done any more: then the reply isn't to be called undone. */
export async function takeBackPushes(backend: Backend, replyId: string) {
  const { botChanges, pushes } = backend.tables;
  const made = botChanges
    .filter(({ reply_id, table }) => reply_id === replyId && table === 'pushes')
    .flatMap(({ id }) => pushes.get(id) ?? []);
  // The last one first: it stands on the others.
  for (const push of made.reverse()) await takeBack(backend, push);
}

async function takeBack(backend: Backend, push: PushRow): Promise<void> {
  const { tables, repositories } = backend;
  const { bot_id, repo, branch: name, commit } = push;
  const groupId = tables.bots.get(bot_id)?.channel_id ?? '';
  const path = await repositories.find(repo);
  if (!path) return;
  const { heads, main = '' } = await branchesOf(path);
  const head = heads.get(name);
  const isDone = await withObjects(path, async (objects) => {
    // It may never have arrived, or was cleared away.
    const [there] = await objects.read([commit]);
    if (!there) return true;
    const others = heads.get(main);
    if (others && (await objects.isPartOf(commit, others))) {
      throw kept(`“${name}” was merged into “${main}”`);
    }
    if (!head || !(await objects.isPartOf(commit, head))) return true;
    if (!reachedRepositories(tables, groupId).includes(repo)) {
      throw kept(`This project doesn’t reach ${repo} any more`);
    }
    const tree = await without(objects, push, head);
    const [now, before] = await objects.treesOf([head, push.parents[0] ?? head]);
    // The branch began with it, and has nothing else.
    if (push.isFirst && tree === before) return removeBranch(path, name, head);
    if (tree === now) return true;
    const to = await objects.commit({
      ...{ parents: [head], author: authorName(tables, bot_id), tree, at: backend.now() },
      message: `Take back “${push.message}”`,
    });
    return objects.push({ name, from: head, to });
  });
  // Somebody has pushed to it at this moment.
  if (!isDone) return takeBack(backend, push);
  await refreshPull(backend, groupId, { repo, name });
}

/** Answers whether it still stood there. */
async function removeBranch(path: string, name: string, head: string): Promise<boolean> {
  try {
    await moveRef(path, { name: `refs/heads/${name}`, from: head });
    return true;
  } catch (failure) {
    if ((await branchesOf(path)).heads.get(name) === head) throw failure;
    return false;
  }
}

/** All files of the branch, but for what that commit has changed. */
async function without(
  objects: Objects,
  { branch, commit, parents: [parent = '', merged] }: PushRow,
  head: string,
): Promise<string> {
  const fork = merged && (await objects.forkOf(parent, merged));
  const before = fork
    ? await objects.merge({ base: fork, ours: parent, theirs: merged })
    : { tree: parent, clashes: [] };
  const { tree, clashes } = await objects.merge({ base: commit, ours: head, theirs: before.tree });
  if (!clashes.length && !before.clashes.length) return tree;
  throw kept(`Others have changed the same since on “${branch}”`);
}

const kept = (why: string) =>
  new Refusal(409, 'PUSHED', `${why}, so this can’t be undone here. Change it there.`);
