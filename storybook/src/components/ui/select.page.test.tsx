import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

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

test('no choice is the empty text, and a closed select knows the labels of its items', async () => {
  const told: string[] = [];
  mount(<Muting told={told} />);
  const select = page.getByRole('combobox', { name: 'Mute for' });
  await expect.element(select).toHaveTextContent('Not muted');
  await select.click();
  await page.getByRole('option', { name: '8 hours' }).click();
  await expect.element(select).toHaveTextContent('8 hours');
  expect(told).toEqual(['8']);
});
