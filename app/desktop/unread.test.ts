/*
 * Runs a whole shell against a fake backend, a desktop in memory and a clock moved by hand, and
 * checks what unread rooms and notices do to the tray, the badges and the notifications. A test
 * usually changes `told`, calls `poll` and reads the desktop. Which room counts also depends on
 * the path the page reports and on the window being visible and focused, so tests move those too.
 * Signing in starts a new account's baseline, against which later notices are new.
 */
import { expect, test } from 'vitest';
import { choose } from '#app/platform/memory/desktop.ts';
import { createShellTest, type FakeBackend } from '#app/testing/launch.ts';
import type { UnreadNotice } from '#backend/records/unread.ts';

/**
 * `at` is the number that polls compare for each room: a notice is new only if it is higher than
 * the one last seen there.
 */
const notice = (at: number, more: Partial<UnreadNotice> = {}): UnreadNotice => ({
  room: 's1',
  at,
  dnd: false,
  title: 'Server 1',
  path: '/channels/s1/c1',
  dm: false,
  text: 'hello',
  author: 'Ada',
  channel: 'general',
  ...more,
});

/** A signed-in shell whose backend tells of these rooms. */
async function launch({ system }: { system?: 'mac' } = {}) {
  // The answers below read this object on every request, so a test changes the next poll by
  // assigning to its fields.
  const backend = {
    rooms: ['s1'] as string[],
    mentions: [] as string[],
    notices: [] as UnreadNotice[],
  };
  // One server more than the tray has room entries, so that the limit can be reached.
  const servers = Array.from({ length: 9 }, (_, index) => ({
    _id: `s${index + 1}`,
    name: `Server ${index + 1}`,
  }));
  const answers: FakeBackend['answers'] = {
    '/api/auth/sign-in/email': () => ({ token: 'secret-token' }),
    '/api/auth/sign-out': () => ({}),
    '/rpc/unread.list': () => ({
      body: {
        data: {
          ...backend,
          dnd: false,
          latest: Object.fromEntries(backend.rooms.map((room) => [room, { channel_id: 'c1' }])),
        },
      },
    }),
    '/rpc/servers.list': () => ({ body: { data: servers } }),
    '/rpc/dms.list': () => ({
      body: { data: [{ id: 'd1', user: { name: 'grace', display: 'Grace' } }] },
    }),
    '/rpc/unread.notices': () => ({ body: { data: backend.notices } }),
  };
  const shell = createShellTest({ system }, { answers });
  await shell.start();
  await shell
    .page()
    .call('account.signIn', { email: 'ada@example.org', password: 'x', create: false });
  // As long as the interval between two polls, so one call brings the next poll.
  const poll = () => shell.time.advance(10_000);
  // The tests start with an answer already taken in: one unread room, s1, and no notices. Notices
  // added later are then new, since an account's first answer raises no notifications.
  await poll();
  return { ...shell, told: backend, poll };
}

/**
 * Separators have no label and drop out. An entry without `visible` counts as shown; only an
 * explicit false hides it.
 */
const visible = (entries: object[]) =>
  entries.flatMap((entry) =>
    'label' in entry && (entry as { visible?: boolean }).visible !== false ? [entry.label] : [],
  );

test('nine unread rooms give the tray eight entries and a count of nine', async () => {
  const { told, poll, desktop, store, app, time, commands } = await launch();
  told.rooms = ['s1', 's2', 's3', 's4', 's5', 's6', 's7', 's8', 's9'];
  told.mentions = ['s2', 's3'];
  await poll();

  expect(desktop.tray?.tooltip).toBe('Plenora: 9 unread');
  expect((await store('shell')).unread).toBe(9);
  // The badge gives the two mentions precedence over the nine waiting rooms.
  expect(desktop.badgeCount).toBe(2);
  expect(visible(desktop.tray?.entries ?? [])).toEqual([
    'Open Plenora',
    'Unread',
    ...Array.from({ length: 8 }, (_, index) => `Server ${index + 1}`),
    'Settings…',
    'Quit Plenora',
  ]);

  choose(desktop.tray?.entries ?? [], 'Server 2');
  // The server's own path, /channels/s2, is followed by the channel of its latest message, c1.
  expect((await store('shell')).link).toBe('/channels/s2/c1');
  choose(desktop.tray?.entries ?? [], 'Settings…');
  await expect.poll(commands).toEqual([{ type: 'settings', page: 'profile' }]);
  choose(desktop.tray?.entries ?? [], 'Quit Plenora');
  await time.advance(0);
  expect(app.exitCode).toBe(0);
});

test('a room chosen while the window was closed to the tray is the one that opens', async () => {
  const { told, poll, desktop, page, store } = await launch();
  told.rooms = ['s1', 's2'];
  await page().call('shell.setPath', '/channels/s1/c1');
  page().close();
  await poll();
  // While the window is closed, s1 has index 0 and Server 2 index 1. Showing the window makes s1
  // the open room and moves s2 to index 0, so the entry must have picked its room before that.
  choose(desktop.tray?.entries ?? [], 'Server 2');
  expect(page().visible()).toBe(true);
  expect((await store('shell')).link).toBe('/channels/s2/c1');
});

test('the room before the eyes of the person does not count until the window goes', async () => {
  const { told, poll, desktop, page } = await launch({ system: 'mac' });
  told.rooms = ['dm:d1'];
  told.mentions = ['dm:d1'];
  await poll();
  expect(desktop.dockBadge).toBe('1');
  expect(visible(desktop.tray?.entries ?? [])).toContain('Grace');

  await page().call('shell.setPath', '/channels/dms/d1');
  expect(desktop.dockBadge).toBe('');
  // No poll follows: the change of the window alone must bring the count back, from the rooms of
  // the last answer.
  page().minimize();
  expect(desktop.dockBadge).toBe('1');

  told.mentions = [];
  await poll();
  // A room still waits but mentions nobody, so a dot takes the place of the number.
  expect(desktop.dockBadge).toBe('•');
});

test('behind another program nothing is before the eyes of the person', async () => {
  const { told, poll, desktop, page } = await launch();
  await page().call('shell.setPath', '/channels/s1/c1');
  await poll();
  // s1 is the only unread room and the open one, which leaves a count of zero and the plain name.
  expect(desktop.tray?.tooltip).toBe('Plenora');

  page().focus(false);
  expect(desktop.tray?.tooltip).toBe('Plenora: 1 unread');
  // The room is still open, but without focus its notice is shown.
  told.notices = [notice(5)];
  await poll();
  expect(desktop.notifications.map(({ body }) => body)).toEqual(['Ada in #general: hello']);
  page().focus(true);
  expect(desktop.tray?.tooltip).toBe('Plenora');
});

test('what was read no longer counts, also right after the person has left it', async () => {
  const { told, poll, desktop, page, time } = await launch();
  await poll();
  await page().call('shell.setPath', '/channels/s1/c1');
  told.rooms = [];
  // No ten seconds pass from here on, so reading must itself fetch the new list. With the old one,
  // leaving s1 for s2 would count s1 again.
  await page().call('shell.read');
  await time.advance(0);
  await page().call('shell.setPath', '/channels/s2/c2');
  expect(desktop.tray?.tooltip).toBe('Plenora');
});

test('signing out clears everything, also while a poll of that account is under way', async () => {
  const { backend, desktop, page, time } = await launch();
  let release = (_: object) => {};
  // The poll asks for four lists together and goes on only when all have come, so holding this one
  // back keeps the whole poll under way.
  backend.answers['/rpc/servers.list'] = () =>
    new Promise((resolve) => {
      release = () => resolve({ body: { data: [{ _id: 's1', name: 'Server 1' }] } });
    });
  await time.advance(10_000);
  expect(desktop.tray?.tooltip).toBe('Plenora: 1 unread');

  await page().call('account.signOut');
  expect(desktop.tray?.tooltip).toBe('Plenora');
  // The answer arrives after the sign-out has started a newer poll. Its number is no longer the
  // latest, so its rooms are dropped instead of filling the tray again.
  release({});
  await time.advance(0);
  expect(desktop.tray?.tooltip).toBe('Plenora');
});

// The first case takes the answer away, the second gives a string where a list belongs. Both end
// in the poll's catch.
test.each([
  ['unread.list', undefined],
  ['unread.notices', () => ({ body: { data: 'nonsense' } })],
])('a poll that fails at %s leaves the count, and the next one follows', async (name, broken) => {
  const { backend, told, poll, desktop } = await launch();
  const path = `/rpc/${name}`;
  const answer = backend.answers[path];
  if (broken) backend.answers[path] = broken;
  else delete backend.answers[path];
  told.rooms = ['s1', 's2'];
  await poll();
  // The backend has two rooms by now, but the failed poll never handed them over. The count of one
  // is from the poll before it.
  expect(desktop.tray?.tooltip).toBe('Plenora: 1 unread');

  if (answer) backend.answers[path] = answer;
  await poll();
  expect(desktop.tray?.tooltip).toBe('Plenora: 2 unread');
});

test('only what is new is notified, and a click leads there', async () => {
  const { told, poll, desktop, page, store } = await launch();
  page().minimize();
  told.notices = [notice(5)];
  await poll();
  // The second poll brings the same notice again: 5 isn't higher than the 5 already seen for s1,
  // so nothing is added.
  await poll();
  expect(desktop.notifications).toHaveLength(1);

  // s1 stays at 5 and is old. The conversation has no earlier entry, so its 7 is compared with 0
  // and is new.
  told.notices = [notice(5), notice(7, { room: 'dm:d1', dm: true, path: '/channels/dms/d1' })];
  await poll();
  expect(desktop.notifications.map(({ body }) => body)).toEqual([
    'Ada in #general: hello',
    'hello',
  ]);

  desktop.notifications[1]?.click();
  expect(page().minimized()).toBe(false);
  expect((await store('shell')).link).toBe('/channels/dms/d1');

  // To whoever signs in, all of it is old.
  page().minimize();
  const { call } = page();
  await call('account.signIn', { email: 'grace@example.org', password: 'x', create: false });
  await poll();
  expect(desktop.notifications).toHaveLength(2);
});

// Without a row's own values the notice would be shown in full, because the window has no focus
// unless `focus` says so. An empty `notified` therefore proves that the named condition held it
// back.
test.each([
  { name: 'a window has the focus', notified: [], focus: true },
  { name: 'the person is not to be disturbed', notified: [], more: { dnd: true } },
  { name: 'notifications are off', notified: [], settings: { notifications: false } },
  {
    name: 'their text is off',
    notified: ['New message from Ada in #general'],
    settings: { notificationText: false },
  },
  {
    name: 'a direct message hides its text',
    notified: ['Sent you a message'],
    more: { dm: true },
    settings: { notificationText: false },
  },
])('notifications heed that $name', async ({ notified, focus = false, more, settings }) => {
  const { told, poll, desktop, page, change } = await launch();
  if (settings) await change(settings);
  page().focus(focus);
  told.notices = [notice(5, more)];
  await poll();
  expect(desktop.notifications.map(({ body }) => body)).toEqual(notified);
});
