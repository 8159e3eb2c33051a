/** A bot in a repository of 30,000 files, and what others notice of it. */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBackend } from '#backend/local/start-backend.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';

const FILES = 30_000;
/**
 * The files are spread evenly, 100 to a folder.
 */
const FOLDERS = 300;
const ROUNDS = 5;
const WORD = 'needle';

/** A commit of many files, as `git fast-import` reads it. */
function manyFiles(): string {
  const line = 'Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor.\n';
  // The number after `data` is the exact count of bytes that follow, here 3 for `All`.
  const parts = ['commit refs/heads/main\ncommitter Ann <> 0 +0000\ndata 3\nAll\n'];
  for (let index = 0; index < FILES; index++) {
    // The word stands in one file alone, that of index 15,000, which is `src/0/15000.txt`. A
    // search therefore has a single line to find among all the files.
    const text = `${index === FILES / 2 ? WORD : index}\n${line.repeat(40)}`;
    // `length` counts UTF-16 units, which equal bytes only because the text is plain ASCII; other
    // letters would put the stream out of step. File 7 has 2 + 40 × 80 = 3,202 bytes.
    parts.push(`M 100644 inline src/${index % FOLDERS}/${index}.txt\ndata ${text.length}\n${text}`);
  }
  return parts.join('');
}

export default async function benchRepository(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-bench-'));
  const backend = await startBackend({ folder, test: true, mail: () => {} });
  try {
    const rpc = createRpc({ baseUrl: backend.newPerson('ann').address });
    const { serverId } = await rpc.servers.create({ name: 'Harbour' });
    const { url } = await rpc.github.start({ serverId });
    // These two names come back in the path of the repository below, so they have to change
    // together.
    const body = new URLSearchParams({ organization: 'boats', repository: 'ferry', reach: 'all' });
    await fetch(url, { method: 'POST', body });
    const path = join(folder, 'repositories/boats/ferry.git');
    const git = (args: string[], input?: string) =>
      execFileSync('git', ['-C', path, ...args], { input });
    // The whole history is written straight into the repository in the backend's folder, before
    // the project selects it and the bot clones it.
    git(['fast-import', '--quiet'], manyFiles());
    const { groupId } = await rpc.projects.create({ serverId, name: 'Ferry', purpose: 'A boat' });
    const { repositories } = await rpc.github.serverRepositories({ serverId, page: 1 });
    await rpc.github.selectRepository({ groupId, repositoryId: repositories[0]?.id ?? 0, page: 1 });
    const channelId = await rpc.channels.create({ serverId, name: 'talk', type: 'text' });

    const { desk, end } = await askBot({ rpc }, groupId, 'Hello');
    const use = async (tool: string, input: object) => {
      const { text, failed } = await desk.use(tool, input);
      // Throws on a failed tool, as its time would otherwise count as that of a finished one.
      if (failed) throw new Error(`${tool}: ${text}`);
      return text;
    };
    // Takes both kinds of work: `await` waits for the bot's promises and passes straight over the
    // synchronous git calls.
    const time = async (work: () => unknown) => {
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        const begun = performance.now();
        await work();
        times.push(performance.now() - begun);
      }
      return median(times);
    };
    const clone = await time(() => use('github_clone', {}));
    const copy = join(folder, 'copy');
    const bareClone = await time(() => {
      // Git refuses to clone into a folder that has something in it, so the last copy goes first.
      // Removing it counts towards the time.
      rmSync(copy, { recursive: true, force: true });
      execFileSync('git', ['clone', '--quiet', path, copy]);
    });
    const search = await time(() => use('grep', { words: WORD }));
    // With `main` named, git searches the files of that commit instead of a working copy.
    const bareSearch = await time(() => git(['grep', '-n', WORD, 'main']));

    const send = () => rpc.messages.send({ channelId, text: 'Hello' });
    // Sends one message after another, each once the last is answered, and asks before each
    // whether to stop.
    const sends = async (isOver: () => boolean) => {
      const times: number[] = [];
      while (!isOver()) {
        const begun = performance.now();
        await send();
        times.push(performance.now() - begun);
      }
      return times;
    };
    let count = 0;
    // The count goes up before it is compared, so the 301st question ends it after exactly 300
    // messages.
    const quiet = await sends(() => ++count > 300);
    let isOver = false;
    // Not awaited here: the sending runs on beside the bot's work below and reads `isOver` afresh
    // before each message.
    const busy = sends(() => isOver);
    for (let round = 0; round < ROUNDS; round++) {
      await use('github_clone', {});
      // The text differs with each round, so that there is something new to commit each time.
      await use('write', { path: '/workspace/ferry/src/1/1.txt', text: `${round}\n` });
      await use('github_branch', { message: 'Change it' });
    }
    // Has to be set before `busy` is awaited, or the sending would never end. The message under
    // way is still finished and counted.
    isOver = true;
    const meanwhile = await busy;
    end();
    return [
      { name: 'clone 30,000 files, beside git', unit: 'ms', ours: clone, bare: bareClone },
      { name: 'search them, beside git', unit: 'ms', ours: search, bare: bareSearch },
      {
        ...{
          name: 'send a message while a bot clones and pushes, beside a quiet moment',
          unit: 'ms',
        },
        ...{ ours: median(meanwhile), bare: median(quiet) },
      },
    ];
  } finally {
    // Closed first, as the backend keeps its records and repositories in the folder that is
    // deleted next.
    await backend.close();
    rmSync(folder, { recursive: true, force: true });
  }
}
