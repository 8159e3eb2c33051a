/*
 * Takes one list item through a whole project with key presses alone: it is sent to the
 * coordinator, opened from the threads, given a question as its description, answered in the
 * project chat and looked up under the finished cards. goTo moves the focus to a control, and the
 * keys pressed after it act on whatever then has the focus. The steps therefore depend on their
 * order, each starting from the place and focus that the one before left.
 */
import { expect, test } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { button, tab } from '#src/projects/testing/open-project.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * Bounds the presses of a single goTo call. A control that the key never reaches ends in an error
 * naming key and selector, not in an endless walk around the page.
 */
const MOST_STOPS = 120;

/** Goes there as people without a mouse do. */
async function goTo(target: Locator, key = 'Tab') {
  await expect.element(target).toBeVisible();
  for (let stop = 0; stop < MOST_STOPS; stop++) {
    // Compared before pressing, so a target that already has the focus costs no key press. The
    // target is queried anew at each stop, as the page may have replaced the element meanwhile.
    if (target.query() === document.activeElement) return;
    await pressKeys(key);
  }
  throw new Error(`${key} doesn't lead to ${target.selector}`);
}

test('a list gets done by keyboard alone', async () => {
  const { serverId, idOf } = await openWorkspace();
  openPlace({ room: serverId, channelId: idOf('Cold frame for the yard') });
  await goTo(button('Create project overview'));
  await pressKeys('Enter');
  await goTo(page.getByRole('textbox', { name: 'Message the coordinator' }));
  await type('- Wood for the lid');
  await pressKeys('Enter');

  await goTo(tab('Threads'));
  await pressKeys('ArrowRight', 'Enter');
  // Matched by pattern because the number is given out by the app. The locator finds its element
  // at each use, so it still works further down, after the list was left and opened again.
  const row = button(/^COL-\d+ Wood for the lid$/);
  await goTo(row);
  await pressKeys('Enter');
  await goTo(page.getByRole('textbox', { name: 'Description' }));
  await type('oak or pine?');
  await goTo(button('Tickets'), 'Shift+Tab');
  await pressKeys('Enter');
  await goTo(row);
  await pressKeys('a', 'End', 'Enter');

  const oak = page
    .getByRole('region', { name: 'Project chat' })
    .getByRole('button', { name: /oak/ });
  await goTo(oak);
  await pressKeys('Enter');
  await expect.element(button(/^Status for COL-\d+: Done/)).toBeVisible();

  await goTo(tab('Tickets'), 'Shift+Tab');
  await pressKeys('ArrowLeft', 'Enter');
  await goTo(button(/wood-lid\.md/));
  await pressKeys('Enter');
  await expect.element(button('Back to threads')).toBeVisible();
  const thread = page.getByRole('region', { name: 'Project work' }).getByRole('log');
  await expect.element(thread.getByText('wood-lid.md', { exact: true }).first()).toBeInViewport();

  await goTo(button('Cards'));
  await pressKeys('Enter');
  const done = page.getByRole('group', { name: 'Done', exact: true });
  await expect.element(done.getByRole('button', { name: /Wood for the lid$/ })).toBeVisible();
});
