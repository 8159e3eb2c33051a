/*
 * Opens a workspace, takes it down and mounts the activity window alone, then reads two of its
 * tabs for who acted for whom.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { DevWindow } from '#src/bots/activity/dev-window.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('the activity tells who leads whom in a project, though coordinators share a name', async () => {
  const { unmount } = await openWorkspace();
  unmount();
  mount(<DevWindow />);
  const panel = page.getByRole('tabpanel');
  await press(page.getByRole('tab', { name: 'Bot to bot (4)' }));
  await expect.element(panel).toHaveTextContent('Heron in #Who came last timeorder · for Pebble');
  await press(page.getByRole('tab', { name: 'Coordinators and threads' }));
  // Gives the bot names found in each child of the panel, in order of appearance. Heron is
  // expected in three groups, so only the grouping tells these apart.
  const groups = () =>
    [...panel.element().children].map(({ textContent }) =>
      textContent.match(/Pip|Heron|Ledger|Ink|Tinker|Pebble/g),
    );
  await expect
    .poll(groups)
    .toEqual([['Pip'], ['Heron', 'Ledger', 'Ink', 'Tinker', 'Pebble'], ['Heron'], ['Heron']]);
});
