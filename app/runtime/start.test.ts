/*
 * Runs the whole shell on a platform held in memory and follows it from launch to quit, through
 * windows, links, stores and saved files. A case builds a shell with createShellTest, may bend its
 * app, windows or user-data folder first, awaits start, then acts through the page or the app and
 * reads the result back. Cases about restarts build a further shell on the same folder, so the
 * files there are what one run hands to the next. Work that nobody awaits gets its turn through
 * time.advance or expect.poll.
 */
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { MemoryWindow } from '#app/platform/memory/windows.ts';
import { LoadAborted } from '#app/platform/platform.ts';
import { reachable } from '#app/runtime/windows.ts';
import { createShellTest, testFolder } from '#app/testing/launch.ts';

test('the shell serves its pages under the policy and opens the main window on them', async () => {
  const { start, page, pages, desktop, app, time } = createShellTest();
  await start();

  expect(page().address()).toBe('http://plenora.localhost/main/index.html');
  expect(page().options).toMatchObject({
    width: 1280,
    height: 820,
    titleBarOverlay: { height: 40 },
  });
  // The closing semicolon belongs to the check: nothing else may follow in connect-src.
  expect(pages.served?.headers['Content-Security-Policy']).toContain(
    "connect-src 'self' app: https: wss: blob: data: https://backend.test wss://backend.test; ",
  );
  expect(pages.allows('media', pages.origin)).toBe(true);
  expect(pages.allows('media', 'https://preview.test')).toBe(false);
  expect(pages.allows('geolocation', pages.origin)).toBe(false);
  // With a source on offer, an empty list can't be the reason why no popup appears.
  desktop.sources = [{ id: 's1', name: 'Entire screen' }];
  void pages.pickScreen('https://preview.test');
  await time.advance(0);
  expect(desktop.popup).toBeUndefined();
  expect(desktop.tray?.tooltip).toBe('Plenora');
  expect(app.scheme).toBe('plenora');
});

test('links that come early wait for the window, and the last one counts', async () => {
  const shell = createShellTest({ commandLine: ['plenora://channels/a/b'] });
  const started = shell.start();
  // One turn of the microtask queue: start is under way but no window exists yet, so the second
  // link arrives while the one from the command line still waits. The later one wins and loses its
  // closing slash.
  await Promise.resolve();
  shell.app.startAgain('--flag', 'plenora://channels/c/d/');
  expect(shell.windows.open).toHaveLength(0);
  await started;

  expect(shell.windows.open).toHaveLength(1);
  expect((await shell.store('shell')).link).toBe('/channels/c/d');
});

test('a click on the dock icon brings the window, but not before the shell is ready', async () => {
  const shell = createShellTest({ system: 'mac' });
  let early: number | undefined;
  // The click comes from inside ready, while start still waits for it. The count would stay
  // undefined if ready were never called, so the 0 below proves that too.
  shell.app.ready = async () => {
    shell.app.clickDockIcon();
    early = shell.windows.open.length;
  };
  await shell.start();
  expect(early).toBe(0);

  shell.page().close();
  expect(shell.page().visible()).toBe(false);
  shell.app.clickDockIcon();
  expect(shell.page().visible()).toBe(true);

  await shell.change({ closeToTray: false });
  shell.page().close();
  shell.app.clickDockIcon();
  expect(shell.windows.open).toHaveLength(1);
});

/** Has the windows of that shell load their pages in another way. */
function changeLoad(
  { windows }: ReturnType<typeof createShellTest>,
  change: (window: MemoryWindow, load: MemoryWindow['load']) => MemoryWindow['load'],
) {
  // Taken out before it is replaced, or the new create would call itself. Callers do this before
  // start, which creates and loads the main window.
  const { create } = windows;
  windows.create = (options) => {
    const window = create(options);
    // createWindows calls load as soon as create has returned, so the swap can't come any later.
    window.load = change(window, window.load);
    return window;
  };
}

test('a window that is closed before its page is there breaks the load off', async () => {
  const shell = createShellTest();
  changeLoad(shell, (window) => async () => {
    // The error thrown next is a plain one. The shell's load looks at closed() first and turns it
    // into LoadAborted; with the window still open the plain error would come through.
    window.destroy();
    throw new Error('The page is gone');
  });
  await expect(shell.start()).rejects.toThrow(LoadAborted);
});

test('a command for a page that is still loading waits for it', async () => {
  const shell = createShellTest();
  // Does nothing until the page is asked for; from then on it lets the load go ahead.
  let arrive = () => {};
  changeLoad(shell, (_, load) => async (url) => {
    await new Promise<void>((resolve) => {
      arrive = resolve;
    });
    await load(url);
  });
  const started = shell.start();
  await shell.time.advance(0);
  shell.app.startAgain('plenora://settings/shortcuts');
  // Gives the command time to go out too early. A page that is loading misses what is pushed to
  // it, so the poll below would then find nothing.
  await shell.time.advance(0);
  arrive();
  await started;
  await expect.poll(shell.commands).toEqual([{ type: 'settings', page: 'shortcuts' }]);
});

test('a second start brings the first one forward and hands over its link', async () => {
  const shell = createShellTest();
  await shell.start();
  shell.page().minimize();

  shell.app.startAgain('plenora://channels/a/b?thread=1');
  await expect.poll(async () => (await shell.store('shell')).link).toBe('/channels/a/b?thread=1');
  expect(shell.page().minimized()).toBe(false);

  // Another scheme, and a plenora address without slashes, both leave the stored link as it was.
  shell.app.startAgain('https://channels/x');
  shell.app.openUrl('plenora:no-slashes');
  expect((await shell.store('shell')).link).toBe('/channels/a/b?thread=1');
});

test('the second instance ends before it touches a file', async () => {
  const userData = testFolder();
  const shell = createShellTest({ userData });
  shell.app.first = false;
  await shell.start();

  expect(shell.app.exitCode).toBe(0);
  expect(shell.windows.open).toHaveLength(0);
  // The first instance works in this same folder, so even one file written here could replace
  // something of its own.
  expect(readdirSync(userData)).toEqual([]);
});

test('a user-data folder of its own has its own key', async () => {
  const shell = createShellTest({ ownUserData: true });
  await shell.start();
  expect(shell.secrets.standIn).toBe(true);
});

test('the window comes back where it was closed, also when the close only hid it', async () => {
  const userData = testFolder();
  const first = createShellTest({ userData });
  await first.start();
  first.page().move({ x: 30, y: 40, width: 900, height: 700 });
  // What gets saved is normalBounds plus a flag, so the 900 by 700 from before has to survive the
  // maximizing.
  first.page().maximize();
  first.page().close();
  expect(first.page().visible()).toBe(false);

  const second = createShellTest({ userData });
  await second.start();
  expect(second.page().options).toMatchObject({ x: 30, y: 40, width: 900, height: 700 });
  expect(second.page().maximized()).toBe(true);

  const elsewhere = createShellTest({ userData });
  // The saved window ends at x 930 and this display begins at 5000. The overlap is 930 - 5000, far
  // below the 100 that GRIP asks for, so placeOf keeps the size and drops the position.
  elsewhere.windows.areas = [{ x: 5000, y: 0, width: 800, height: 600 }];
  await elsewhere.start();
  expect(elsewhere.page().options).toMatchObject({ width: 900, height: 700 });
  expect(elsewhere.page().options.x).toBeUndefined();
});

// Each row sits on the edge of GRIP, 100 wide and 50 high. At x -800 a window 900 wide reaches 100
// into the area, at -801 only 99. At y 550 there are 50 left above the lower edge at 600, at 551
// only 49.
test.each([
  { name: 'a strip to take hold of', x: -800, y: 550, expected: true },
  { name: 'a strip too narrow', x: -801, y: 550, expected: false },
  { name: 'a strip too low', x: -800, y: 551, expected: false },
])('$name decides whether a window can be reached', ({ x, y, expected }) => {
  const area = { x: 0, y: 0, width: 1000, height: 600 };
  expect(reachable({ x, y, width: 900, height: 700 }, [area])).toBe(expected);
});

test.each(['shown', 'hidden'])('quitting closes a window that is %s', async (state) => {
  const shell = createShellTest();
  await shell.start();
  // Closing only hides it.
  if (state === 'hidden') shell.page().close();
  expect(shell.app.exitCode).toBeUndefined();

  shell.app.quit();
  // Quitting takes a turn to finish, so there is no exit code yet right after the call.
  expect(shell.app.exitCode).toBeUndefined();
  await shell.time.advance(0);

  expect(shell.app.exitCode).toBe(0);
  expect(shell.keys.registered()).toEqual([]);
});

test('a full disk keeps nobody from changing settings, closing and quitting', async () => {
  const userData = testFolder();
  const shell = createShellTest({ userData });
  await shell.start();
  // Where the new files would be written first.
  for (const name of ['stores', 'bounds']) mkdirSync(join(userData, `${name}.json.new`));

  // A directory where the new file should go makes the write fail. Listeners hear of a record only
  // after the file was given it, so the theme on the desktop shows that the failure stopped
  // nothing.
  await shell.change({ theme: 'dark' });
  expect(shell.desktop.theme).toBe('dark');
  // The close handler saves the bounds, which runs into the other directory.
  shell.page().close();
  expect(shell.page().visible()).toBe(false);
  shell.app.quit();
  await shell.time.advance(0);
  expect(shell.app.exitCode).toBe(0);
});

test('settings that fail their check, or a broken file, are kept beside the fresh start', async () => {
  const userData = testFolder();
  const path = join(userData, 'stores.json');
  const aside = () => readdirSync(userData).filter((name) => name.includes('rejected'));

  // Drafts alone are no full settings record. They are carried over into the fresh one, and the
  // file as it was goes aside.
  writeFileSync(path, JSON.stringify({ settings: { drafts: { c1: 'half a thought' } } }));
  const first = createShellTest({ userData });
  await first.start();
  expect(await first.store('settings')).toMatchObject({
    muteShortcut: 'CommandOrControl+Shift+M',
    drafts: { c1: 'half a thought' },
  });
  expect(aside()).toHaveLength(1);
  expect(readFileSync(join(userData, aside()[0] ?? ''), 'utf8')).toContain('half a thought');

  // Cut off in the middle of a string, so this is no JSON at all.
  writeFileSync(path, '{ "settings": { "drafts": { "c2": "an');
  const second = createShellTest({ userData });
  // Moves the clock on, so that this rejection doesn't share its moment with the first; two files
  // are expected below.
  await second.time.advance(1);
  await second.start();
  expect(existsSync(path)).toBe(false);
  expect(aside()).toHaveLength(2);
});

test('a record of no use is kept beside on a full disk too', async () => {
  const userData = testFolder();
  // The settings hold nothing but a theme, and `x` is a word where savedBounds takes a number.
  const records = { stores: { settings: { theme: 'dark' } }, bounds: { main: { x: 'left' } } };
  for (const [name, record] of Object.entries(records)) {
    writeFileSync(join(userData, `${name}.json`), JSON.stringify(record));
    // Where a new file would be written first.
    mkdirSync(join(userData, `${name}.json.new`));
  }
  const shell = createShellTest({ userData });
  await shell.start();

  const aside = readdirSync(userData).filter((name) => name.includes('rejected'));
  const kept = aside.map((name) => JSON.parse(readFileSync(join(userData, name), 'utf8')));
  expect(kept).toEqual([records.bounds, records.stores]);
});

test('settings survive a restart, with what an older build did not know filled in', async () => {
  const userData = testFolder();
  const first = createShellTest({ userData });
  await first.start();
  await first.change({ theme: 'dark', drafts: { c1: 'later' } });
  const path = join(userData, 'stores.json');
  const { settings } = JSON.parse(readFileSync(path, 'utf8'));
  // Takes one field out, as if the file came from a build without it. The value was false, so
  // equal settings after the restart mean that the same default was filled in.
  const { reduceMotion, ...older } = settings;
  expect(reduceMotion).toBe(false);
  writeFileSync(path, JSON.stringify({ settings: older }));

  const second = createShellTest({ userData });
  await second.start();
  expect(await second.store('settings')).toEqual(settings);
  // The file written above has no entry for this store, so it begins with its initial record.
  expect(await second.store('shell')).toMatchObject({ voice: null, path: '/', link: null });
});

test('each letter is there after a crash, whatever the crash has left half written', async () => {
  const userData = testFolder();
  const first = createShellTest({ userData });
  await first.start();
  await first.change({ theme: 'dark', drafts: { old: 'gone soon', c1: 'h' } });
  const type = (drafts: Record<string, string | null>) =>
    first.page().call('app.changeStore', { name: 'settings', entries: { drafts } });
  // A null takes the entry away, a string replaces it.
  await type({ c1: 'ha', old: null });
  await type({ c1: 'half a "thought"\n', c2: '…' });
  const drafts = { c1: 'half a "thought"\n', c2: '…' };
  // A window that comes back asks the shell, which is still there.
  expect(await first.store('settings')).toMatchObject({ theme: 'dark', drafts });

  const changes = join(userData, 'stores.json.changes');
  const written = readFileSync(changes, 'utf8');
  // A change that broke off while being written. Were it used, c1 would end as `half a th`; the
  // whole ones before it still have to count.
  appendFileSync(changes, '\n{"settings":{"drafts":{"c1":"half a th');
  const second = createShellTest({ userData });
  await second.start();
  expect((await second.store('settings')).drafts).toEqual(drafts);
  // The start has taken the changes into the main file and let them go.
  expect(existsSync(changes)).toBe(false);

  // It ended after the file was written, and before its changes were let go.
  writeFileSync(changes, written);
  // Here the changes meet a file that already contains them. Applying them again sets c1 and c2 to
  // the same text and finds `old` already gone, so nothing differs.
  const third = createShellTest({ userData });
  await third.start();
  expect(await third.store('settings')).toMatchObject({ theme: 'dark', drafts });
});
