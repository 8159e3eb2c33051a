/*
 * Checks what has to hold while the program starts, ends or breaks: one person, one window, one
 * backend and no lost words. Most tests treat it as the system would, with signals and second
 * starts, and then look at the page, the exit codes and the processes that are left. The last one
 * leaves out the window and runs the built backend alone on a disk that takes no more data.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, readFileSync, statSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { expect, onTestFinished, test } from 'vitest';
import { fileOf } from '#app/platform/chromium/program.ts';
import { startBackend } from '#backend/local/start-backend.ts';
import { createHome, createPerson } from '#e2e/plenora.ts';
import { createRpc } from '#realtime/rpc.ts';

/** The files of the font come from the build, which leaves out what nobody looks at. */
const hasEmoji = () =>
  [...document.fonts].some(({ family, status }) => family.includes('Emoji') && status === 'loaded');

/**
 * Runs inside the page, so it can use nothing from this module. Files from other origins are left
 * out, as they may not tell their status.
 */
const filesThatFailed = () =>
  performance
    .getEntriesByType('resource')
    .filter((entry) => entry.name.startsWith(location.origin))
    .filter((entry) => (entry as PerformanceResourceTiming).responseStatus !== 200)
    .map(({ name }) => name);

test('a start shows a guest and their servers, and the next start the same person', async () => {
  const program = createPerson();
  const first = await program.start();
  const server = first.page.getByRole('button', { name: 'Harbour Lane Workshop' });
  await server.waitFor();
  // On a busy machine, a page once came without its styles, or not at all.
  expect(await first.page.evaluate(filesThatFailed)).toEqual([]);
  // Browsers load a font once some text needs it, so it may come after the page itself.
  await expect.poll(() => first.page.evaluate(hasEmoji)).toBe(true);
  const guest = await first.page
    .locator('footer')
    .getByText(/^guest-\d+$/)
    .first()
    .textContent();

  // With the program already running, this start passes its link on and ends with 0. The dialog
  // then opens in the first window.
  expect(await program.startAgain('plenora://settings/shortcuts')).toBe(0);
  await first.page.getByRole('dialog').getByRole('heading', { name: 'Shortcuts' }).waitFor();

  // Whoever closes the program may want it back at once.
  program.beginToQuit();
  // `beginToQuit` waits for nothing, so this start meets a program that is still on its way out.
  const second = await program.start();
  await second.page
    .locator('footer')
    .getByText(guest ?? '')
    .waitFor();
  // One code for each `start`, in their order. The start that carried the link has been taken off
  // the list already.
  expect(await program.quit()).toEqual([0, 0]);
});

test('of two starts at once one goes ahead, with one backend that is kept running', async () => {
  const program = createPerson();
  // The highest count seen, looked up every 20 ms. A second backend that lived for a moment would
  // be missed by a single look at the end.
  let most = 0;
  const watch = setInterval(() => {
    most = Math.max(most, program.backends().length);
  }, 20);
  onTestFinished(() => clearInterval(watch));

  const [one, other] = await Promise.all([program.start(), program.start()]);
  // Both wait for the same port file, and the same page id shows that there is one window for the
  // two of them.
  expect(await one.pageId()).toBe(await other.pageId());
  const server = one.page.getByRole('button', { name: 'Harbour Lane Workshop' });
  await server.waitFor();

  // The page can show the server again only once another backend has taken over. The count goes on
  // meanwhile, so the two must not be seen side by side.
  for (const id of program.backends()) process.kill(id);
  await one.page.reload();
  await server.waitFor();
  expect(most).toBe(1);
  expect(await program.quit()).toEqual([0, 0]);
});

test('whichever of its processes is killed, the same person goes on writing', async () => {
  const program = createPerson();
  const port = () => readFileSync(join(program.userData, 'backend-port'), 'utf8');
  let { page } = await program.start();
  const guest = page.getByText(/^guest-\d+$/).first();
  const name = await guest.textContent();
  // Each backend that follows has to take this port again, as the loop checks after every kill.
  const first = port();

  const stored = () => readFileSync(join(program.userData, 'stores.json'), 'utf8');
  const field = () => page.getByRole('textbox', { name: /^Message/ });
  const sent: string[] = [];

  // Each round sends one message, leaves another half written, and kills one kind of process. The
  // shell comes last, as it is the one that has to be started by hand.
  for (const process of ['starter', 'backend', 'helpers', 'chromium', 'shell'] as const) {
    await field().click();
    await page.keyboard.type(`Sent before ${process}`);
    await page.keyboard.press('Enter');
    sent.push(`Sent before ${process}`);
    await page.keyboard.type(`Half written at ${process}`);
    // Only what has reached the disk can outlast the kill, so this waits for it.
    await expect.poll(stored).toContain(`Half written at ${process}`);
    // A round that hit no process would pass without having tested anything.
    expect(program.kill(process), process).toBeGreaterThan(0);
    // Only who killed the shell has to start it again.
    ({ page } = await (process === 'shell' ? program.start() : program.reach()));
    await page
      .getByText(name ?? '')
      .first()
      .waitFor();
    await page.getByRole('button', { name: 'Harbour Lane Workshop' }).waitFor();
    expect(port(), process).toBe(first);
    await expect.poll(() => field().textContent()).toContain(`Half written at ${process}`);
    // Exactly once: none may be lost, and none sent again by a program that came back unsure.
    for (const text of sent) await expect.poll(() => page.getByText(text).count()).toBe(1);
    // Empties the field, or the half sentence would become part of the next round's message.
    await field().press('ControlOrMeta+a');
    await field().press('Backspace');
  }
});

test('a start that is stopped in the middle leaves nothing running', async () => {
  const program = createPerson();
  // Not awaited, as it would give its exit code only at the end. The short interval below catches
  // the start as soon as its backend exists.
  const stopped = program.startAgain();
  await expect.poll(program.backends, { interval: 5 }).toHaveLength(1);
  // Gives up with an error if a process that names this home is still there after the waiting
  // time.
  await program.quit();
  await stopped;
});

/** Starts a backend on a disk that has no room. Gives its address, unless it can't start there. */
async function startWithoutRoom(folder: string): Promise<string | undefined> {
  const words = [fileOf('dist/backend/main.js'), '--folder', folder];
  // The limit keeps files from growing, while pipes aren't touched, so the backend can still say
  // its address. `$0` is Node and `$@` its arguments. `exec` puts Node in the shell's place, so
  // that `kill` reaches the backend itself.
  const backend = spawn('sh', ['-c', 'ulimit -f 0; exec "$0" "$@"', process.execPath, ...words], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  onTestFinished(() => void backend.kill());
  // Whichever comes first: a line is a string, while an exit gives a number or null.
  const [said] = await Promise.race([
    once(createInterface({ input: backend.stdout }), 'line'),
    once(backend, 'exit'),
  ]);
  return typeof said === 'string' ? said : undefined;
}

test('a disk without room lets people read, and takes nothing from what was damaged', async () => {
  const { folder, remove } = createHome();
  onTestFinished(remove);
  const before = await startBackend({ folder });
  const { token, id } = before.newPerson('ann');
  // As from a program that didn't bring this yet.
  before.tables.seeds.delete('looks');
  await before.close();

  const baseUrl = await startWithoutRoom(folder);
  const rpc = createRpc({ baseUrl, token });
  expect(await rpc.servers.list()).toHaveLength(1);
  // Status 507 stands for insufficient storage. The list above was still served by the same
  // backend.
  await expect(rpc.servers.create({ name: 'Mine' })).rejects.toMatchObject({ status: 507 });

  const other = join(folder, 'copy');
  cpSync(join(folder, 'records.db'), join(other, 'records.db'));
  const { size } = statSync(join(other, 'records.db'));
  // Cuts off the end: of 1000 bytes, 900 stay.
  truncateSync(join(other, 'records.db'), Math.floor(size * 0.9));
  // Damaged and without room, it has to end before it says an address.
  expect(await startWithoutRoom(other)).toBeUndefined();
  const after = await startBackend({ folder: other });
  onTestFinished(after.close);
  // The same damaged folder, now with room: it starts, and the account from the beginning is still
  // in it.
  expect(after.tables.accounts.has(id)).toBe(true);
});
