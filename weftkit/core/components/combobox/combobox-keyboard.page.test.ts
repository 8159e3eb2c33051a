/*
 * Drives the combobox keyboard with key presses on real elements and a real filtered listbox,
 * while the combobox's own actions are stubs that push a word into `done`. createCombobox builds
 * the markup, the store and the listeners; the tests then compare `done`, the highlight in the
 * store and the focused element. As the stubs only note a call, 'show' opens nothing, 'hide'
 * closes nothing and a removed chip stays in the page, which the expected results count on.
 */
import { expect, test } from 'vitest';
import { createComboboxKeyboard } from '#weftkit/core/components/combobox/combobox-keyboard.ts';
import { createStore } from '#weftkit/core/foundation/kernel/store.ts';
import { itemKey } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { createFilteredListbox } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';

type Given = {
  open?: boolean;
  highlighted?: string;
  multiple?: boolean;
  values?: string[];
  custom?: boolean;
  creates?: boolean;
  focusInList?: boolean;
  dir?: string;
};

/** A combobox whose actions are only noted. */
function createCombobox(given: Given = {}) {
  const { open = false, highlighted = null, multiple = false, focusInList = false } = given;
  const { values = [], custom = false, creates = false, dir = 'ltr' } = given;
  const place = placeHtml(`<div dir="${dir}">
    ${values.map((value) => `<button>${value}</button>`).join('')}
    <input><button id="trigger"></button><div id="list" tabindex="-1"></div></div>`);
  const input = find(place, 'input');
  // Chips are the buttons without an id, which keeps the trigger out. They follow the order of
  // `values`, so chips[1] belongs to the second value.
  const chips = [...place.querySelectorAll<HTMLElement>('button:not([id])')];
  const store = createStore({
    open,
    highlighted: highlighted as string | null,
    multiple,
    focusInList,
    query: '',
  });
  const done: string[] = [];
  const listbox = createFilteredListbox({
    store,
    focus: 'virtual',
    toKey: itemKey,
    items: () => ['Apple', 'Pear', 'Plum'],
    loop: () => true,
  });
  const keyboard = createComboboxKeyboard({
    store,
    listbox,
    selection: { values: () => values },
    show: () => done.push('show'),
    hide: ({ reason }) => done.push(`hide ${reason}`),
    choose: (key) => done.push(`choose ${key}`),
    create: () => done.push('create'),
    remove: (value) => done.push(`remove ${value}`),
    // Ignores case but doesn't trim, so the case that types ' APPLE ' expects the keyboard to ask
    // with the spaces already gone.
    itemLabelled: (label) =>
      listbox.entries().find((entry) => entry.key.toLowerCase() === label.toLowerCase())?.key,
    // `push` returns the new length, which is at least 1, so the commit always counts as accepted.
    commitCustom: () => done.push('commit') > 0,
    hasCreate: () => creates,
    allowCustomValue: () => custom,
    chips: () => chips,
    inputElement: () => input,
    focusInput: () => input.focus(),
    highlightOnOpen: (which) => done.push(which),
  });

  // Copies the text into the store, as the combobox would, so that `query` follows what is typed.
  input.addEventListener('input', () => store.set({ query: input.value }));
  input.addEventListener('keydown', keyboard.onInputKeyDown);
  find(place, '#trigger').addEventListener('keydown', keyboard.onTriggerKeyDown);
  find(place, '#list').addEventListener('keydown', keyboard.onListKeyDown);
  for (const chip of chips) {
    chip.addEventListener('keydown', (event) =>
      keyboard.onChipKeyDown(event, chip, chip.textContent),
    );
  }
  return { place, input, chips, store, done };
}

/**
 * Each row gives a starting state, the keys, the notes in their exact order and, in `at`, the
 * highlight at the end. 'first' stands before 'show' because the starting place must be known when
 * the list opens. For 'fig', a create row wins over a custom value, and a custom value closes the
 * list in the open single case but not in the multiple one. Tab after Alt+ArrowUp still notes a
 * hide, since the store stayed open.
 */
const cases: (Given & { typed?: string; keys: string[]; done: string[]; at?: string })[] = [
  { keys: ['ArrowDown'], done: ['first', 'show'] },
  { keys: ['ArrowUp'], done: ['last', 'show'] },
  { keys: ['Alt+ArrowDown'], done: ['show'] },
  { keys: ['PageDown', 'Tab'], done: [] },
  { typed: 'apple', keys: ['Enter'], done: [] },
  { open: true, keys: ['ArrowDown', 'ArrowDown'], done: [], at: 'Pear' },
  { open: true, keys: ['ArrowUp'], done: [], at: 'Plum' },
  { open: true, keys: ['Alt+ArrowUp', 'Tab'], done: ['hide escape-key', 'hide focus-out'] },
  { open: true, highlighted: 'Pear', keys: ['Enter'], done: ['choose Pear'], at: 'Pear' },
  { open: true, typed: ' APPLE ', keys: ['Enter'], done: ['choose Apple'] },
  { open: true, typed: 'fig', keys: ['Enter'], creates: true, custom: true, done: ['create'] },
  { open: true, typed: 'fig', keys: ['Enter'], custom: true, done: ['commit', 'hide item-press'] },
  { multiple: true, typed: 'fig', keys: ['Enter'], custom: true, done: ['commit'] },
  { multiple: true, values: ['a', 'b'], keys: ['Backspace'], done: ['remove b'] },
  { multiple: true, values: ['a'], typed: 'x', keys: ['Home', 'Backspace'], done: [] },
  { values: ['a'], keys: ['Backspace'], done: [] },
];

test.each(cases)(
  'a field with $typed answers $keys with $done',
  async ({ typed, keys, ...given }) => {
    const { input, store, done } = createCombobox(given);
    input.focus();
    if (typed) await type(typed);
    await pressKeys(...keys);
    expect(done).toEqual(given.done);
    // A row without `at` demands that nothing is highlighted.
    expect(store.get().highlighted).toBe(given.at ?? null);
  },
);

test.each([
  { dir: 'ltr', back: 'ArrowLeft', on: 'ArrowRight' },
  { dir: 'rtl', back: 'ArrowRight', on: 'ArrowLeft' },
])('chips are reached by $back where text runs $dir', async ({ dir, back, on }) => {
  const { input, chips, done } = createCombobox({ dir, multiple: true, values: ['a', 'b', 'c'] });
  input.focus();
  // From the field, the key that leads away from the chips must not move the focus.
  await pressKeys(on);
  expect(focused()).toBe(input);
  // The first press reaches c, the one next to the field, and the second reaches b.
  await pressKeys(back, back);
  expect(focused()).toBe(chips[1]);
  // Deleting b moves the focus to a, the chip before it.
  await pressKeys('Delete');
  expect(focused()).toBe(chips[0]);
  await pressKeys(back);
  expect(focused()).toBe(chips[0]);
  // From a this goes to b, c and then the field. It takes three presses because b was only noted
  // as removed.
  await pressKeys(on, on, on);
  expect(focused()).toBe(input);
  expect(done).toEqual(['remove b']);
});

test('the only chip gives the focus back to the field', async () => {
  const { input, chips } = createCombobox({ multiple: true, values: ['a'] });
  chips[0]?.focus();
  // There is no neighbour to go to, so the field gets the focus; Escape on a chip leads there as
  // well.
  await pressKeys('Backspace');
  expect(focused()).toBe(input);
  chips[0]?.focus();
  await pressKeys('Escape');
  expect(focused()).toBe(input);
});

test('the trigger opens the list, and letters in the list go to the field', async () => {
  const closed = createCombobox();
  // Looked up within its own place, as the second combobox below has a trigger with the same id.
  find(closed.place, '#trigger').focus();
  await pressKeys('ArrowUp');
  expect(closed.done).toEqual(['last', 'show']);

  const { place, input, store, done } = createCombobox({ open: true, focusInList: true });
  find(place, '#list').focus();
  // In the list End goes to the last option and Space chooses it, where in the field Space would
  // be text.
  await pressKeys('End', 'Space');
  expect(store.get().highlighted).toBe('Plum');
  expect(done).toEqual(['choose Plum']);
  // The first letter is pressed while the list has the focus. The value 'pl' shows that this
  // letter isn't lost when the focus moves to the field.
  await type('pl');
  expect(focused()).toBe(input);
  expect(input.value).toBe('pl');
});
