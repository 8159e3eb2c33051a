/*
 * Tests the token input in a real browser, from typing, deletion, undo and input methods to
 * selection, clipboard, dragging, forms and cleanup. Most tests mount a field through
 * `mountField`, act with real gestures or the controller, and compare the text, the selection or
 * what the owner was told. A token counts as one character in all offsets and shows as `*` in the
 * expected texts. `Owned` plays the owner and can hold the value itself or refuse changes.
 */
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import type { NewToken, Token } from '#common/texts/token.ts';
import { Field, FieldLabel } from '#weftkit/bindings/field.tsx';
import {
  createTokenInputController,
  TokenInput,
  TokenInputEditor,
  type TokenInputProps,
  TokenInputToken,
  TokenInputTokenRemove,
} from '#weftkit/bindings/token-input.tsx';
import {
  offsetText,
  type Segments,
  toText,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  drag,
  holdKey,
  press,
  pressKeys,
  type,
  typeThroughInputMethod,
} from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused, hearAnnouncements, heard } from '#weftkit/testing/questions.ts';

const ada: NewToken = { type: 'person', value: 'u1', label: '@Ada', data: { trigger: '@' } };
const team: NewToken = { type: 'channel', value: 'c1', label: '#team' };

type Owner = Omit<TokenInputProps, 'value'> & {
  readonly held?: boolean;
  readonly refuses?: (text: string) => boolean;
  readonly told?: string[];
};

/**
 * The state follows each accepted change, but reaches the input only when `held` is set. The
 * default is then cleared, so that one test can run with either kind of owner.
 */
function Owned({ held, refuses, told = [], ...props }: Owner) {
  const [value, setValue] = useState<Segments>(props.defaultValue ?? []);
  return (
    <TokenInput
      {...props}
      {...(held && { value, defaultValue: undefined })}
      onValueChange={(next, details) => {
        // `refuses` judges the whole proposed text, not the piece typed. A refused change is
        // neither logged nor stored.
        if (refuses?.(toText(next))) details.cancel();
        else {
          told.push(`${details.reason} ${toText(next)}`);
          setValue(next);
        }
      }}
    >
      <TokenInputEditor aria-label="Message" placeholder="Say it" />
    </TokenInput>
  );
}

/** A field with the caret at its end, and what its owner hears. */
function mountField(props: Owner = {}) {
  // `told` and `controller` stand after the caller's props below, so the ones returned are those
  // in use. Options such as `history` can be replaced.
  const told: string[] = [];
  const controller = createTokenInputController();
  const { container, unmount } = mount(
    // A busy page gets its letters later than anybody types them.
    <Owned history={{ groupDelay: 60_000 }} {...props} told={told} controller={controller} />,
  );
  const field = find(container, '[role=textbox]');
  controller.focus();
  /** What the field says, with one mark for each token. */
  const text = () => offsetText(controller.getValue() ?? []).replaceAll('\uFFFC', '*');
  return { container, field, told, controller, text, unmount };
}

test.each([false, true])('typing is told, and tokens are one step (held: %s)', async (held) => {
  const { field, told, text } = mountField({ defaultValue: ['hi ', ada, ' there'], held });
  expect(await heard(field)).toMatchObject({ role: 'textbox', name: 'Message', multiline: true });
  // The text has 10 places, 3 + 1 + 6, so six steps from the end lead to 4, right behind the
  // token.
  await pressKeys(...Array(6).fill('ArrowLeft'), 'x');
  expect(text()).toBe('hi *x there');
  // From 5, two steps lead before the token to 3, where y goes in. One step crosses the token, and
  // z lands behind it.
  await pressKeys('ArrowLeft', 'ArrowLeft', 'y', 'ArrowRight', 'z');
  expect(text()).toBe('hi y*zx there');
  // One step left puts the caret right behind the token again, so Backspace takes it whole and the
  // line break goes in its place.
  await pressKeys('ArrowLeft', 'Backspace', 'Shift+Enter');
  expect(text()).toBe('hi y\nzx there');
  expect(told.at(-1)).toBe('input-change hi y\nzx there');
  // The field may hold zero-width spaces that are no part of the text, so they are dropped before
  // comparing.
  expect(field.textContent.replaceAll('\u200B', '')).toBe('hi y\nzx there');
});

test('undo leads back word by word, and redo forward again', async () => {
  const { text } = mountField({ defaultValue: [ada] });
  await type(' one two');
  const steps = [];
  // Three undos take back `two`, `one ` and the first blank: a blank closes the step of the word
  // before it.
  for (let at = 0; at < 3; at++) {
    await pressKeys('Control+z');
    steps.push(text());
  }
  for (let at = 0; at < 3; at++) {
    await pressKeys('Control+y');
    steps.push(text());
  }
  expect(steps).toEqual(['* one ', '* ', '*', '* ', '* one ', '* one two']);
});

test('undo leads to where the person was when they began what it takes back', async () => {
  const { text, controller, field } = mountField({ defaultValue: ['ab'] });
  await type('cd');
  // The caret goes to 1, behind the a. Undoing the composed word must bring it back there, so x
  // gives `axbcd` and not `abcdx`.
  await pressKeys('Home', 'ArrowRight');
  await typeThroughInputMethod(['に', 'にほ'], '日本');
  await pressKeys('Control+z');
  await type('x');
  expect(text()).toBe('axbcd');
  // The caret is at 3 when Delete takes the c, and undo must put it there again. The next case
  // does the same for a whole selection, 0 to 5.
  await pressKeys('ArrowRight', 'Delete', 'Control+z');
  expect(controller.editor?.selection()).toEqual({ start: 3, end: 3 });
  await pressKeys('Control+a');
  await type('y');
  await pressKeys('Control+z');
  expect(controller.editor?.selection()).toEqual({ start: 0, end: 5 });

  // Before the page has told where the caret went.
  getSelection()?.collapse(field.firstChild, 1);
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', 'z');
  field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true }));
  expect(text()).toBe('azxbcd');
  await pressKeys('Control+z');
  expect(controller.editor?.selection()).toEqual({ start: 1, end: 1 });
});

// No policy behaves like `whole`. With `select`, the first Backspace merely selects the token and
// the second removes it; an arrow in between drops the selection, so the next Backspace starts
// over.
test.each([
  { policy: undefined, keys: ['Backspace'], leads: 'hi  x' },
  { policy: 'whole', keys: ['ArrowLeft', 'Delete'], leads: 'hi  x' },
  { policy: 'whole', keys: ['Control+Backspace'], leads: 'hi  x' },
  { policy: 'revert', keys: ['Backspace'], leads: 'hi @@Ada x' },
  { policy: 'select', keys: ['Backspace'], leads: 'hi * x' },
  { policy: 'select', keys: ['Backspace', 'Backspace'], leads: 'hi  x' },
  { policy: 'select', keys: ['Backspace', 'ArrowRight', 'Backspace'], leads: 'hi * x' },
])('$keys beside a token gives "$leads" (deletion: $policy)', async ({ policy, keys, leads }) => {
  const { text, controller } = mountField({
    defaultValue: ['hi ', ada, ' x'],
    tokenDeletion: policy,
  });
  // The text `hi * x` has 6 places, so two steps left put the caret at 4, directly behind the
  // token.
  await pressKeys('ArrowLeft', 'ArrowLeft', ...keys);
  expect(text()).toBe(leads);
  // Whatever the policy did, undoing all of it must bring the token back as a token.
  while (controller.canUndo()) controller.undo();
  expect(text()).toBe('hi * x');
});

// An emoji made of several code points goes as a whole, while of two accents on one letter just
// the last goes. Control+Backspace takes a word: for Japanese that needs word segmentation, as no
// blanks divide it.
test.each([
  { name: 'a family', text: 'a👨‍👩‍👧', left: 'a' },
  { name: 'a flag', text: 'a🇩🇪', left: 'a' },
  { name: 'only an accent', text: 'ae\u0301\u0323', left: 'ae\u0301' },
  { name: 'one letter', text: 'ab', left: 'a' },
  {
    name: 'one Japanese word',
    text: '散歩に行きます',
    left: '散歩に行き',
    keys: 'Control+Backspace',
  },
  { name: 'all up to a blank', text: 'a b-c.d', left: 'a ', keys: 'Control+Backspace' },
])('Backspace takes $name', async ({ text: given, left, keys = 'Backspace' }) => {
  const { text } = mountField({ defaultValue: [given] });
  await pressKeys(keys);
  expect(text()).toBe(left);
});

test('a word of an input method stands where it was written, and is one step of undo', async () => {
  const { text, controller, told } = mountField({ defaultValue: [ada, team] });
  await pressKeys('ArrowLeft');
  await typeThroughInputMethod(['に', 'にほ', 'にほん'], '日本');
  await pressKeys('Home');
  await typeThroughInputMethod(['h', 'ha'], '한');
  expect(text()).toBe('한*日本*');
  // Two words were composed, so the owner heard two changes and none of the stages between.
  expect(told).toHaveLength(2);
  controller.undo();
  expect(text()).toBe('*日本*');
  controller.undo();
  expect(text()).toBe('**');
  await pressKeys('Control+a', 'Backspace');
  await typeThroughInputMethod(['に', 'にほ'], '日本');
  expect(text()).toBe('日本');
  // The first undo takes back the composed word, the second the deletion before it.
  await pressKeys('Control+z', 'Control+z');
  expect(text()).toBe('**');
  // The word now replaces a selected token. One undo must return the token too, so replacing and
  // composing are a single step; the same holds for a selection of everything below.
  await pressKeys('End', 'Shift+ArrowLeft');
  await typeThroughInputMethod(['に', 'にほ'], '日本');
  expect(text()).toBe('*日本');
  await pressKeys('Control+z', 'Control+a');
  await typeThroughInputMethod(['に', 'にほ'], '日本');
  expect(text()).toBe('日本');
  await pressKeys('Control+z');
  expect(text()).toBe('**');
});

test('a word that is given up leaves nothing behind', async () => {
  const { text } = mountField();
  await typeThroughInputMethod(['に', '']);
  expect(text()).toBe('');
  // The second round composes on an empty last line, which must still be there once the word is
  // given up.
  await pressKeys('a', 'Shift+Enter');
  await typeThroughInputMethod(['に', '']);
  expect(text()).toBe('a\n');
});

test('others may write while a word is being composed', async () => {
  const { text, controller, field } = mountField({ defaultValue: ['ab'] });
  // No final text is passed, so the word stays open while the controller inserts.
  await typeThroughInputMethod(['に', 'にほ']);
  controller.insert(team, { at: { start: 0, end: 0 } });
  // The inserted token isn't drawn yet, as changing the DOM would disturb the open composition. It
  // shows up in the text once the word is finished.
  expect(field.textContent).toBe('abにほ');
  await typeThroughInputMethod([], '日本');
  expect(text()).toBe('* ab日本');
  // The insert put a token and a blank before the word, so the caret must have moved along by two
  // for the mark to land at the end.
  await type('!');
  expect(text()).toBe('* ab日本!');
});

test('what is copied keeps its tokens, and is a text for others', async () => {
  const { text, container } = mountField({ defaultValue: ['hi ', ada] });
  const { container: elsewhere, text: other } = mountField();
  find(container, '[role=textbox]').focus();
  await pressKeys('Control+a', 'Control+c', 'Control+x');
  expect(text()).toBe('');
  find(elsewhere, '[role=textbox]').focus();
  // Pasting twice gives two tokens, so a cut or copied token can be used more than once and in
  // another field.
  await pressKeys('Control+v', 'Control+v');
  expect(other()).toBe('hi *hi *');
  const plain = document.createElement('textarea');
  container.append(plain);
  plain.focus();
  await pressKeys('Control+v');
  expect(plain.value).toBe('hi [@@Ada](person:u1)');
});

// `right` is the key that leads towards the start of the line and `left` the one towards its end.
// In Hebrew these are the real arrows; in the English line below Hebrew they are swapped.
test.each([
  { script: 'Hebrew', text: 'שלום', left: 'ArrowLeft', right: 'ArrowRight' },
  { script: 'Hebrew below English', text: 'hi\nשלום', left: 'ArrowLeft', right: 'ArrowRight' },
  { script: 'English below Hebrew', text: 'שלום\nhi', left: 'ArrowRight', right: 'ArrowLeft' },
])('each arrow is one character or token: $script', async ({ text: given, left, right }) => {
  const { controller } = mountField({ defaultValue: [given, ada, 'אב', team, 'ג'] });
  // Behind the given text stand two tokens and three Hebrew letters, which makes 5 places. For
  // `hi` and the Hebrew word below it, `end` is 12 and `line` is 3, so nine presses go each way.
  const end = given.length + 5;
  const line = given.lastIndexOf('\n') + 1;
  const places = [];
  const caret = () => controller.editor?.selection()?.end;
  for (let at = end; at > line; at--) {
    await pressKeys(right);
    places.push(caret());
  }
  const back = [];
  for (let at = line; at < end; at++) {
    await pressKeys(left);
    back.push(caret());
  }
  // Each press must move by exactly one, with no place skipped or met twice where the direction
  // changes.
  const way = Array.from({ length: end - line }, (_, step) => line + step);
  expect(places).toEqual(way.toReversed());
  expect(back).toEqual(way.map((at) => at + 1));
});

test('below Hebrew, a line of tokens alone runs from left to right', async () => {
  const { controller } = mountField({ defaultValue: ['אב\n', ada, team] });
  // The tokens fill 3 to 5, so two steps left from the end reach 3. The line has no letters to
  // give it a direction, and must not take that of the Hebrew above.
  await pressKeys('ArrowLeft', 'ArrowLeft');
  expect(controller.editor?.selection()?.end).toBe(3);
  await pressKeys('ArrowRight');
  expect(controller.editor?.selection()?.end).toBe(4);
});

test('a selection grows as its line runs, also where the text around runs the other way', async () => {
  const { controller } = mountField({ defaultValue: ['hi\n', ada, 'אב', team] });
  // The last line starts with a token followed by Hebrew, so it runs from right to left and
  // ArrowLeft extends towards its end: from 3 to 7 in four steps.
  await pressKeys('Home', ...Array(4).fill('Shift+ArrowLeft'));
  expect(controller.editor?.selection()).toEqual({ start: 3, end: 7 });
  await pressKeys('Shift+ArrowRight', 'Shift+ArrowRight');
  expect(controller.editor?.selection()).toEqual({ start: 3, end: 5 });
});

test('a selection grows and shrinks by one character or token', async () => {
  const { controller } = mountField({ defaultValue: ['a', ada, team, 'b\nc'] });
  const ends = [];
  for (const key of [...Array(6).fill('ArrowLeft'), ...Array(3).fill('ArrowRight')]) {
    await pressKeys(`Shift+${key}`);
    ends.push(controller.editor?.selection()?.start);
  }
  // The end of the selection stays at 6 while its start moves. The last range, 3 to 6, is `b`, the
  // line break and `c`, which Delete then removes.
  expect(ends).toEqual([5, 4, 3, 2, 1, 0, 1, 2, 3]);
  await pressKeys('Delete');
  expect(controller.getLabel()).toBe('a@Ada#team');
});

test('the mouse selects across tokens, and whole lines', async () => {
  const { field, controller } = mountField({
    defaultValue: ['one ', ada, ' two ', team, ' end\nx'],
  });
  field.style.width = '600px';
  // The point lies a little below the top of the caret's rectangle, so that it falls within the
  // line.
  const placeOf = (offset: number) => {
    const { x = 0, y = 0 } = controller.editor?.rectAt(offset) ?? {};
    return { x, y: y + 5 };
  };
  // The drag runs backwards over both tokens, and the selection is still told with its start
  // first.
  await drag(placeOf(13), placeOf(2), { steps: 30 });
  await expect.poll(() => controller.editor?.selection()).toEqual({ start: 2, end: 13 });
  // A triple press takes the first line up to 15, without the line break.
  await press(placeOf(2), { times: 3 });
  await expect.poll(() => controller.editor?.selection()).toEqual({ start: 0, end: 15 });
  // The second press on the token must leave it selected, not drop the selection, so that the mark
  // typed below replaces it.
  for (let count = 0; count < 2; count++) {
    await press(find(field, '[data-token-type=channel]'));
    await expect.poll(() => controller.editor?.selection()).toEqual({ start: 10, end: 11 });
  }
  await type('!');
  expect(controller.getLabel()).toBe('one @Ada two ! end\nx');
});

test('every place in the text is known by its line, and scrolled to', async () => {
  const { field, controller } = mountField({ defaultValue: ['a\n\nb', ada, '\n', ada, '\n\n'] });
  Object.assign(field.style, { lineHeight: '20px', height: '60px', overflowY: 'auto' });
  const { top } = field.getBoundingClientRect();
  const lines = Array.from({ length: 10 }, (_, offset) => {
    const { y = 0, height = 0 } = controller.editor?.rectAt(offset) ?? {};
    // The middle of the caret's rectangle, divided by the line height of 20 set above, gives the
    // line.
    return Math.floor((y + height / 2 - top) / 20);
  });
  // Offset 2 is an empty line of its own, and offsets 8 and 9 are the two empty lines at the end,
  // which have no character to measure.
  expect(lines).toEqual([0, 0, 1, 2, 2, 2, 3, 3, 4, 5]);
  // The field shows three lines of 20 pixels, so the new line lies below them and has to be
  // scrolled to.
  await pressKeys('Shift+Enter');
  // The caret is a little lower than its line.
  expect(field.scrollHeight - field.clientHeight - field.scrollTop).toBeLessThan(5);
});

test('the focus leads behind a draft, then back to where the person was', async () => {
  const { container } = mount(<Owned defaultValue={['draft']} />);
  // The element's own `focus()` is used here, not the controller's, and must also put the caret
  // behind the draft.
  find(container, '[role=textbox]').focus();
  await type('!');
  expect(container).toHaveTextContent('draft!');
  const { field, controller, text } = mountField({ defaultValue: ['one two'] });
  await pressKeys('Control+ArrowLeft');
  field.blur();
  // The caret was at 4 when the field lost focus, so the insert goes there, and `focus()` returns
  // to the place behind it.
  controller.insert('and ');
  controller.focus();
  await type('a ');
  expect(text()).toBe('one and a two');
  field.blur();
  controller.focus({ at: 'end' });
  await type('!');
  expect(text()).toBe('one and a two!');
});

test('the keyboard finds the caret of a long draft, and a press stays where it was', async () => {
  const { container } = mount(<Owned defaultValue={['line\n'.repeat(20)]} />);
  const field = find(container, '[role=textbox]');
  Object.assign(field.style, { height: '60px', overflowY: 'auto' });
  const isAtEnd = () => field.scrollHeight - field.clientHeight - field.scrollTop < 5;
  // With `preventScroll` the browser doesn't scroll, so the field itself has to bring the caret
  // into view.
  field.focus({ preventScroll: true });
  expect(isAtEnd()).toBe(true);
  field.blur();
  field.scrollTop = 0;
  // Focus by mouse must not scroll to the remembered caret, or the text would move away under the
  // pointer.
  await press(field);
  expect(field.scrollTop).toBe(0);
});

test('what comes and goes is announced once', async () => {
  const said = hearAnnouncements();
  const { text, controller } = mountField({ defaultValue: [ada, team] });
  await pressKeys('Control+a', 'Delete');
  // Both removals are one change, so they come in one message.
  await expect.poll(() => said).toEqual(['Removed person @Ada. Removed channel #team']);
  controller.insert(ada);
  await expect.poll(() => said.at(-1)).toBe('Inserted person @Ada');
  expect(text()).toBe('* ');
});

test('a token that is still unknown settles, or goes without a trace', async () => {
  const said = hearAnnouncements();
  const { field, text, controller } = mountField({ defaultValue: ['x'] });
  const known = Promise.withResolvers<Partial<NewToken>>();
  // The token stands in the text at once and is marked as pending until the promise settles. The
  // label it resolves to replaces the first one.
  controller.insert(ada, { at: { start: 0, end: 0 }, resolve: known.promise });
  const host = find(field, '[data-token-id]');
  expect([text(), host.hasAttribute('data-pending')]).toEqual(['* x', true]);
  expect(host).toHaveTextContent('@Ada person, loading');
  known.resolve({ label: '@Ada Lovelace' });
  await expect.poll(() => host.textContent).toBe('@Ada Lovelace person');
  await expect.poll(() => said.at(-1)).toBe('@Ada Lovelace ready');

  const lost = Promise.withResolvers<never>();
  controller.insert(team, { at: 'end', resolve: lost.promise });
  lost.reject(new Error('gone'));
  // The failed token goes, while the blank before it stays.
  await expect.poll(text).toBe('* x ');
  await expect.poll(() => said.at(-1)).toMatch(/^Couldn't add #team/);
  // No step of undo may bring the rejected token back.
  while (controller.canUndo()) {
    controller.undo();
    expect(controller.getLabel()).not.toContain('#team');
  }
});

test('an owner who keeps the old value gets it back; one who is late loses nothing', async () => {
  const controller = createTokenInputController();
  let isLate = true;
  // The late owner passes the new value after 50 ms, and the field must keep the letter meanwhile.
  // Once `isLate` is false the handler does nothing, neither accepting nor cancelling, and the
  // field has to return to `a` by itself.
  const shown = (value: Segments) => (
    <TokenInput
      value={value}
      controller={controller}
      onValueChange={(next) => isLate && setTimeout(() => update(shown(next)), 50)}
    >
      <TokenInputEditor />
    </TokenInput>
  );
  const { container, update } = mount(shown(['a']));
  const field = find(container, '[role=textbox]');
  controller.focus();
  await pressKeys('b');
  await expect.poll(() => field.textContent).toBe('ab');
  await pressKeys('Control+z');
  await expect.poll(() => controller.getLabel()).toBe('a');
  await expect.poll(() => field.textContent).toBe('a');
  isLate = false;
  await pressKeys('x');
  await expect.poll(() => field.textContent).toBe('a');
  expect(controller.editor?.selection()).toEqual({ start: 1, end: 1 });
});

test('refused edits leave no trace', async () => {
  const { field, text, controller } = mountField({
    defaultValue: ['ab'],
    // Only c fits within three characters; d, e and the token are refused. One undo then leads to
    // `ab`, so refused edits made no steps of their own.
    refuses: (next) => next.length > 3,
  });
  await type('cde');
  controller.insert(ada);
  expect([text(), field.textContent]).toEqual(['abc', 'abc']);
  controller.undo();
  expect(text()).toBe('ab');
});

test('a drag moves what it carries, and copies it with Control', async () => {
  const { field, text, controller } = mountField({ defaultValue: ['one ', ada, ' two'] });
  // `from` is the selected range and `offset` the drop place, both within the field's first text
  // node. The three events share one `DataTransfer`, as in a real drag.
  const dropAt = (offset: number, from: [number, number], keys = {}) => {
    const [node] = Array.from(field.childNodes).filter((child) => child instanceof Text);
    if (!node) throw new Error('The field is empty');
    document.getSelection()?.setBaseAndExtent(node, from[0], node, from[1]);
    const range = document.createRange();
    range.setStart(node, offset);
    const { x, y, height } = range.getBoundingClientRect();
    const dataTransfer = new DataTransfer();
    const drag = { dataTransfer, bubbles: true, cancelable: true, ...keys };
    field.dispatchEvent(new DragEvent('dragstart', drag));
    field.dispatchEvent(new DragEvent('drop', { ...drag, clientX: x, clientY: y + height / 2 }));
    field.dispatchEvent(new DragEvent('dragend', drag));
  };
  // A drop inside the dragged selection changes nothing, and the two undos at the end show that it
  // left no step either.
  dropAt(1, [0, 3]);
  expect(text()).toBe('one * two');
  // The word moves behind the blank that followed it. With Control, below, it stays and a copy
  // goes to the front.
  dropAt(4, [0, 3]);
  expect(text()).toBe(' one* two');
  dropAt(0, [1, 4], { ctrlKey: true });
  expect(text()).toBe('one one* two');
  controller.undo();
  controller.undo();
  expect(text()).toBe('one * two');
});

test('in a form it is named, required, submitted and reset like any field', async () => {
  const controller = createTokenInputController();
  const { container } = mount(
    <form>
      <Field name="note">
        <FieldLabel>Note</FieldLabel>
        <TokenInput defaultValue={[ada]} required controller={controller}>
          <TokenInputEditor />
        </TokenInput>
      </Field>
    </form>,
  );
  const form = find(container, 'form');
  const field = find(container, '[role=textbox]');
  await press(find(container, 'label'));
  expect(focused()).toBe(field);
  expect(await heard(field)).toMatchObject({ name: 'Note', required: true });
  expect(new FormData(form).get('note')).toBe('[@@Ada](person:u1)');
  // Clearing leaves a required field empty, so the form must be invalid. The reset then brings
  // back the default token, not the empty value.
  controller.clear();
  expect(form.checkValidity()).toBe(false);
  form.reset();
  await expect.poll(() => controller.getText()).toBe('[@@Ada](person:u1)');
});

test('only Enter alone submits, once for each press', async () => {
  const sent: string[] = [];
  const { text } = mountField({
    defaultValue: ['hi'],
    onSubmit: (value) => sent.push(toText(value)),
  });
  // The held key repeats, yet `sent` has one entry at the end. The presses with a modifier add
  // none.
  const release = await holdKey('Enter', 5);
  await release();
  await pressKeys('Shift+Enter', 'Control+Enter', 'Alt+Enter');
  expect(sent).toEqual(['hi']);
  expect(text()).toMatch(/^hi\n/);
});

test('markup in a kept draft is text, and nothing of it runs', async () => {
  const ran: string[] = [];
  // An inline handler looks up `ran` as a global, so the list must be on `window` for a handler
  // that did run to be noticed. It is removed even when the test fails.
  Object.assign(window, { ran });
  onTestFinished(() => void Reflect.deleteProperty(window, 'ran'));
  const markup = (from: string) => `<img src="" onerror="ran.push('${from}')">`;
  const label = markup('label');
  const { field, text } = mountField({ defaultValue: [markup('text'), { ...ada, label }] });
  expect(text()).toBe(`${markup('text')}*`);
  expect(field.textContent).toContain(label);
  // It fails later than those would have.
  await new Promise((resolve) => {
    const picture = new Image();
    picture.onerror = resolve;
    picture.src = '';
  });
  expect(ran).toEqual([]);
});

test('the application renders tokens into the text, and all goes with the field', async () => {
  // Counting starts before the field is mounted, so the result after unmounting covers just what
  // the field added.
  const left = countLeftovers();
  let renders = 0;
  const renderToken = ({ label }: Token) => {
    renders++;
    return (
      <TokenInputToken>
        <b>{label}</b>
        <TokenInputTokenRemove>x</TokenInputTokenRemove>
      </TokenInputToken>
    );
  };
  const { field, text, unmount } = mountField({ defaultValue: [ada, team, ' '], renderToken });
  expect(find(field, 'b')).toHaveTextContent('@Ada');
  // The rendered content must replace the plain label, not stand beside it.
  expect(field.textContent).not.toContain('@Ada@Ada');
  // Typing beside the tokens must not render them again, so the count has to stay as it is now.
  const first = renders;
  await type('hello');
  expect(renders).toBe(first);
  await press(find(field, '[data-slot=token-input-token-remove]'));
  expect(text()).toBe('* hello');
  // The pressed remove button disappears with its token, so the focus has to be back on the field.
  expect(focused()).toBe(field);
  unmount();
  await expect.poll(left).toEqual({ listeners: 0, observers: 0 });
});
