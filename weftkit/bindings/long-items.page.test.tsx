/*
 * Checks lists with far more options than are drawn: a combobox, a listbox, a select and a command
 * palette. The tests move by keys, wheel, typing or press, then ask whether the option in question
 * lies in view (`isInView`) and whether the drawn rows leave blank space (`gap`). Many results are
 * polled, because scrolling and drawing may settle only after the gesture has returned.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import {
  Combobox,
  ComboboxContent,
  ComboboxInput,
  ComboboxItems,
  ComboboxList,
} from '#weftkit/bindings/combobox.tsx';
import { Command, CommandInput, CommandList } from '#weftkit/bindings/command.tsx';
import { Listbox } from '#weftkit/bindings/listbox.tsx';
import { Select, SelectContent, SelectTrigger } from '#weftkit/bindings/select.tsx';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { press, pressKeys, turnWheel, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { focused, heard } from '#weftkit/testing/questions.ts';

const nameOf = (index: number) => `Person ${index}`;
/**
 * `to` is left out, so the two teams hold Person 0 to 699 and Person 700 to 1499: 1500 options
 * without a double.
 */
const team = (name: string, from: number, to: number): ListData[number] => ({
  type: 'group',
  label: name,
  items: Array.from({ length: to - from }, (_, index) => nameOf(from + index)),
});
const people: ListData = [team('Core', 0, 700), { type: 'separator' }, team('Guests', 700, 1500)];
const scrolls = { height: 300, overflow: 'auto' };

const options = () => page.getByRole('option').elements();
/**
 * Without `exact`, `Person 3` would also match `Person 30`, and there would be no single element
 * to return.
 */
const option = (name: string) => page.getByRole('option', { name, exact: true }).element();
const listOf = (element: Element) => element.closest<HTMLElement>('[role=listbox]') as HTMLElement;

/** Whether an element lies in the view of its list, also as to what covers it. */
function isInView(element: Element) {
  const { top, bottom } = element.getBoundingClientRect();
  const around = listOf(element).getBoundingClientRect();
  // One pixel of slack at each edge allows for fractional positions.
  return top >= around.top - 1 && bottom <= around.bottom + 1;
}

/** The part of the view that no row covers, in pixels. */
function gap(list: HTMLElement) {
  const view = list.getBoundingClientRect();
  // Options, group labels and separators count as rows. The wrappers that place them have
  // `role="none"` too, but no `aria-hidden`, so an empty wrapper doesn't pass for a drawn row.
  const drawn = list.querySelectorAll(
    '[role=option], [data-slot$=group-label], [role=none][aria-hidden]',
  );
  // A label that is hidden to name its group has no height and drops out here, as do rows wholly
  // outside the view.
  const boxes = Array.from(drawn, (row) => row.getBoundingClientRect())
    .filter(({ height, bottom, top }) => height && bottom > view.top && top < view.bottom)
    .sort((a, b) => a.top - b.top);
  // Sweeps downwards, with `end` as the lowest edge covered so far. In a view from 0 to 300 with
  // rows at 0–100 and 140–300, the second row adds 140 - 100 - 1 = 39. Each seam is forgiven one
  // pixel, and the maximum keeps `end` from moving up where rows overlap.
  let end = view.top;
  let missing = 0;
  for (const { top, bottom } of boxes) {
    missing += Math.max(0, top - end - 1);
    end = Math.max(end, bottom);
  }
  // Adds the space below the last row. With no rows at all, nearly the whole view counts as
  // missing.
  return missing + Math.max(0, view.bottom - end - 1);
}

test('of many options those near the view are drawn, and each tells its place', async () => {
  mount(
    <Combobox items={people} defaultValue="Person 900">
      <ComboboxInput aria-label="Person" />
      <ComboboxContent>
        <ComboboxList style={scrolls}>
          {({ items }) => (
            <ComboboxItems items={items}>{({ label }) => <b>{label}</b>}</ComboboxItems>
          )}
        </ComboboxList>
      </ComboboxContent>
    </Combobox>,
  );
  const field = page.getByRole('combobox').element() as HTMLInputElement;
  // The focus stays in the input, which names the active option by id. If that option isn't drawn
  // the lookup gives `undefined`, so this also proves that it's in the document.
  const active = () =>
    document.getElementById(field.getAttribute('aria-activedescendant') ?? '')?.textContent;
  field.focus();
  await pressKeys('ArrowDown');
  await expect.poll(active).toBe('Person 0');
  expect(options().length).toBeLessThan(60);
  // The chosen one is there, wherever the list is scrolled to.
  expect(await heard(option('Person 900'))).toMatchObject({ selected: true });
  // Places count from one and leave out labels and separators, so Person 3 is the fourth. The size
  // is that of the whole list, not of what is drawn.
  expect(option('Person 3').getAttribute('aria-posinset')).toBe('4');
  expect(option('Person 3').getAttribute('aria-setsize')).toBe('1500');

  // From the first option, up wraps to the last, which has not been in view so far.
  await pressKeys('ArrowUp');
  await expect.poll(active).toBe('Person 1499');
  expect(isInView(option('Person 1499'))).toBe(true);
  const list = listOf(option('Person 1499'));
  expect(gap(list)).toBe(0);
  expect(await heard(page.getByRole('group', { name: 'Guests' }).element())).toBeDefined();

  for (let turn = 0; turn < 12; turn++) {
    // No polling here: the rows have to be in place as soon as the turn of the wheel is over.
    await turnWheel(list, { y: -2000 });
    expect(gap(list)).toBe(0);
  }
  // It's still highlighted, and so it stays.
  expect(active()).toBe('Person 1499');

  await pressKeys('Control+a');
  await type('149');
  // Names with 149 in them are Person 149, Person 1149 and Person 1490 to 1499, which makes 12.
  await expect.poll(() => options().length).toBe(12);
  // The list was scrolled for the long result, and the short one has to begin at its top.
  expect(list.scrollTop).toBe(0);
});

test('lists whose options have the focus lead it to those that were not drawn', async () => {
  mount(
    <>
      <Listbox aria-label="People" activation="manual" items={people} style={scrolls} />
      <Select items={people} defaultValue="Person 1200">
        <SelectTrigger aria-label="Person" />
        <SelectContent style={scrolls} />
      </Select>
    </>,
  );
  const stops = () => document.querySelectorAll('[role=option][tabindex="0"]').length;
  await expect.poll(stops).toBe(1);
  const list = page.getByRole('listbox').element();
  await turnWheel(list, { y: 9000 });
  await expect.poll(() => list.scrollTop).toBe(9000);
  // The option with the tab stop is now far out of view. It has to stay in the document, or Tab
  // could not enter the list.
  expect(stops()).toBe(1);
  await pressKeys('Tab');
  // PageUp goes ten options back, from 1499 to 1489. Each key leads to an option well away from
  // the last, so it must be drawn before it can take the focus.
  for (const [key, name] of [
    ['End', 'Person 1499'],
    ['PageUp', 'Person 1489'],
    ['Home', 'Person 0'],
  ]) {
    await pressKeys(key ?? '');
    await expect.poll(() => focused()?.textContent).toBe(name);
    expect(isInView(option(name ?? ''))).toBe(true);
    expect(gap(listOf(option(name ?? '')))).toBe(0);
  }

  // A finger opens the list without taking the focus to an option.
  await press(page.getByRole('combobox'), { by: 'touch' });
  await expect.poll(() => isInView(option('Person 1200'))).toBe(true);
  await pressKeys('Escape');
  // Unlike the touch above, this press does move the focus to the chosen option.
  await press(page.getByRole('combobox'));
  await expect.poll(() => focused()?.textContent).toBe('Person 1200');
  expect(isInView(option('Person 1200'))).toBe(true);
  expect(gap(listOf(option('Person 1200')))).toBe(0);
  await pressKeys('Home', 'Enter');
  await expect.element(page.getByRole('combobox')).toHaveTextContent('Person 0');
});

test('the chosen one of many lies over the trigger', async () => {
  mount(
    <Select items={people} defaultValue="Person 1200">
      <div style={{ position: 'absolute', top: 200 }}>
        <SelectTrigger aria-label="Person" />
      </div>
      <SelectContent alignItemWithTrigger style={{ maxHeight: 300, overflow: 'auto' }} />
    </Select>,
  );
  const middle = (element: Element) => {
    const { top, height } = element.getBoundingClientRect();
    return top + height / 2;
  };
  await press(page.getByRole('combobox'));
  await expect.poll(() => focused()?.textContent).toBe('Person 1200');
  // Signed distance between the two centres: a row centred at 212 over a trigger centred at 210
  // gives 2, which is within the bound below.
  const apart = () => middle(option('Person 1200')) - middle(page.getByRole('combobox').element());
  await expect.poll(() => Math.abs(apart())).toBeLessThan(3);
  expect(gap(listOf(option('Person 1200')))).toBe(0);
});

test('a palette ranks thousands of commands, and draws the best', async () => {
  mount(
    <Command items={Array.from({ length: 2000 }, (_, index) => `Command ${index}`)}>
      <CommandInput aria-label="Command" />
      <CommandList style={scrolls} />
    </Command>,
  );
  await press(page.getByRole('combobox'));
  // The best 40 are few enough to be drawn whole, and yet too many for a letter.
  await type('77');
  await expect.poll(() => options()[0]?.textContent).toBe('Command 77');
  expect(options().length).toBeLessThan(30);
  await pressKeys('Backspace', 'Backspace');
  await type('1999');
  await expect
    .poll(() => options().map(({ textContent }) => textContent))
    .toEqual(['Command 1999']);
  // Four Backspaces empty the field and bring back all 2000 commands, of which ArrowUp highlights
  // the last.
  await pressKeys('Backspace', 'Backspace', 'Backspace', 'Backspace', 'ArrowUp');
  await expect
    .poll(() => document.querySelector('[data-highlighted]')?.textContent)
    .toBe('Command 1999');
  expect(isInView(option('Command 1999'))).toBe(true);
});
