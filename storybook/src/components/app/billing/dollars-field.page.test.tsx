/*
 * Checks that an emptied DollarsField reports its least at once, but shows it only after focus has
 * left. Amount plays the parent, and its output makes the reported number readable beside the
 * field's text.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { DollarsField } from '#storybook/src/components/app/billing/dollars-field.tsx';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

/**
 * Starts at 100, away from the least of 20, so that the fall to 20 can be seen.
 */
function Amount() {
  const [dollars, setDollars] = useState(100);
  return (
    <>
      <DollarsField label="Amount" min={20} value={dollars} onChange={setDollars} />
      <output>{dollars}</output>
    </>
  );
}

test('who empties the amount begins anew, and buys the least if they leave it so', async () => {
  const { container } = mount(<Amount />);
  const field = find(container, 'input');
  const shown = () => [field.value, find(container, 'output').textContent];
  field.focus();
  await pressKeys('Control+a', 'Backspace');
  expect(shown()).toEqual(['', '20']);
  await type('60');
  expect(shown()).toEqual(['60', '60']);

  await pressKeys('Control+a', 'Backspace', 'Tab');
  await expect.poll(shown).toEqual(['$20', '20']);
});
