import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { button, openProjectPage } from '#src/projects/testing/open-project.ts';
import { openProject } from '#src/projects/where/place-in-project.ts';
import {
  choose,
  openChat,
  openTicket,
  selectRecord,
  type Where,
} from '#src/projects/where/where.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

/** Buttons of a row are named by whom they are about. */
const RULES = { 'label-content-name-mismatch': { enabled: false } };

/** Heads and rows of tabs that have no room for what stands in them. */
const cutOff = () =>
  Array.from(document.querySelectorAll('[role=tablist], header')).filter(
    (row) => row.checkVisibility() && row.scrollWidth > row.clientWidth,
  );

test('every page of a project has no fault that axe knows and cuts nothing off, wide and narrow', async () => {
  const { serverId: room, groupId, ticket, read } = await openProjectPage();
  onTestFinished(() => {
    document.documentElement.style.colorScheme = '';
  });
  const { records, threads } = await read();
  const { id: booking } = await ticket('Booking page asks what is broken');
  const question = records.find(({ kind }) => kind === 'decision')?.id;
  const thread = threads.find(({ name }) => name.includes('Booking'))?.id ?? '';
  const ways: [name: string, step: (where: Where) => Where, shows: string | RegExp][] = [
    ['chat', (where) => choose(where, 'main'), /, project actions$/],
    ['threads', (where) => choose(where, 'overview'), /^Open thread/],
    ['question', (where) => selectRecord(choose(where, 'overview'), question), 'Send answer'],
    ['thread', (where) => openChat(where, thread), 'Resolve thread'],
    ['context', (where) => choose(where, 'context'), 'Sort and filter files'],
    ['ticket', (where) => openTicket(where, booking), 'Source'],
    ['tickets', (where) => choose(where, 'tickets'), /^Status for/],
  ];

  for (const [width, theme] of [
    [1440, 'light'],
    [480, 'dark'],
  ] as const) {
    await page.viewport(width, 900);
    document.documentElement.style.colorScheme = theme;
    const look = async (name: string) => {
      expect(await faults(document.body, RULES), `${name} at ${width}`).toEqual([]);
      expect(cutOff(), `${name} at ${width}`).toEqual([]);
    };
    for (const [name, step, shows] of ways) {
      openProject({ room, groupId }, step);
      await expect.element(button(shows)).toBeVisible();
      await look(name);
    }
    await press(button(/^Assignee for/));
    await expect.element(page.getByRole('menu')).toBeVisible();
    await look('assignees');
    await pressKeys('Escape');

    openPlace({ room, channelId: CARDS });
    await press(button('List view'));
    await look('list of cards');
    await press(button('Board view'));
    await press(button(/^Open card REP-\d+: Booking/));
    await expect.element(page.getByRole('dialog')).toBeVisible();
    await look('card');
    await pressKeys('Escape');
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
});
