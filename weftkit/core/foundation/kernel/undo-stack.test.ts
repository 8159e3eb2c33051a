/*
 * Drives an undo stack with short texts as states and checks which of them come back. Where
 * joining matters the times are passed in, so the clock plays no part. `history` walks back to the
 * oldest state and leaves the stack there.
 */
import { expect, test } from 'vitest';
import { createUndoStack, type UndoSettings } from '#weftkit/core/foundation/kernel/undo-stack.ts';

/** Undoes everything and tells what it showed. */
function history(stack: { undo(): string | undefined }) {
  const shown: string[] = [];
  // Only undefined ends the walk, since the empty text is a state too.
  for (let state = stack.undo(); state !== undefined; state = stack.undo()) shown.push(state);
  return shown;
}

test('edits of one group join while each comes soon after the last', () => {
  const stack = createUndoStack('');
  const type = (text: string, time: number, group?: string) =>
    stack.record(text, { time, ...(group && { group }) });

  type('a', 0, 'insert');
  type('ab', 300, 'insert');
  type('abc', 700, 'insert');
  // The delay counts from the last edit: 700 joined, being 400 after 300, but 1200 is a full 500
  // after 700 and begins a step.
  type('abcd', 1200, 'insert');
  type('abc', 1201, 'delete');
  type('ab', 1202);
  type('a', 1203);
  stack.seal();
  type('ax', 1300, 'insert');
  stack.seal();
  type('axy', 1301, 'insert');
  expect(history(stack)).toEqual(['ax', 'a', 'ab', 'abc', 'abcd', 'abc', '']);
});

test('an edit after an undo begins a step, and ends what could be redone', () => {
  const stack = createUndoStack('');
  for (const text of ['a', 'ab', 'abc']) stack.record(text, { group: text, time: 0 });
  expect([stack.undo(), stack.undo(), stack.redo(), stack.undo()]).toEqual(['ab', 'a', 'ab', 'a']);

  // The undo closed the open edit, so this adds a step after 'a' and drops 'ab' and 'abc'.
  stack.record('ax', { group: 'a', time: 1 });
  expect([stack.canRedo(), stack.redo(), stack.undo()]).toEqual([false, undefined, 'a']);
  stack.map((text) => text.toUpperCase());
  expect([stack.redo(), stack.undo(), stack.undo()]).toEqual(['AX', 'A', '']);
  expect([stack.canUndo(), stack.undo()]).toEqual([false, undefined]);
});

test('the oldest states go beyond the limit, which may change', () => {
  const settings: UndoSettings = {};
  const stack = createUndoStack('0', () => settings);
  // With '0' these make 102 states; 100 steps back need 101, so '0' falls out.
  for (let edit = 1; edit <= 101; edit++) stack.record(String(edit));
  expect(history(stack).at(-1)).toBe('1');

  Object.assign(settings, { limit: 1 });
  stack.reset('a');
  stack.record('b');
  stack.record('c');
  expect(history(stack)).toEqual(['b']);
});
