/*
 * Plays a bot whose repository copy still lies file by file among its own files, from a backend
 * that is closed to a second one opened on the same folder. The first half lays out the files and
 * a `checkouts` row by hand. The second half has the bot go on, then looks at its copy and at the
 * branch `keel`.
 */
import { expect, test } from 'vitest';
import { openRepositoryProject } from '#backend/local/github/repository-project.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createRpc } from '#realtime/rpc.ts';

test('a bot that had copied a repository file by file goes on with its changes and its branch', async () => {
  const { clone, folder, mia, groupId, organization, ...opened } = await openRepositoryProject();
  const repo = `${organization}/ferry`;
  // One character over the 1,000,000 that count as taken: the bot never holds `large.txt`, and
  // that must not read as a deletion.
  clone.write({
    'a.txt': 'a\n',
    'b.txt': 'b\n',
    'c.txt': 'c\n',
    'large.txt': 'x'.repeat(1_000_001),
  });
  clone.git('push', '--quiet', 'origin', 'main');
  const commit = clone.git('rev-parse', 'HEAD');
  clone.write({ 'bot.txt': 'bot\n' });
  clone.write({ 'c.txt': 'person\n' });
  clone.git('push', '--quiet', 'origin', 'HEAD:keel');
  const before = await askBot(mia, groupId, 'Hello');
  const { id } = before.asked.bot;
  // `b.txt` is left out, so it counts as deleted by the bot. `c.txt` is as it was in `commit`, so
  // the person's later change to it has to win.
  for (const [name, text] of Object.entries({ a: 'new', c: 'c', bot: 'bot' })) {
    await before.desk.use('write', { path: `/workspace/ferry/${name}.txt`, text: `${text}\n` });
  }
  before.end();
  opened.backend.tables.checkouts.set(`${id}/${repo}`, {
    bot_id: id,
    repo,
    commit,
    branch: 'keel',
  });
  await opened.backend.close();

  const backend = await newBackend({ folder });
  const rpc = createRpc({ baseUrl: `${backend.address}/${mia.token}` });
  const { desk, end } = await askBot({ rpc }, groupId, 'Go on');
  const { text } = await desk.use('github_branch', { message: 'More' });
  expect(text).toContain('+new');
  // The pattern matches names of one character: `a.txt` and `c.txt` answer, while `b.txt` would
  // add a line if it were still there.
  expect((await desk.use('exec', { command: 'cat ferry/?.txt' })).text).toBe('new\nperson\n');
  end();
  clone.git('fetch', '--quiet', 'origin');
  expect(clone.git('diff', '--name-status', commit, 'origin/keel').split('\n')).toEqual([
    'M\ta.txt',
    'D\tb.txt',
    'A\tbot.txt',
    'M\tc.txt',
  ]);
});
