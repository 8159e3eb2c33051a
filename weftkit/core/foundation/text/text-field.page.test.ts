/*
 * Checks in a real page that a text field works as an editor: what it tells of typing, composing
 * and replacing, how undo treats its edits, and where its caret is drawn. `edit` gives most of the
 * editor tests a focused field with a subscriber, whose `told` list is then compared whole. The
 * caret tests go to `createCaretRects` directly and measure its answer against letters laid out by
 * the browser.
 */
import { expect, test } from 'vitest';
import { createCaretRects } from '#weftkit/core/foundation/text/caret.ts';
import type { EditorChange } from '#weftkit/core/foundation/text/editor-adapter.ts';
import { insertText } from '#weftkit/core/foundation/text/insert-text.ts';
import { textFieldAdapter } from '#weftkit/core/foundation/text/text-field-adapter.ts';
import { pressKeys, type, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { countLeftovers } from '#weftkit/testing/leftovers.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

/** A focused field with the text, as an editor, and what it tells of its text. */
function edit(text: string) {
  const field = find(placeHtml('<input>'), 'input');
  field.value = text;
  const editor = textFieldAdapter(field);
  const told: EditorChange[] = [];
  // Selection changes come along with nearly every edit, and would get in the way of comparing the
  // whole list.
  const leave = editor.subscribe((change) => {
    if (change.type !== 'selection') told.push(change);
  });
  field.focus();
  field.setSelectionRange(text.length, text.length);
  return { field, editor, told, leave };
}

test('an editor tells what a person types, after the page has had its say', async () => {
  const { field, editor, told } = edit('ab');
  expect(editor.textBefore(1)).toEqual({ text: 'b', offset: 1 });
  // Sits on the parent, so it runs after the field's own listeners. The editor must wait for it:
  // "ab" became "abc" and then "ABC", which is one replacement of 0 to 2 by "ABC". Backspace then
  // takes 2 to 3.
  field.parentElement?.addEventListener(
    'input',
    () => {
      field.value = field.value.toUpperCase();
    },
    { once: true },
  );
  await type('c');
  await pressKeys('Backspace');
  expect(told).toEqual([
    { type: 'input', range: { start: 0, end: 2 }, inserted: 'ABC', user: true },
    { type: 'input', range: { start: 2, end: 3 }, inserted: '', user: true },
  ]);
  field.blur();
  expect([editor.selection(), editor.textBefore(5)]).toEqual([undefined, undefined]);
});

test('a word from an input method is one change, told when it stands', async () => {
  const { editor, told } = edit('a');
  // Without a final text the composition stays open, so only its start may have been told.
  await typeThroughInputMethod(['に', 'にほ']);
  expect([editor.composing(), told]).toEqual([true, [{ type: 'compositionstart' }]]);
  await typeThroughInputMethod([], '日本');
  expect(told.slice(1)).toEqual([
    { type: 'compositionend' },
    { type: 'input', range: { start: 1, end: 1 }, inserted: '日本', user: true },
  ]);
});

test('what an editor replaces can be undone by the person', async () => {
  const { field, editor, told } = edit('Hi, @ad!');
  const ada = { type: 'mention', value: 'u1', label: 'Ada' };
  editor.replace({ start: 4, end: 7 }, ada);
  expect(field.value).toBe('Hi, Ada!');
  expect(told).toEqual([
    { type: 'input', range: { start: 4, end: 7 }, inserted: 'Ada', user: false },
  ]);
  expect(editor.selection()).toEqual({ start: 7, end: 7 });
  // 2 to 7 of "Hi, Ada!" is ", Ada", which leaves "Hi!". Two edits were made, so two undos lead
  // back to the first text.
  editor.replace({ start: 2, end: 7 }, '');
  expect(field.value).toBe('Hi!');
  await pressKeys('Control+z', 'Control+z');
  expect(field.value).toBe('Hi, @ad!');
});

test('text goes into a field that takes no focus, and not into the one that has it', () => {
  const page = placeHtml('<input value="mine"><input value="one two" disabled>');
  const [focused, disabled] = page.querySelectorAll('input');
  if (!focused || !disabled) throw new Error('No fields');
  focused.focus();
  // 4 to 7 is "two". Inserting wherever the focus happens to be would spoil "mine" instead.
  insertText(disabled, { start: 4, end: 7 }, '2');
  expect([focused.value, disabled.value]).toEqual(['mine', 'one 2']);
});

test('an editor listens only while somebody subscribes', () => {
  // Taken before the editor exists, so that its listeners show up in the count.
  const left = countLeftovers();
  const { leave } = edit('');
  expect(left().listeners).toBeGreaterThan(0);
  leave();
  expect(left()).toEqual({ listeners: 0, observers: 0 });
});

/**
 * Shared by the field and its copy, whose letters can only be compared when font, border, padding
 * and width agree. The width of 90px makes the longer text wrap.
 */
const LOOKS = 'font:20px/30px serif;border:4px solid;padding:5px 7px;width:90px;overflow:hidden';

// `space` ends up after `white-space:` in the copy's style. An input centres its one line, so its
// row also smuggles in a line height of 60px, the height of the field.
test.each([
  {
    field: `<textarea style="${LOOKS};height:150px">one two three four</textarea>`,
    space: 'pre-wrap',
  },
  { field: `<input style="${LOOKS};height:60px" value="one two">`, space: 'pre;line-height:60px' },
])('the caret shows where the letters are in $field', ({ field: html, space }) => {
  const page = placeHtml(`${html}<div style="${LOOKS};white-space:${space}"></div>`);
  const field = find(page, ':first-child') as HTMLInputElement;
  const copy = find(page, 'div');
  copy.textContent = field.value;
  const letters = document.createRange();
  const text = copy.firstChild;
  if (!text) throw new Error('No text');
  const rectAt = createCaretRects(field);
  const { x, y } = field.getBoundingClientRect();
  const shown = copy.getBoundingClientRect();
  // The first letter, one in the middle and the last: 0, 5 and 17 for the textarea, 0, 5 and 6 for
  // the input.
  for (const offset of [0, 5, field.value.length - 1]) {
    letters.setStart(text, offset);
    letters.setEnd(text, offset + 1);
    const letter = letters.getBoundingClientRect();
    const caret = rectAt(offset) ?? new DOMRect();
    // Each place is taken from the corner of its own box, since the two boxes stand apart on the
    // page. Vertically the middles are compared, so that caret and letter may differ in height.
    const away = [
      caret.x - x - (letter.x - shown.x),
      caret.y + caret.height / 2 - y - (letter.y + letter.height / 2 - shown.y),
    ];
    expect(Math.max(...away.map(Math.abs))).toBeLessThan(1);
  }
});

test('the caret scrolls with the text, and shows nowhere once its field is gone', () => {
  const field = find(placeHtml('<input style="width:50px" value="a long text">'), 'input');
  const rectAt = createCaretRects(field);
  const x = rectAt(11)?.x ?? 0;
  // Scrolling by 10 moves the text 10 to the left, and the same `rectAt` must follow without being
  // made anew.
  field.scrollLeft = 10;
  expect(rectAt(11)?.x).toBe(x - 10);
  field.remove();
  expect(rectAt(11)).toBeUndefined();
});
