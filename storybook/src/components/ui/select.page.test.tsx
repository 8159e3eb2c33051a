/*
 * Tests the select through its trigger and its options, as people use it. One test follows a
 * controlled value from the empty text to a choice, the other opens a list of a thousand options
 * given as data.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectItems,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Keeps the value in state and notes each report in `told`. The options hold an icon beside their
 * text, so their children aren't plain strings and the label has to be gathered from them.
 */
function Muting({ told }: { told: string[] }) {
  const [value, setValue] = useState('');
  return (
    <Select
      value={value}
      onValueChange={(next) => {
        told.push(next);
        setValue(next);
      }}
    >
      <SelectTrigger aria-label="Mute for">
        <SelectValue placeholder="Not muted" />
      </SelectTrigger>
      <SelectContent>
        <SelectGroup>
          <SelectLabel>A while</SelectLabel>
          {[1, 8].map((hours) => (
            <SelectItem key={hours} value={`${hours}`}>
              <i aria-hidden="true" />
              {`${hours} hours`}
            </SelectItem>
          ))}
        </SelectGroup>
      </SelectContent>
    </Select>
  );
}

// The placeholder shows for `''`, which proves that it counts as no choice. Afterwards the trigger
// must show "8 hours" and not the bare value "8".
test('no choice is the empty text, and a closed select knows the labels of its items', async () => {
  const told: string[] = [];
  mount(<Muting told={told} />);
  const select = page.getByRole('combobox', { name: 'Mute for' });
  await expect.element(select).toHaveTextContent('Not muted');
  await press(select);
  await press(page.getByRole('option', { name: '8 hours' }));
  await expect.element(select).toHaveTextContent('8 hours');
  // Exactly one report, and the value in it is a string.
  expect(told).toEqual(['8']);
});

test('of a thousand options those in view are drawn, and each can be reached', async () => {
  const people = Array.from({ length: 1_000 }, (_, index) => ({
    value: `p${index}`,
    label: `Person ${index}`,
  }));
  // The same array goes to the select and to its list: the first finds labels by it, the second
  // draws the rows.
  mount(
    <Select items={people}>
      <SelectTrigger aria-label="New owner">
        <SelectValue />
      </SelectTrigger>
      <SelectContent position="popper">
        <SelectItems items={people} />
      </SelectContent>
    </Select>,
  );
  const select = page.getByRole('combobox', { name: 'New owner' });
  await press(select);
  await expect.element(page.getByRole('option', { name: 'Person 0' })).toBeVisible();
  // The bound is loose on purpose: how many rows are drawn depends on the height of the window.
  expect(page.getByRole('option').elements().length).toBeLessThan(100);
  // End has to reach an option that isn't drawn yet, the last of the thousand, with index 999.
  await pressKeys('End', 'Enter');
  await expect.element(select).toHaveTextContent('Person 999');
});
