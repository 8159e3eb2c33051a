/*
 * Drives the combobox in a real browser by keys, typing and presses, and checks what a person
 * would notice: the text in the field, the open list, the focus and what is announced, along with
 * the value its owner hears of. `Fruits` is the usual setup, with the field on the page and the
 * list made from `items`. `ModelPicker` turns that round, with the field inside the popup and a
 * trigger as the control. The small helpers query the page anew on each call, since options come
 * and go and the field itself can move.
 */
import { useRef, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Combobox,
  ComboboxClear,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxGroup,
  ComboboxGroupLabel,
  ComboboxInput,
  ComboboxItem,
  ComboboxLabel,
  ComboboxList,
  type ComboboxProps,
  ComboboxTrigger,
} from '#weftkit/bindings/combobox.tsx';
import { Field, FieldLabel } from '#weftkit/bindings/field.tsx';
import { holdKey, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

const fruits = ['Apple', 'Apricot', 'Banana', 'Grape'];

/**
 * There is no `ComboboxContent` here, so the list is the one `Combobox` supplies. The last button
 * gives Tab somewhere to go.
 */
const Fruits = (props: ComboboxProps) => (
  <Combobox items={fruits} {...props}>
    <ComboboxLabel>Fruit</ComboboxLabel>
    <ComboboxInput />
    <ComboboxTrigger aria-label="Show all" />
    <ComboboxClear>Clear</ComboboxClear>
    <button type="button">After</button>
  </Combobox>
);

/**
 * Looking it up by role and name also checks, in passing, that the label names the field.
 */
const field = () => page.getByRole('combobox', { name: 'Fruit' }).element() as HTMLInputElement;
const isOpen = () => field().ariaExpanded === 'true';
const options = () =>
  page
    .getByRole('option')
    .elements()
    .map(({ textContent }) => textContent);
/**
 * The focus stays in the input while the arrow keys move a highlight, which
 * `aria-activedescendant` points to. Undefined means that nothing is highlighted.
 */
const active = () =>
  document.getElementById(field().getAttribute('aria-activedescendant') ?? '')?.textContent;
/**
 * Keeps the value and the reason of each call and drops the other details, so calls compare as
 * plain pairs.
 */
const told = (listener: ReturnType<typeof vi.fn>) =>
  listener.mock.calls.map(([value, { reason }]) => [value, reason]);

test('typing searches, and a choice shows in the field', async () => {
  const onValueChange = vi.fn();
  mount(<Fruits onValueChange={onValueChange} />);
  // Pressing the label focuses the field but must not open the list.
  await press(page.getByText('Fruit'));
  expect([focused(), isOpen()]).toEqual([field(), false]);
  await type('ap');
  await expect.poll(options).toEqual(['Apple', 'Apricot', 'Grape']);
  // Typing alone highlights nothing unless `autoHighlight` asks for it. So the first ArrowDown
  // below goes to Apple and the second to Apricot.
  expect(active()).toBeUndefined();
  await pressKeys('ArrowDown', 'ArrowDown');
  expect(active()).toBe('Apricot');
  await pressKeys('Enter');
  expect([field().value, isOpen(), focused()]).toEqual(['Apricot', false, field()]);
  expect(told(onValueChange)).toEqual([['Apricot', 'item-press']]);

  // What is chosen is no search.
  await pressKeys('ArrowDown');
  await expect.poll(options).toEqual(fruits);
  expect(await heard(page.getByRole('listbox').element())).toMatchObject({ name: 'Fruit' });
});

/**
 * A `value` that is left out means that no change may be reported at all, which differs from null,
 * the report that the value was emptied. An `open` that is left out means closed.
 */
type Case = {
  name: string;
  props?: ComboboxProps;
  typed?: string;
  keys: string[];
  shows: string;
  value?: unknown;
  open?: boolean;
};

// Each case types its text first and then presses its keys one by one. In the case that brings
// Apple back by Escape, the value is given although it equals the default: emptying the text has
// already changed the value, so the return is a change to report as well. Where several values are
// allowed, a choice empties the text, which lets 'Fig' start afresh after Grape. A third choice
// over a maximum of two changes nothing, so 'banana' stays in the field and the list stays open.
test.each<Case>([
  {
    name: 'opens at the first option',
    keys: ['ArrowDown', 'Enter'],
    shows: 'Apple',
    value: 'Apple',
  },
  { name: 'opens at the last option', keys: ['ArrowUp', 'Enter'], shows: 'Grape', value: 'Grape' },
  {
    name: 'takes a name that is written out',
    typed: 'grape',
    keys: ['Enter'],
    shows: 'Grape',
    value: 'Grape',
  },
  { name: 'forgets half a word', typed: 'gra', keys: ['Escape'], shows: '' },
  { name: 'forgets it on the way out', typed: 'gra', keys: ['Tab'], shows: '' },
  {
    name: 'empties its value with the text',
    props: { defaultValue: 'Apple' },
    keys: ['Control+a', 'Backspace', 'Tab'],
    shows: '',
    value: null,
  },
  {
    name: 'brings it back by Escape',
    props: { defaultValue: 'Apple' },
    keys: ['Control+a', 'Backspace', 'Escape'],
    shows: 'Apple',
    value: 'Apple',
  },
  {
    name: 'highlights the best answer, if asked',
    props: { autoHighlight: true },
    typed: 'b',
    keys: ['Enter'],
    shows: 'Banana',
    value: 'Banana',
  },
  {
    name: 'takes words of its own, if it may',
    props: { allowCustomValue: true },
    typed: 'Fig',
    keys: ['Enter'],
    shows: 'Fig',
    value: 'Fig',
  },
  {
    name: 'takes them on the way out as well',
    props: { allowCustomValue: true },
    typed: 'Fig',
    keys: ['Tab'],
    shows: 'Fig',
    value: 'Fig',
  },
  {
    name: 'of several takes one after the other',
    props: { multiple: true, allowCustomValue: true },
    typed: 'grape',
    keys: ['Enter', 'F', 'i', 'g', 'Enter'],
    shows: '',
    value: ['Grape', 'Fig'],
    open: true,
  },
  {
    name: 'of several gives the last one back',
    props: { multiple: true, defaultValue: ['Apple', 'Grape'] },
    keys: ['Backspace'],
    shows: '',
    value: ['Apple'],
  },
  {
    name: 'of two takes no third',
    props: { multiple: true, maxSelected: 2, defaultValue: ['Apple', 'Grape'] },
    typed: 'banana',
    keys: ['Enter'],
    shows: 'banana',
    open: true,
  },
])('by keyboard alone, a combobox $name', async ({ props, typed, keys, shows, value, open }) => {
  // The cast is needed because the type of `onValueChange` depends on `multiple`, which TypeScript
  // can't follow through the spread.
  const onValueChange = vi.fn();
  mount(<Fruits {...({ ...props, onValueChange } as ComboboxProps)} />);
  field().focus();
  if (typed) await type(typed);
  for (const key of keys) {
    await pressKeys(key);
    // A frame between the keys lets each one meet what the last one has rendered, as it would with
    // a person typing.
    await new Promise(requestAnimationFrame);
  }
  expect([field().value, isOpen()]).toEqual([shows, open ?? false]);
  // The last call is compared, so cases may report values in between, as the one that takes Grape
  // and then Fig does.
  expect(onValueChange.mock.lastCall?.[0]).toEqual(value);
});

test('what others choose meanwhile shows, but takes no letter from whoever is typing', async () => {
  const { update } = mount(<Fruits value="Apple" />);
  update(<Fruits value="Banana" />);
  await expect.poll(() => field().value).toBe('Banana');
  field().focus();
  await pressKeys('Control+a');
  await type('gr');
  // The new value arrives between two letters. Had it replaced the text, the next letter would
  // have made 'Applea' and not 'gra'.
  update(<Fruits value="Apple" />);
  await type('a');
  expect(field().value).toBe('gra');
  await expect.poll(options).toEqual(['Grape']);
});

test('a held Backspace that empties the text leaves the chosen values', async () => {
  const onValueChange = vi.fn();
  mount(<Fruits multiple defaultValue={['Apple', 'Grape']} onValueChange={onValueChange} />);
  field().focus();
  await type('abc');
  // Three deletions empty 'abc', and the key is still held. A fresh Backspace in an empty field
  // gives the last value back, as the table above shows, but a repeat must not, or clearing a word
  // would cost Grape too.
  const release = await holdKey('Backspace', 20);
  await release();
  expect(field().value).toBe('');
  expect(onValueChange).not.toHaveBeenCalled();
});

test('the trigger and the clear button leave the focus in the field', async () => {
  mount(<Fruits defaultValue="Apple" />);
  const trigger = page.getByRole('button', { name: 'Show all' });
  await press(trigger);
  await expect.poll(options).toEqual(fruits);
  expect(focused()).toBe(field());
  // The same button closes the list again, and the focus has to stay in the field both ways.
  await press(trigger);
  expect([isOpen(), focused()]).toEqual([false, field()]);
  await press(page.getByRole('button', { name: 'Clear' }));
  expect([field().value, focused()]).toEqual(['', field()]);
  // With nothing left to clear, the button itself is gone, so it must not have held the focus.
  expect(page.getByRole('button', { name: 'Clear' }).elements()).toEqual([]);
});

test('what is half written waits while the person looks at another window', async () => {
  const onValueChange = vi.fn();
  mount(<Fruits allowCustomValue onValueChange={onValueChange} />);
  field().focus();
  await type('Dragon');
  // A blur on the window, while the field stays the active element, is what changing windows looks
  // like. It closes the list but must not settle the text, as leaving by Tab does.
  window.dispatchEvent(new FocusEvent('blur'));
  await expect.poll(isOpen).toBe(false);
  expect(field().value).toBe('Dragon');
  expect(onValueChange).not.toHaveBeenCalled();
  await type(' fruit');
  await pressKeys('Tab');
  // The first half was kept, so one value comes out of both pieces, and it is reported on leaving
  // the field.
  expect(onValueChange.mock.lastCall?.[0]).toBe('Dragon fruit');
});

test('a bottom sheet borrows the field while it is open', async () => {
  mount(<Fruits presentation="sheet" />);
  // The field counts as borrowed while it sits inside the popup's content. It has to keep the
  // focus through the move, and be back in its place once a choice closes the sheet.
  const isBorrowed = () => field().closest('[data-slot=combobox-content]') !== null;
  await press(field());
  await expect.poll(isBorrowed).toBe(true);
  await expect.poll(focused).toBe(field());
  await type('gr');
  await expect.poll(options).toEqual(['Grape']);
  await press(page.getByRole('option'));
  await expect.poll(isBorrowed).toBe(false);
  expect(field().value).toBe('Grape');
});

// There are two ways to turn a choice down: cancel the change, or control `value` and never update
// it. In both, the written 'grape' has to give way to 'Apple'.
test.each<{ name: string; props: ComboboxProps }>([
  {
    name: 'cancels it',
    props: { defaultValue: 'Apple', onValueChange: (_value, details) => details.cancel() },
  },
  { name: 'holds another', props: { value: 'Apple' } },
])('the field shows the old value when its owner $name', async ({ props }) => {
  mount(<Fruits {...props} />);
  field().focus();
  await pressKeys('Control+a');
  await type('grape');
  await pressKeys('Enter');
  await expect.poll(() => [field().value, isOpen()]).toEqual(['Apple', false]);
});

test('a text that may not be emptied keeps its value', async () => {
  const onValueChange = vi.fn();
  mount(
    <Fruits
      defaultValue="Apple"
      onValueChange={onValueChange}
      onQueryChange={(query, details) => query || details.cancel()}
    />,
  );
  field().focus();
  // Emptying the text would normally set the value to null. Since the owner cancels the empty
  // query, the text comes back and no change of value is reported.
  await pressKeys('Control+a', 'Delete');
  expect(field().value).toBe('Apple');
  expect(onValueChange).not.toHaveBeenCalled();
});

test('options that still load, or could not, are not none', async () => {
  const said = hearAnnouncements();
  // `items` is empty throughout and only `status` changes, so any difference in what is shown or
  // said comes from the status.
  const list = (status: string) => (
    <Combobox items={[]} status={status}>
      <ComboboxInput aria-label="Fruit" />
      <ComboboxContent>
        <ComboboxList />
        <ComboboxEmpty>No fruit</ComboboxEmpty>
      </ComboboxContent>
    </Combobox>
  );
  const { update } = mount(list('loading'));
  const isEmpty = () => page.getByText('No fruit').elements().length > 0;
  field().focus();
  await type('a');
  await expect.poll(() => said.at(-1)).toBe('Loading');
  expect(isEmpty()).toBe(false);
  update(list('error'));
  await expect.poll(() => said.at(-1)).toBe("Couldn't load");
  expect(isEmpty()).toBe(false);
  // Only now is an empty list a real answer, and the text for it may show.
  update(list('idle'));
  await expect.poll(isEmpty).toBe(true);
});

/**
 * Two entries of the picker that are commands and not models: the first keeps the list open, the
 * second is passed on without becoming the value.
 */
const AUTOMATIC = 'automatic';
const EDIT = 'edit';

/** As a screen would write it: the owner holds the query, and one entry keeps the list open. */
function ModelPicker({ onPick }: { onPick: (value: string | null) => void }) {
  const [query, setQuery] = useState('');
  // A ref, because `onOpenChange` has to read what `onValueChange` has just written, without a
  // render in between. This relies on the value being reported before the list asks to close.
  const keepsOpen = useRef(false);
  const [value, setValue] = useState('opus');
  return (
    <Field>
      <FieldLabel>Model</FieldLabel>
      <Combobox
        value={value}
        onValueChange={(next) => {
          keepsOpen.current = next === AUTOMATIC;
          // Null and 'edit' leave the shown value alone, yet `onPick` still hears of them.
          if (next && next !== EDIT) setValue(next);
          onPick(next);
        }}
        query={query}
        onQueryChange={setQuery}
        onOpenChange={(open, details) => {
          // Each opening starts a new search. Only a close that comes from pressing an item can be
          // held back, so Escape and Tab still work after 'automatic' was chosen.
          if (open) setQuery('');
          else if (details.reason === 'item-press' && keepsOpen.current) details.cancel();
        }}
        filter={({ label }, text) => (label.toLowerCase().includes(text.toLowerCase()) ? 1 : 0)}
        autoHighlight="always"
      >
        <ComboboxTrigger>{value}</ComboboxTrigger>
        <ComboboxContent align="start">
          <ComboboxInput aria-label="Search models" />
          <ComboboxEmpty>No model matches that.</ComboboxEmpty>
          <ComboboxList>
            <ComboboxItem value={AUTOMATIC}>Automatic</ComboboxItem>
            <ComboboxItem value={EDIT}>Edit routing</ComboboxItem>
            {['Large', 'Small'].map((size) => (
              <ComboboxGroup key={size}>
                <ComboboxGroupLabel>{size}</ComboboxGroupLabel>
                <ComboboxItem value={size === 'Large' ? 'opus' : 'haiku'}>{size} one</ComboboxItem>
              </ComboboxGroup>
            ))}
          </ComboboxList>
        </ComboboxContent>
      </Combobox>
      <button type="button">After</button>
    </Field>
  );
}

test('with its field in the popup, the trigger is the control', async () => {
  const onPick = vi.fn();
  mount(<ModelPicker onPick={onPick} />);
  // The name comes from the field's label and not from the trigger's text, which shows that the
  // trigger is the control here.
  const trigger = () => page.getByRole('button', { name: 'Model' }).element();
  const search = () => page.getByRole('combobox', { name: 'Search models' }).element();
  await pressKeys('Tab');
  expect(focused()).toBe(trigger());
  // Three ways out of the popup, each of which has to return the focus to the trigger and close
  // the list.
  for (const leave of ['Escape', 'Enter', 'click']) {
    await pressKeys('Enter');
    await expect.poll(focused).toBe(search());
    expect(search()).toHaveValue('');
    if (leave === 'click') {
      await type('small');
      await press(page.getByRole('option', { name: 'Small one' }));
    } else {
      await pressKeys(leave);
    }
    await expect.poll(focused).toBe(trigger());
    expect(trigger().ariaExpanded).toBe('false');
  }
  // Three rounds make one call: neither Escape nor Enter changed the value, and the click chose
  // 'haiku'.
  expect(onPick.mock.calls).toEqual([['haiku']]);
  expect(trigger().textContent).toBe('haiku');
  await pressKeys('Enter');
  await expect.poll(focused).toBe(search());
  await press(page.getByRole('option', { name: 'Automatic' }));
  // The focus is still in the search field although the value has changed, so the close was
  // cancelled.
  expect([trigger().textContent, focused()]).toEqual([AUTOMATIC, search()]);
  await pressKeys('Tab');
  // Tab leaves the open popup for what follows the trigger on the page.
  await expect.poll(() => focused()?.textContent).toBe('After');
});

test('a list closes when its field is disabled', async () => {
  const { update } = mount(<Fruits />);
  await press(page.getByRole('button', { name: 'Show all' }));
  await expect.poll(isOpen).toBe(true);
  // The list is already open when the prop arrives, so refusing to open while disabled wouldn't be
  // enough.
  update(<Fruits disabled />);
  await expect.poll(isOpen).toBe(false);
});
