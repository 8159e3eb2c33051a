/*
 * Tries a bot's computer from the outside: commands go through the `exec` tool of a reply, and the
 * other file tools then show what was kept. `workshop` sets up a backend with a bot and asks it
 * for a reply, whose `desk` runs the tools and whose `end` closes it. `computers` counts the
 * processes forked for such replies by reading /proc, so it needs Linux. The last test leaves the
 * shell out and forks a script of its own, to see what the process around the shell is allowed.
 */
import { once } from 'node:events';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { forkFenced } from '#backend/local/computer/computer.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { withBareBot } from '#backend/local/testing/bare-bot.ts';
import { newBackend } from '#backend/local/testing/new-backend.ts';

async function workshop() {
  const backend = await newBackend(withBareBot);
  const ann = backend.join('ann');
  const channelId = backend.channel('workshop');
  const work = await askBot(ann, channelId);
  const exec = async (command: string) => (await work.desk.use('exec', { command })).text;
  return { ...work, exec, backend, ann };
}

/** Computers that this process has started. */
const computers = () =>
  readdirSync('/proc').filter((id) => {
    try {
      // The command's name stands in brackets and may hold spaces, so the parent's id is looked
      // for behind them: `71 (node) S 45` gives 45.
      const [, parent] = /\) \S (\d+)/.exec(readFileSync(`/proc/${id}/stat`, 'utf8')) ?? [];
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8');
      return Number(parent) === process.pid && command.includes('computer-process');
    } catch {
      // Not every entry of /proc is a process, and one may end between the listing and the
      // reading.
      return false;
    }
  });

test('commands and other tools work on the same files', async () => {
  const { desk, exec, end, backend } = await workshop();
  await desk.use('write', { path: 'a/one.txt', text: 'one\n' });
  // Errors would be part of this text too, so getting just `one` also shows that `mkdir`, `mv` and
  // `rmdir` worked.
  expect(await exec('cat a/one.txt; mkdir b; mv a/one.txt b/two.txt; rmdir a')).toBe('one\n');
  expect((await desk.use('ls', {})).text).toBe('4\t/workspace/b/two.txt');
  await desk.use('delete', { path: 'b' });
  // A file takes the place of a folder that the computer still has, so the old path has to go
  // there before the new one is written.
  await desk.use('write', { path: 'b', text: 'a file now' });
  expect(await exec('cat b; ls -d a 2>/dev/null; echo; head -c 3 b | base64 > c')).toBe(
    'a file now\n',
  );
  // The first three bytes of `b` are `a f`, which is `YSBm` in base64.
  expect((await desk.use('read', { path: 'c' })).text).toBe('YSBm\n');

  // Of a link, only what it leads to is kept.
  await exec('ln -s b link; ln -s /etc/passwd other; ln -s /workspace loop');
  expect((await desk.use('find', { name: 'l' })).text).not.toMatch(/link|loop/);

  expect(computers()).toHaveLength(1);
  end();
  // The process is killed by a signal and takes a moment to go, hence the polling.
  await expect.poll(computers).toEqual([]);
  expect(backend.tables.botFiles.size).toBe(2);
});

test('of two replies at once, none writes over or deletes unread what the other has put into a file', async () => {
  const { desk: first, end, backend, ann } = await workshop();
  const { desk: second, end: endSecond } = await askBot(ann, backend.channel('workshop'));
  const path = 'list.md';
  await first.use('write', { path, text: 'glue' });
  await second.use('read', { path });
  await first.use('write', { path, text: 'glue, nails' });
  // The second reply knows only `glue`, so it is refused. The refusal shows the text as it is now
  // and counts as reading it, which is why the next write goes through.
  expect(await second.use('write', { path, text: 'glue, paint' })).toMatchObject({
    failed: true,
    text: expect.stringContaining('glue, nails'),
  });
  await second.use('write', { path, text: 'glue, nails, paint' });
  expect((await first.use('read', { path })).text).toBe('glue, nails, paint');

  // A small change of its own doesn't tell what the other has written beside it.
  await second.use('write', { path, text: 'glue, nails, paint, rope' });
  // An edit needs no reading first, since the old piece has to be there. It doesn't count as
  // reading either, so the whole write after it is refused.
  await first.use('edit', { path, old: 'glue', new: 'wood glue' });
  expect(await first.use('write', { path, text: 'wood glue, nails, paint' })).toMatchObject({
    failed: true,
    text: expect.stringContaining('rope'),
  });

  await first.use('write', { path: 'lists/tools', text: 'saw' });
  await second.use('write', { path: 'lists/wood', text: 'oak' });
  const kept = { failed: true, text: expect.stringMatching(/lists\/wood.*\noak/) };
  // One file that the first reply hasn't seen keeps the whole folder. Having been shown it, the
  // same call then deletes both.
  expect(await first.use('delete', { path: 'lists' })).toMatchObject(kept);
  expect((await first.use('ls', { path: 'lists' })).text.split('\n')).toHaveLength(2);
  expect(await first.use('delete', { path: 'lists' })).toMatchObject({ text: 'Deleted 2 files' });

  const add = async (desk: typeof first, word: string) => {
    const command = `echo ${word} >> words`;
    // Whoever finishes second may find `words` changed since its command began, and is refused
    // with nothing kept. It tries again until its line is in.
    while ((await desk.use('exec', { command })).failed);
  };
  await Promise.all([add(first, 'one'), add(second, 'two')]);
  const { text } = await first.use('read', { path: 'words' });
  expect(text.trim().split('\n').sort()).toEqual(['one', 'two']);
  end();
  endSecond();
});

test('commands find the variables of the project that they run for, and of no other', async () => {
  const { exec, ann } = await workshop();
  const { serverId } = await ann.rpc.servers.create({ name: 'Rowing' });
  const { groupId } = await ann.rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  const variables = 'TIDES=high\n# a note\n export OARS="two"';
  await ann.rpc.projects.setEnvironment({ groupId, variables });
  const { desk, end } = await askBot(ann, groupId, '@heron work with me');
  const command = 'echo "$TIDES $OARS"';
  expect(await desk.use('exec', { command })).toMatchObject({ text: 'high two\n' });
  end();
  expect(await exec(command)).toBe(' \n');
});

test('a command that goes too far changes nothing, and the next one works', async () => {
  const { exec, desk } = await workshop();
  await exec('echo kept > a');
  // The third command makes few files but large ones: `seq 1 99999` prints 588,888 bytes, and 41
  // such files are about 24 million. It also writes over `a`, which has to hold `kept` again at
  // the end.
  const refusals: [command: string, words: RegExp][] = [
    ['for i in $(seq 1 1500); do echo $i > f$i; done', /Nothing was kept/],
    ['echo x > "$(printf "odd\\nname")"', /odd signs/],
    ['echo lost > a; seq 1 99999 > b; for i in $(seq 40); do cp b b$i; done', /Nothing was kept/],
    // On a slow machine its time is up first.
    ['while true; do :; done', /too many commands|deadline/],
    ['cat /etc/passwd; echo x > /etc/new', /No such file/],
  ];
  for (const [command, words] of refusals) expect(await exec(command), command).toMatch(words);
  expect(await exec('yes')).toMatch(/left out/);
  expect(await exec('cat a; ls')).toBe('kept\na\n');
  // `grep` ends with 1 when it finds nothing but writes no error, so that doesn't count as failed.
  expect((await desk.use('exec', { command: 'grep nothing a' })).failed).toBeFalsy();
});

test('a stopped reply ends its command, and nothing changes any more', async () => {
  const { desk, messageId, ann, backend } = await workshop();
  const running = desk.use('exec', { command: 'sleep 5; echo late > a' });
  // It may reject while the test still waits for other things, and without a handler by then
  // Node.js would report it as unhandled.
  running.catch(() => {});
  await expect.poll(computers).toHaveLength(1);
  await ann.rpc.bots.stop({ messageId });
  await expect(running).rejects.toThrow();
  await expect.poll(computers).toEqual([]);
  expect(backend.tables.botFiles.size).toBe(0);
});

/** What code would try that got out of the shell. */
const ESCAPED = `
  import { spawnSync } from 'node:child_process';
  import { readFileSync, writeFileSync } from 'node:fs';
  import { Worker } from 'node:worker_threads';
  const tries = {
    read: () => readFileSync('/etc/passwd'),
    readOurs: () => readFileSync('package.json'),
    write: () => writeFileSync(import.meta.filename, ''),
    start: () => spawnSync('true'),
    worker: () => new Worker('', { eval: true }),
  };
  const refusals = Object.values(tries).map((attempt) => {
    try {
      return attempt() && '';
    } catch ({ code }) {
      return code;
    }
  });
  process.send({ refusals, settings: Object.keys(process.env) });
`;

test('whatever gets out of the shell can do nothing on this machine', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'plenora-escape-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const file = join(folder, 'escaped.mjs');
  await writeFile(file, ESCAPED);
  const escaped = forkFenced(file);
  onTestFinished(() => void escaped.kill());
  const [{ refusals, settings }] = await once(escaped, 'message');
  // A try that got through would leave something other than this code in its place.
  expect(refusals).toEqual(Array(5).fill('ERR_ACCESS_DENIED'));
  expect(settings).toEqual([]);
});
