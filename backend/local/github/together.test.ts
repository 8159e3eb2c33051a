/** Bots and people on the same branch for a while, with a backend that ends in between. */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openRepositoryProject } from '#backend/local/github/repository-project.ts';
import { newClone } from '#backend/local/github/testing.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createRpc } from '#realtime/rpc.ts';

type Backend = Awaited<ReturnType<typeof newBackend>>;

const ROUNDS = 5;
const FILE = 'log.txt';
const PATH = `/workspace/ferry/${FILE}`;

/** What somebody makes of both versions: every line of them. */
const both = (text: string) => text.replaceAll(/^(<{7}|={7}|>{7}|\|{7}).*\n/gm, '');

// Two bots in two projects and two people add lines to the same end of one file, so their changes
// clash. Meanwhile the backend is closed and opened again twice on the same folder. Each line is
// noted in `written`, and at the end the branch has to hold them all.
test('nothing that anybody writes is lost where two bots and two people push to one branch', async () => {
  const opened = await openRepositoryProject();
  const { clone, mia, serverId, groupId, folder, path, organization } = opened;
  clone.write({ [FILE]: 'first\n' });
  clone.git('push', '--quiet', 'origin', 'main', 'main:work');
  // This commit goes to `work` but not to `main`. The last check looks for its file, which would
  // be missing if somebody had put a state without it on the branch.
  clone.write({ 'other.txt': 'x\n' });
  clone.git('push', '--quiet', 'origin', 'HEAD:work');
  const other = await mia.rpc.projects.create({ serverId, name: 'Oars', purpose: 'Oars' });
  const { repositories } = await mia.rpc.github.serverRepositories({ serverId, page: 1 });
  await mia.rpc.github.selectRepository({
    ...{ groupId: other.groupId, page: 1 },
    repositoryId: repositories[0]?.id ?? 0,
  });
  // With this on, `askToPropose` has no question, so `github_branch` doesn't wait for a person's
  // yes.
  await mia.rpc.projects.setAlwaysPr({ groupId: other.groupId, on: true });
  const repo = `${organization}/ferry`;

  /** Replaced at once when it ends, so that nobody takes an answer of the old one for a new one's. */
  let backend: Promise<Backend> = Promise.resolve(opened.backend);
  let [isOver, told] = [false, 0];
  const written: string[] = [];
  async function work(place: string) {
    let round = 0;
    while (round < ROUNDS) {
      // The promise itself marks which backend this turn belongs to. Once `backend` holds another
      // one, the turn is over.
      const now = backend;
      try {
        const { address, tables } = await now;
        const rpc = createRpc({ baseUrl: `${address}/${mia.token}` });
        const { desk, asked, end } = await askBot({ rpc }, place, 'Go on');
        // Both bots are set on `work` by hand, so that they push to the same branch as the people.
        tables.botBranches.set(`${asked.bot.id}/${repo}`, { repo, name: 'work' });
        const use = async (name: string, input: object = {}) => {
          const answer = await desk.use(name, input);
          if (now !== backend) throw new Error('It has ended');
          return answer;
        };
        // Copies only where there is no file to read. After a restart the earlier copy may still
        // hold a line that hasn't been pushed, and a fresh one would replace it.
        if ((await use('read', { path: PATH })).failed) await use('github_clone');
        while (now === backend && round < ROUNDS) {
          const line = `${place} ${round}`;
          const { text } = await use('read', { path: PATH });
          // The line may be there already, from a try that was cut off or a clash that was mended.
          // It isn't written a second time.
          if (!text.includes(line)) await use('write', { path: PATH, text: `${text}${line}\n` });
          const { failed, code, text: said } = await use('github_branch', { message: line });
          if (!failed) {
            written.push(line);
            round++;
            continue;
          }
          expect(code, said).toBe('CLASH');
          told++;
          const { text: clashing } = await use('read', { path: PATH });
          expect(clashing).toContain(line);
          // `both` drops the marker lines and keeps what stands between them. `round` stays as it
          // is, so the next turn pushes the same line again, now with the others' lines beside it.
          await use('write', { path: PATH, text: both(clashing) });
        }
        end();
      } catch (failure) {
        // Failures are expected from a backend that was replaced, and the same round starts over
        // with the new one. From the current one, they fail the test.
        if (now === backend) throw failure;
      }
    }
  }

  async function push(name: string) {
    const own = newClone(path);
    own.git('fetch', '--quiet', 'origin', 'work');
    own.git('checkout', '--quiet', '-B', 'work', 'FETCH_HEAD');
    for (let round = 0; !isOver; round++) {
      const line = `${name} ${round}`;
      const text = readFileSync(join(own.folder, FILE), 'utf8');
      own.write({ [FILE]: `${text}${line}\n` }, line);
      // Noted before it is pushed, which is fine because the loop below doesn't end until the push
      // has gone through.
      written.push(line);
      for (let isPushed = false; !isPushed; ) {
        // Others have their turn between any two steps.
        await new Promise(setImmediate);
        try {
          own.git('push', '--quiet', 'origin', 'work');
          isPushed = true;
        } catch {
          try {
            // A refused push means that others were faster, so their commits are merged in first.
            // Git also exits with an error when that merge clashes; then the commit in `write`
            // concludes it, and the push is tried again.
            own.git('pull', '--quiet', '--no-rebase', '--no-edit', 'origin', 'work');
          } catch {
            own.write({ [FILE]: both(readFileSync(join(own.folder, FILE), 'utf8')) }, 'Both');
          }
        }
      }
      // Keeps people from running far ahead of the bots: after round 0 more than 3 lines must have
      // been written by all, after round 1 more than 6. `isOver` lets them out at the end.
      await expect.poll(() => isOver || written.length > (round + 1) * 3).toBe(true);
    }
  }

  async function restart(after: number) {
    await expect.poll(() => written.length, { timeout: 300_000 }).toBeGreaterThan(after);
    const before = await backend;
    // Assigned before the old one has closed, so `now === backend` is false from this moment on.
    // Whoever awaits it gets the new backend once that is up.
    backend = before.close().then(() => newBackend({ folder }));
    await backend;
  }

  const people = Promise.all([push('ann'), push('ben')]);
  const kills = restart(6).then(() => restart(12));
  await Promise.all([work(groupId), work(other.groupId), kills]);
  isOver = true;
  await people;
  clone.git('fetch', '--quiet', 'origin');
  const lines = clone.git('show', `origin/work:${FILE}`).split('\n');
  // Whole lines are compared, so “ann 10” can't pass for a lost “ann 1”.
  expect(written.filter((line) => !lines.includes(line))).toEqual([]);
  expect(lines.filter((line) => /^[<=>]{7}/.test(line))).toEqual([]);
  // Without a single clash, the run would have shown nothing about mending them.
  expect(told).toBeGreaterThan(0);
  expect(clone.git('show', 'origin/work:other.txt')).toBe('x');
});
