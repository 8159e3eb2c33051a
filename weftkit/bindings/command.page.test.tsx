/*
 * Drives the command palette in a browser page through typing, pressing and hovering, and reads
 * back what the document shows. Most tests mount the small palette below or a tree of their own,
 * act on the combobox field, then compare the options on show, the option named by
 * `aria-activedescendant` and the calls that handlers received. One test renders nothing and talks
 * to the core component directly. The locators search the whole page, so they count on one palette
 * being mounted at a time.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandGroupLabel,
  CommandInput,
  CommandItem,
  CommandItemText,
  CommandList,
  type CommandProps,
  CommandSeparator,
} from '#weftkit/bindings/command.tsx';
import { Dialog, DialogContent, DialogTrigger } from '#weftkit/bindings/dialog.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { command } from '#weftkit/core/components/command/command.ts';
import type { CommandData } from '#weftkit/core/components/command/command-data.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { holdKey, hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * The letters matter to the tests: "ap" begins Apple and Apricot and sits inside Grape, while Pear
 * has both letters in the wrong order and Banana has no "p".
 */
const fruits: CommandData = ['Apple', 'Apricot', 'Banana', 'Grape', 'Pear'];

const Palette = (props: CommandProps) => (
  <Command {...props}>
    <CommandInput aria-label="Command" />
    <CommandList />
    <CommandEmpty>Nothing</CommandEmpty>
  </Command>
);

const field = () => page.getByRole('combobox');
const shown = () =>
  page
    .getByRole('option')
    .elements()
    .map((option) => option.textContent);
/** The command that a screen reader is led to. */
const active = () =>
  document.getElementById(field().element().getAttribute('aria-activedescendant') ?? '')
    ?.textContent;
/**
 * Keeps the first argument of each call, the command's value. The second one carries details such
 * as the reason.
 */
const ran = (onAction: ReturnType<typeof vi.fn>) => onAction.mock.calls.map(([value]) => value);

test('typing filters, ranks, marks and highlights the best', async () => {
  const onAction = vi.fn();
  const { container } = mount(
    <Command items={fruits} onAction={onAction}>
      <label htmlFor="fruit">Fruit</label>
      <CommandInput id="fruit" />
      <CommandList />
    </Command>,
  );
  await press(field());
  expect(active()).toBe('Apple');
  await type('ap');
  expect(shown()).toEqual(['Apple', 'Apricot', 'Grape']);
  expect(find(container, '[role=option]:last-child').innerHTML).toContain('<mark>ap</mark>');

  // From Apple, three steps down pass Apricot and Grape and leave the end of the list, and the
  // step up comes back to Grape. If the list stopped at its end, the step up would lead to
  // Apricot.
  await pressKeys('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowUp');
  expect(active()).toBe('Grape');
  // The field now holds "apr", which Grape does not answer, so the highlight has to leave the
  // command that the arrows chose.
  await type('r');
  expect(active()).toBe('Apricot');
  await pressKeys('Enter');
  // Enter has already run the command once. That the option can still be pressed, and the focus is
  // in the field afterwards, shows that running a command leaves the palette in use.
  await press(page.getByRole('option', { name: 'Apricot' }));
  expect(ran(onAction)).toEqual(['Apricot', 'Apricot']);
  expect(focused()).toBe(field().element());

  expect(await heard(field().element())).toMatchObject({ role: 'combobox', name: 'Fruit' });
  expect(await heard(page.getByRole('listbox').element())).toMatchObject({ name: 'Fruit' });
  expect(await faults(container)).toEqual([]);
});

test('commands that are children hide, and their groups and lines with them', async () => {
  const onSelect = vi.fn();
  mount(
    <Command filter="contains">
      <CommandInput aria-label="Fruit" />
      <CommandList>
        <CommandGroup>
          <CommandGroupLabel>Soft</CommandGroupLabel>
          <CommandItem value="1">Plum</CommandItem>
          <CommandItem value="2" disabled>
            Peach
          </CommandItem>
        </CommandGroup>
        <CommandSeparator />
        <CommandItem value="3" keywords={['berry']} onSelect={onSelect}>
          Currant
        </CommandItem>
      </CommandList>
      <CommandEmpty>Nothing</CommandEmpty>
    </Command>,
  );
  // Looks at the `hidden` attribute of each element itself, not of its ancestors. An option left
  // unhidden inside a hidden group would therefore still be listed. The roles come in document
  // order, with `none` for the separator.
  const visible = () =>
    Array.from(document.querySelectorAll('[data-slot^=command-]:not([hidden])'))
      .filter((element) => element.matches('[role=option], [role=group], [role=none]'))
      .map((element) => element.getAttribute('role'));
  expect(await heard(page.getByRole('group').element())).toMatchObject({ name: 'Soft' });
  expect(visible()).toEqual(['group', 'option', 'option', 'none', 'option']);

  await press(field());
  // Only the keyword of Currant contains this. Both commands of the group go, so the group goes
  // too, and the separator has nothing left to divide.
  await type('berry');
  expect(visible()).toEqual(['option']);
  await pressKeys('Enter');
  expect(onSelect).toHaveBeenCalledOnce();
  // Selects the whole text from its end and deletes it, so that the next letter starts a new
  // query.
  await pressKeys('End', 'Shift+Home', 'Backspace');
  await type('p');
  expect(visible()).toEqual(['group', 'option', 'option']);
  expect(active()).toBe('Plum');
  await type('x');
  expect(visible()).toEqual([]);
  await expect.element(page.getByText('Nothing')).toBeVisible();
});

test('the highlight stays with its command while others come and go', async () => {
  // Pairs of the highlighted key and the reason for the move, in the order they were reported.
  const moves: [string | null, string][] = [];
  const list = (items: CommandData) => (
    <Palette items={items} onValueChange={(key, { reason }) => moves.push([key, reason])} />
  );
  const { update } = mount(list(fruits));
  await expect.poll(active).toBe('Apple');
  await hover(page.getByRole('option', { name: 'Banana' }));
  // Fig pushes Banana one place down. The highlight follows the command and not the position, so
  // this update adds no entry to `moves`. The next one takes Banana away, and the highlight falls
  // to Fig, the first that is left.
  update(list(['Fig', ...fruits]));
  update(list(['Fig', 'Grape']));
  await expect.poll(active).toBe('Fig');
  expect(moves).toEqual([
    ['Apple', 'imperative'],
    ['Banana', 'item-hover'],
    ['Fig', 'item-removed'],
  ]);
});

function ShortQuery() {
  const [query, setQuery] = useState('');
  return (
    <Palette items={fruits} query={query} onQueryChange={(next) => setQuery(next.slice(0, 2))} />
  );
}

test('an owner who holds the query decides what the list shows', async () => {
  mount(<ShortQuery />);
  await press(field());
  // After "gr", each further letter is offered to the owner and cut off again: "gra" becomes "gr",
  // then "grp" becomes "gr". The list has to follow what the owner kept, not what was typed.
  await type('grape');
  expect(field().element()).toHaveValue('gr');
  expect(shown()).toEqual(['Grape']);
  expect(active()).toBe('Grape');
});

test('the highlight answers a query that its owner is yet to give', async () => {
  const list = command({ id: 'fruit', items: fruits, query: '' });
  const highlighted = () => list.get().highlighted;
  // The options still say that the query is empty. The highlight moves ahead to what "gr" will
  // find, before the owner has passed that query on.
  list.api.internal.settleFor('gr');
  expect(highlighted()).toBe('Grape');
  list.setOptions({ items: fruits, query: 'gr' });
  // Lets work that was queued as a microtask run first, so that a late correction of the highlight
  // would be noticed.
  await Promise.resolve();
  expect(highlighted()).toBe('Grape');
  list.setOptions({ items: fruits, query: 'ba' });
  expect(highlighted()).toBe('Banana');
});

/** For hosts that render nothing, the text is written for them. */
const WrittenText = () => usePart(command, 'item-text', { id: 'bar', text: 'Bar', write: true });

test('a text may write its matches itself, and is plain when it is left', async () => {
  const { container, unmount } = mount(
    <Command filter="contains">
      <CommandInput aria-label="Place" />
      <CommandList>
        <CommandItem value="bar">
          <WrittenText />
        </CommandItem>
        <CommandItem value="car">
          <CommandItemText>Car</CommandItemText>
        </CommandItem>
      </CommandList>
    </Command>,
  );
  // Collected while mounted, because the container no longer holds these elements after `unmount`,
  // and the last check reads one of them.
  const texts = Array.from(container.querySelectorAll('[data-slot=command-item-text]'));
  const html = () => texts.map(({ innerHTML }) => innerHTML);
  await press(field());
  // Capitals find lower-case text, and the marks keep the letters as the text has them.
  await type('AR');
  expect(html()).toEqual(['B<mark>ar</mark>', 'C<mark>ar</mark>']);
  unmount();
  expect(html()[0]).toBe('Bar');
});

/**
 * A plain string is both key and label. An entry with `items` leads to a page of its own, and
 * "Hang up" lies on such a page, out of sight at the start.
 */
const pages: CommandData = [
  'Search',
  { value: 'theme', label: 'Theme', items: ['Dark', 'Light'] },
  { value: 'mute', label: 'Mute', shortcut: 'mod+m' },
  { value: 'call', label: 'Call', items: [{ value: 'hang', label: 'Hang up', shortcut: 'mod+h' }] },
];

test('commands may lead to pages, and Backspace back', async () => {
  const onAction = vi.fn();
  const onPagesChange = vi.fn();
  mount(
    <Palette
      items={pages}
      emptyItems={['Search']}
      onAction={onAction}
      onPagesChange={onPagesChange}
    />,
  );
  await press(field());
  // An empty field at the top shows `emptyItems` in place of the four commands. On the page of
  // Theme the field is empty as well, yet its own items are shown.
  expect(shown()).toEqual(['Search']);
  await type('the');
  await pressKeys('Enter');
  await expect.poll(shown).toEqual(['Dark', 'Light']);
  expect(field().element()).toHaveValue('');
  expect(active()).toBe('Dark');
  await type('li');
  await pressKeys('Enter');
  // Enter on Theme opened its page and was not reported as an action, so Light is the only value
  // here.
  expect(ran(onAction)).toEqual(['Light']);

  // Held down to empty the field, it stays on the page.
  const release = await holdKey('Backspace', 10);
  await release();
  expect(shown()).toEqual(['Dark', 'Light']);
  // A fresh press in a field that is already empty goes back one page. The path reported then is
  // the empty one, which stands for the top.
  await pressKeys('Backspace');
  await expect.poll(shown).toEqual(['Search']);
  expect(onPagesChange.mock.calls.map(([path]) => path)).toEqual([['theme'], []]);
});

test('shortcuts run commands of all pages', async () => {
  const onAction = vi.fn();
  mount(<Palette items={pages} onAction={onAction} />);
  expect(page.getByRole('option', { name: 'Mute' }).element().textContent).toContain('Ctrl+M');
  // The field was never pressed, and "hang" belongs to a page that is not open. Neither keeps a
  // shortcut from running its command.
  await pressKeys('Control+m', 'Control+h');
  expect(ran(onAction)).toEqual(['mute', 'hang']);
  expect(onAction.mock.lastCall?.[1]).toMatchObject({ reason: 'shortcut' });
});

test('in a dialog, Escape empties the field before it closes', async () => {
  mount(
    <Dialog>
      <DialogTrigger>Open</DialogTrigger>
      <DialogContent aria-label="Commands">
        <Palette items={fruits} />
      </DialogContent>
    </Dialog>,
  );
  await press(page.getByRole('button', { name: 'Open' }));
  await expect.poll(focused).toBe(field().element());
  await type('gr');
  // The first Escape is used up by the text in the field, and the dialog stays. The second finds
  // the field empty and closes the dialog, which takes the combobox out of the page.
  await pressKeys('Escape');
  expect(field().element()).toHaveValue('');
  expect(active()).toBe('Apple');
  await pressKeys('Escape');
  await expect.poll(() => field().elements()).toEqual([]);
});

/** Somebody else has the field, and with it the keys. */
function Suggestions({ onSelect }: { onSelect: () => void }) {
  const [value, setValue] = useState<string | null>('b');
  return (
    <Command value={value} onValueChange={setValue} filter={false}>
      <CommandList aria-label="Suggestions">
        {['a', 'b', 'c'].map((name) => (
          <CommandItem key={name} value={name} onSelect={onSelect}>
            {name}
          </CommandItem>
        ))}
      </CommandList>
      <button type="button" onClick={() => setValue('c')}>
        Next
      </button>
    </Command>
  );
}

test('without a field, the owner hands the highlight in', async () => {
  const onSelect = vi.fn();
  const { container } = mount(<Suggestions onSelect={onSelect} />);
  // There is no field to carry `aria-activedescendant`, so the highlight is read from the option
  // itself.
  const highlighted = () => container.querySelector('[data-highlighted]')?.textContent;
  await expect.poll(highlighted).toBe('b');
  await press(page.getByRole('button', { name: 'Next' }));
  expect(highlighted()).toBe('c');
  // Hovering reports the key to the owner through `onValueChange`, and the highlight shows once
  // the owner hands it back as `value`.
  await hover(page.getByRole('option', { name: 'a' }));
  expect(highlighted()).toBe('a');
  await press(page.getByRole('option', { name: 'a' }));
  expect(onSelect).toHaveBeenCalledOnce();
  expect(await faults(container)).toEqual([]);
});

test('a palette that went leaves nothing behind', async () => {
  // A first round before the count, so that what is set up once and kept for the page is not taken
  // for a leftover.
  mount(<Palette items={pages} />).unmount();
  const left = countLeftovers();
  mount(<Palette items={pages} />).unmount();
  await Promise.resolve();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});
