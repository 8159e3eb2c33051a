/*
 * Drives the icon and colour picker in a real browser, through `MarkButton`, by keys and by
 * pointer. Each `onChange` call is collected in `told`, and the tests compare that list with the
 * marks they expect, in order. Some tests store each mark as it comes; others hold it back, to see
 * what the picker does before its `mark` prop catches up.
 */
import { HashIcon } from 'lucide-react';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { MarkButton } from '#storybook/src/components/app/mark-picker/mark-button.tsx';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { focused } from '#weftkit/testing/questions.ts';
import '#storybook/src/styles.css';

/**
 * A caller that stores each mark at once, so the picker gets its own changes back as props.
 */
function Place({ start, told }: { start: Mark | null; told: (Mark | null)[] }) {
  const [mark, setMark] = useState(start);
  return (
    <MarkButton
      mark={mark}
      fallback={HashIcon}
      onChange={(next) => {
        told.push(next);
        setMark(next);
      }}
    />
  );
}

/**
 * Opens by keyboard and hands back the live list, which goes on filling after the return.
 */
async function openPicker(start: Mark | null = null) {
  const told: (Mark | null)[] = [];
  mount(<Place start={start} told={told} />);
  await pressKeys('Tab', 'Enter');
  // Focus arrives some time after the key press. Keys sent sooner would miss the search field.
  await expect.poll(() => focused()?.ariaLabel).toBe('Search icons');
  return told;
}

test('a mark is found, picked, changed and taken back by the keyboard alone', async () => {
  const told = await openPicker();
  await type('ship');
  // Picks the first match from within the field, which is still focused, so the arrows after it
  // start from there.
  await pressKeys('Enter');
  // Down goes to the first match, "ship", and right to the next, "rocket".
  await pressKeys('ArrowDown', 'ArrowRight', 'Enter');
  // Tab leaves the grid for the colours. Passing over the first colour adds nothing to `told`,
  // since arrows don't pick.
  await pressKeys('Tab', 'ArrowRight', 'ArrowRight', 'Enter');
  expect(told).toEqual([{ icon: 'ship' }, { icon: 'rocket' }, { icon: 'rocket', color: 'red' }]);
  // Home goes back to "no color", which drops the colour and keeps the icon. The next Tab reaches
  // the reset, which gives null.
  await pressKeys('Home', 'Enter', 'Tab', 'Enter');
  expect(told.slice(3)).toEqual([{ icon: 'rocket' }, null]);
  await expect.poll(() => focused()?.ariaLabel).toBe('Change icon and color');
  await pressKeys('Enter');
  // The search for "ship" was forgotten on closing, so the full set is back.
  await expect.poll(() => page.getByRole('option').elements().length).toBeGreaterThan(150);
});

test('an icon stays when a colour is picked before it is stored', async () => {
  const told: (Mark | null)[] = [];
  // `mark` stays null throughout, so the picker can't learn of the rocket from its props. It has
  // to remember it for the colour pick to include it.
  mount(<MarkButton mark={null} fallback={HashIcon} onChange={(mark) => told.push(mark)} />);
  await press(page.getByRole('button'));
  await press(page.getByRole('option', { name: 'Rocket' }));
  await press(page.getByRole('option', { name: 'Blue' }));
  expect(told).toEqual([{ icon: 'rocket' }, { icon: 'rocket', color: 'blue' }]);
});

test('a place that was reset gets no icon back by a colour that is picked before it is stored', async () => {
  const told: (Mark | null)[] = [];
  // Never resolved, so the change stays under way to the end of the test and the `mark` prop still
  // says "hammer".
  const stored = Promise.withResolvers<void>();
  const change = (mark: Mark | null) => {
    told.push(mark);
    return stored.promise;
  };
  mount(<MarkButton mark={{ icon: 'hammer' }} fallback={HashIcon} onChange={change} />);
  await press(page.getByRole('button'));
  // By keys, since a pointer may miss what is still opening.
  (await page.getByRole('button', { name: 'Reset icon and color' }).findElement()).focus();
  await pressKeys('Enter');
  // The dialog has to be gone before the next Enter, which is meant for the button that opens it
  // again.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await pressKeys('Enter');
  await expect.poll(() => focused()?.ariaLabel).toBe('Search icons');
  await pressKeys('Tab', 'Tab', 'ArrowRight', 'ArrowRight', 'Enter');
  // The colour comes without an icon: the reset counts, not the old "hammer" in the props.
  expect(told).toEqual([null, { color: 'red' }]);
});

test('the chosen icon is taken back by choosing it again', async () => {
  const told = await openPicker({ icon: 'hammer' });
  // Tab goes from the field to the chosen icon, not to the first in the grid.
  await pressKeys('Tab', 'Enter');
  expect(told).toEqual([null]);
});

test('what nobody drew is said, and the keys then do nothing', async () => {
  const told = await openPicker();
  // The spaces around it show that the message quotes the trimmed query.
  await type(' qqq ');
  await expect.element(page.getByText('No icons match “qqq”')).toBeVisible();
  await pressKeys('ArrowDown', 'Enter');
  // Nothing was picked, and the focus never left the field.
  expect([told, focused()?.ariaLabel]).toEqual([[], 'Search icons']);
});

test.each(['light', 'dark'])('everybody can use it in the %s theme', async (theme) => {
  document.documentElement.style.colorScheme = theme;
  // Starts with both an icon and a colour, so the selected look of each is examined too.
  await openPicker({ icon: 'hammer', color: 'amber' });
  expect(await faults(page.getByRole('dialog').element())).toEqual([]);
});
