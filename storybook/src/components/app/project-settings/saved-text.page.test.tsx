/*
 * Drives one `SavedText` in a browser page through losing and regaining the right to edit. An
 * in-memory map serves as the store of unsaved texts, and the same mounted field is updated with
 * `disabled` on and off so that its state carries over. The draft has to survive the switches, be
 * saved exactly once and then leave the store.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SavedText } from '#storybook/src/components/app/project-settings/saved-text.tsx';
import {
  type UnsavedText,
  UnsavedTextsContext,
} from '#storybook/src/components/app/use-unsaved-text.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('what was written outlasts the loss of the right to write, and is there when it comes back', async () => {
  const kept = new Map<string, UnsavedText | undefined>([['goal', { text: 'A raft', over: 'A' }]]);
  const texts = {
    read: (id: string) => kept.get(id),
    keep: (id: string, text?: UnsavedText) => void kept.set(id, text),
  };
  const saves: string[] = [];
  const goal = (disabled: boolean) => (
    <UnsavedTextsContext value={texts}>
      <SavedText
        id="goal"
        label="Goal"
        value="A"
        maxLength={40}
        disabled={disabled}
        onSave={async (text) => saves.push(text)}
      />
    </UnsavedTextsContext>
  );
  const field = page.getByRole('textbox', { name: 'Goal' });

  // The map already holds a draft over the same saved value, yet the field that starts out
  // disabled has to show what is saved.
  const { update } = mount(goal(true));
  await expect.element(field).toHaveValue('A');
  update(goal(false));
  await expect.element(field).toHaveValue('A raft');
  await expect.element(page.getByText('This wasn’t saved yet.')).toBeVisible();

  await press(field);
  await pressKeys('End');
  await type(' with oars');
  update(goal(true));
  await expect.element(field).toBeDisabled();
  await expect.element(field).toHaveValue('A raft with oars');
  update(goal(false));
  await press(field);
  await pressKeys('Enter');
  await expect.poll(() => saves).toEqual(['A raft with oars']);
  expect(kept.get('goal')).toBeUndefined();
});
