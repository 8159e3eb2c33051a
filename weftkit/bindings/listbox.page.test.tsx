/*
 * Drives the listbox in a browser and checks what keyboard, pointer, screen reader and form get
 * from it. Most tests mount the fruit list or a list given as `items`, press keys or options, and
 * read the result from the DOM: which option has the focus, which are selected, what the form data
 * holds. Tests that enter the list by Tab first wait until exactly one option has `tabindex="0"`,
 * because before that Tab may find nothing to land on.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import {
  Listbox,
  ListboxGroup,
  ListboxGroupLabel,
  ListboxItem,
  ListboxItemIcon,
  ListboxItemIndicator,
  type ListboxProps,
  ListboxSeparator,
} from '#weftkit/bindings/listbox.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/**
 * Each odd entry serves a case below: `fig` can have the focus but not be chosen, the grapes stand
 * in a named group, and only `pear` has an icon. Props come after the label, so a test may replace
 * it.
 */
const Fruits = (props: ListboxProps) => (
  <Listbox aria-label="Fruit" {...props}>
    <ListboxItem value="apple">
      Apple <ListboxItemIndicator>✓</ListboxItemIndicator>
    </ListboxItem>
    <ListboxItem value="fig" disabled>
      Fig
    </ListboxItem>
    <ListboxGroup>
      <ListboxGroupLabel>Grapes</ListboxGroupLabel>
      <ListboxItem value="red">Red grape</ListboxItem>
      <ListboxItem value="rose">Rosé grape</ListboxItem>
    </ListboxGroup>
    <ListboxSeparator />
    <ListboxItem value="pear">
      <ListboxItemIcon mirror>→</ListboxItemIcon>
      Pear
    </ListboxItem>
  </Listbox>
);

/**
 * Asks for the one listbox on the page, so it's of no use to a test that mounts two.
 */
const list = () => page.getByRole('listbox').element();
const options = () => page.getByRole('option').elements();
/**
 * An id ends in `option-` and the value, so one that ends in `option-red` gives `red`. A value
 * with a hyphen of its own would lose all but its last piece. The result follows the order of the
 * document, not the order of choosing.
 */
const chosen = () =>
  options()
    .filter(({ ariaSelected }) => ariaSelected === 'true')
    .map((option) => option.id.split('-').at(-1));

/**
 * `at` need only be a part of the focused option's text, since indicators and icons add to it,
 * while `chosen` must match in full and in document order.
 */
type Case = {
  name: string;
  keys: string[];
  props?: ListboxProps;
  at: string;
  chosen: string[];
};

/**
 * Without this, moving the focus also chooses. `as const` keeps the literal type, which would
 * widen to `string` and no longer fit the props.
 */
const manual = { activation: 'manual' } as const;

/** The rules of the authoring practices for a listbox. */
test.each<Case>([
  { name: 'begins at the first option', keys: [], at: 'Apple', chosen: [] },
  {
    name: 'begins at the chosen option',
    keys: [],
    props: { defaultValue: 'red' },
    at: 'Red grape',
    chosen: ['red'],
  },
  { name: 'chooses by moving', keys: ['End', 'ArrowUp'], at: 'Rosé grape', chosen: ['rose'] },
  { name: 'may only move', props: manual, keys: ['End'], at: 'Pear', chosen: [] },
  { name: 'stays at the end', props: manual, keys: ['End', 'ArrowDown'], at: 'Pear', chosen: [] },
  { name: 'goes home', props: manual, keys: ['End', 'Home'], at: 'Apple', chosen: [] },
  { name: 'finds by typing', keys: ['r', 'o'], at: 'Rosé grape', chosen: ['rose'] },
  {
    name: 'finds names with blanks',
    props: manual,
    keys: ['r', 'e', 'd', 'Space', 'g'],
    at: 'Red grape',
    chosen: [],
  },
  {
    name: 'chooses by Space',
    props: { ...manual, defaultValue: 'red' },
    keys: ['End', 'Space'],
    at: 'Pear',
    chosen: ['pear'],
  },
  {
    name: 'chooses by Enter',
    props: manual,
    keys: ['End', 'Enter'],
    at: 'Pear',
    chosen: ['pear'],
  },
  {
    name: 'gives up what is chosen again',
    props: { defaultValue: 'red' },
    keys: ['Space'],
    at: 'Red grape',
    chosen: [],
  },
  {
    name: 'keeps it where something is required',
    props: { defaultValue: 'red', required: true },
    keys: ['Space'],
    at: 'Red grape',
    chosen: ['red'],
  },
  { name: 'leaves out what is disabled', keys: ['ArrowDown', 'Space'], at: 'Fig', chosen: [] },
  {
    name: 'adds to several',
    props: { multiple: true },
    keys: ['Space', 'End', 'ArrowUp', 'Space'],
    at: 'Rosé grape',
    chosen: ['apple', 'rose'],
  },
  {
    name: 'takes away from several',
    props: { multiple: true, defaultValue: ['red', 'apple'] },
    keys: ['Home', 'Space'],
    at: 'Apple',
    chosen: ['red'],
  },
  {
    name: 'takes all of them',
    props: { multiple: true },
    keys: ['Control+a'],
    at: 'Apple',
    chosen: ['apple', 'red', 'rose', 'pear'],
  },
])('by keyboard alone, the list $name', async ({ keys, props, at, chosen: values }) => {
  // Letters that come late would begin a new name.
  const { soon } = holdTime();
  mount(<Fruits {...props} />);
  // The Tab below needs a stop to land on, and a second stop would mean that Tab doesn't leave the
  // list in one step.
  await soon(() => list().querySelectorAll('[tabindex="0"]').length).toBe(1);
  // Tab enters the list before the keys of the case. In "adds to several", Space takes Apple, End
  // goes to Pear, ArrowUp to Rosé grape, and Space adds that: `apple` and `rose`.
  await pressKeys('Tab', ...keys);
  expect(focused()?.textContent).toContain(at);
  expect(chosen()).toEqual(values);
});

test.each(['ltr', 'rtl'])('options that wrap are a grid to the arrows: %s', async (dir) => {
  const names = Array.from({ length: 10 }, (_, index) => `Icon ${index}`);
  mount(
    <div dir={dir}>
      <style>{'[role=listbox] { display: flex; flex-wrap: wrap; width: 240px }'}</style>
      <style>{'[role=option] { width: 60px; height: 30px }'}</style>
      <Listbox aria-label="Icons" orientation="horizontal" activation="manual" items={names} />
    </div>,
  );
  // From right to left the next option lies on the left, so the horizontal arrows trade places.
  // The vertical ones mean the same in both directions.
  const [on, back] = dir === 'ltr' ? ['ArrowRight', 'ArrowLeft'] : ['ArrowLeft', 'ArrowRight'];
  // Four options of 60px fill a line of 240px, so the lines begin at 0, 4 and 8. From 1, down
  // leads to 5 and 9, and stays there for want of another line. Back leads to 8, up to 4 and 0,
  // and there it stays again.
  const steps = [
    [on, 1],
    ['ArrowDown', 5],
    ['ArrowDown', 9],
    ['ArrowDown', 9],
    [back, 8],
    ['ArrowUp', 4],
    ['ArrowUp', 0],
    ['ArrowUp', 0],
  ] as const;
  await expect.poll(() => list().querySelectorAll('[tabindex="0"]').length).toBe(1);
  await pressKeys('Tab');
  for (const [key, at] of steps) {
    await pressKeys(key);
    // The key stands on both sides so that a failure tells which step it was.
    expect([key, focused()?.textContent]).toEqual([key, `Icon ${at}`]);
  }
});

test('a screen reader learns names, groups and states, and finds no fault', async () => {
  const { container, update } = mount(<Fruits />);
  const option = (name: string) => heard(page.getByRole('option', { name }).element());
  expect(await faults(container)).toEqual([]);

  update(<Fruits multiple value={['pear']} required />);
  expect(await heard(list())).toMatchObject({
    role: 'listbox',
    name: 'Fruit',
    multiselectable: true,
    required: true,
  });
  expect(await heard(page.getByRole('group').element())).toMatchObject({ name: 'Grapes' });
  expect(await option('Pear')).toMatchObject({ name: 'Pear', selected: true });
  expect(await option('Apple')).toMatchObject({ name: 'Apple', selected: false });
  expect(await option('Fig')).toMatchObject({ disabled: true });
  expect(await faults(container)).toEqual([]);

  update(<Fruits multiple value={['pear']} disabled />);
  expect(await faults(container)).toEqual([]);
});

test('a form gets one entry for each choice, and takes them back', async () => {
  const { container } = mount(
    <form>
      <fieldset>
        <Fruits name="one" defaultValue="red" />
      </fieldset>
      <Fruits name="many" multiple />
    </form>,
  );
  const form = find(container, 'form');
  const entries = () => [...new FormData(form)].map(([name, value]) => `${name}=${value}`);
  const [one, many] = container.querySelectorAll('[role=listbox]');
  // Both lists have the same values, so an option is looked up inside its own list.
  const pressIn = (place: Element | undefined, value: string) =>
    press(find(place ?? form, `[id$=option-${value}]`));
  await pressIn(one, 'pear');
  await pressIn(many, 'pear');
  await pressIn(many, 'apple');
  // The single choice replaces `red`, while the other list adds. Its entries come in the order of
  // choosing: `pear` before `apple`, though Apple is written first.
  expect(entries()).toEqual(['one=pear', 'many=pear', 'many=apple']);

  form.reset();
  // A reset leads back to the defaults: `red` for the first list, nothing for the second, which
  // has none.
  await expect.poll(entries).toEqual(['one=red']);
  // Disabled on the element, not through a prop, so React renders nothing for it. Form data leaves
  // out what a disabled fieldset contains.
  find(container, 'fieldset').disabled = true;
  await expect.poll(entries).toEqual([]);
});

test('a list given as data looks like one that was written', async () => {
  const { container } = mount(
    <Listbox
      aria-label="Fruit"
      items={[
        { type: 'group', label: 'Soft', items: ['Plum', { value: 2, label: 'Peach' }] },
        { type: 'separator' },
        { type: 'group', label: 'Soft', items: [{ value: 3, label: 'Fig', disabled: true }] },
        { type: 'separator' },
        { type: 'group', items: ['Pear'] },
      ]}
    />,
  );
  // Two groups have the same label and must stay two, each with its own options.
  const named = () => page.getByRole('group', { name: 'Soft' }).elements();
  await expect
    .poll(() => named().map((group) => group.textContent))
    .toEqual(['SoftPlumPeach', 'SoftFig']);
  // Three groups and two separators. The group without a label counts as well.
  expect(container.querySelectorAll('[role=group], [role=none]')).toHaveLength(5);
  expect(await heard(page.getByRole('option', { name: 'Fig' }).element())).toMatchObject({
    disabled: true,
  });
});

test('an item tells its styles of its icon, and shows that it is chosen', async () => {
  mount(<Fruits defaultValue="apple" />);
  // The holes pass over Fig and the two grapes, which lie between the first option and the fifth.
  const [apple, , , , pear] = options();
  expect(pear).toHaveAttribute('data-has-icon');
  expect(apple).not.toHaveAttribute('data-has-icon');
  expect(list()).toHaveAttribute('data-has-icons');
  expect(apple).toHaveTextContent('✓');
  await press(page.getByRole('option', { name: 'Pear' }));
  expect(apple).not.toHaveTextContent('✓');
});

test('the focus stays in the list when its option goes, and leaves no mark behind', async () => {
  const onHighlight = vi.fn();
  const fruits = (items: string[]) => (
    <>
      <Listbox aria-label="Fruit" items={items} activation="manual" onHighlight={onHighlight} />
      <button type="button">After</button>
    </>
  );
  const { update } = mount(fruits(['Apple', 'Fig', 'Pear']));
  await expect.poll(() => list().querySelectorAll('[tabindex="0"]').length).toBe(1);
  await pressKeys('Tab', 'ArrowDown');
  // Fig has the focus when it's taken out. The browser alone would drop the focus to the body, so
  // the list has to hand it to another option.
  update(fruits(['Apple', 'Pear']));
  await expect.poll(() => focused()?.textContent).toBe('Apple');
  await pressKeys('Tab');
  expect(focused()?.textContent).toBe('After');
  // Once the focus has left, neither the DOM nor the last call of `onHighlight` may still tell of
  // a highlighted option.
  await expect.poll(() => list().querySelector('[data-highlighted]')).toBeNull();
  expect(onHighlight.mock.lastCall?.[0]).toBeNull();
});
