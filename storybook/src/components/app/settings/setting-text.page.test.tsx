/*
 * Takes one text field through refused, late and lost answers in a browser. The test plays both
 * the store of unsaved texts and the receiver of saves, and each step builds on the draft and the
 * saves left by the one before, so their order matters.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SettingText } from '#storybook/src/components/app/settings/setting-text.tsx';
import {
  type UnsavedText,
  UnsavedTextsContext,
} from '#storybook/src/components/app/use-unsaved-text.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

test('a text waits until it is saved, replaces nobody’s unseen, and leaves nothing behind', async () => {
  // Lives outside the mounted tree, so a kept text survives the unmount below.
  const kept = new Map<string, UnsavedText | undefined>();
  const texts = {
    read: (id: string) => kept.get(id),
    keep: (id: string, text?: UnsavedText) => void kept.set(id, text),
  };
  // Each save waits here with its promise's resolver, so the test chooses when the answer comes
  // and what it is.
  const saves: { text: string; settle: (went: boolean) => void }[] = [];
  const row = (value: string) => (
    <UnsavedTextsContext value={texts}>
      <SettingText
        id="status"
        label="Status"
        max={40}
        value={value}
        onSave={(text) => new Promise((settle) => saves.push({ text, settle }))}
      />
    </UnsavedTextsContext>
  );
  const field = page.getByRole('textbox', { name: 'Status' });
  const unsaved = page.getByText('This wasn’t saved yet.');
  const replaced = page.getByText('Somebody has changed this since');

  const { update, unmount } = mount(row('Away'));
  // Three clicks select all of 'Away', so that typing replaces it.
  await press(field, { times: 3 });
  await type('Sawing');
  await pressKeys('Enter');
  saves[0]?.settle(false);
  await expect.element(unsaved).toBeVisible();
  // Another device is no reason to lose it.
  update(row('Back'));
  await expect.element(replaced).toBeVisible();
  await expect.element(field).toHaveValue('Sawing');
  unmount();

  const again = mount(row('Away'));
  await expect.element(unsaved).toBeVisible();
  await expect.element(field).toHaveValue('Sawing');
  await press(field);
  await pressKeys('Enter');
  // Whoever writes on before the answer comes hasn't saved that.
  await press(field);
  await pressKeys('End');
  await type(' oak');
  saves[1]?.settle(true);
  // The value confirms only 'Sawing'. The longer draft has to stay, and the field's own save
  // mustn't be announced as somebody else's change.
  again.update(row('Sawing'));
  await expect.element(field).toHaveValue('Sawing oak');
  await expect.element(replaced).not.toBeInTheDocument();
  await pressKeys('Enter');
  // The second 'Sawing' is the kept text, saved again by Enter without an edit.
  expect(saves.map(({ text }) => text)).toEqual(['Sawing', 'Sawing', 'Sawing oak']);

  // Only the answer got lost.
  saves[2]?.settle(false);
  // The answer was false, yet the value now equals the draft, so nothing is left to keep and the
  // next value from outside may replace it.
  again.update(row('Sawing oak'));
  await expect.poll(() => kept.get('status')).toBeUndefined();
  again.update(row('Away'));
  await expect.element(field).toHaveValue('Away');
  await expect.element(replaced).not.toBeInTheDocument();
});
