/** Everything that chooses, together: in one form, in a dialog, with a key held down, and still loading. */
import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxList,
  ComboboxTrigger,
} from '#weftkit/bindings/combobox.tsx';
import { Command, CommandEmpty, CommandInput, CommandList } from '#weftkit/bindings/command.tsx';
import { Dialog, DialogContent, DialogTrigger } from '#weftkit/bindings/dialog.tsx';
import { Field, FieldError, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Listbox } from '#weftkit/bindings/listbox.tsx';
import {
  Select,
  SelectContent,
  SelectEmpty,
  SelectInput,
  SelectList,
  SelectStatus,
  SelectTrigger,
} from '#weftkit/bindings/select.tsx';
import { Tabs, TabsList, TabsTab } from '#weftkit/bindings/tabs.tsx';
import { Toggle } from '#weftkit/bindings/toggle.tsx';
import { createAsyncOptions } from '#weftkit/core/foundation/lists/search/async-options.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { hold, holdKey, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Finds the trigger of a select as well as the input of a combobox, since both have this role. It
 * looks anew at each call, so the element must already be there.
 */
const control = (name: string) => page.getByRole('combobox', { name }).element() as HTMLElement;
/**
 * Gives a locator and not an element, so it can be made before the list with the option is open.
 */
const option = (name: string) => page.getByRole('option', { name });
const frame = () => new Promise(requestAnimationFrame);

const cities = [
  { value: 'cgn', label: 'Köln' },
  { value: 'ulm', label: 'Ulm' },
];

/**
 * Mounts one form with four kinds of choosing. `sent` collects the data of each submission,
 * `entries` reads the form as it is now, and `disable` renders it again with the fieldset locked.
 */
function mountTrip() {
  const sent: [string, FormDataEntryValue][][] = [];
  const trip = (disabled: boolean) => (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        sent.push([...new FormData(event.currentTarget)]);
      }}
    >
      <fieldset disabled={disabled}>
        <Field name="city">
          <FieldLabel>City</FieldLabel>
          <Select items={cities} required>
            <SelectTrigger />
          </Select>
          <FieldError>Where to?</FieldError>
        </Field>
        <Field name="days">
          <FieldLabel>Days</FieldLabel>
          <Select items={['Fri', 'Sat', 'Sun']} multiple defaultValue={['Sat']}>
            <SelectTrigger />
          </Select>
        </Field>
        <Field name="food">
          <FieldLabel>Food</FieldLabel>
          <Combobox items={['Fish', 'Vegan']} allowCustomValue>
            <ComboboxInput />
          </Combobox>
        </Field>
        <Field name="seat">
          <FieldLabel>Seat</FieldLabel>
          <Listbox items={['Aisle', 'Window']} defaultValue="Aisle" />
        </Field>
      </fieldset>
      <button type="submit">Book</button>
      <button type="reset">Start over</button>
    </form>
  );
  const { container, update } = mount(trip(false));
  const form = find(container, 'form');
  return { sent, disable: () => update(trip(true)), entries: () => [...new FormData(form)] };
}

/**
 * A select and a combobox without a choice still send an empty string, whereas the list of several
 * sends one entry for each chosen value.
 */
const BEGUN = [
  ['city', ''],
  ['days', 'Sat'],
  ['food', ''],
  ['seat', 'Aisle'],
];
/**
 * `Sat` stays before `Fri` although the items are the other way round: a value chosen later is
 * added at the end.
 */
const FILLED = [
  ['city', 'ulm'],
  ['days', 'Sat'],
  ['days', 'Fri'],
  ['food', 'Soup'],
  ['seat', 'Window'],
];

/**
 * Two ways to get from `BEGUN` to `FILLED`. The keyboard way expects the focus to be on the city
 * already, where the refused submission has put it.
 */
const fill = {
  async keyboard() {
    // One row for each field, left with Tab. End reaches `Ulm` and Enter chooses it; Home reaches
    // `Fri` and Space adds it, after which Escape has to close the list, as a list of several
    // stays open. `Soup` is typed as a custom value, and ArrowDown moves the listbox from `Aisle`
    // to `Window`.
    for (const keys of [
      ['Enter', 'End', 'Enter', 'Tab'],
      ['Enter', 'Home', 'Space', 'Escape', 'Tab'],
      ['S', 'o', 'u', 'p', 'Tab'],
      ['ArrowDown', 'Tab'],
    ]) {
      for (const key of keys) {
        await pressKeys(key);
        // Two frames after each key let a list open or close and the focus move before the next
        // key is sent.
        await frame();
        await frame();
      }
    }
  },
  async mouse() {
    await press(control('City'));
    await press(option('Ulm'));
    await press(control('Days'));
    await press(option('Fri'));
    // Choosing a day leaves the list of several open, so a second press on its trigger closes it.
    await press(control('Days'));
    await press(control('Food'));
    await type('Soup');
    // This press also leaves the food field, and `Soup` has to survive that although it is none of
    // the items.
    await press(option('Window'));
  },
};

test.each(['keyboard', 'mouse'] as const)('a form is filled and sent by %s', async (by) => {
  const { sent, disable, entries } = mountTrip();
  expect(entries()).toEqual(BEGUN);
  // The city is required and still empty, so this attempt must send nothing, move the focus to the
  // city and describe it with the error.
  await press(page.getByRole('button', { name: 'Book' }));
  await expect.poll(focused).toBe(control('City'));
  expect(await heard(control('City'))).toMatchObject({ description: 'Where to?', invalid: true });
  expect(sent).toEqual([]);

  await fill[by]();
  await expect.poll(entries).toEqual(FILLED);
  await press(page.getByRole('button', { name: 'Book' }));
  // Comparing the whole list also proves that the refused attempt wasn't sent later.
  expect(sent).toEqual([FILLED]);
  expect(page.getByText('Where to?').elements()).toEqual([]);

  await press(page.getByRole('button', { name: 'Start over' }));
  await expect.poll(entries).toEqual(BEGUN);
  // The reset has to clear what is shown as well, not just what the form would send.
  expect(control('City').textContent).toBe('');
  expect(control('Food')).toHaveValue('');
  disable();
  // A disabled fieldset takes its controls out of the form data, so nothing is left, not even
  // empty strings.
  await expect.poll(entries).toEqual([]);
  await press(control('City'));
  expect(control('City').ariaExpanded).toBe('false');
});

test('a value that was there before its options gets its label when they come', async () => {
  const both = (items: typeof cities) => (
    <>
      <Select items={items} defaultValue="ulm">
        <SelectTrigger aria-label="From" />
      </Select>
      <Combobox items={items} defaultValue="cgn">
        <ComboboxInput aria-label="To" />
      </Combobox>
    </>
  );
  const { update } = mount(both([]));
  const shown = () => [control('From').textContent, (control('To') as HTMLInputElement).value];
  // As long as no item matches, the bare value is shown in place of a label.
  expect(shown()).toEqual(['ulm', 'cgn']);
  update(both(cities));
  await expect.poll(shown).toEqual(['Ulm', 'Köln']);
});

test('at the lower edge of a dialog, lists open upwards and Escape closes them alone', async () => {
  mount(
    <Dialog>
      <DialogTrigger>Open</DialogTrigger>
      <DialogContent aria-label="Trip" style={{ position: 'fixed', inset: 'auto 0 0 0' }}>
        <Select items={['Fri', 'Sat', 'Sun']} defaultValue="Fri">
          <SelectTrigger aria-label="Day" />
          <SelectContent alignItemWithTrigger />
        </Select>
        <Combobox items={['Fish', 'Vegan']}>
          <ComboboxInput aria-label="Food" />
        </Combobox>
      </DialogContent>
    </Dialog>,
  );
  await press(page.getByRole('button', { name: 'Open' }));
  // The button of the mouse stays down from the trigger to the option, so the choice is made by
  // the release and not by a second press.
  const held = await hold(control('Day'));
  await expect.element(option('Sun')).toBeVisible();
  // `Sun` is the last option, so if its lower edge is above the trigger, the whole list is. The
  // dialog sits at the bottom of the window and leaves no room below.
  const above = option('Sun').element().getBoundingClientRect().bottom;
  expect(above).toBeLessThanOrEqual(control('Day').getBoundingClientRect().top);
  await held.moveTo(option('Sun'));
  await held.release();
  await expect.poll(() => control('Day').textContent).toBe('Sun');

  // Escape must close the list and nothing more. Had the dialog gone with it, the control couldn't
  // be found any longer and the focus check would fail.
  for (const name of ['Day', 'Food']) {
    await press(control(name));
    await expect.poll(() => control(name).ariaExpanded).toBe('true');
    await pressKeys('Escape');
    await expect.poll(() => control(name).ariaExpanded).toBe('false');
    expect(focused()).toBe(control(name));
  }
  // With no list open any more, the same key now belongs to the dialog.
  await pressKeys('Escape');
  await expect.poll(() => page.getByRole('dialog').elements()).toEqual([]);
});

/** Every change that a person could notice, in a form that a held Enter might send. */
function mountHeld(make: (note: () => void) => ReactNode) {
  // Passed to the component as its change handler. Its calls are added to the submissions, so one
  // key press that both chooses and submits counts as two.
  const done = vi.fn();
  const onSubmit = vi.fn((event: { preventDefault(): void }) => event.preventDefault());
  mount(
    <form onSubmit={onSubmit}>
      {make(done)}
      <button type="submit">Send</button>
    </form>,
  );
  // Returns a function that counts anew, so that a test can compare the numbers before and after a
  // key.
  return () => done.mock.calls.length + onSubmit.mock.calls.length;
}

const fruits = ['Apple', 'Fig', 'Pear'];
/**
 * Each entry builds one component that calls `note` when its value changes or its action runs. The
 * lists of several start with everything chosen, so a repeating key would have more than one value
 * to take away.
 */
const held: Record<string, (note: () => void) => ReactNode> = {
  select: (note) => (
    <Select items={fruits} onValueChange={note}>
      <SelectTrigger aria-label="Fruit" />
    </Select>
  ),
  'select of several': (note) => (
    <Select items={fruits} multiple defaultValue={fruits} onValueChange={note}>
      <SelectTrigger aria-label="Fruit" />
    </Select>
  ),
  'select with a search field': (note) => (
    <Select items={fruits} onValueChange={note}>
      <SelectTrigger aria-label="Fruit" />
      <SelectContent>
        <SelectInput aria-label="Search" />
        <SelectList />
      </SelectContent>
    </Select>
  ),
  combobox: (note) => (
    <Combobox items={fruits} autoHighlight="always" onValueChange={note}>
      <ComboboxInput aria-label="Fruit" />
    </Combobox>
  ),
  'combobox of several': (note) => (
    <Combobox items={fruits} multiple defaultValue={fruits} onValueChange={note}>
      <ComboboxInput aria-label="Fruit" />
    </Combobox>
  ),
  'combobox in a popup': (note) => (
    <Combobox items={fruits} autoHighlight="always" onValueChange={note}>
      <ComboboxTrigger>Fruit</ComboboxTrigger>
      <ComboboxContent>
        <ComboboxInput aria-label="Search" />
        <ComboboxList />
      </ComboboxContent>
    </Combobox>
  ),
  // With manual activation, moving to an option and choosing it are separate steps, so the held
  // key is what has to choose.
  listbox: (note) => <Listbox items={fruits} activation="manual" onValueChange={note} />,
  palette: (note) => (
    <Command items={fruits} onAction={note}>
      <CommandInput aria-label="Fruit" />
      <CommandList />
    </Command>
  ),
  toggle: (note) => <Toggle onPressedChange={note}>Fruit</Toggle>,
  tabs: (note) => (
    <Tabs activation="manual" defaultValue="b" onValueChange={note}>
      <TabsList>
        <TabsTab value="a">A</TabsTab>
        <TabsTab value="b">B</TabsTab>
      </TabsList>
    </Tabs>
  ),
};

/**
 * Ten components, three keys and two states make 60 cases.
 */
const presses = Object.keys(held).flatMap((name) =>
  ['Enter', 'Space', 'Backspace'].flatMap((key) =>
    ['closed', 'open'].map((state) => ({ name, key, state })),
  ),
);

test.each(presses)(
  '$key held on a $state $name does one thing at most',
  async ({ name, key, state }) => {
    const make = held[name];
    if (!make) throw new Error(`No component "${name}"`);
    const count = mountHeld(make);
    await frame();
    // The component is the first thing in the form that takes focus, ahead of the submit button.
    await pressKeys('Tab');
    // Open means no more than that ArrowDown was pressed first. A toggle or tabs have no list to
    // open and just get one more key.
    if (state === 'open') {
      await pressKeys('ArrowDown');
      await frame();
      await frame();
    }
    // Counted after the opening, so that a change made by ArrowDown isn't blamed on the held key.
    const before = count();
    const release = await holdKey(key, 30);
    await frame();
    await release();
    await frame();
    // Zero is fine as well, since not every key has a meaning for every component.
    expect(count() - before).toBeLessThanOrEqual(1);
  },
);

type Page = { items: string[]; hasMore: boolean };

/** Somebody else answers, whenever and however they like. */
function Search({
  load,
  onPick,
}: {
  load: (query: string, page: number) => Promise<Page>;
  onPick: (name: string) => void;
}) {
  // The initial function of `useState` creates the options once, so query, pages and running
  // requests outlast each render. It also keeps the first `load`; a different one given later
  // would be ignored.
  const [options] = useState(() =>
    createAsyncOptions<string>((query, { page: number }) => load(query, number), {
      debounce: 0,
      immediate: true,
    }),
  );
  // The effect does nothing but return `cancel` as its cleanup, which runs when the component
  // leaves.
  useEffect(() => options.cancel, [options]);
  const { items, status } = useSyncExternalStore(options.subscribe, options.getState);
  return (
    <Combobox
      items={items}
      status={status}
      filter={false}
      autoHighlight
      onQueryChange={(query) => options.setQuery(query)}
      onLoadMore={options.loadMore}
      onValueChange={(value) => value && onPick(value)}
    >
      <ComboboxInput aria-label="Person" />
      <ComboboxContent>
        <ComboboxList style={{ height: 100, overflow: 'auto' }} />
        <ComboboxEmpty>Nobody</ComboboxEmpty>
      </ComboboxContent>
    </Combobox>
  );
}

test('options that come late, out of order or not at all are never chosen unseen', async () => {
  // Requests that wait for an answer, by query and page: `cl 1` is the second page for `cl`, and
  // the key for an empty query starts with the space.
  const answers = new Map<string, (page: Page | Error) => void>();
  const load = (query: string, number: number) =>
    new Promise<Page>((resolve, reject) => {
      answers.set(`${query} ${number}`, (given) =>
        given instanceof Error ? reject(given) : resolve(given),
      );
    });
  // Waits until the request has been made, then settles it. The key is removed afterwards, so that
  // the same query can be asked again and waited for later in the test.
  const answer = async (to: string, given: string[] | Error, hasMore = false) => {
    await expect.poll(() => answers.has(to)).toBe(true);
    answers.get(to)?.(given instanceof Error ? given : { items: given, hasMore });
    answers.delete(to);
    await frame();
  };
  const onPick = vi.fn();
  mount(<Search load={load} onPick={onPick} />);
  const seen = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent);
  const isEmpty = () => page.getByText('Nobody').elements().length > 0;
  control('Person').focus();
  // Nothing has been typed yet; `immediate` asks for the empty query by itself.
  await answer(' 0', ['Ana', 'Ben']);

  await type('c');
  await type('l');
  await answer('cl 0', ['Cleo', 'Clara']);
  await expect.poll(seen).toEqual(['Cleo', 'Clara']);
  // An answer to what was typed before comes too late.
  if (answers.has('c 0')) await answer('c 0', ['Carl']);
  expect(seen()).toEqual(['Cleo', 'Clara']);

  await type('o');
  // A failed search hasn't found out that there is nobody, so the text for an empty result must
  // stay away.
  await answer('clo 0', new Error('Offline'));
  expect(isEmpty()).toBe(false);
  // Back to `cl`, whose earlier answer was used up, so the test waits for a new request.
  await pressKeys('Backspace');
  // Twenty names are far more than fit into a list 100 pixels high, so its end is out of sight at
  // first.
  const names = Array.from({ length: 20 }, (_, index) => `Clara ${index}`);
  await answer('cl 0', names, true);
  // Going up from the top leads to the end of the list, where the next page is wanted.
  await pressKeys('ArrowUp');
  await answer('cl 1', new Error('Offline'));
  // The failure of a further page must not take away the options that are already there.
  expect(seen()).toEqual(names);
  // The page that failed comes at the next try.
  await pressKeys('ArrowUp', 'ArrowDown');
  await answer('cl 1', ['Clemens']);
  await expect.poll(() => seen().at(-1)).toBe('Clemens');

  await type('x');
  // The request for `clx` is on its way but unanswered, so Enter now meets options that belong to
  // an older query or none.
  await expect.poll(() => answers.has('clx 0')).toBe(true);
  const before = seen();
  await pressKeys('Enter');
  // Enter may choose nothing, in which case the loop has nothing to check, or something that was
  // on the screen at that moment.
  for (const [name] of onPick.mock.calls) expect(before).toContain(name);
  // The late answer must not be taken for the Enter that was pressed before it came.
  await answer('clx 0', ['Unseen']);
  expect(onPick.mock.calls.flat()).not.toContain('Unseen');
});

test('a list that closed before its next page came asks for it again', async () => {
  // Never supplies more items, so the list keeps waiting for its next page.
  const onLoadMore = vi.fn();
  mount(
    <Select items={['Ana', 'Ben']} onLoadMore={onLoadMore}>
      <SelectTrigger aria-label="Person" />
      <SelectContent />
    </Select>,
  );
  control('Person').focus();
  // Each round opens the list and reaches its end twice, yet asks once, as the first request is
  // still open. Closing forgets that request, so the second round brings the count to two.
  for (const asked of [1, 2]) {
    await pressKeys('Enter');
    await expect.element(page.getByRole('listbox')).toBeVisible();
    await pressKeys('End', 'Home', 'End');
    expect(onLoadMore).toHaveBeenCalledTimes(asked);
    await pressKeys('Escape');
    // The next Enter has to open a new list, so the old one must be gone first.
    await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  }
});

/**
 * Puts a select, a combobox and a command palette on one page in the same state. The first two are
 * open from the start and the palette has no popup.
 */
const searched = (status: string, items: string[]) => (
  <main>
    <h1>Page</h1>
    <Select items={items} status={status} defaultOpen>
      <SelectTrigger aria-label="Fruit" />
      <SelectContent>
        <SelectInput aria-label="Search" />
        <SelectList />
        <SelectEmpty>Nothing</SelectEmpty>
        <SelectStatus>{({ status: now }) => now}</SelectStatus>
      </SelectContent>
    </Select>
    <Combobox items={items} status={status} defaultOpen>
      <ComboboxInput aria-label="Person" />
    </Combobox>
    <Command items={items} status={status}>
      <CommandInput aria-label="Command" />
      <CommandList />
      <CommandEmpty>Nothing</CommandEmpty>
    </Command>
  </main>
);

test.each([
  { status: 'loading', items: [] },
  { status: 'loading', items: fruits },
  { status: 'idle', items: [] },
  { status: 'idle', items: fruits },
  { status: 'error', items: [] },
])('nothing keeps anybody out of lists that are $status with $items', async ({ status, items }) => {
  const { container } = mount(searched(status, items));
  // Two popups belong to the select and the combobox; the third listbox is the one of the palette,
  // which lies in the page itself. Every listbox has to exist even without items, and waiting for
  // them keeps the check for faults from looking at a page that is half open.
  await expect.poll(() => container.querySelectorAll(':popover-open').length).toBe(2);
  await expect.poll(() => container.querySelectorAll('[role=listbox]').length).toBe(3);
  expect(await faults(container)).toEqual([]);
});
