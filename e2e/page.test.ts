import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { openDisplay } from '#e2e/display.ts';
import { createHome, createProgram } from '#e2e/plenora.ts';
import { recordRequests } from '#e2e/recorder.ts';

declare global {
  interface Window {
    heard: unknown[];
  }
}

const ends: (() => unknown)[] = [];
let backend: LocalBackend;
let recorder: Awaited<ReturnType<typeof recordRequests>>;
let display: Awaited<ReturnType<typeof openDisplay>>;
let program: ReturnType<typeof createProgram>;
let plenora: Awaited<ReturnType<typeof program.start>>;
/** Where an app of this backend would stand. */
let app: string;

beforeAll(async () => {
  const home = createHome();
  ends.push(home.remove);
  // The recorder speaks from an address of its own.
  backend = await startBackend({ test: true });
  ends.push(backend.close);
  recorder = await recordRequests(backend.address);
  ends.push(recorder.close);
  display = await openDisplay();
  ends.push(display.close);
  program = createProgram(home.folder, {
    DISPLAY: display.name,
    PLENORA_BACKEND: recorder.address,
  });
  ends.push(program.quit);
  app = `http://preview.apps.localhost:${new URL(recorder.address).port}/`;
  // Chromium would keep frames from asking this machine, whether they carried a token or not.
  plenora = await program.start('--disable-features=LocalNetworkAccessChecks');
  await signedIn(plenora.page);
});

afterAll(async () => {
  for (const end of ends.reverse()) await end();
});

/** Each page of the client asks this once, as it begins. */
const FIRST_ASKED = '/api/auth/get-session';

/** A page in a frame of the client, as a bot shows what it has built. Here it has no policy of its own. */
async function openPreview(page: Page) {
  const body =
    '<a target="_blank" href="aside">Aside</a> <a target="_top" href="away#part">Away</a>';
  // The whole context would wait for the extension's process, which ends while nobody needs it.
  await page.route(app, (route) => route.fulfill({ contentType: 'text/html', body }), {
    times: 1,
  });
  const frame = await page.evaluateHandle((url) => {
    const element = document.createElement('iframe');
    element.src = url;
    element.style.cssText = 'position: fixed; inset: 0; z-index: 9999';
    document.body.append(element);
    return new Promise<HTMLIFrameElement>((resolve) => {
      element.onload = () => resolve(element);
    });
  }, app);
  const preview = await frame.contentFrame();
  if (!preview) throw new Error('The page has no frame');
  // Right after it has loaded, the pointer may still reach the page beneath.
  const link = preview.getByText('Aside');
  await expect
    .poll(async () => {
      await link.hover();
      return link.evaluate((element) => element.matches(':hover'));
    })
    .toBe(true);
  return preview;
}

const isMute = (command: unknown) => JSON.stringify(command).includes('toggle-mute');

const serverMenu = (page: Page) => page.getByRole('button', { name: 'Harbour Lane Workshop' });
const signedIn = (page: Page) => serverMenu(page).waitFor();

test('the account stands behind what the page asks for, never behind a frame in it', async () => {
  const { page } = plenora;
  const { address, seen } = recorder;
  await page.evaluate(async (to) => {
    await fetch(`${to}/own-fetch`).catch(() => {});
    const image = new Image();
    const socket = new WebSocket(`${to.replace('http', 'ws')}/own-socket`);
    const settled = [image, socket].map(
      (each) => new Promise((resolve) => each.addEventListener('error', resolve)),
    );
    image.src = `${to}/own-image`;
    await Promise.all(settled);
  }, address);
  for (const path of ['/own-fetch', '/own-image', '/own-socket']) {
    expect(seen.get(path), path).toMatch(/^Bearer .+/);
  }

  // Below the page's own host a request would carry the token, so there is nobody.
  const below = page
    .url()
    .replace('://', '://below.')
    .replace(/main\/.*/, '');
  expect(
    await page.evaluate((url) => fetch(url, { mode: 'no-cors' }).catch(() => 'nobody'), below),
  ).toBe('nobody');

  const preview = await openPreview(page);
  const reached = await preview.evaluate(async (to) => {
    await fetch(`${to}/frame-fetch`, { mode: 'no-cors' }).catch(() => {});
    return Object.getOwnPropertyNames(window).filter((name) => /plenora|shell/i.test(name));
  }, address);

  expect(reached).toEqual([]);
  expect([...seen.keys()]).toContain('/frame-fetch');
  expect(seen.get('/frame-fetch')).toBeUndefined();
});

test('what leads out of the app opens in the system, once, also from a frame', async () => {
  const { page } = plenora;
  const preview = await openPreview(page);
  const opened = () => program.opened();

  await preview.getByText('Aside').click();
  await expect.poll(opened).toEqual([`${app}aside`]);
  await preview.getByText('Away').click();
  await expect.poll(opened).toContain(`${app}away#part`);
  await page.evaluate((url) => void window.open(url), `${app}own`);
  await expect.poll(opened).toEqual(['aside', 'away#part', 'own'].map((path) => app + path));
  // Anybody can write such a link, and it must not take the client's place.
  const nowhere = new URL('/nowhere', page.url()).href;
  await page.evaluate((url) => void window.open(url), nowhere);
  await expect.poll(opened).toContain(nowhere);

  const modifiers: object[] = [
    { button: 'middle' },
    { modifiers: ['Control'] },
    { modifiers: ['Shift'] },
  ];
  for (const [index, how] of modifiers.entries()) {
    // Chromium asks for it before it is held back, and an app would lead on to another address.
    const outside = `${recorder.address}/click-${index}`;
    await preview.evaluate((url) => {
      for (const link of document.links) link.href = url;
    }, outside);
    await preview.getByText('Away').click(how);
    await expect.poll(opened).toHaveLength(5 + index);
    expect(opened()).toContain(outside);
  }

  expect(await serverMenu(page).count()).toBe(1);
});

test('a link of any length ends nothing', async () => {
  const { page } = plenora;
  const preview = await openPreview(page);
  const opened = program.opened().length;
  await preview.evaluate(() => {
    for (const link of document.links) link.href = `#${'x'.repeat(200_000)}`;
  });
  await preview.getByText('Aside').click();
  await preview.evaluate(() => {
    for (const link of document.links) link.href = 'after';
  });
  await preview.getByText('Aside').click();
  await expect.poll(() => program.opened().slice(opened)).toEqual([`${app}after`]);
});

test('a link starts the program again with the folder and the settings it has now', () => {
  const file = readFileSync(join(program.home, 'share/applications/plenora.desktop'), 'utf8');
  expect(file).toContain(`"PLENORA_BACKEND=${recorder.address}"`);
  expect(file).toContain(`"--user-data-dir=${program.userData}" %u`);
});

test('the page may use what the app needs, and nothing else', async () => {
  const states = await plenora.page.evaluate(async () => {
    const names = ['microphone', 'camera', 'notifications', 'geolocation'] as PermissionName[];
    const found = await Promise.all(names.map((name) => navigator.permissions.query({ name })));
    return found.map(({ state }) => state);
  });
  expect(states).toEqual(['granted', 'granted', 'granted', 'denied']);
});

test('keys reach the page from anywhere while a call is on, each press once', async () => {
  const { page } = plenora;
  await page.evaluate(async () => {
    window.heard = [];
    window.plenora.on('event', (_channel, command) => window.heard.push(command));
    const { value } = (await window.plenora.call('app.getStore', 'settings')) as { value: object };
    const settings = { ...value, pushToTalkShortcut: 'Shift+F8' };
    await window.plenora.call('app.setStore', { name: 'settings', value: settings });
    const voice = { channel: 'Lounge', muted: false, deafened: false };
    await window.plenora.call('shell.setVoice', voice);
  });
  const heard = () => page.evaluate(() => window.heard);

  // The hook takes a moment to start, and hears nothing of what was pressed before.
  await expect
    .poll(async () => {
      display.press('keydown', 'shift', 'keydown', 'F8');
      display.press('keyup', 'F8', 'keyup', 'shift');
      return heard();
    })
    .toEqual(
      expect.arrayContaining([
        { type: 'push-to-talk', down: true },
        { type: 'push-to-talk', down: false },
      ]),
    );

  // The page hears these keys as the menu's, and the system-wide hook hears them too.
  await page.keyboard.press('Control+Shift+M');
  display.press('key', 'ctrl+shift+m');
  const mutes = async () => (await heard()).filter((each) => isMute(each));
  await expect.poll(mutes).toHaveLength(1);
});

test('the menu means what keys type, and the shortcuts of a call their places', async () => {
  const isTaken = (key: string, code: string, shiftKey = false) =>
    plenora.page.evaluate(
      (pressed) => {
        const event = new KeyboardEvent('keydown', { ...pressed, bubbles: true, cancelable: true });
        return !document.body.dispatchEvent(event);
      },
      { key, code, shiftKey, ctrlKey: true },
    );
  // Selecting all on a French keyboard: the same place ends the program on others.
  expect(await isTaken('a', 'KeyQ')).toBe(false);
  expect(await isTaken(',', 'KeyM')).toBe(true);
  // A new window of Chromium, as a Dvorak keyboard asks for one, and as a Russian one does.
  expect(await isTaken('n', 'KeyL')).toBe(true);
  expect(await isTaken('т', 'KeyN')).toBe(true);
  // Muting, by its letter and by its place.
  expect(await isTaken('M', 'Semicolon', true)).toBe(true);
  expect(await isTaken('B', 'KeyM', true)).toBe(true);
});

test('a window that was made too small grows again', async () => {
  const { page } = plenora;
  const session = await page.context().newCDPSession(page);
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const size = async () => {
    const { bounds } = await session.send('Browser.getWindowForTarget');
    return [bounds.width, bounds.height];
  };

  await session.send('Browser.setWindowBounds', { windowId, bounds: { width: 300, height: 600 } });
  await expect.poll(size).toEqual([480, 600]);
});

test('lists fade out where they go on, also by styles that were packed', async () => {
  const fade = await plenora.page.evaluate(() => {
    const list = document.createElement('div');
    list.className = 'fade-below';
    document.body.append(list);
    const { animationName } = getComputedStyle(list);
    list.remove();
    return animationName;
  });
  expect(fade).toBe('fade-below');
});

test('a window that closes to the tray keeps its page', async () => {
  await plenora.leave();
  const id = await plenora.pageId();
  const bounds = join(program.userData, 'bounds.json');
  expect(existsSync(bounds)).toBe(false);

  await plenora.askToClose();

  await expect.poll(() => existsSync(bounds)).toBe(true);
  expect(await program.startAgain()).toBe(0);
  expect(await plenora.pageId()).toBe(id);
});

test('a page that crashes is loaded again, three times in a minute', async () => {
  const { seen } = recorder;
  for (let crash = 1; crash <= 4; crash++) {
    seen.delete(FIRST_ASKED);
    await plenora.crashPage();
    if (crash < 4) await expect.poll(() => [...seen.keys()]).toContain(FIRST_ASKED);
  }

  // Once the shell has answered this, it has long decided about the page.
  expect(await program.startAgain()).toBe(0);
  expect([...seen.keys()]).not.toContain(FIRST_ASKED);
  // Nothing of the page's memory is left anywhere.
  const files = readdirSync(program.home, { recursive: true }).map(String);
  expect(files.filter((name) => name.endsWith('.dmp'))).toEqual([]);
});

test('a window that went away opens again, also when Chromium went with it', async () => {
  const { seen } = recorder;
  /** What Chromium shows above the page, such as a warning. */
  async function heightAbove() {
    const { page, leave } = await program.reach();
    const height = await page.evaluate(() => outerHeight - innerHeight);
    await leave();
    return height;
  }
  await plenora.leave();
  seen.delete(FIRST_ASKED);
  await plenora.closePage();
  expect(await program.startAgain()).toBe(0);
  await expect.poll(() => [...seen.keys()]).toContain(FIRST_ASKED);
  const above = await heightAbove();

  seen.delete(FIRST_ASKED);
  program.kill('chromium');
  await expect.poll(() => [...seen.keys()]).toContain(FIRST_ASKED);
  expect(await heightAbove()).toBe(above);
});

test('whoever leaves the computer or locks it is away, until they are back', async () => {
  const { page, leave } = await program.reach();
  const session = await page.context().newCDPSession(page);
  const awayMinutes = () =>
    page.evaluate(async () => {
      const { value } = (await window.plenora.call('app.idleMs', undefined)) as { value: number };
      return Math.floor(value / 60_000);
    });
  for (const [isUserActive, isScreenUnlocked, minutes] of [
    [false, true, 4],
    [true, false, 24 * 60],
    [true, true, 0],
  ] as const) {
    await session.send('Emulation.setIdleOverride', { isUserActive, isScreenUnlocked });
    await expect.poll(awayMinutes).toBe(minutes);
  }
  await leave();
});
