/*
 * Mounts the dialog with bots but no people yet, then supplies the people and presses Enter, which
 * must pick a person and not the bot.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { NewRoomDialog } from '#storybook/src/components/app/people/new-room-dialog.tsx';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('Enter picks the first person, also where the bots were there before', async () => {
  const rowOf = (name: string) => ({ id: name, member: { name } });
  const dialog = (people?: string[]) => (
    <NewRoomDialog
      people={people?.map(rowOf)}
      bots={[rowOf('Pip')]}
      onCreate={async () => {}}
      onClose={() => {}}
    />
  );
  const { update } = mount(dialog());
  // Enter goes to the focused element, so the search field must hold the focus first.
  await expect.element(page.getByRole('combobox')).toHaveFocus();
  update(dialog(['ann', 'bob']));
  await expect.element(page.getByRole('option', { name: 'Pip' })).toBeVisible();
  await pressKeys('Enter');
  // The accessible name of a picked row ends in ", picked", which this pattern looks for after
  // "ann".
  await expect.element(page.getByRole('option', { name: /ann.*picked/ })).toBeVisible();
});
