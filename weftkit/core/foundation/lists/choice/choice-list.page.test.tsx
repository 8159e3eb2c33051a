/*
 * Runs a whole choice list in a browser and checks it from the outside: by keys and presses, by
 * what assistive technology is told, and by what a form would send. Most tests mount `Fruits`,
 * whose items include a disabled one, a labelled group and one with an icon. The helpers read the
 * page afresh at each call, so they can be used again after keys or an update. One test builds its
 * list from data instead and compares the resulting groups and options.
 */
import { run } from 'axe-core';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { FormInputs } from '#weftkit/bindings/form-inputs.tsx';
import { ListItems } from '#weftkit/bindings/list-items.tsx';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { ChoiceList, choiceList } from '#weftkit/core/foundation/lists/testing/choice-list.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

/**
 * Options other than the name go straight to the root, so one fixture serves single, multiple,
 * controlled and disabled lists. The disabled 'Fig' sits between enabled items so that moving down
 * has to meet it.
 */
function Fruits({ name, ...options }: Parameters<typeof ChoiceList.Root>[0]) {
  return (
    <ChoiceList.Root name={name} {...options}>
      <ChoiceList.Label>Fruit</ChoiceList.Label>
      <ChoiceList.List>
        <ChoiceList.Item value="apple">
          Apple <ChoiceList.ItemIndicator>✓</ChoiceList.ItemIndicator>
        </ChoiceList.Item>
        <ChoiceList.Item value="fig" disabled>
          Fig
        </ChoiceList.Item>
        <ChoiceList.Group>
          <ChoiceList.GroupLabel>Grapes</ChoiceList.GroupLabel>
          <ChoiceList.Item value="red">Red grape</ChoiceList.Item>
          <ChoiceList.Item value="rose">Rosé grape</ChoiceList.Item>
        </ChoiceList.Group>
        <ChoiceList.Separator />
        <ChoiceList.Item value="pear">
          <ChoiceList.ItemIcon mirror>→</ChoiceList.ItemIcon>
          Pear
        </ChoiceList.Item>
      </ChoiceList.List>
      <ChoiceList.Value>{({ text }) => text}</ChoiceList.Value>
      <Inputs />
    </ChoiceList.Root>
  );
}

/**
 * A component of its own, so that `useHandle` runs below the root and not in `Fruits`, which
 * renders that root.
 */
const Inputs = () => <FormInputs handle={useHandle(choiceList)} />;

/**
 * Works only with a single listbox in the page, since `element()` throws when several match. The
 * form test therefore queries its two lists itself.
 */
const list = () => page.getByRole('listbox').element();
const chosen = () => page.getByRole('status').element().textContent;
/** What a screen reader is led to. */
const active = () =>
  document.getElementById(list().getAttribute('aria-activedescendant') ?? '')?.textContent;

/**
 * One run of keys and where it leads. `name` completes the test's title.
 */
type Case = {
  name: string;
  keys: string[];
  multiple?: boolean;
  /**
   * The default value: one value, or an array along with `multiple`.
   */
  begins?: unknown;
  /**
   * Text that the active option contains. It needn't be the whole text, since Apple also shows a
   * check mark once chosen.
   */
  at: string;
  /**
   * The exact text of the chosen labels, joined by commas, and empty if there are none.
   */
  chosen: string;
};

/** The rules of the authoring practices for a listbox. */
test.each<Case>([
  { name: 'begins at the first option', keys: [], at: 'Apple', chosen: '' },
  {
    name: 'begins at the chosen option',
    keys: [],
    begins: 'red',
    at: 'Red grape',
    chosen: 'Red grape',
  },
  {
    name: 'moves down, chooses nothing',
    keys: ['ArrowDown', 'ArrowDown'],
    at: 'Red grape',
    chosen: '',
  },
  { name: 'moves up', keys: ['End', 'ArrowUp'], at: 'Rosé grape', chosen: '' },
  { name: 'stays at the end', keys: ['End', 'ArrowDown'], at: 'Pear', chosen: '' },
  { name: 'goes home', keys: ['End', 'Home'], at: 'Apple', chosen: '' },
  { name: 'finds by typing', keys: ['r', 'o'], at: 'Rosé grape', chosen: '' },
  {
    name: 'finds names with blanks',
    keys: ['r', 'e', 'd', 'Space', 'g'],
    at: 'Red grape',
    chosen: '',
  },
  { name: 'chooses by Space', keys: ['End', 'Space'], begins: 'red', at: 'Pear', chosen: 'Pear' },
  { name: 'chooses by Enter', keys: ['End', 'Enter'], at: 'Pear', chosen: 'Pear' },
  { name: 'leaves out what is disabled', keys: ['ArrowDown', 'Space'], at: 'Fig', chosen: '' },
  {
    name: 'adds to several',
    keys: ['Space', 'End', 'Space'],
    multiple: true,
    at: 'Pear',
    chosen: 'Apple, Pear',
  },
  {
    name: 'takes away from several',
    keys: ['Home', 'Space'],
    multiple: true,
    begins: ['red', 'apple'],
    at: 'Apple',
    chosen: 'Red grape',
  },
])('by keyboard alone, the list $name', async ({ keys, multiple, begins, at, chosen: values }) => {
  mount(<Fruits multiple={multiple} defaultValue={begins} />);
  await pressKeys('Tab');
  // Focus is on the list itself and the active option is only pointed at, which is why `active`
  // follows `aria-activedescendant`.
  expect(focused()).toBe(list());
  // A blank can belong to a search: after 'r', 'e', 'd' it continues towards 'Red grape' and
  // chooses nothing, whereas after End it chooses 'Pear'. A disabled option can be reached but not
  // chosen, so ArrowDown and Space stop at 'Fig' with nothing chosen.
  await pressKeys(...keys);
  expect(active()).toContain(at);
  expect(chosen()).toBe(values);
});

test('a screen reader learns names, groups and states, and finds no fault', async () => {
  const { container, update } = mount(<Fruits />);
  const option = (name: string) => heard(page.getByRole('option', { name }).element());
  // The audit is repeated after each update, since other attributes are present when the list is
  // multiple, required or disabled.
  expect((await run(container)).violations).toEqual([]);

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
  expect((await run(container)).violations).toEqual([]);

  update(<Fruits multiple value={['pear']} disabled />);
  expect((await run(container)).violations).toEqual([]);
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
  // Both lists have the same values, so the option is sought by the end of its id and within its
  // own list. The form stands in only to satisfy the type, as `one` and `many` may be undefined to
  // the compiler.
  const pressIn = (list: Element | undefined, value: string) =>
    press(find(list ?? form, `[id$=option-${value}]`));
  await pressIn(one, 'pear');
  await pressIn(many, 'pear');
  await pressIn(many, 'apple');
  // The single list replaced 'red', while the multiple one has an entry for each value in the
  // order of choosing: pear before apple, though Apple comes first in the list.
  expect(entries()).toEqual(['one=pear', 'many=pear', 'many=apple']);

  form.reset();
  // Polled, so that the values needn't be back when `reset()` returns. The second list had no
  // default and gives no entry.
  await expect.poll(entries).toEqual(['one=red']);
  // A disabled fieldset keeps its controls out of the form's data. Only 'one' still had an entry,
  // so nothing is left.
  find(container, 'fieldset').disabled = true;
  await expect.poll(entries).toEqual([]);
});

test('a list given as data looks like one that was written', async () => {
  const { container } = mount(
    <ChoiceList.Root>
      <ChoiceList.Label>Fruit</ChoiceList.Label>
      <ChoiceList.List>
        <ListItems
          parts={ChoiceList}
          keyOf={String}
          items={[
            { type: 'group', label: 'Soft', items: ['Plum', { value: 2, label: 'Peach' }] },
            { type: 'separator' },
            { type: 'group', label: 'Soft', items: [{ value: 3, label: 'Fig', disabled: true }] },
            { type: 'separator' },
            { type: 'group', items: ['Pear'] },
          ]}
        >
          {({ label }) => <b>{label}</b>}
        </ListItems>
      </ChoiceList.List>
    </ChoiceList.Root>,
  );
  // Two groups share the label 'Soft' and must stay two, each with its own items.
  const named = () => page.getByRole('group', { name: 'Soft' }).elements();
  await expect
    .poll(() => named().map((group) => group.textContent))
    .toEqual(['SoftPlumPeach', 'SoftFig']);
  // The data holds three groups, one of them without a label, and two separators, which makes
  // five.
  expect(container.querySelectorAll('[role=group], [role=none]')).toHaveLength(5);
  expect(await heard(page.getByRole('option', { name: 'Fig' }).element())).toMatchObject({
    disabled: true,
  });
});

test('an item tells its styles of its icon, and shows that it is chosen', async () => {
  const { container } = mount(<Fruits defaultValue="apple" />);
  // Skips Fig and the two grapes to get the first and the fifth option.
  const [apple, , , , pear] = container.querySelectorAll('[role=option]');
  expect(pear).toHaveAttribute('data-has-icon');
  expect(apple).not.toHaveAttribute('data-has-icon');
  // One item with an icon is enough to mark the whole list, so that the others can be styled to
  // line up.
  expect(list()).toHaveAttribute('data-has-icons');
  expect(apple).toHaveTextContent('✓');
  await press(page.getByRole('option', { name: 'Pear' }));
  expect(apple).not.toHaveTextContent('✓');
});
