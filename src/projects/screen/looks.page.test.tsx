/*
 * Looks at a project's pages in a real browser for texts that are cut off and for accessibility
 * faults. The first test walks through the views, menus and dialogs at one width and theme per
 * row, and the last one shows each view while the project is archived, missing, loading or
 * failing. Those between measure boxes, to see that a question, a notice or a writing coordinator
 * leaves the title and tabs free. Faults are gathered in a list and reported together, while a cut
 * text fails at once.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { button, openProjectPage } from '#src/projects/testing/open-project.ts';
import { moveIn, openProject } from '#src/projects/where/place-in-project.ts';
import {
  choose,
  openChat,
  openTicket,
  selectRecord,
  type Where,
} from '#src/projects/where/where.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { cutTexts } from '#weftkit/testing/cut-texts.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

/** Buttons of a row are named by whom they are about. */
const RULES = { 'label-content-name-mismatch': { enabled: false } };

const root = document.documentElement;
// The theme is set on the root element, which outlives a test, so the next one would inherit it.
afterEach(() => {
  root.style.colorScheme = '';
});

/**
 * Each fault carries the name of the page it was found on, as the list is checked only at the end.
 */
const faultsAt = async (name: string) =>
  (await faults(document.body, RULES)).map((fault) => `${name}: ${fault}`);

/** What makes room for a text may take a moment. */
const expectWhole = (message: string) =>
  expect.poll(() => cutTexts(document.body), { message }).toEqual([]);

test.each([
  { width: 1440, theme: 'light' },
  { width: 1100, theme: 'dark' },
  { width: 800, theme: 'light' },
  { width: 480, theme: 'dark' },
])('every page of a project is whole at $width px, $theme', async ({ width, theme }) => {
  const { serverId: room, groupId, ticket, read } = await openProjectPage({ width });
  root.style.colorScheme = theme;
  const { records, threads } = await read();
  const { id: booking } = await ticket('Booking page asks what is broken');
  const question = records.find(({ kind }) => kind === 'decision')?.id;
  const thread = threads.find(({ name }) => name.includes('Booking'))?.id ?? '';
  // For each page its name in reports, the step that leads there, and a button that shows only
  // once it is drawn. Without waiting for that button, the look could still meet the page before.
  const ways: [name: string, step: (where: Where) => Where, shows: string | RegExp][] = [
    ['chat', (where) => choose(where, 'main'), /, project actions$/],
    ['threads', (where) => choose(where, 'overview'), /^Open thread/],
    ['question', (where) => selectRecord(choose(where, 'overview'), question), 'Send answer'],
    ['thread', (where) => openChat(where, thread), 'Resolve thread'],
    ['context', (where) => choose(where, 'context'), 'Sort and filter files'],
    ['ticket', (where) => openTicket(where, booking), 'Source'],
    ['tickets', (where) => choose(where, 'tickets'), /^Status for/],
  ];
  const wrong: string[] = [];
  const look = async (name: string) => {
    wrong.push(...(await faultsAt(name)));
    await expectWhole(name);
  };
  // The dialog or menu has to be gone before the next one is opened: both are found by role alone,
  // so a leftover would be taken for the new one.
  const lookInto = async (role: 'menu' | 'dialog', name: string | RegExp) => {
    await press(button(name));
    await expect.element(page.getByRole(role)).toBeVisible();
    await look(`${role} of ${name}`);
    await pressKeys('Escape');
    await expect.element(page.getByRole(role)).not.toBeInTheDocument();
  };

  for (const [name, step, shows] of ways) {
    openProject({ room, groupId }, step);
    await expect.element(button(shows)).toBeVisible();
    await look(name);
  }
  await press(page.getByRole('searchbox', { name: 'Search tickets' }));
  await look('search of tickets');
  await lookInto('menu', /^Assignee for/);
  await lookInto('dialog', 'New ticket');
  // Opens the filters first, because the Assignee button pressed next is among them.
  await press(button('Filter tickets'));
  await lookInto('menu', 'Assignee');
  await press(button('Board view'));
  await look('board of tickets');

  // The cards live outside the project, in a place of their own, so this leaves it for good.
  openPlace({ room, channelId: CARDS });
  await press(button('List view'));
  await look('list of cards');
  await press(button('Board view'));
  await lookInto('dialog', 'New card');
  await lookInto('dialog', /^Open card REP-\d+: Booking/);
  expect(wrong).toEqual([]);
});

test('a question leaves the way into the project free, however low the window', async () => {
  await openProjectPage({ width: 720 });
  await page.viewport(720, 450);
  const question = page.getByRole('region', { name: 'Decisions waiting on you' });
  await expect.element(question).toBeVisible();
  const bounds = (element: Element) => element.getBoundingClientRect();
  // The gap between the lower edge of the project's button and the upper edge of the question: 48
  // and 60 give 12, and an overlap gives a negative number. Polled, as the layout settles after
  // the resize.
  await expect
    .poll(
      () => bounds(question.element()).top - bounds(button(/, project actions$/).element()).bottom,
    )
    .toBeGreaterThan(0);
});

test('in a small window a notice leaves the tabs of a project free', async () => {
  const { groupId } = await openProjectPage({ width: 800 });
  moveIn(groupId, (where) => choose(where, 'overview'));
  // Without an end, so that it can't vanish while the gap is measured.
  toast('The lamp is mended.', { duration: Number.POSITIVE_INFINITY });
  const notice = page.getByText('The lamp is mended.').first();
  await expect.element(notice).toBeVisible();
  const tabs = page.getByRole('tablist', { name: 'Project view' }).element();
  // The whole notice is measured, not just its line of text, whose upper edge lies lower than that
  // of the box.
  const shown = notice.element().closest('[data-slot=toast]') ?? notice.element();
  await expect
    .poll(() => shown.getBoundingClientRect().top - tabs.getBoundingClientRect().bottom)
    .toBeGreaterThan(0);
});

test('the name of a project can be read while its coordinator writes', async () => {
  const { groupId } = await openProjectPage({ width: 1280 });
  // Not awaited, since the title has to be measured while the answer is still being written. The
  // 200 lines give the coordinator a lot to take in.
  void rpc.messages.send({ channelId: groupId, text: `Start these:\n${'- sweep\n'.repeat(200)}` });
  const name = button(/, project actions$/);
  await expect.element(name).toBeVisible();
  const title = name.element().querySelector('h1');
  // Gives null until the Stop button is there, which doesn't pass, so the width counts only while
  // the coordinator writes.
  await expect
    .poll(() => button('Stop').query() && title?.getBoundingClientRect().width)
    .toBeGreaterThan(80);
});

const BUSY = { status: 503, code: 'BUSY' };

/**
 * how says what becomes of projects.get: held back, dropped, or answered with that error. Without
 * it the project loads as usual.
 */
type State = { state: string; name?: string; how?: 'hold' | 'drop' | typeof BUSY };

test.each<State>([
  { state: 'archived', name: 'Warm in winter' },
  { state: 'no project yet', name: 'Cold frame for the yard' },
  { state: 'empty' },
  { state: 'loading', name: 'Repair café, March', how: 'hold' },
  { state: 'failed', name: 'Repair café, March', how: BUSY },
  { state: 'offline', name: 'Repair café, March', how: 'drop' },
])('a project is whole at any width while it is $state', async ({ name, how }) => {
  if (how) {
    // What the backend sends by itself can't be held back.
    localStorage.setItem('plenora.sync.live.queries', 'off');
    // Runs also when the test fails, so the setting can't leak into the next one.
    onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  }
  const { backend, serverId, idOf } = await openWorkspace();
  const made = { serverId, name: 'Lamps', purpose: 'Light' };
  // A name picks a project that the workspace comes with; without one, a new project is made,
  // which has nothing in it yet.
  const groupId = name ? idOf(name) : (await rpc.projects.create(made)).groupId;
  // Comes after the setup and before the page opens, so that the page's own request for the
  // project is the one that meets it.
  if (how) await backend.misbehave({ to: 'projects.get', how });
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(page.getByRole('region', { name: 'Project workspace' })).toBeVisible();

  const wrong: string[] = [];
  // Four views at four widths make 16 checks for cut texts. The two themes are looked at after the
  // widths, so at 480, where the inner loop ends.
  for (const view of ['main', 'overview', 'tickets', 'context'] as const) {
    for (const width of [1440, 1100, 800, 480]) {
      await page.viewport(width, 900);
      moveIn(groupId, (where) => choose(where, view));
      await expectWhole(`${view} at ${width}`);
    }
    for (const theme of ['dark', 'light']) {
      root.style.colorScheme = theme;
      wrong.push(...(await faultsAt(view)));
    }
  }
  expect(wrong).toEqual([]);
});
