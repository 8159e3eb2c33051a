/*
 * Checks the round that F6 makes through a page: from a text field to the button in the column, on
 * to a toast, and back to the field.
 */
import { expect, test } from 'vitest';
import { BotScreenColumn } from '#storybook/src/components/app/bot-screen/bot-screen-column.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';
import '#storybook/src/styles.css';

test('one key leads to what a bot asks, on to a call that rings, and back', async () => {
  const { container } = mount(
    <>
      <input aria-label="Message" />
      <BotScreenColumn shown>
        <button type="button">Allow</button>
      </BotScreenColumn>
      <Toaster />
    </>,
  );
  const field = find(container, 'input');
  // Without an end to its duration, the toast can't vanish in the middle of a round.
  toast('Ben', { duration: Number.POSITIVE_INFINITY, action: { label: 'Answer', onClick() {} } });
  await expect.poll(() => document.body.textContent).toContain('Answer');
  field.focus();
  // The second round shows that the column notes the field anew after it has led back there.
  for (let round = 0; round < 2; round++) {
    await pressKeys('F6');
    await expect.poll(() => focused()?.textContent).toBe('Allow');
    await pressKeys('F6');
    await expect.poll(() => focused()?.textContent).toContain('Answer');
    await pressKeys('F6');
    await expect.poll(focused).toBe(field);
  }
  toast.dismiss();
  await expect.poll(() => document.body.textContent).not.toContain('Answer');
  // With no toast left, the first press leads into the column and the second straight back to the
  // field.
  await pressKeys('F6', 'F6');
  await expect.poll(focused).toBe(field);
});
