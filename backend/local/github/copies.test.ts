/** How bots work on a repository together with others. */
import { existsSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';
import { openRepositoryProject } from '#backend/local/github/repository-project.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';

/**
 * The file tools take this full path, while commands start one folder above it and say `ferry/`.
 */
const HOME = '/workspace/ferry';

test('a clash is told with both sides, and nothing is pushed until the bot has mended it', async () => {
  const { clone, sit } = await openRepositoryProject();
  clone.write({ 'a.txt': 'one\n', 'b.txt': 'b\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const { use, desk, end } = await sit();
  // `use` gives the text of an answer. Where a call is expected to fail, the tests take
  // `desk.use`, which gives the whole result.
  await use('github_clone');
  await use('write', { path: `${HOME}/a.txt`, text: 'bot\n' });
  await use('github_branch', { message: 'Try' });
  clone.git('fetch', '--quiet', 'origin');
  clone.git('checkout', '--quiet', 'try');
  clone.write({ 'a.txt': 'person\n', 'b.txt': 'more\n' }, 'Mend it');
  // The branch on the server is now one commit ahead of what the bot's copy is based on.
  clone.git('push', '--quiet', 'origin', 'try');
  const pushed = clone.git('rev-parse', 'HEAD');
  // Both sides have now changed the same line of `a.txt`, while `b.txt` was changed by the person
  // alone.
  await use('write', { path: `${HOME}/a.txt`, text: 'bot again\n' });
  const first = await desk.use('github_branch', { message: 'More' });
  expect(first).toMatchObject({
    failed: true,
    text: expect.stringMatching(/ferry.a.txt[\s\S]*CONFLICT/),
  });
  // The clash has been written into the bot's own file, so it can read there what it has to bring
  // together.
  const text = await use('read', { path: `${HOME}/a.txt` });
  expect(text).toContain('person');
  expect(text).toContain('bot again');
  // Trying again without touching the file doesn't help: the clash stays open until the file is
  // mended, and the branch still stands where the person left it.
  expect((await desk.use('github_branch', { message: 'More' })).failed).toBe(true);
  clone.git('fetch', '--quiet', 'origin');
  expect(clone.git('rev-parse', 'origin/try')).toBe(pushed);
  await use('write', { path: `${HOME}/a.txt`, text: 'both\n' });
  await use('github_branch', { message: 'More' });
  end();
  clone.git('fetch', '--quiet', 'origin');
  expect(clone.git('show', 'origin/try:a.txt')).toBe('both');
  // The person's change to the other file comes along without the bot having done anything for it.
  expect(clone.git('show', 'origin/try:b.txt')).toBe('more');
  // The three are the bot's first commit, the person's, and the mended one. The failed tries have
  // left no commit on the branch.
  expect(clone.git('log', '--format=%s', 'main..origin/try').split('\n')).toHaveLength(3);
  // The refs that keep the commits of copies aren't shown to people who list the repository.
  expect(clone.git('ls-remote', 'origin')).not.toContain('refs/copies');
});

test('where one side deletes what the other changes, nothing is lost before the bot has decided', async () => {
  const { clone, sit } = await openRepositoryProject();
  const lines = 'a\nb\nc\nd\n';
  // There is one file for each case: `bot` is changed by the bot and deleted by the person,
  // `person` the other way round, and `picture` is changed by both. Its zero byte makes git take
  // it for binary, so it can't be merged line by line. Nobody touches `other`.
  clone.write({ bot: lines, person: `${lines}2\n`, picture: '\0one', other: 'x\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const { use, desk, end } = await sit();
  await use('github_clone');
  clone.git('rm', '--quiet', 'bot');
  clone.write({ person: `${lines}2\nmore\n`, picture: '\0two' });
  clone.git('push', '--quiet', 'origin', 'main');
  await use('write', { path: `${HOME}/bot`, text: `${lines}more\n` });
  await use('delete', { path: `${HOME}/person` });
  // The shell gets `\000three`, from which printf makes a zero byte and the word.
  await use('exec', { command: `printf '\\000three' > ${HOME}/picture` });
  expect((await desk.use('github_branch', { message: 'Try' })).failed).toBe(true);
  // All four files are there after the clash, also the two that one side had deleted.
  expect((await use('ls', { path: HOME })).split('\n')).toHaveLength(4);
  // Unlike a text with both sides in it, these files can be taken as they stand, so the same call
  // now passes and counts as the decision.
  await use('github_branch', { message: 'Try' });
  end();
  clone.git('fetch', '--quiet', 'origin');
  // Just `bot` differs from main, where it had been deleted. So the bot's changed file was kept,
  // `person` is back with the person's text, and `picture` is the person's, too.
  expect(clone.git('diff', '--name-status', 'main', 'origin/try')).toBe('A\tbot');
});

test('a file that each side has called otherwise stands there under both names', async () => {
  const { clone, sit } = await openRepositoryProject();
  clone.write({ old: 'a\nb\nc\nd\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const { use, desk, end } = await sit();
  await use('github_clone');
  clone.git('mv', 'old', 'theirs');
  clone.git('commit', '--quiet', '-m', 'Name it');
  clone.git('push', '--quiet', 'origin', 'main');
  // The person has renamed the same file on main since the bot took its copy, so one file now has
  // two new names.
  await use('exec', { command: 'mv ferry/old ferry/mine' });
  expect(await desk.use('github_branch', { message: 'Try' })).toMatchObject({
    code: 'CLASH',
    text: expect.stringMatching(/ferry.mine\n.*ferry.theirs\n[\s\S]*rename/),
  });
  // Deleting one of the two names is how the bot decides.
  await use('delete', { path: `${HOME}/theirs` });
  await use('github_branch', { message: 'Try' });
  end();
  clone.git('fetch', '--quiet', 'origin');
  expect(clone.git('ls-tree', '--name-only', 'origin/try')).toBe('mine');
});

test('two replies at once write over nothing of each other', async () => {
  const { clone, mia, groupId } = await openRepositoryProject();
  clone.write({ 'a.txt': 'one\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const { desk: first, end } = await askBot(mia, groupId, 'Hello');
  await first.use('github_clone', {});
  // The second reply begins while the first is still open, so both work on the same files.
  const { desk: second, end: endSecond } = await askBot(mia, groupId, 'And you');
  const path = `${HOME}/a.txt`;
  await first.use('read', { path });
  await second.use('read', { path });
  await second.use('write', { path, text: 'second\n' });
  // The first reply read the file before the second changed it. Its write is refused, and the
  // answer brings the present text.
  expect(await first.use('write', { path, text: 'first\n' })).toMatchObject({
    failed: true,
    text: expect.stringContaining('second'),
  });
  // Having been shown that text, the first reply may write, without reading the file once more.
  await first.use('write', { path, text: 'second\nfirst\n' });
  const each = [1, 2, 3, 4, 5, 6];
  // The odd numbers come from the first reply and the even ones from the second, all at once, so a
  // save that put back an older set of files would lose some of them.
  await Promise.all(
    each.map((n) => (n % 2 ? first : second).use('write', { path: `${HOME}/${n}`, text: `${n}` })),
  );
  // `?` stands for names of one character, so it finds 1 to 6 in order but not `a.txt`.
  const command = `cat ${path} ${HOME}/?`;
  expect(await second.use('exec', { command })).toMatchObject({ text: 'second\nfirst\n123456' });
  end();
  endSecond();
});

test('commands see a repository, and change it', async () => {
  const { clone, sit } = await openRepositoryProject();
  clone.write({ 'src/a.txt': 'one\n', 'src/b.txt': 'two\n', 'run.sh': 'echo hi\n' });
  // The file is made executable in the index, and the last check of this test wants that mode kept
  // after a command has changed the text.
  clone.git('update-index', '--chmod=+x', 'run.sh');
  clone.git('commit', '--quiet', '-m', 'x');
  clone.git('push', '--quiet', 'origin', 'main');
  const { use, end } = await sit();
  const exec = (command: string) => use('exec', { command });
  // This file lies beside the repository. Taking the copy must leave it alone, and it must not end
  // up on the branch.
  await exec('echo mine > own.txt');
  await use('github_clone');
  // `find` lists the three files of the repository and nothing else, so there is no `.git` folder
  // in the copy.
  expect(await exec('cd ferry; grep -rn two .; find . -type f | sort; cat ../own.txt')).toBe(
    'src/b.txt:1:two\n./run.sh\n./src/a.txt\n./src/b.txt\nmine\n',
  );
  await exec(
    'cd ferry; sed -i s/one/uno/ src/a.txt; mv src/b.txt c.txt; cp ../own.txt d.txt; echo ls >> run.sh',
  );
  // The numbers are bytes: `run.sh` had 8 with `echo hi` and its line break, and `ls` with its own
  // adds 3, which makes 11.
  expect(await use('ls', { path: HOME })).toBe(
    `4\t${HOME}/c.txt\n5\t${HOME}/d.txt\n11\t${HOME}/run.sh\n4\t${HOME}/src/a.txt`,
  );
  // Here a tool writes and a command reads. Before, it was the other way round.
  await use('write', { path: `${HOME}/c.txt`, text: 'tres\n' });
  expect(await exec('cat ferry/c.txt ferry/src/a.txt')).toBe('tres\nuno\n');
  expect(await use('grep', { words: 'UNO' })).toBe(`${HOME}/src/a.txt:1: uno`);
  await use('github_branch', { message: 'Count' });
  end();
  clone.git('fetch', '--quiet', 'origin');
  // `--no-renames` lists a moved file as one deleted and one added, however alike git finds them.
  expect(
    clone.git('diff', '--no-renames', '--name-status', 'main', 'origin/count').split('\n'),
  ).toEqual(['A\tc.txt', 'A\td.txt', 'M\trun.sh', 'M\tsrc/a.txt', 'D\tsrc/b.txt']);
  expect(clone.git('ls-tree', 'origin/count', 'run.sh')).toContain('100755');
});

test('the page of a repository shows as an app, and once published outlives its bot', async () => {
  const { clone, sit, backend, mia, serverId, groupId } = await openRepositoryProject();
  clone.write({ 'site/index.html': '<p>Hello</p>', 'site/a/b.js': 'b', 'secret.txt': 'secret' });
  clone.git('push', '--quiet', 'origin', 'main');
  const { use, end } = await sit();
  await use('github_clone');
  // The bot shares the folder `site`, so `secret.txt` beside it must not be reachable through the
  // page.
  const said = await use('preview', { folder: `${HOME}/site`, title: 'Site' });
  end();
  const { host } = new URL(/http\S+/.exec(said)?.[0] ?? '');
  // The request goes to the backend's own address and names the wanted host in its header, so a
  // name such as `site.apps.localhost` needn't be resolved.
  const get = (path: string, at = host) =>
    new Promise<string>((resolve, reject) => {
      const { hostname, port } = new URL(backend.address);
      request({ hostname, port, path, headers: { host: at } }, async (answer) => {
        resolve(`${answer.statusCode} ${await text(answer)}`);
      })
        .on('error', reject)
        .end();
    });
  expect(await get('/')).toBe('200 <p>Hello</p>');
  expect(await get('/a/b.js')).toBe('200 b');
  // These try to get out with plain dots and with an encoded slash, to slip in a line break
  // followed by a name in git's `branch:path` form, and to open a folder that has no page.
  for (const path of ['/../secret.txt', '/..%2fsecret.txt', '/x%0Amain:secret.txt', '/a']) {
    expect(await get(path), path).toMatch(/^404/);
  }

  const { apps, publishedApps, copies } = backend.tables;
  const app = apps.find(({ title }) => title === 'Site');
  if (!app) throw new Error('No app');
  // The app is published by writing the row directly, since the test is about what comes after.
  publishedApps.set(app.bot_id, {
    ...{ bot_id: app.bot_id, app_id: app.id, slug: 'site', by_id: mia.id, at: 0, domains: [] },
  });
  expect(await get('/a/b.js', 'site.apps.localhost')).toBe('200 b');
  // The bot goes with its channel, and its copies with it. From now on the app can't be read from
  // a copy.
  await mia.rpc.channels.remove({ serverId, channelId: groupId });
  expect(copies.size).toBe(0);
  // The files may take a moment to be kept, so the first request is repeated until it succeeds.
  await expect.poll(() => get('/a/b.js', 'site.apps.localhost')).toBe('200 b');
  expect(await get('/', 'site.apps.localhost')).toBe('200 <p>Hello</p>');
});

test('a reply that is taken back leaves nothing on its branch but what others have pushed', async () => {
  const { clone, mia, groupId } = await openRepositoryProject();
  clone.write({ 'a.txt': 'one\n', 'b.txt': 'b\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  // The copy is taken in a reply of its own, so taking back the next one undoes the change and the
  // branch but not the copy.
  const first = await askBot(mia, groupId, 'Hello');
  await first.desk.use('github_clone', {});
  first.end();
  const second = await askBot(mia, groupId, 'Go on');
  await second.desk.use('write', { path: `${HOME}/a.txt`, text: 'bot\n' });
  await second.desk.use('github_branch', { message: 'Try' });
  second.end();
  clone.git('fetch', '--quiet', 'origin');
  clone.git('checkout', '--quiet', 'try');
  // The person pushes on top of the bot's commit, so the undo can't simply drop the branch.
  clone.write({ 'b.txt': 'person\n' });
  clone.git('push', '--quiet', 'origin', 'try');
  // A refusal becomes text instead of an error, so the poll can ask again until the undo is
  // accepted.
  const undo = () =>
    mia.rpc.bots.undo({ messageId: second.messageId }).then(
      () => true,
      (e) => String(e),
    );
  await expect.poll(undo).toBe(true);
  clone.git('fetch', '--quiet', 'origin');
  // `a.txt` is as on main again, and the person's `b.txt` is the one difference left.
  expect(clone.git('diff', '--name-only', 'main', 'origin/try')).toBe('b.txt');
  const third = await askBot(mia, groupId, 'Go on');
  // The undo has reached the bot's own files as well, not just the branch.
  expect((await third.desk.use('read', { path: `${HOME}/a.txt` })).text).toBe('one\n');
  await third.desk.use('write', { path: `${HOME}/c.txt`, text: 'c\n' });
  // The next push must work from there without a clash, and keep what the person has pushed.
  expect(await third.desk.use('github_branch', { message: 'Try' })).not.toMatchObject({
    failed: true,
  });
  third.end();
  clone.git('fetch', '--quiet', 'origin');
  expect(clone.git('show', 'origin/try:b.txt')).toBe('person');
  expect(clone.git('show', 'origin/try:c.txt')).toBe('c');
});

test('a repository full of traps starts nothing and reaches nothing', async () => {
  const { clone, sit, folder, path } = await openRepositoryProject();
  // Each trap would create this file, so whether it exists tells if something has run.
  const trap = `${folder}/trap`;
  const { git } = clone;
  // The attributes ask for drivers called `evil`, which are set up further down. The last two file
  // names would mean something else to a shell or to git if they were passed on unquoted or as
  // options.
  clone.write({
    '.gitattributes': `* diff=evil merge=evil filter=evil ident text eol=crlf\n`,
    '.gitmodules': `[submodule "x"]\n\tpath = x\n\turl = ext::sh -c "touch ${trap}"\n`,
    'a.txt': 'one\ntwo\nthree\n',
    '$(touch x)': 'b\n',
    '--exec=x': 'c\n',
  });
  const target = git('hash-object', '-w', '--stdin-paths');
  expect(target).toBe('');
  // A link in git is a blob that holds its target, with the mode 120000. Writing the target as an
  // ordinary file gives the blob, and the index then gets it under the link's name.
  const link = (name: string, to: string) => {
    clone.write({ to: to }, 'x');
    const id = git('rev-parse', 'HEAD:to');
    git('update-index', '--add', '--cacheinfo', `120000,${id},${name}`);
  };
  link('passwd', '/etc/passwd');
  link('up', '../../../..');
  git('commit', '--quiet', '-m', 'Links');
  git('push', '--quiet', 'origin', 'main');
  for (const key of [
    'merge.evil.driver',
    'diff.evil.command',
    'diff.evil.textconv',
    'filter.evil.clean',
    'filter.evil.smudge',
    'core.fsmonitor',
    'core.sshCommand',
    'core.pager',
  ]) {
    // These settings go into the repository on the server, which the backend itself works with.
    // The `#` turns whatever git adds to the command into a comment.
    git('-C', path, 'config', key, `touch ${trap} #`);
  }
  mkdirSync(`${path}/hooks`, { recursive: true });
  for (const hook of ['reference-transaction', 'pre-merge-commit', 'post-merge', 'update']) {
    writeFileSync(`${path}/hooks/${hook}`, `#!/bin/sh\ntouch ${trap}\n`, { mode: 0o755 });
  }
  const { use, desk, end } = await sit();
  await use('github_clone');
  // The password file has a line that begins with `root:`, so that text would show that a link had
  // been followed out of the workspace.
  expect(
    (await desk.use('exec', { command: 'cat ferry/passwd; cat ferry/up/etc/passwd; ls ferry/up' }))
      .text,
  ).not.toContain('root:');
  expect((await desk.use('read', { path: `${HOME}/passwd` })).text).not.toContain('root:');
  // These are the git folder itself, the same in capitals deeper down, and the short name Windows
  // may give it. Both the write tool and a command have to fail on each.
  for (const name of ['.git/config', 'x/.GIT/hooks/post-merge', 'git~1/x']) {
    expect((await desk.use('write', { path: `${HOME}/${name}`, text: 'x' })).failed, name).toBe(
      true,
    );
    const command = `mkdir -p $(dirname "ferry/${name}"); echo x > "ferry/${name}"`;
    expect((await desk.use('exec', { command })).failed, name).toBe(true);
  }
  await use('write', { path: `${HOME}/a.txt`, text: 'uno\ntwo\nthree\n' });
  await use('github_branch', { message: 'Try' });
  git('fetch', '--quiet', 'origin');
  git('-c', 'core.autocrlf=false', 'checkout', '--quiet', '--force', 'try');
  // The person and the bot now both change `a.txt` after the same commit, so the bot's next push
  // needs a merge, the step where a merge driver would run.
  clone.write({ 'a.txt': 'one\ntwo\ntres\n', passwd2: 'x' }, 'Mend it');
  // It is checked before the person pushes, so it covers the copy, the commands and the first
  // branch.
  expect(existsSync(trap)).toBe(false);
  // This push has to set off the trap: `rmSync` throws if the file isn't there, which shows that
  // the hooks do work when git runs them.
  git('push', '--quiet', 'origin', 'try');
  // Whoever pushes runs the hooks by themselves.
  rmSync(trap);
  await use('write', { path: `${HOME}/a.txt`, text: 'eins\ntwo\nthree\n' });
  // Whether this passes or clashes doesn't matter here, so the result isn't looked at. What counts
  // is that the merge has started nothing.
  await desk.use('github_branch', { message: 'More' });
  end();
  expect(existsSync(trap)).toBe(false);
});
