/**
 * Two people write while their programs and the backend are killed and the network goes away. Every word has
 * to be there, once, in its order.
 *
 * `npm run bench -- trouble --minutes 60` takes an hour.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { parseArgs } from 'node:util';
import type { Figure } from '#bench/figure.ts';
import { createPrograms, type OpenProgram } from '#bench/program.ts';
import { openWay } from '#bench/way.ts';
import { createWriter, type Writer } from '#bench/writer.ts';
import { createRpc } from '#realtime/rpc.ts';
import { build } from '#scripts/build.mjs';
import { ROOT } from '#scripts/setup.mjs';

/**
 * Not strict, so options that this bench doesn't know are no error.
 */
const { values } = parseArgs({
  options: { minutes: { type: 'string', default: '1' } },
  allowPositionals: true,
  strict: false,
});
const MINUTES = Number(values.minutes);
/**
 * Between two troubles there are 10 to 20 seconds, in which the writers get on.
 */
const TROUBLE_MS = { least: 10_000, more: 10_000 };
/** Longer than a message waits for its answer. */
const LONGEST_OUTAGE_MS = 20_000;
const ALL = 100_000;

const say = (text: string) => console.log(`${new Date().toISOString().slice(11, 19)} ${text}`);
/**
 * The list mustn't be empty: the cast hides the undefined that would come back.
 */
const pick = <Item>(items: readonly Item[]) =>
  items[Math.floor(Math.random() * items.length)] as Item;

/** A backend in a process of its own, with records that outlive it. */
async function startBackend(folder: string, port = 0) {
  // The first start passes port 0 and learns the real one from the address. Later starts pass that
  // one again, because the way between leads to a fixed port.
  const words = [join(ROOT, 'dist/backend/main.js'), '--folder', folder, '--port', `${port}`];
  const program = spawn(process.execPath, words, { stdio: ['ignore', 'pipe', 'inherit'] });
  // The first line that the backend prints is its address. Once that has come, the promise is
  // settled, so a later exit, as when a trouble kills it, rejects nothing.
  const address = await new Promise<string>((resolve, reject) => {
    program.stdout.once('data', (text) => resolve(`${text}`.split('\n')[0] ?? ''));
    program.once('exit', () => reject(new Error("The backend couldn't be started")));
  });
  return { program, address };
}

/** Ends those processes at once whose command lines name the folder, and all of these words. */
function kill(folder: string, ...words: string[]) {
  // Each folder in /proc whose name is a number is a process, so this needs Linux.
  for (const id of readdirSync('/proc').filter((name) => /^\d+$/.test(name))) {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8');
      if ([folder, ...words].every((word) => command.includes(word))) {
        process.kill(Number(id), 'SIGKILL');
      }
    } catch {
      // It has ended by itself.
    }
  }
}

/** Somebody at a program that is killed again and again. */
async function seat(name: string, address: string, report: (fault: string) => void) {
  const programs = await createPrograms(address);
  const writer = createWriter(name, report);
  // Replaced at each new start, so that end and leave reach the program that runs now.
  let program: OpenProgram | undefined;
  async function start() {
    program = await programs.ours();
    writer.arrive(program.page);
  }
  await start();
  return {
    writer,
    async end(part: 'page' | 'shell' | 'program') {
      // Has to come before the kill. The writer takes an error for a real one as long as its page
      // is still the current one, and it compares what it typed with the time noted here.
      writer.leave();
      if (part === 'page') kill(programs.data, '--type=renderer');
      else if (part === 'program') kill(programs.data);
      else kill(programs.data, 'dist/shell/entry.js');
      // When a page is killed, its program lives on and brings the next page. Otherwise the old
      // program must have ended before another one starts on the same data.
      if (part === 'page') await program?.nextPage().then(writer.arrive);
      else {
        await program?.ended;
        await start();
      }
    },
    async leave() {
      await program?.quit();
      programs.remove();
    },
  };
}

type Stored = { text: string; at: number };

/** What is wrong with that person's messages among all that were stored. */
function judge({ name, written, isLate }: Writer, messages: readonly Stored[]) {
  // A text such as "Ann 12: the oars" belongs to Ann and has the number 12, the first digits in
  // it.
  const own = messages
    .filter(({ text }) => text.startsWith(`${name} `))
    .map(({ text, at }) => ({ at, number: Number(/\d+/.exec(text)?.[0]) }));
  const numbers = own.map(({ number }) => number);
  // Late ones may stand behind later ones, so they don't count for the order. They still count as
  // lost or doubled.
  const inPlace = own.filter(({ number, at }) => !isLate(number, at)).map(({ number }) => number);
  // With five written and 1, 2, 4, 3, 3 stored, none of them late, 5 is lost, 3 is doubled, and 3
  // is moved, since it follows 4.
  return {
    lost: Array.from({ length: written() }, (_, index) => index + 1).filter(
      (number) => !numbers.includes(number),
    ),
    doubled: numbers.filter((number, index) => numbers.indexOf(number) !== index),
    moved: inPlace.filter((number, index) => number < (inPlace[index - 1] ?? 0)),
  };
}

export default async function benchTrouble(): Promise<Figure[]> {
  const folder = mkdtempSync(join(tmpdir(), 'plenora-trouble-'));
  let faults = 0;
  // Both writers report here, and the sum becomes the last of the figures.
  const report = (fault: string) => {
    faults++;
    say(`FAULT: ${fault}`);
  };
  await build();
  let backend = await startBackend(folder);
  const port = Number(new URL(backend.address).port);
  // The programs get the address of the way, so that it can cut them off. The reader gets the
  // backend's own and isn't touched by a broken network.
  const way = await openWay(port);
  const seats = [await seat('Ann', way.address, report), await seat('Bob', way.address, report)];
  const writers = seats.map(({ writer }) => writer);
  const readAll = await createReader(backend.address);

  /** One after the other, each until it is over. */
  const troubles: Record<string, () => Promise<unknown>> = {
    'a page is killed': () => pick(seats).end('page'),
    'a shell is killed': () => pick(seats).end('shell'),
    'a program is killed': () => pick(seats).end('program'),
    // The new process takes over the folder and the port, so the records, the way and the reader's
    // address stay valid.
    async 'the backend is killed'() {
      backend.program.kill('SIGKILL');
      await wait(Math.random() * LONGEST_OUTAGE_MS);
      backend = await startBackend(folder, port);
    },
    async 'the network breaks'() {
      way.cut();
      await wait(Math.random() * LONGEST_OUTAGE_MS);
      way.mend();
    },
    async 'the network says nothing'() {
      // The connections stay open but pass nothing on, so neither side hears of an error until the
      // way is mended.
      way.silence();
      await wait(Math.random() * LONGEST_OUTAGE_MS);
      way.mend();
    },
  };

  // The writers and the troubles share this moment. A trouble that has begun before it is still
  // brought to its end.
  const end = Date.now() + MINUTES * 60_000;
  async function trouble() {
    for (let count = 1; Date.now() < end; count++) {
      await wait(TROUBLE_MS.least + Math.random() * TROUBLE_MS.more);
      const [what, bring] = pick(Object.entries(troubles));
      const written = writers.map(({ name, written }) => `${name} ${written()}`).join(', ');
      say(`${count}. ${what} (${written}; ${faults} faults)`);
      // Waits until the trouble is over, so two never overlap and the backend is up again for the
      // reading that follows.
      await bring();
      const messages = await readAll();
      for (const writer of writers) {
        // Lost ones aren't named yet, since a message may still be on its way or wait to be sent
        // again.
        const { doubled, moved } = judge(writer, messages);
        if (doubled.length) say(`${writer.name} stands there twice: ${doubled.join()}`);
        if (moved.length) say(`${writer.name} is out of order: ${moved.join()}`);
      }
    }
  }
  try {
    // The writers finish only after the last trouble is over, so what is left can get through.
    await Promise.all([trouble(), ...writers.map((writer) => writer.write(end))]);
    await Promise.all(writers.map((writer) => writer.finish()));
    const messages = await readAll();
    const wrong = writers.map((writer) => judge(writer, messages));
    say(JSON.stringify(wrong));
    // Takes the list of that name out of each writer's verdict and adds up the lengths.
    const count = (what: 'lost' | 'doubled' | 'moved') =>
      wrong.reduce((sum, { [what]: numbers }) => sum + numbers.length, 0);
    const figures = {
      'messages written': writers.reduce((sum, { written }) => sum + written(), 0),
      'messages lost': count('lost'),
      'messages that stand there twice': count('doubled'),
      'messages out of their order': count('moved'),
      'texts that were cut off or stood where they did not belong': faults,
    };
    return Object.entries(figures).map(([name, ours]) => ({ name, ours, unit: 'count' }));
  } finally {
    // The programs go before the backend they talk to, and the folder goes last, once the backend
    // has exited and writes nothing more into it.
    for (const { leave } of seats) await leave();
    backend.program.kill('SIGTERM');
    way.close();
    await once(backend.program, 'exit');
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}

/** Somebody who only reads what the two have written, from the beginning. */
async function createReader(address: string) {
  // Signs up as a third person, whose token the later calls carry.
  const answer = await fetch(`${address}/api/auth/sign-up/email`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', origin: address },
    body: JSON.stringify({
      username: 'reader',
      name: 'Reader',
      email: 'reader@example.com',
      password: 'long enough',
    }),
  });
  const token = answer.headers.get('set-auth-token') ?? '';
  const rpc = createRpc({ baseUrl: address, token });
  const channels = await rpc.servers.channels();
  // The channels were listed once, but each call reads their messages anew. The high limit is
  // there to get a channel in one page, and a page that is missing counts as empty.
  return async () => {
    const pages = await Promise.all(
      channels.map(({ _id }) => rpc.messages.list({ channelId: _id, limit: ALL })),
    );
    return pages.flatMap(
      (page): Stored[] =>
        page?.messages.map(({ text, created_at: at }) => ({ text: text ?? '', at })) ?? [],
    );
  };
}
