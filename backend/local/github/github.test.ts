/*
 * Tries repositories and pull requests from end to end: a real backend, bare repositories in a
 * folder of the test, and clones that push to them as other people would. Tests begin with
 * `openHarbour`, which connects a new server of Mia's and makes a project, and then act through
 * her procedures. Bots work in the background, so what they do is awaited by polling. Where no
 * procedure leads to a state, such as a program that ended halfway, the tests write it into the
 * tables themselves.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { reaches } from '#backend/local/github/connection.ts';
import type { ConnectionRow } from '#backend/local/github/tables.ts';
import { newClone, newFolder } from '#backend/local/github/testing.ts';
import type { BackendOptions } from '#backend/local/start-backend.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import type { Project, ProjectRecord } from '#backend/records/project.ts';
import { createRpc } from '#realtime/rpc.ts';

/** Chooses on the page as a browser would. */
async function choose(url: string, fields: Record<string, string>) {
  // The fields go out as a form. `fetch` doesn't fail on a refusal such as 400, so callers have to
  // look at the status.
  const answer = await fetch(url, { method: 'POST', body: new URLSearchParams(fields) });
  return { status: answer.status, text: await answer.text() };
}

/** A server of Mia's that reaches "boats/ferry", and a project of it. */
async function openHarbour(options?: BackendOptions) {
  const folder = newFolder();
  const backend = await newBackend({ folder, ...options });
  const mia = backend.join('mia');
  const { serverId } = await mia.rpc.servers.create({ name: 'Harbour' });
  const { url } = await mia.rpc.github.start({ serverId });
  // Part of the server's id goes into the name: an id that begins with "ab12" gives "Boatsab12".
  // The capital letter matters too, since later tests write the name in another case.
  const organization = `Boats${serverId.slice(0, 4)}`;
  const { text } = await choose(url, { organization, repository: 'ferry', reach: 'all' });
  expect(text).toContain('plenora://github-connected');
  const { repositories } = await mia.rpc.github.serverRepositories({ serverId, page: 1 });
  // The bare repository itself. Tests clone it and push to it, so their commits get there without
  // passing through the backend.
  const path = join(folder, 'repositories', organization, 'ferry.git');
  const purpose = 'A boat for everybody';
  const { groupId } = await mia.rpc.projects.create({ serverId, name: 'Ferry', purpose });
  // A project is told as it is at that moment, so this asks anew at each call. A value kept from
  // before would hide what a bot has done since.
  const project = async () => (await mia.rpc.projects.get({ groupId })) as Project;
  return {
    backend,
    folder,
    mia,
    serverId,
    groupId,
    path,
    url,
    organization,
    repositories,
    project,
  };
}

test('a server reaches what somebody chose for it, and lets go of it again', async () => {
  const { mia, serverId, groupId, repositories, url, organization, backend, project } =
    await openHarbour();
  const [ferry] = repositories;
  expect(ferry).toMatchObject({ full_name: `${organization}/ferry`, private: true });
  // The 0 is only there for the types: had no repository been found, the line before would have
  // failed already.
  const link = { groupId, repositoryId: ferry?.id ?? 0, page: 1 };
  await mia.rpc.github.selectRepository(link);
  expect((await project()).repository).toMatchObject({ id: ferry?.id, current: true });

  // The page worked once. And nobody else gets at this code by a server of their own.
  expect((await fetch(url)).status).toBe(404);
  // Eve has a server and a page of her own, so what stops her here isn't a lack of either. Her
  // page mustn't name the organization, and knowing its name mustn't help her.
  const eve = backend.join('eve');
  const other = await eve.rpc.servers.create({ name: 'Shore' });
  const { url: hers } = await eve.rpc.github.start(other);
  expect(await (await fetch(hers)).text()).not.toContain(organization);
  expect(await choose(hers, { organization })).toMatchObject({ status: 400 });
  // A way out of the folder, an option of `git`, a folder that `git` keeps for itself, a space,
  // and nothing at all: each is refused as a name.
  for (const name of ['../x', '--upload-pack=x', '.git', 'a b', '']) {
    expect(await choose(hers, { organization: name })).toMatchObject({ status: 400 });
  }
  // It is 404 and not 403, so she doesn't even learn that there is such a server.
  await expect(eve.rpc.github.connection({ serverId })).rejects.toMatchObject({ status: 404 });
  await expect(eve.rpc.github.selectRepository(link)).rejects.toMatchObject({ status: 404 });

  // Kept for comparison: connecting again has to give another generation, though server and
  // organization are the same.
  const before = await mia.rpc.github.connection({ serverId });
  await mia.rpc.github.disconnect({ serverId });
  expect(await mia.rpc.github.connection({ serverId })).toEqual({});
  // Letting go of the organization doesn't remove the link of the project. It only stops being
  // current, and becomes so again below without anybody selecting the repository anew.
  expect((await project()).repository).toMatchObject({ current: false });
  const again = await mia.rpc.github.start({ serverId });
  await choose(again.url, { organization, reach: 'all' });
  expect((await mia.rpc.github.connection({ serverId })).generation).not.toBe(before.generation);
  expect((await project()).repository).toMatchObject({ current: true });
  // In capitals, since names of repositories are compared without regard to case.
  await mia.rpc.projects.repos({ groupId, remove: `${organization}/FERRY` });
  expect(await project()).toMatchObject({ repos: [] });
});

test('the pages of a list belong together, also where somebody adds a repository meanwhile', async () => {
  const { mia, serverId, path } = await openHarbour();
  // A folder with an empty HEAD is enough to be listed, which spares the test 70 runs of `git`.
  const add = (name: string) => {
    mkdirSync(join(path, '..', name));
    writeFileSync(join(path, '..', name, 'HEAD'), '');
  };
  for (let index = 0; index < 70; index++) add(`many-${index}`);
  const found: string[] = [];
  // Ends at the first page that isn't full. With "ferry" there are 71 repositories, so the pages
  // hold 30, 30 and 11.
  for (let page = 1; ; page++) {
    const { repositories } = await mia.rpc.github.serverRepositories({ serverId, page });
    found.push(...repositories.map(({ full_name }) => full_name));
    // By name it comes before all others. Were each page cut from a fresh list, everything would
    // move by one, and the last of page one would come again as the first of page two.
    if (page === 1) add('earlier');
    if (repositories.length < 30) break;
  }
  // The set shows that none is missing, the length that none comes twice. In the case above the
  // set would still hold 71, but the list 72. The one added meanwhile belongs to neither.
  expect(new Set(found).size).toBe(71);
  expect(found).toHaveLength(71);
});

test.each([
  { name: 'Boats/Ferry', reached: true },
  { name: 'boatsmen/ferry', reached: false },
  { name: 'boats/gone', reached: false },
])('a server connected to "boats" reaches $name: $reached', ({ name, reached }) => {
  // The cases differ in one thing each: another case of the letters, a longer name that merely
  // begins with "boats", and a repository that is listed as gone although its organization fits.
  const connection: ConnectionRow = {
    ...{ server_id: 's1', generation: 'g1', installation_id: 1, verified_at: 0 },
    organization: 'boats',
    gone: ['boats/gone'],
  };
  expect(reaches(connection, name)).toBe(reached);
});

test('a ticket becomes a pull request, which shows what is pushed and merged', async () => {
  const { backend, mia, groupId, path, repositories, project } = await openHarbour();
  const clone = newClone(path);
  clone.write({ 'README.md': '# Ferry\n', 'deep/er.txt': 'x\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const [ferry] = repositories;
  await mia.rpc.github.selectRepository({ groupId, repositoryId: ferry?.id ?? 0, page: 1 });
  const { coordinatorId: owner } = await project();
  const ticket = { recordKey: 'keel', version: 0, title: 'Lay the keel', detail: '' };
  // An open ticket with the coordinator as its owner is what sets the bots to work. Nothing else
  // in this test starts them.
  await mia.rpc.projects.save({ groupId, ...ticket, status: 'open', owner });

  // It asks before anything leaves the project, and shows what that is.
  const approval = async () =>
    (await mia.rpc.projects.attention({ limit: 9 })).items.find(({ kind }) => kind === 'approval');
  await expect.poll(approval).toBeDefined();
  expect((await approval())?.reason).toContain(`Open a pull request in ${ferry?.full_name}`);
  expect((await project()).team.map(({ lastSaid }) => lastSaid)).toContainEqual(
    expect.stringContaining('Open a pull request in'),
  );
  // The item leads to the message with the question, which holds the key that the decision needs.
  const item = (await approval()) ?? { subject: '', generation: 0 };
  const { messageId = '' } = (await mia.rpc.projects.attentionOpen(item)) ?? {};
  const reply = backend.tables.messages.get(messageId);
  const parts = reply?.kind === 'bot' ? reply.data.parts : [];
  // The question shows the change itself: the "+" is that of an added line in a diff. Searching
  // the whole as text keeps the test apart from how the parts are built.
  expect(JSON.stringify(parts)).toContain('+# Lay the keel');
  // The branch is named after the title. Until somebody approves, the repository mustn't have it.
  expect(clone.git('ls-remote', '--heads', 'origin')).not.toContain('lay-the-keel');
  const [key = ''] = parts.flatMap((part) => (part.type === 'approval' ? part.key : []));
  await mia.rpc.bots.decide({ messageId, key, approve: true });
  const pull = async () =>
    (await project()).records.find(({ kind }) => kind === 'pull_request') as ProjectRecord;
  await expect.poll(pull).toMatchObject({ title: 'Lay the keel', status: 'open' });
  // Its version is what the next refresh is measured by: a new commit raises it by one.
  const first = await pull();
  expect(first.githubActivity).toMatchObject({
    status: 'observed_current',
    observation: { head: { checks: { summary: 'success' } }, merge: { state: 'verified' } },
  });

  // Id and version are read right before the call, since the refresh names the version it expects.
  // It gives the record as it is afterwards.
  const refresh = async () => {
    const { id: recordId, version: expectedVersion } = await pull();
    await mia.rpc.projects.refreshPullRequestActivity({ groupId, recordId, expectedVersion });
    return pull();
  };
  clone.git('fetch', '--quiet', 'origin');
  clone.git('checkout', '--quiet', 'lay-the-keel');
  // The line ends in a space. With this commit on the branch, the checks go from success to
  // failure.
  clone.write({ 'blank.txt': 'blank \n' });
  clone.git('push', '--quiet', 'origin', 'lay-the-keel');
  const head = clone.git('rev-parse', 'HEAD');
  expect(await refresh()).toMatchObject({
    version: first.version + 1,
    github: { status: 'checked', snapshot: { headSha: head, state: 'open' } },
    githubActivity: { observation: { head: { checks: { summary: 'failure' } } } },
  });
  const failure = async () =>
    (await mia.rpc.projects.attention({ limit: 9 })).items.find(
      ({ reason }) => reason === 'Checks failed: Lay the keel',
    );
  const news = await failure();
  expect(news).toMatchObject({ kind: 'pr_failure', seen: false });
  // Refreshed again without a new commit: the same failure mustn't become another piece of news,
  // nor change the one there is.
  await refresh();
  expect(await failure()).toEqual(news);
  clone.git('checkout', '--quiet', 'main');
  clone.git('merge', '--quiet', '--no-ff', '--no-edit', 'lay-the-keel');
  // One push for both: `main` gets the merge, and the name with nothing before its colon is
  // deleted. So the refresh has to recognise the merge without the branch, and still tell its last
  // commit.
  clone.git('push', '--quiet', 'origin', 'main', ':lay-the-keel');
  expect(await refresh()).toMatchObject({
    status: 'merged',
    github: { snapshot: { headSha: head } },
  });
  // Once merged, the failed checks are nobody's concern any more.
  expect(await failure()).toBeUndefined();
});

test('a ticket isn’t done before its pull request is there', async () => {
  const { backend, mia, serverId, groupId, path, repositories, project, organization } =
    await openHarbour();
  const clone = newClone(path);
  clone.write({ 'README.md': '# Ferry\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  const repositoryId = repositories[0]?.id ?? 0;
  await mia.rpc.github.selectRepository({ groupId, repositoryId, page: 1 });
  // With this on, nobody is asked for approval: the test never decides anything, and the pull
  // request is opened all the same.
  await mia.rpc.projects.setAlwaysPr({ groupId, on: true });
  // The project still wants a pull request, but its repository can't be reached now. So the reply
  // has to fail and leave the ticket in progress.
  await mia.rpc.github.disconnect({ serverId });
  const { coordinatorId: owner } = await project();
  const ticket = { recordKey: 'keel', version: 0, title: 'Lay the keel', detail: '' };
  await mia.rpc.projects.save({ groupId, ...ticket, status: 'open', owner });
  const failed = () =>
    [...backend.tables.messages.values()].find((message) =>
      JSON.stringify(message.data).includes('There is no pull request: '),
    );
  await expect.poll(failed).toMatchObject({ data: { status: 'error' } });
  const status = () => backend.tables.work.find(({ key }) => key === 'keel')?.status;
  expect(status()).toBe('in_progress');

  const { url } = await mia.rpc.github.start({ serverId });
  // Capitals again: they have to lead to the same repository, or the retry would find none.
  await choose(url, { organization: organization.toUpperCase(), reach: 'all' });
  await mia.rpc.bots.retry({ messageId: failed()?._id ?? '' });
  await expect.poll(status).toBe('done');
  expect((await project()).records).toContainEqual(
    expect.objectContaining({ kind: 'pull_request', status: 'open' }),
  );
});

test('a program that ends on the way leaves one branch, one file and one pull request', async () => {
  const opened = await openHarbour();
  const { folder, mia, groupId, path, repositories } = opened;
  const clone = newClone(path);
  clone.write({ 'README.md': '# Ferry\n', 'old.txt': 'x\n' });
  clone.git('push', '--quiet', 'origin', 'main');
  await mia.rpc.github.selectRepository({
    groupId,
    repositoryId: repositories[0]?.id ?? 0,
    page: 1,
  });
  const { coordinatorId: owner } = await opened.project();
  const ticket = { recordKey: 'keel', version: 0, title: 'Lay the keel', detail: '- Saw it' };
  await mia.rpc.projects.save({ groupId, ...ticket, status: 'open', owner });

  // It changes with each restart, so everything below reads it at the time of the call. Mia's
  // token outlives the restarts, but the address is asked for anew.
  let { backend } = opened;
  const rpc = () => createRpc({ baseUrl: `${backend.address}/${mia.token}` });
  // Gives just what `decide` takes, or nothing as long as no question is pending.
  const question = () => {
    for (const messageId of backend.tables.messages.unfinished) {
      const row = backend.tables.messages.get(messageId);
      const parts = row?.kind === 'bot' ? row.data.parts : [];
      const part = parts.find(({ type }) => type === 'approval');
      if (part?.type === 'approval' && part.status === 'pending') {
        return { messageId, key: part.key, approve: true };
      }
    }
  };
  // The same folder, so the new backend goes on with what the old one has saved.
  const restart = async () => {
    await backend.close();
    backend = await newBackend({ folder });
  };
  await expect.poll(question).toBeDefined();
  await restart();
  await expect.poll(question).toBeDefined();
  await rpc().bots.decide(question() ?? { messageId: '', key: '', approve: true });
  const done = () => backend.tables.work.find(({ key }) => key === 'keel')?.status === 'done';
  await expect.poll(done).toBe(true);

  // It opened the pull request, and ended before it had noted anything further. Others go on meanwhile.
  clone.git('rm', '--quiet', 'old.txt');
  // No files to write: this commits only the deletion that `git rm` has prepared.
  clone.write({});
  clone.git('push', '--quiet', 'origin', 'main');
  // Taken after the first restart, since the tables of the closed backend no longer count.
  const { work, workers } = backend.tables;
  const { id = '' } = work.find(({ key }) => key === 'keel') ?? {};
  const { bot_id = '', thread_id = '' } = workers.find(({ ticket_id }) => ticket_id === id) ?? {};
  // Ticket and worker are set back to unfinished, while branch, file and pull request stay. That
  // is the state a program leaves if it ends right after opening the pull request.
  work.patch(id, { status: 'in_progress' });
  workers.patch(bot_id, { wants: true });
  await restart();
  await expect.poll(done).toBe(true);
  const pulls = backend.tables.work.filter(
    ({ kind, group_id }) => kind === 'pull_request' && group_id === groupId,
  );
  expect(pulls).toMatchObject([{ url: expect.stringMatching(/\/pull\/1$/), status: 'open' }]);
  // Two lines, one for `main` and one for the branch of the ticket. Doing the work again has added
  // no third.
  expect(clone.git('ls-remote', '--heads', 'origin').split('\n')).toHaveLength(2);
  const files = backend.tables.messages.in(thread_id).flatMap((message) => message.files);
  expect(files.map(({ name }) => name)).toEqual(['keel.md']);

  // What they have deleted is gone from the bot's next copy, too.
  clone.git('fetch', '--quiet', 'origin');
  const names = clone.git('ls-tree', '--name-only', 'origin/lay-the-keel').split('\n');
  expect(names).toEqual(['README.md', 'keel.md']);
});

test('nothing that a repository holds or is called starts a program or leaves its folder', async () => {
  const { mia, groupId, path, repositories, project, folder } = await openHarbour();
  const trap = join(folder, 'trap');
  // The "#" turns whatever `git` appends to the command into a comment of the shell. The file
  // appears if any of the programs below is started.
  const program = `touch ${trap} #`;
  const clone = newClone(path);
  // The attributes give every file the driver "evil", which the config below defines. The other
  // names look like an option and like a command to a shell.
  clone.write({
    '.gitattributes': '* diff=evil merge=evil filter=evil\n',
    '--output=x': 'a\n',
    '$(touch x)': 'b\n',
    'a.txt': 'one\n',
  });
  // Git itself would write none of these, but takes them from others.
  const blob = clone.git('rev-parse', 'HEAD:a.txt');
  clone.git(
    'push',
    '--quiet',
    'origin',
    'main',
    `main:refs/heads/x;touch$IFS/y`,
    'main:refs/heads/--exec',
  );
  // Names programs in the places where `git` looks for them: the file monitor, external diffs,
  // text conversion, merging and filters, and a folder for hooks. It comes after the clone's
  // pushes, so it is there for what the backend does.
  writeFileSync(
    join(path, 'config'),
    `[core]\n\tbare = true\n\tfsmonitor = ${program}\n\thooksPath = ${folder}/hooks\n[diff]\n\texternal = ${program}\n[diff "evil"]\n\tcommand = ${program}\n\ttextconv = ${program}\n[merge "evil"]\n\tdriver = ${program}\n[filter "evil"]\n\tclean = ${program}\n\tsmudge = ${program}\n`,
  );
  expect(blob).toMatch(/^[0-9a-f]{40}$/);
  await mia.rpc.github.selectRepository({
    groupId,
    repositoryId: repositories[0]?.id ?? 0,
    page: 1,
  });
  await mia.rpc.projects.setAlwaysPr({ groupId, on: true });
  const { coordinatorId: owner } = await project();
  const ticket = { recordKey: 'x', version: 0, title: '--exec; $(touch x)', detail: '- Saw' };
  await mia.rpc.projects.save({ groupId, ...ticket, status: 'open', owner });
  const pull = async () => (await project()).records.find(({ kind }) => kind === 'pull_request');
  await expect.poll(pull).toBeDefined();
  const { id: recordId = '', version: expectedVersion = 0 } = (await pull()) ?? {};
  // Refreshing reads the repository once more. Only after that does the test look for the trap, so
  // opening and checking are both covered.
  await mia.rpc.projects.refreshPullRequestActivity({ groupId, recordId, expectedVersion });
  expect(await pull()).toMatchObject({ github: { status: 'checked' } });
  expect(existsSync(trap)).toBe(false);
});

test('everybody may do with repositories what their project says, and nothing else', async () => {
  const { backend, mia, serverId, groupId, repositories, organization } = await openHarbour();
  const [editor, eve] = [backend.join('editor'), backend.join('eve')];
  await editor.rpc.invites.join({ code: await mia.rpc.invites.create({ serverId }) });
  const repositoryId = repositories[0]?.id ?? 0;
  const link = { groupId, repositoryId, page: 1 };
  // Functions and not calls, so nothing happens before its turn, and the same list can be tried as
  // each person.
  const acts = ({ rpc }: typeof mia) => [
    () => rpc.github.connection({ serverId }),
    () => rpc.github.serverRepositories({ serverId, page: 1 }),
    () => rpc.github.start({ serverId }),
    () => rpc.github.refresh({ serverId }),
    () => rpc.github.selectRepository(link),
    () => rpc.projects.repos({ groupId, remove: `${organization}/ferry` }),
  ];
  const told = async ({ rpc }: typeof mia) =>
    [await rpc.servers.get({ serverId }), await rpc.projects.get({ groupId })] as const;
  const refusedTo = async (person: typeof mia, status: number) => {
    for (const act of acts(person)) await expect(act()).rejects.toMatchObject({ status });
  };

  const [server, project] = await told(editor);
  expect([server?.server.github_org, project?.access.repos]).toEqual([undefined, false]);
  // The editor is a member and hears that it isn't allowed. Eve isn't one, and to her there is no
  // such thing.
  await refusedTo(editor, 403);
  await refusedTo(eve, 404);
  // The same calls succeed for Mia, in this order, so the refusals above came from who asked and
  // not from what was asked.
  for (const act of acts(mia)) await act();

  // A permission alone makes nobody decide about a project that isn't theirs.
  const subject = `user:${editor.id}`;
  const grants = backend.tables.servers.get(serverId)?.grants ?? [];
  // The grants there were are kept in the new list, and the editor's is added to them.
  backend.tables.servers.patch(serverId, {
    grants: [...grants, { permission: 'can_manage_github', subject }],
  });
  expect((await editor.rpc.github.connection({ serverId })).organization).toBe(organization);
  await expect(editor.rpc.github.selectRepository(link)).rejects.toMatchObject({ status: 403 });
  // And whoever is sent out of the talk does nothing of it meanwhile.
  const members = (backend.tables.servers.get(serverId)?.members ?? []).map((member) =>
    member.person_id === editor.id ? { ...member, timeout: Date.now() + 60_000 } : member,
  );
  // The timeout ends a minute from now, well after the calls below. Even reading the connection,
  // which the grant has just allowed, is refused meanwhile.
  backend.tables.servers.patch(serverId, { members });
  await refusedTo(editor, 403);
});
