/*
 * Tries inputs, input groups and text areas with typing, pressing and code. `Owned` stands for the
 * owner of an input: it may hold the value in its state, may refuse changes, and writes each one
 * down as its reason and the new text. `mountInput` puts it in a form, focuses the input and
 * returns that record, so a test can compare what the field shows with what its owner was told.
 * Many tests run both with and without a held value, since React writes to the field only in the
 * first case.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { Field, FieldLabel } from '#weftkit/bindings/field.tsx';
import { Input, InputClear, InputGroup, type InputProps } from '#weftkit/bindings/input.tsx';
import { Textarea } from '#weftkit/bindings/textarea.tsx';
import { fitHeight } from '#weftkit/core/components/input/fit-content.ts';
import type { input } from '#weftkit/core/components/input/input.ts';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import {
  holdKey,
  press,
  pressKeys,
  type,
  typeThroughInputMethod,
} from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find, placeHtml } from '#weftkit/testing/place.ts';
import { focused, heard } from '#weftkit/testing/questions.ts';

type Api = ReturnType<typeof input>['api'];

type OwnedProps = InputProps & {
  /** Whether the owner holds the value, and whether they let it change. */
  held?: boolean;
  refuses?: boolean;
  told?: string[];
};

function Owned({ held, refuses, told = [], ...props }: OwnedProps) {
  const [value, setValue] = useState(props.defaultValue);
  // A held value takes the place of the default, because React wants an input to have one or the
  // other. The `undefined` overrides the default that comes with the props.
  const text = held ? { value, defaultValue: undefined } : {};
  return (
    <form>
      <Input
        {...props}
        {...text}
        onValueChange={(next, details) => {
          // It is written down before it is refused, so refused changes are in the record too.
          told.push(`${details.reason} ${next}`);
          if (refuses) details.cancel();
          else setValue(next);
        }}
      />
    </form>
  );
}

/** A focused input, and what it tells its owner. */
function mountInput(props: OwnedProps) {
  const told: string[] = [];
  const { container } = mount(<Owned {...props} told={told} />);
  const field = find(container, 'input');
  field.focus();
  return { field, form: find(container, 'form'), told };
}

test.each([false, true])('typing is told (held: %s)', async (held) => {
  const { field, told } = mountInput({ defaultValue: 'hello', held });
  field.setSelectionRange(5, 5);
  await type('!');
  expect([field.value, told]).toEqual(['hello!', ['input-change hello!']]);
  expect(field.hasAttribute('data-filled')).toBe(true);
  // Emptying the field takes the mark away again, so it follows the text and not whether anybody
  // has typed.
  await pressKeys('Control+a', 'Delete');
  expect(field.hasAttribute('data-filled')).toBe(false);
});

test('a reset goes back to the default, unless somebody prevents it', async () => {
  const { field, form, told } = mountInput({ defaultValue: 'hello' });
  await type('!');
  // It listens once, so the first reset is prevented and the second goes through.
  form.addEventListener('reset', (event) => event.preventDefault(), { once: true });
  form.reset();
  // The field looks at it in a task of its own, which comes before this one.
  await new Promise((done) => setTimeout(done));
  expect(field.value).toBe('hello!');
  form.reset();
  // The first entry is the typing. Only one more follows, so the prevented reset was not told.
  await expect.poll(() => told.slice(1)).toEqual(['reset hello']);
  expect(field.value).toBe('hello');
});

// The owner hears of `axbc`, refuses, and the field is `abc` again with the caret at 1. Putting
// back the text alone would leave the caret in another place, and whoever types on would write
// there.
test.each([false, true])('refused typing leaves no trace (held: %s)', async (held) => {
  const { field, told } = mountInput({ defaultValue: 'abc', held, refuses: true });
  field.setSelectionRange(1, 1);
  await type('x');
  expect([field.value, field.selectionStart, told]).toEqual(['abc', 1, ['input-change axbc']]);
  field.setSelectionRange(2, 2);
  await pressKeys('Backspace');
  expect([field.value, field.selectionStart]).toEqual(['abc', 2]);
});

// Writing to a field in the middle of a composition would break it off. So the unfinished word
// stays visible although it will be refused, and only its end puts back the old text and caret.
test.each([false, true])(
  'an input method finishes a word before it is refused (held: %s)',
  async (held) => {
    const { field } = mountInput({ defaultValue: 'a', held, refuses: true });
    field.setSelectionRange(1, 1);
    await typeThroughInputMethod(['に', 'にほ']);
    expect(field.value).toBe('aにほ');
    await typeThroughInputMethod([], '日本');
    expect([field.value, field.selectionStart]).toEqual(['a', 1]);
  },
);

test.each([
  { name: 'a Japanese word', steps: ['に', 'にほ'], text: '日本' },
  { name: 'an accent after a dead key', steps: ['´'], text: 'é' },
])('$name ends as it was meant', async ({ steps, text }) => {
  // Only the last report is compared, since there may be others while the word is being composed.
  // With a held value React renders in between, which must not disturb the composition.
  for (const held of [false, true]) {
    const { field, told } = mountInput({ defaultValue: 'caf', held });
    field.setSelectionRange(3, 3);
    await typeThroughInputMethod(steps, text);
    expect([field.value, told.at(-1)]).toEqual([`caf${text}`, `input-change caf${text}`]);
  }
});

// `setValue` returns whether it changed anything. Setting `a` again returns false and tells
// nobody; `b` is reported once, and the page hears an input event that bubbles to the document, as
// with typing.
test('code changes the text as a person would, but not to what it is', async () => {
  const controller = createController<Api>();
  const { field, told } = mountInput({ controller, defaultValue: 'a' });
  let heardOf = '';
  document.addEventListener('input', () => (heardOf = field.value), { once: true });
  expect([controller.setValue('a'), controller.setValue('b')]).toEqual([false, true]);
  expect([field.value, heardOf, told]).toEqual(['b', 'b', ['imperative b']]);
  // A script that writes to the element goes past the component. `getValue` and `clear` still work
  // with what the field really holds.
  field.value = 'written by a script';
  expect([controller.getValue(), controller.clear(), field.value]).toEqual([
    'written by a script',
    true,
    '',
  ]);
});

// The browser may fill a field before React takes it over. The ref plays that part here: it writes
// the text early, and the component must adopt it rather than start from empty.
test('what stood in the field before the component did stays', () => {
  const fill = (field: HTMLInputElement | null) => {
    if (field && !field.value) field.value = 'filled by the browser';
  };
  const controller = createController<Api>();
  mount(<Input ref={fill} controller={controller} />);
  expect(controller.getValue()).toBe('filled by the browser');
});

test('an input takes name, label and disabling from its field', async () => {
  const { container } = mount(
    <form>
      <Field name="city">
        <FieldLabel>City</FieldLabel>
        <Input defaultValue="Rome" required />
      </Field>
      <Field name="land" disabled>
        <Input defaultValue="Italy" />
      </Field>
    </form>,
  );
  const [city, land] = container.querySelectorAll('input');
  expect(await heard(city as Element)).toMatchObject({ name: 'City', required: true });
  expect(land?.matches('[data-disabled]:disabled')).toBe(true);
  // A disabled input is not sent, so only the city is in the data, under the name that its field
  // gave it.
  expect([...new FormData(find(container, 'form'))]).toEqual([['city', 'Rome']]);
});

test('a group clears its field, and leads presses beside it there', async () => {
  const told: string[] = [];
  const group = (children: React.ReactNode) => (
    <fieldset>
      <InputGroup style={{ padding: 20, width: 400 }}>
        {children}
        <a href="#help">Help</a>
        <InputClear>Clear</InputClear>
      </InputGroup>
    </fieldset>
  );
  const { container, update } = mount(
    group(<Input onValueChange={(value, { reason }) => told.push(`${reason} ${value}`)} />),
  );
  const clear = () => container.querySelector('button');
  const box = find(container, '[data-slot=input-group]').getBoundingClientRect();
  // The padding is 20 pixels wide, so a point 5 pixels from the corner hits the group and none of
  // its children.
  await press({ x: box.right - 5, y: box.bottom - 5 });
  expect(focused()).toBe(find(container, 'input'));
  expect(clear()).toBeNull();

  await type('a');
  await expect.poll(clear).not.toBeNull();
  await press(clear() as Element);
  // The button disappears as soon as the field is empty, so the focus has to move to the input.
  // The report ends in a space because the new text is empty.
  expect([told.at(-1), focused()]).toEqual(['clear-press ', find(container, 'input')]);
  expect(clear()).toBeNull();

  // A link in the group takes the press itself and is not robbed of the focus.
  await press(find(container, 'a'));
  expect(focused()).toBe(find(container, 'a'));

  // Even a plain input, put in place of the component, is noticed by the group, along with the
  // text it starts with.
  update(group(<input key="plain" defaultValue="plain" />));
  await expect.poll(clear).not.toBeNull();
  // The fieldset disables the input without a change to its own attributes, and the group has to
  // find that out.
  find(container, 'fieldset').disabled = true;
  await expect.poll(clear).toBeNull();
  expect(find(container, '[data-slot=input-group]').hasAttribute('data-disabled')).toBe(true);
});

test.each([
  { shortcut: 'enter', keys: 'Enter', submits: true },
  { shortcut: 'enter', keys: 'Shift+Enter', submits: false },
  { shortcut: 'mod+enter', keys: 'Enter', submits: false },
  { shortcut: 'mod+enter', keys: 'Control+Enter', submits: true },
])('$keys submits a text area with "$shortcut": $submits', async ({ shortcut, keys, submits }) => {
  const sent: string[] = [];
  const { container } = mount(
    <form
      onSubmit={(event) => {
        event.preventDefault();
        sent.push(find(container, 'textarea').value);
      }}
    >
      <Textarea defaultValue="a" submitShortcut={shortcut} />
    </form>,
  );
  find(container, 'textarea').focus();
  await pressKeys(keys);
  expect(sent).toEqual(submits ? ['a'] : []);
  // A key that does not submit must still write its line break, and one that submits leaves the
  // text alone.
  expect(find(container, 'textarea').value).toContain(submits ? 'a' : '\n');
});

// Enter also confirms a word in an input method, and that must not send it. Held down afterwards
// it sends once, and its repeats add no line breaks to the text.
test('Enter sends a message once, and not while an input method uses it', async () => {
  const sent: string[] = [];
  const { container } = mount(
    <Textarea submitShortcut="enter" onSubmit={(value) => sent.push(value)} />,
  );
  const field = find(container, 'textarea');
  field.focus();
  await typeThroughInputMethod(['にほ'], '日本');
  expect(sent).toEqual([]);
  const release = await holdKey('Enter', 3);
  await release();
  expect([sent, field.value]).toEqual([['日本'], '日本']);
});

test('a text area grows and shrinks with its text', async () => {
  const { container, update } = mount(<Textarea autoResize />);
  const field = find(container, 'textarea');
  const empty = field.offsetHeight;
  // Setting the value from a script fires no input event, yet the height has to follow at once.
  field.value = 'a\n'.repeat(9);
  expect(field.offsetHeight).toBeGreaterThan(empty * 2);
  update(<Textarea />);
  expect(field.offsetHeight).toBeLessThan(empty * 2);
});

// `fitHeight` is called directly, so the test doesn't depend on what the browser's styles can do.
test('so it does where styles alone cannot, also when it gets narrower', async () => {
  const field = find(
    placeHtml('<textarea style="width:300px;font:20px/30px serif"></textarea>'),
    'textarea',
  );
  const left = countLeftovers();
  const stop = fitHeight(field);
  const empty = field.offsetHeight;
  field.value = 'a few words in a row';
  expect(field.offsetHeight).toBe(empty);
  // The words fit on one line at 300 pixels and wrap at 80. The change of width is noticed a
  // moment later, hence the wait, while new text takes effect at once.
  field.style.width = '80px';
  await expect.poll(() => field.offsetHeight).toBeGreaterThan(empty);
  field.value = '';
  expect(field.offsetHeight).toBe(empty);
  stop();
  // Stopping gives the height back to the page's styles and leaves no listener or observer behind.
  expect([field.style.height, left()]).toEqual(['', { listeners: 0, observers: 0 }]);
});
