/*
 * Each test starts a shell of its own against a test platform, so no state passes from one to the
 * next. A test acts as the person, the page or the system would, then reads the outcome from the
 * shell's store, from the commands sent to the page, or from what the platform recorded. Where an
 * effect comes later, the test polls or advances the test's clock first.
 */
import { expect, test } from 'vitest';
import { choose } from '#app/platform/memory/desktop.ts';
import { createShellTest } from '#app/testing/launch.ts';

/**
 * Hands the shell over only once its start has resolved, so a test can use the page and the menu
 * at once.
 */
async function launch(...options: Parameters<typeof createShellTest>) {
  const shell = createShellTest(...options);
  await shell.start();
  return shell;
}

// In the first case the host is "channels" and the path "/s1/c1/"; openLink joins them and cuts
// the trailing slash. In the last the host is empty and the path is "//evil.test/", which gives
// "///evil.test", and that must not become a link.
test.each([
  ['plenora://channels/s1/c1/', '/channels/s1/c1'],
  ['plenora://invite/abc?from=mail', '/invite/abc?from=mail'],
  ['plenora:////evil.test/', null],
])('the link %s opens %s', async (link, path) => {
  const { app, store, time } = await launch();
  app.openUrl(link);
  await time.advance(0);
  expect((await store('shell')).link).toBe(path);
});

// Settings links become a command to the page instead of a route. Without a path the page falls
// back to "profile"; "/shortcuts" loses its slash.
test.each([
  ['plenora://settings', 'profile'],
  ['plenora://settings/shortcuts', 'shortcuts'],
])('the link %s opens the settings at %s', async (link, page) => {
  const { app, commands } = await launch();
  app.openUrl(link);
  await expect.poll(commands).toEqual([{ type: 'settings', page }]);
});

test('an opened link is let go, unless a newer one came', async () => {
  const { app, page, store, time } = await launch();
  app.openUrl('plenora://channels/a');
  await time.advance(0);
  // A report about another address must leave the waiting link alone, or a late answer to an older
  // link would swallow the newer one.
  await page().call('shell.opened', '/channels/old');
  expect((await store('shell')).link).toBe('/channels/a');
  await page().call('shell.opened', '/channels/a');
  expect((await store('shell')).link).toBeNull();
});

test('a page that crashes is loaded again, at most three times in a minute', async () => {
  const { page, time, store } = await launch();
  await page().call('shell.setVoice', { channel: 'Lounge', muted: false, deafened: false });
  // "killed" is neither "crashed" nor "oom", so nothing is loaded again and none of the three
  // reloads is used up. The voice state is cleared all the same.
  page().crash('killed');
  expect(page().loads).toBe(1);
  expect((await store('shell')).voice).toBeNull();

  // The first load and three reloads make four. The fourth crash finds no reload left, so the page
  // stays dead.
  for (let crashes = 0; crashes < 4; crashes++) page().crash();
  expect(page().loads).toBe(4);
  expect(page().alive).toBe(false);

  // A full minute on the test's clock frees the reloads again, and the next crash brings the fifth
  // load.
  await time.advance(60_000);
  page().crash('oom');
  expect(page().loads).toBe(5);
});

test('closing hides the window only where the person wants that', async () => {
  const { page, change, windows, desktop, store } = await launch();
  // Adds an entry to the history, so that there is something to go back to. The menu items then
  // move the window, whose "navigated" event updates the store.
  page().navigate('http://plenora.localhost/main/index.html#/there');
  expect((await store('shell')).canGoBack).toBe(true);
  choose(desktop.menu, 'View', 'Back');
  expect((await store('shell')).canGoBack).toBe(false);
  choose(desktop.menu, 'View', 'Forward');
  expect((await store('shell')).canGoBack).toBe(true);
  await change({ closeToTray: false });
  page().close();
  expect(windows.open).toHaveLength(0);
});

// The program ends only where there is neither a tray nor a dock: the second and third cases
// differ in nothing but the system.
test.each([
  { where: 'a tray leads back', showsTray: true, ends: false },
  { where: 'nothing leads back', showsTray: false, ends: true },
  { where: 'the dock leads back', showsTray: false, system: 'mac' as const, ends: false },
])('where $where, the last window that closes ends the program: $ends', async (given) => {
  const { page, change, desktop, app, time } = await launch(
    given.system && { system: given.system },
  );
  // Has to be set before the window closes, because the close handler decides then whether this
  // window is the last way in.
  desktop.showsTray = given.showsTray;
  await change({ closeToTray: false });
  page().close();
  await time.advance(0);
  expect(app.exitCode).toBe(given.ends ? 0 : undefined);
});

test('nothing but the app opens in the app', async () => {
  const { page, desktop, store, time } = await launch();
  // The second argument says whether a new window was wanted. Web addresses go to the system's
  // browser either way, system settings only with true. The script address gets as far as
  // openLink, which ignores it for its scheme, while the app's own link ends up in the store.
  page().want('https://example.org/new', true);
  page().want('https://example.org/here', false);
  page().want('ms-settings:privacy-microphone', true);
  page().want('file:///etc/passwd', false);
  page().want('javascript:alert(1)', true);
  page().want('plenora://channels/s1', true);
  await time.advance(0);
  expect(desktop.opened).toEqual([
    'https://example.org/new',
    'https://example.org/here',
    'ms-settings:privacy-microphone',
  ]);
  expect((await store('shell')).link).toBe('/channels/s1');
});

test('only a change of its own setting touches the login item', async () => {
  const { app, change } = await launch();
  // The person chose otherwise in the system.
  app.loginItem = true;
  await change({ drafts: { c1: 'typed' } });
  expect(app.loginItem).toBe(true);
  // Switched on first, so that the following false is a real change of the setting and has to
  // reach the system.
  await change({ openAtLogin: true });
  await change({ openAtLogin: false });
  expect(app.loginItem).toBe(false);
});

test('the title bar follows the theme, and the theme the settings', async () => {
  const { page, change, desktop } = await launch();
  // The light colours and the height of 40 come from the window's first painting; the later change
  // to dark arrives through the theme listener.
  expect(page().overlay).toEqual({ height: 40, color: '#f4f0eb', symbolColor: '#23201e' });
  await change({ theme: 'dark' });
  expect(desktop.theme).toBe('dark');
  expect(page().overlay?.color).toBe('#121110');
});

test('menus send the page what was chosen, and show the keys that it hears itself', async () => {
  const { desktop, commands, page, change } = await launch();
  // The item is declared for the "App" menu and is found under "File" here.
  choose(desktop.menu, 'File', 'Server Settings…');
  choose(desktop.menu, 'Go', 'Search…');
  choose(desktop.menu, 'Go', 'Next Unread');
  await expect.poll(commands).toEqual([
    { type: 'settings', page: 'server' },
    { type: 'key', key: 'f', mod: true },
    { type: 'key', key: 'ArrowDown', alt: true, shift: true },
  ]);

  // Without a voice channel the item exists but is disabled. Once the page reports a muted voice,
  // the same place is labelled "Unmute".
  expect(() => choose(desktop.menu, 'Voice', 'Mute')).toThrow("can't be chosen");
  await page().call('shell.setVoice', { channel: 'Lounge', muted: true, deafened: false });
  choose(desktop.menu, 'Voice', 'Unmute');
  expect(commands().at(-1)).toEqual({ type: 'toggle-mute' });

  await change({ muteShortcut: 'Alt+M' });
  const voice = desktop.menu.find((entry) => entry.kind === 'menu' && entry.label === 'Voice');
  // The empty objects match any entry, yet the length of the list must agree: the menu has exactly
  // seven entries, separators included.
  expect(voice).toMatchObject({ entries: [{ accelerator: 'Alt+M' }, {}, {}, {}, {}, {}, {}] });
});

test('a sign-out that fails says so, one that works reaches the page', async () => {
  // The answer reads this at each request, so one shell sees the sign-out fail first and succeed
  // later.
  let status = 500;
  const answers = {
    '/api/auth/sign-in/email': () => ({ token: 't' }),
    '/api/auth/sign-out': () => ({ status }),
  };
  const { desktop, commands, page } = await launch({}, { answers });
  await page().call('account.signIn', { email: 'a', password: 'b', create: false });

  choose(desktop.menu, 'File', 'Sign Out');
  await expect.poll(() => desktop.warnings).toMatchObject([{ message: "Couldn't sign out" }]);
  // After a failure the page must not hear of a sign-out, since the account is still signed in.
  expect(commands()).toEqual([]);

  status = 200;
  choose(desktop.menu, 'File', 'Sign Out');
  await expect.poll(commands).toEqual([{ type: 'signed-out' }]);
  expect(await page().call('account.signedIn')).toEqual({ ok: true, value: false });
});

test('an invite that was opened before the first start leads there', async () => {
  const answers = { '/invite/pending': () => ({ body: { code: 'abc' } }) };
  const { store } = await launch({}, { answers });
  // Polled because the start doesn't wait for the question about a pending invite.
  await expect.poll(async () => (await store('shell')).link).toBe('/invite/abc');
});
