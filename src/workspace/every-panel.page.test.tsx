/*
 * Walks one seeded workspace through its panels, dialogs and search at four window widths,
 * alternating light and dark. After each opening, `check` looks for faults in the whole page and
 * for sideways overflow, and Escape clears the way for the next panel or dialog. The steps share
 * one window, so their order matters.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;
afterEach(() => {
  root.style.colorScheme = '';
});

const button = (name: string) => page.getByRole('button', { name, exact: true }).first();

// The page around the tests has no title or language of its own.
const RULES = { 'document-title': { enabled: false }, 'html-has-lang': { enabled: false } };

const PANELS = ['Pinned messages', 'Threads', 'Inbox'];
const DIALOGS = [
  'Rename channel',
  'Add a topic',
  'Slow mode',
  'Move to category',
  'Who can see this',
  'Delete channel',
];

test.each([
  { width: 480, theme: 'light' },
  { width: 800, theme: 'dark' },
  { width: 1050, theme: 'light' },
  { width: 1440, theme: 'dark' },
])('nothing that opens at $width px has a fault, $theme', async ({ width, theme }) => {
  root.style.colorScheme = theme;
  const { bob, idOf } = await openWorkspace({ width, channels: ['boats'] });
  const channelId = idOf('general');
  // One message gives the panels something to show: it starts a thread and is pinned as well.
  const messageId = await bob.messages.send({ channelId, text: '@ann, where are the oars?' });
  await rpc.threads.create({ messageId });
  await rpc.pins.pin({ id: messageId });
  async function check(opened: string) {
    expect(await faults(root, RULES), opened).toEqual([]);
    // Content that sticks out sideways makes `scrollWidth` larger than the window, say 520 at a
    // width of 480.
    expect(root.scrollWidth, opened).toBe(width);
  }

  await check('the window');
  for (const name of PANELS) {
    await press(button(name));
    await check(name);
    await pressKeys('Escape');
  }
  for (const name of DIALOGS) {
    await press(button('Channel options'));
    await press(page.getByRole('menuitem', { name }));
    await check(name);
    await pressKeys('Escape');
    // The next turn presses a button of the page, so the closed dialog has to be out of the
    // document first.
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  }
  await pressKeys('Control+k');
  await check('the switcher');
  await pressKeys('Escape', 'Control+f');
  await check('the filters of the search');
  await type('oars');
  await pressKeys('Enter');
  await check('what was found');
});
