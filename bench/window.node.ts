/** The signed-in window in a server of 200 channels and 500 people. */
import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createPrograms, type OpenProgram } from '#bench/program.ts';
import { createRpc } from '#realtime/rpc.ts';

const ROUNDS = 10;
const IDLE_MS = 60_000;
/**
 * Linux counts processor time in /proc in ticks, usually 100 a second.
 */
const TICK_MS = 10;
/**
 * The rounds take these in turn. The last of ten has the index 9, and 9 % 4 is 1, which leaves
 * "oars" open.
 */
const CHANNELS = ['boats', 'oars', 'tides', 'ropes'];
/** Where the last round ends. It has a bot, whose face turns for show. */
const LEFT_OPEN = CHANNELS[(ROUNDS - 1) % CHANNELS.length];

/**
 * Both sides show the texts 0 to 49, and timeChannel looks for "Message 49", so its number has to
 * change along with the count.
 */
const textOf = (index: number) =>
  `Message ${index}, which says a little about **something** and ends here.`;

/** Gives the code that lets somebody in. */
async function foundLargeServer(backend: LocalBackend) {
  const owner = createRpc({ baseUrl: backend.newPerson('owner').address });
  const { serverId } = await owner.servers.create({ name: 'Rowing' });
  for (const name of CHANNELS) {
    const channelId = await owner.channels.create({ serverId, name, type: 'text' });
    for (let index = 0; index < 50; index++) {
      await owner.messages.send({ channelId, text: textOf(index) });
    }
    if (name === LEFT_OPEN) await owner.bots.command({ channelId, text: '/bot count the oars' });
  }
  // With the one that each server begins with, its owner, and whoever looks.
  backend.growServer(serverId, { channels: 199 - CHANNELS.length, people: 498 });
  return owner.invites.create({ serverId });
}

/**
 * Goes to the invitation by the hash, without loading the page anew. The button of a channel shows
 * that the person is in.
 */
async function enter(page: Page, code: string) {
  await page.getByRole('button', { name: 'Harbour Lane Workshop' }).waitFor();
  await page.evaluate((path) => {
    location.hash = path;
  }, `/invite/${code}`);
  await page.getByRole('button', { name: /^Join/ }).click();
  await page.getByRole('button', { name: 'boats' }).waitFor();
}

/** From the click on a channel until its messages are painted, in milliseconds. */
const timeChannel = (page: Page, name: string) =>
  page.evaluate(async (wanted) => {
    const rows = document.querySelectorAll<HTMLElement>('[data-sidebar="menu-button"]');
    const row = [...rows].find((each) => each.textContent?.includes(wanted));
    // Begins after the row is found, so the search for it isn't counted.
    const begun = performance.now();
    row?.click();
    const shown = () => document.querySelector('main')?.textContent?.includes('Message 49');
    // The timeout set inside an animation frame runs after that frame's turn to paint. At least
    // one frame is waited for, even if the text is there at once.
    do await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    while (!shown());
    return performance.now() - begun;
  }, name);

/** The same text as plain HTML. */
const timePlain = (page: Page, texts: string[]) =>
  page.evaluate(async (all) => {
    const begun = performance.now();
    document.body.innerHTML = all.map((text) => `<p><b>owner</b> 10:00<p>${text}`).join('');
    await new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
    const taken = performance.now() - begun;
    // Emptied after the time is taken, so the next round begins with an empty page, and so does
    // the weighing.
    document.body.textContent = '';
    return taken;
  }, texts);

/** What the kernel knows of a program's Chromium and all that it has started. */
function weigh({ profile }: OpenProgram) {
  const read = (id: string, file: string) => {
    try {
      return readFileSync(`/proc/${id}/${file}`, 'utf8');
    } catch {
      // A process may end between the listing and the reading. It then has no parent and joins no
      // family.
      return '';
    }
  };
  const all = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .map((id) => {
      // The program's name, which may hold anything, stands in brackets before these.
      const [, parent, ...rest] = read(id, 'stat').split(') ').at(-1)?.split(' ') ?? [];
      // The rest begins with the fifth field of the line, so 9 and 10 are the fourteenth and
      // fifteenth: the time spent in the program and in the kernel for it.
      return { id, parent, ticks: Number(rest[9]) + Number(rest[10]) };
    });
  // The browser's main process names the profile and has no type, unlike the processes it starts.
  // The closing zero byte keeps a longer path with the same beginning from matching.
  const root = all.find(({ id }) => {
    const command = read(id, 'cmdline');
    return command.includes(`--user-data-dir=${profile}\0`) && !command.includes('--type=');
  });
  const family = root ? [root] : [];
  // The loop also visits what is pushed while it runs, so children of children are found. Without
  // a root, the family is empty and the sums are 0.
  for (const { id } of family) family.push(...all.filter(({ parent }) => parent === id));
  // Pss splits shared memory among the processes that use it, so the sum doesn't count it several
  // times. It is given in kilobytes.
  const memory = family.map(({ id }) => /^Pss:\s+(\d+)/m.exec(read(id, 'smaps_rollup'))?.[1] ?? 0);
  return {
    /** Of the program that has started it: for ours, the shell. */
    starterMs: (all.find(({ id }) => id === root?.parent)?.ticks ?? 0) * TICK_MS,
    megabytes: memory.reduce<number>((sum, each) => sum + Number(each) / 1024, 0),
    busyMs: family.reduce((sum, { ticks }) => sum + ticks * TICK_MS, 0),
  };
}

export default async function benchWindow(): Promise<Figure[]> {
  const backend = await startBackend({ test: true, keepsConnections: true, mail: () => {} });
  const programs = await createPrograms(backend.address);
  const open: OpenProgram[] = [];
  try {
    const code = await foundLargeServer(backend);
    const bare = await programs.bare();
    // Noted at once, so that it is ended even if the next program fails to start.
    open.push(bare);
    const ours = await programs.ours();
    open.push(ours);
    await enter(ours.page, code);
    // Opens each channel once, so the timed rounds show channels that were open before. It ends
    // with "ropes", so the first round, "boats", is a real change.
    for (const name of CHANNELS) await timeChannel(ours.page, name);

    const times = { ours: [] as number[], bare: [] as number[] };
    const texts = Array.from({ length: 50 }, (_, index) => textOf(index));
    for (let round = 0; round < ROUNDS; round++) {
      // Both sides are timed in each round, so a slow spell of the machine is likelier to touch
      // both.
      times.ours.push(await timeChannel(ours.page, CHANNELS[round % CHANNELS.length] ?? ''));
      times.bare.push(await timePlain(bare.page, texts));
      await wait(500);
    }

    for (const { lookAway } of open) await lookAway();
    // Ten seconds for the work of the rounds to settle before the first weighing.
    await wait(IDLE_MS / 6);
    const weighBoth = () => ({ ours: weigh(ours), bare: weigh(bare) });
    // Processor times count from the start of a process, so only the difference between two
    // weighings says what a minute took.
    const before = weighBoth();
    await wait(IDLE_MS);
    const after = weighBoth();
    // In the first minute, the engine still tidies up what was done before.
    await wait(IDLE_MS);
    const later = weighBoth();
    return [
      {
        name: 'a channel that was open before, painted, beside plain HTML',
        ours: median(times.ours),
        bare: median(times.bare),
        unit: 'ms',
      },
      {
        name: 'memory after a minute alone, beside an empty page',
        ours: after.ours.megabytes,
        bare: after.bare.megabytes,
        unit: 'MB',
      },
      {
        name: 'processor time in that minute',
        ours: after.ours.busyMs - before.ours.busyMs,
        bare: after.bare.busyMs - before.bare.busyMs,
        unit: 'ms',
      },
      {
        name: 'processor time in the next one',
        ours: later.ours.busyMs - after.ours.busyMs,
        bare: later.bare.busyMs - after.bare.busyMs,
        unit: 'ms',
      },
      {
        name: "the shell's own, which has no window to draw",
        ours: later.ours.starterMs - after.ours.starterMs,
        unit: 'ms',
      },
    ];
  } finally {
    // Runs after a failure, too, and ends just those programs that were started, before the
    // backend they are connected to.
    for (const { quit } of open) await quit();
    await backend.close();
    programs.remove();
  }
}
