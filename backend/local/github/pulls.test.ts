/** What becomes of pull requests while people push, merge and delete beside them. */
import { expect, test } from 'vitest';
import { observePull } from '#backend/local/github/observe-pull.ts';
import { noteSeen } from '#backend/local/github/pull-records.ts';
import { openRepositoryProject } from '#backend/local/github/repository-project.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';

/** With a pull request of the bot for a branch "try". */
async function openPullRequest() {
  const opened = await openRepositoryProject();
  const { clone, mia, groupId, pulls } = opened;
  clone.write({ 'a.txt': 'one\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const work = await askBot(mia, groupId, 'Hello');
  // One round of the bot's work: it writes a file, puts it on its branch and proposes it. The
  // answer is the text of the last tool, which names the pull request.
  const propose = async (path: string, text: string, title = 'Try') => {
    await work.desk.use('write', { path: `/workspace/ferry/${path}`, text });
    await work.desk.use('github_branch', { message: title });
    return (await work.desk.use('github_pr', { title })).text;
  };
  // The copy has to be there first, since `propose` writes into its folder.
  await work.desk.use('github_clone', {});
  await propose('b.txt', 'bot\n');
  const [pull] = await pulls();
  if (!pull) throw new Error('No pull request');
  return { ...opened, ...work, propose, pull };
}

test('a reply that is taken back closes the pull request that it opened', async () => {
  const { clone, mia, pull, pulls, propose, refresh, end, messageId, path } =
    await openPullRequest();
  expect(pull.detail).toContain(`git pull --no-rebase "${path}" try`);
  await propose('b.txt', 'bot again\n');
  end();
  // A refused undo comes back as text and is tried again; only one that succeeds gives undefined.
  await expect.poll(() => mia.rpc.bots.undo({ messageId }).catch(String)).toBeUndefined();
  expect(clone.git('ls-remote', '--heads', 'origin')).not.toContain('try');
  expect(await pulls()).toMatchObject([{ status: 'closed' }]);

  // Others may call something of their own like that, or bring back what was there.
  clone.git('push', '--quiet', 'origin', 'main:refs/heads/try');
  // `try` now stands at the commit of `main`, which doesn't contain the pull request's head. For a
  // closed pull request that makes it another branch of the same name.
  expect(await refresh(pull)).toMatchObject({ status: 'closed' });
  // This ref was set by `keepPull` and outlives the branch, so the bot's commits can still be
  // fetched.
  clone.git('fetch', '--quiet', 'origin', 'refs/pull/1/head');
  // The branch contains the old head again, and that is what opens a closed pull request.
  clone.git('push', '--quiet', '--force', 'origin', 'FETCH_HEAD:refs/heads/try');
  expect(await refresh(pull)).toMatchObject({ status: 'open' });
  // With the head part of `main`, it counts as merged, whoever pushed it there and although `try`
  // still exists.
  clone.git('push', '--quiet', 'origin', 'FETCH_HEAD:refs/heads/main');
  expect(await refresh(pull)).toMatchObject({ status: 'merged' });
});

test('what was merged can’t be undone, and is told so', async () => {
  const { clone, mia, end, messageId } = await openPullRequest();
  clone.git('pull', '--quiet', 'origin', 'try');
  clone.git('push', '--quiet', 'origin', 'main');
  end();
  // Polled because the undo may first be answered otherwise while the reply is still ending; the
  // refusal expected here is the lasting one.
  await expect
    .poll(() => mia.rpc.bots.undo({ messageId }).catch(String))
    .toContain('“try” was merged into “main”');
});

test('a bot whose branch somebody has deleted proposes all that it has, in another pull request', async () => {
  const { clone, propose, pulls, refresh, pull, end } = await openPullRequest();
  clone.git('push', '--quiet', 'origin', ':try');
  // Notes the pull request as closed, so that the next proposal finds no open one for the branch
  // and makes a second.
  await refresh(pull);
  expect(await propose('c.txt', 'more\n')).toContain('/pull/2');
  end();
  expect((await pulls()).map(({ status }) => status).sort()).toEqual(['closed', 'open']);
  clone.git('fetch', '--quiet', 'origin');
  // The first file is in it as well: the new branch holds all of the bot's work, not only what
  // came after the deletion.
  expect(clone.git('diff', '--name-only', 'main', 'origin/try-2')).toBe('b.txt\nc.txt');
});

test('evidence is of what stood there when it was looked at, and the newest stays', async () => {
  const { clone, asked, pull, pulls, refresh, path, end } = await openPullRequest();
  end();
  const { backend } = asked;
  const row = backend.tables.pulls.get(pull.url ?? '');
  if (!row) throw new Error('No pull request');
  clone.git('pull', '--quiet', 'origin', 'try');
  const push = (text: string) => {
    clone.write({ 'p.txt': text });
    clone.git('push', '--quiet', 'origin', 'HEAD:try');
    return clone.git('rev-parse', 'HEAD');
  };
  // Somebody pushes while it is being read.
  let [looks, pushed] = [0, ''];
  // The clock serves as a hook into the look. Its first call gives `startedAt`, and its second
  // comes while the check is being noted, after the branches were read. The push at that point
  // makes the head differ, so `observePull` looks again and must report the pushed commit.
  const early = await observePull(path, row, () => {
    if (++looks === 2) pushed = push('1');
    return Date.now();
  });
  expect(early.bundle.identity.headSha).toBe(pushed);

  const head = push('2');
  await refresh(pull);
  // Hands in the older look after the newer one was noted. It began earlier, so it has to be
  // dropped and the head of the second push stays.
  noteSeen(backend, pull.id, early, early.bundle.startedAt);
  expect(await pulls()).toMatchObject([{ github: { snapshot: { headSha: head } } }]);

  // And it can be read on once all that it stood on was written anew.
  clone.git('checkout', '--quiet', '--orphan', 'anew');
  clone.write({ 'new.txt': 'x' });
  clone.git('push', '--quiet', '--force', 'origin', 'anew:main', ':try');
  // Clears away whatever no ref holds any more. The old commits are off `main` and `try`, so it is
  // the pull request's own ref that keeps them.
  clone.git('-C', path, 'gc', '--quiet', '--prune=now');
  // The head is readable but not part of the new `main`, so it is closed and not merged. `checked`
  // shows that the look itself succeeded, though the two histories have no commit in common.
  expect(await refresh(pull)).toMatchObject({ status: 'closed', github: { status: 'checked' } });
});
