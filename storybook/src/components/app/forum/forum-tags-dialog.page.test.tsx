/*
 * Runs the tags dialog in a browser page and checks that a save merges three sources: the edits
 * made here, tags that arrive through new props, and a name still in the field.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ForumTagsDialog } from '#storybook/src/components/app/forum/forum-tags-dialog.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('tags that others save meanwhile stay, beside what is changed and typed here', async () => {
  const saved: string[][] = [];
  const dialog = (...tags: string[]) => (
    <ForumTagsDialog
      tags={tags}
      max={20}
      maxLength={20}
      onSave={async (list) => void saved.push(list)}
      onClose={() => {}}
    />
  );
  // The same dialog is rendered again further down with one tag more, as if somebody else had
  // saved it.
  const { update } = mount(dialog('plans', 'boats'));
  await press(page.getByRole('button', { name: 'Remove plans' }));
  await press(page.getByRole('textbox', { name: 'New tag' }));
  await type('tides');
  await press(page.getByRole('button', { name: 'Add' }));
  // No press on the field first: adding has to leave the focus there.
  await type('knots');
  await pressKeys('Enter');
  update(dialog('plans', 'boats', 'oars'));
  await expect.element(page.getByText('oars')).toBeVisible();
  await type('locks');
  await press(page.getByRole('button', { name: 'Save' }));
  // One save in all, without "plans", and with "locks", which was never added by hand.
  expect(saved).toEqual([['boats', 'oars', 'tides', 'knots', 'locks']]);
});
