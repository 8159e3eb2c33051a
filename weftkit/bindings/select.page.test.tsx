/*
 * Tests the select in a real browser, with presses and keys, and reads the results from roles,
 * text and focus. Most tests mount the same small select of fruits with a button after it, act on
 * it, and compare the trigger's text with whether the list is open. Focus and layout may settle a
 * little after an action, so such expectations are polled instead of read once. The later tests
 * cover searching, autofill, alignment, changing options and owners who refuse a change.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  Select,
  SelectClear,
  SelectContent,
  SelectEmpty,
  SelectGroup,
  SelectGroupLabel,
  SelectInput,
  SelectItem,
  SelectItemIndicator,
  SelectItemText,
  SelectLabel,
  SelectList,
  type SelectProps,
  SelectTrigger,
  SelectValue,
} from '#weftkit/bindings/select.tsx';
import { hold, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

const fruits = ['Apple', 'Banana', 'Cherry', 'Date'];

/**
 * The button behind the select gives Tab somewhere to go. The props come last, so a test can
 * replace the items or the placeholder.
 */
const Fruits = (props: SelectProps) => (
  <Select placeholder="Fruit" items={fruits} {...props}>
    <SelectTrigger aria-label="Fruit" />
    <button type="button">After</button>
  </Select>
);

/**
 * Looked up anew at each call, so no test holds on to an element that an update has replaced.
 */
const trigger = () => page.getByRole('combobox', { name: 'Fruit' }).element() as HTMLElement;
const shown = () => trigger().textContent;
const isOpen = () => trigger().ariaExpanded === 'true';
const option = (name: string) => page.getByRole('option', { name });
/**
 * Gives `undefined` when nothing is highlighted, which is what the table of keys expects of a
 * closed list.
 */
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent;
/**
 * Keeps the value and the reason of each call and drops the other details, so that whole histories
 * compare as plain pairs.
 */
const told = (listener: ReturnType<typeof vi.fn>) =>
  listener.mock.calls.map(([value, { reason }]) => [value, reason]);

test('a select with items lists them, and shows what is chosen', async () => {
  const onValueChange = vi.fn();
  mount(<Fruits onValueChange={onValueChange} />);
  expect(shown()).toBe('Fruit');
  await press(trigger());
  // The list has to be there before an option in it can be pressed.
  await expect.element(option('Date')).toBeVisible();
  await press(option('Cherry'));
  expect([shown(), isOpen()]).toEqual(['Cherry', false]);
  expect(told(onValueChange)).toEqual([['Cherry', 'item-press']]);
  await expect.poll(focused).toBe(trigger());
});

test.each<{
  name: string;
  props?: SelectProps;
  keys: string[];
  /**
   * The trigger's text, and whether the list is open once the last key has been handled.
   */
  is: [string, boolean];
  /**
   * The highlighted option; left out where the list ends up closed, and then none may be
   * highlighted.
   */
  at?: string;
}>([
  { name: 'opens by Enter', keys: ['Enter'], is: ['Fruit', true], at: 'Apple' },
  { name: 'opens by Space', keys: ['Space'], is: ['Fruit', true], at: 'Apple' },
  { name: 'opens at its end', keys: ['End'], is: ['Fruit', true], at: 'Date' },
  {
    name: 'opens at what is chosen',
    props: { defaultValue: 'Cherry' },
    keys: ['ArrowUp'],
    is: ['Cherry', true],
    at: 'Cherry',
  },
  { name: 'chooses by Enter', keys: ['Enter', 'ArrowDown', 'Enter'], is: ['Banana', false] },
  { name: 'chooses by Space', keys: ['Enter', 'End', 'Space'], is: ['Date', false] },
  { name: 'goes round', keys: ['Enter', 'ArrowUp'], is: ['Fruit', true], at: 'Date' },
  { name: 'goes all the way', keys: ['Enter', 'PageDown'], is: ['Fruit', true], at: 'Date' },
  { name: 'finds by typing', keys: ['Enter', 'c'], is: ['Fruit', true], at: 'Cherry' },
  { name: 'leaves by Escape', keys: ['Enter', 'End', 'Escape'], is: ['Fruit', false] },
  {
    name: 'chooses by Alt and the arrow up',
    keys: ['Enter', 'End', 'Alt+ArrowUp'],
    is: ['Date', false],
  },
  {
    name: 'takes letters while closed',
    props: { defaultValue: 'Apple' },
    keys: ['c'],
    is: ['Cherry', false],
  },
  {
    name: 'of several takes no letters',
    props: { multiple: true, defaultValue: ['Apple'] },
    keys: ['c'],
    is: ['Apple', false],
  },
  {
    name: 'of several stays open',
    props: { multiple: true },
    keys: ['Enter', 'Enter', 'End', 'Space', 'Home', 'Enter'],
    is: ['Date', true],
    at: 'Apple',
  },
  {
    name: 'that is read-only changes nothing',
    props: { readOnly: true, defaultValue: 'Apple' },
    keys: ['Enter', 'End', 'Enter'],
    is: ['Apple', true],
    at: 'Date',
  },
])('by keyboard alone, a select $name', async ({ props, keys, is, at }) => {
  // In the row that stays open, Enter opens at Apple and a second Enter chooses it. End and Space
  // add Date, then Home and Enter take Apple out again, so Date alone is shown while Apple is
  // highlighted.
  mount(<Fruits {...props} />);
  await pressKeys('Tab');
  for (const key of keys) {
    await pressKeys(key);
    // Whoever types is slower than the frame in which the list opens.
    await expect.poll(() => !isOpen() || focused() !== trigger()).toBe(true);
  }
  expect([shown(), isOpen()]).toEqual(is);
  expect(highlighted()).toBe(at);
  if (!is[1]) await expect.poll(focused).toBe(trigger());
});

test('Tab closes the list and goes on from the trigger', async () => {
  mount(<Fruits />);
  await pressKeys('Tab', 'Enter');
  // A Tab sent while the trigger still had the focus would say nothing about leaving from an
  // option.
  await expect.poll(() => focused()?.role).toBe('option');
  await pressKeys('Tab');
  await expect.poll(() => focused()?.textContent).toBe('After');
  expect(isOpen()).toBe(false);
});

test('a press may go on to an option, a click leaves the list open, a second one closes it', async () => {
  mount(<Fruits />);
  // The pointer stays down while the list opens, so letting go over Banana chooses it within a
  // single gesture.
  const held = await hold(trigger());
  await expect.element(option('Banana')).toBeVisible();
  await held.moveTo(option('Banana'));
  await held.release();
  await expect.poll(() => [shown(), isOpen()]).toEqual(['Banana', false]);

  // Here the pointer goes down and up on the trigger itself, so the release must neither choose
  // nor close.
  await press(trigger());
  expect(isOpen()).toBe(true);
  await press(trigger());
  expect(isOpen()).toBe(false);
});

test('what was written as children shows before the list ever opened', async () => {
  mount(
    <Select defaultValue="c" multiple={false}>
      <SelectLabel>Fruit</SelectLabel>
      <SelectTrigger />
      <SelectContent>
        <SelectGroup>
          <SelectGroupLabel>Red</SelectGroupLabel>
          <SelectItem value="c">
            <SelectItemText>Cherry</SelectItemText>
            <SelectItemIndicator>✓</SelectItemIndicator>
          </SelectItem>
          <SelectItem value="g" disabled>
            Grape
          </SelectItem>
        </SelectGroup>
      </SelectContent>
      <SelectClear>Clear</SelectClear>
    </Select>,
  );
  // The tick stands outside the item's text, so it doesn't show up in the trigger.
  expect(shown()).toBe('Cherry');
  await pressKeys('Tab', 'Enter');
  await expect.element(page.getByRole('group', { name: 'Red' })).toBeVisible();
  // The label names the list as well as the trigger.
  expect(await heard(page.getByRole('listbox').element())).toMatchObject({ name: 'Fruit' });
  expect(await heard(option('Grape').element())).toMatchObject({ disabled: true });
  await press(option('Grape'));
  // A press on a disabled option neither chooses it nor closes the list.
  expect(isOpen()).toBe(true);
  await pressKeys('Escape');
  await press(page.getByRole('button', { name: 'Clear' }));
  // This select has no placeholder, so without a choice its trigger is empty.
  expect(shown()).toBe('');
  // With nothing left to clear, the button is gone, and the focus it had must go somewhere useful:
  // to the trigger.
  expect(page.getByRole('button', { name: 'Clear' }).elements()).toEqual([]);
  expect(focused()).toBe(trigger());
});

test('a list with a field is searched, and keeps the focus there', async () => {
  const { container } = mount(
    <Select items={['Apple', 'Grape', 'Pear']}>
      <SelectTrigger aria-label="Fruit" />
      <SelectContent>
        <SelectInput aria-label="Search" />
        <SelectList />
        <SelectEmpty>No fruit</SelectEmpty>
      </SelectContent>
    </Select>,
  );
  await pressKeys('Tab', 'Enter');
  const field = page.getByRole('combobox', { name: 'Search' });
  await expect.poll(focused).toBe(field.element());
  await type('ap');
  // "ap" is found inside Apple and Grape, but not in Pear.
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  expect(highlighted()).toBe('Apple');
  await pressKeys('ArrowDown');
  // The focus stays in the field, so the highlighted option is told to assistive technology by its
  // id.
  expect(field.element().getAttribute('aria-activedescendant')).toBe(option('Grape').element().id);
  await type('x');
  await expect.element(page.getByText('No fruit')).toBeVisible();
  // With "apx" there is nothing to choose, so the first Enter must leave the list open. Backspace
  // brings back "ap", whose first match is highlighted again, and the second Enter chooses Apple,
  // not Grape.
  await pressKeys('Enter', 'Backspace', 'Enter');
  await expect.poll(shown).toBe('Apple');
  expect(find(container, 'textarea').value).toBe('Apple');
  await expect.poll(focused).toBe(trigger());
  await pressKeys('Enter');
  // The search text must not survive the closing, or the list would open already filtered.
  await expect.element(field).toHaveValue('');
});

test('what the browser fills in is chosen, by what people read or what is sent', async () => {
  const countries = [
    { value: 'de', label: 'Germany' },
    { value: 'fr', label: 'France' },
  ];
  const { container } = mount(
    <form>
      <Fruits items={countries} name="country" autoComplete="country" />
    </form>,
  );
  // The element that carries `autocomplete` is what the browser writes into, and not the trigger
  // that people see.
  const field = find(container, '[autocomplete=country]');
  // "france" matches a label and "DE" matches a value, both regardless of case.
  for (const [filled, label] of [
    ['france', 'France'],
    ['DE', 'Germany'],
  ] as const) {
    await userEvent.fill(field, filled);
    field.blur();
    await expect.poll(shown).toBe(label);
  }
});

test('letters that led to a choice are forgotten when the list opens again', async () => {
  mount(<Fruits />);
  trigger().focus();
  await pressKeys('Enter', 'c', 'Enter');
  expect(shown()).toBe('Cherry');
  // Had the "c" been kept, the letters would now read "cd" and match no fruit.
  await pressKeys('Enter', 'd');
  await expect.poll(highlighted).toBe('Date');
});

test('the chosen option lies over the trigger where there is room', async () => {
  // Cherry is the third option, so two others have to fit above the trigger: there is room at 200
  // pixels from the top, but not at 10.
  const aligned = (top: number) => (
    <Select items={fruits} defaultValue="Cherry">
      <div style={{ position: 'absolute', top, left: 50 }}>
        <SelectTrigger aria-label="Fruit" />
      </div>
      <SelectContent alignItemWithTrigger />
    </Select>
  );
  // Rounded, since the two boxes may differ by a fraction of a pixel.
  const middle = (element: Element) => {
    const { top, height } = element.getBoundingClientRect();
    return Math.round(top + height / 2);
  };
  const { update } = mount(aligned(200));
  // A slow click ends on the option, and is still no more than a click.
  const held = await hold(trigger());
  await expect.element(option('Cherry')).toBeVisible();
  await new Promise((done) => setTimeout(done, 250));
  await held.release();
  // The option can still be measured, which also shows that the slow click left the list open.
  await expect.poll(() => middle(option('Cherry').element())).toBe(middle(trigger()));
  await pressKeys('Escape');
  // Moved while the list is closed, so that the next opening has to measure afresh.
  update(aligned(10));
  await press(trigger());
  // Without room above, the list lies below the trigger, with even its first option clear of it.
  await expect
    .poll(() => option('Apple').element().getBoundingClientRect().top)
    .toBeGreaterThan(trigger().getBoundingClientRect().bottom);
});

test('keys go on when the options change under the focus', async () => {
  const { update } = mount(<Fruits />);
  await pressKeys('Tab', 'Enter', 'End');
  await expect.poll(() => focused()?.textContent).toBe('Date');
  // Date is gone from the new items, so the focus has to move to an option that still exists.
  update(<Fruits items={['Apple', 'Fig', 'Pear']} />);
  await expect.poll(() => focused()?.textContent).toBe('Apple');
  update(<Fruits items={[]} />);
  // With no option left, the list itself holds the focus, so that keys still arrive there.
  await expect.poll(() => focused()?.role).toBe('listbox');
  update(<Fruits items={['Apple', 'Fig', 'Pear']} />);
  // From the list, the first arrow goes to Apple and the second to Fig.
  await pressKeys('ArrowDown', 'ArrowDown', 'Enter');
  expect(shown()).toBe('Fig');
});

test('a list closes when its select is disabled, and the keyboard goes on beside it', async () => {
  const onOpenChange = vi.fn();
  const { update } = mount(<Fruits onOpenChange={onOpenChange} />);
  await pressKeys('Tab', 'Enter');
  await expect.poll(() => focused()?.textContent).toBe('Apple');
  update(<Fruits disabled onOpenChange={onOpenChange} />);
  // A disabled trigger can't take the focus back, so it goes to the next element that can.
  await expect.poll(() => focused()?.textContent).toBe('After');
  expect([isOpen(), told(onOpenChange).at(-1)]).toEqual([false, [false, 'imperative']]);
});

test('an owner may refuse a value, and an opening', async () => {
  const { update } = mount(
    <Fruits defaultValue="Apple" onValueChange={(_value, details) => details.cancel()} />,
  );
  await press(trigger());
  await press(option('Date'));
  // Refusing the value doesn't refuse the closing: the list shuts while Apple stays.
  expect([shown(), isOpen()]).toEqual(['Apple', false]);
  // The owner now holds both value and opening and never changes them, so neither a press nor a
  // letter may have an effect.
  update(<Fruits value="Apple" open={false} />);
  await press(trigger());
  expect([isOpen(), page.getByRole('option').elements()]).toEqual([false, []]);
  await pressKeys('d');
  expect(shown()).toBe('Apple');
});

test('without a select, its trigger is a plain button', () => {
  mount(
    <SelectTrigger>
      <SelectValue placeholder="None" />
    </SelectTrigger>,
  );
  // The explicit type keeps the button from submitting a form around it.
  expect(page.getByRole('button', { name: 'None' }).element()).toHaveAttribute('type', 'button');
});
