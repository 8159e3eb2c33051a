/*
 * Plays written key presses through `captureDown` and `captureUp`, carrying the capture from one
 * to the next as a settings row does, and compares what was chosen in the end.
 */
import { expect, test } from 'vitest';
import { captureDown, captureUp, type KeyCapture } from '#src/calls/settings/capture-keys.ts';

/** "+ControlLeft" goes down, "-ControlLeft" up again. */
function record(presses: string, options: { held: boolean; mac: boolean }) {
  const down = new Set<string>();
  // The start of the code is enough, so "Control" finds the left and the right key. A released key
  // is already gone from the set.
  const isDown = (name: string) => [...down].some((code) => code.startsWith(name));
  let capture: KeyCapture = {};
  let chosen: string | undefined;
  for (const press of presses.split(' ')) {
    const code = press.slice(1);
    if (press.startsWith('+')) down.add(code);
    else down.delete(code);
    const event = {
      code,
      metaKey: isDown('Meta'),
      ctrlKey: isDown('Control'),
      altKey: isDown('Alt'),
      shiftKey: isDown('Shift'),
    };
    capture = press.startsWith('+') ? captureDown(capture, event, options) : captureUp(capture);
    // A later capture may come without the choice, so the last one is kept, even an empty one.
    chosen = capture.chosen ?? chosen;
    // Releasing Shift in the last case already chooses both modifiers, so "-ControlRight" is never
    // read.
    if (capture.done) break;
  }
  return { chosen, done: capture.done ?? false };
}

// As a result, undefined means that nothing was chosen, and an empty string that the shortcut was
// cleared.
test.each([
  ['a bare key does nothing', '+KeyA -KeyA', {}, undefined],
  ['modifiers alone do nothing', '+ShiftLeft -ShiftLeft', {}, undefined],
  ['a combination', '+ControlLeft +ShiftLeft +KeyM', {}, 'CommandOrControl+Shift+M'],
  [
    'two commands of a Mac',
    '+MetaLeft +ControlLeft +KeyK',
    { mac: true },
    'CommandOrControl+Control+K',
  ],
  ['nothing any more', '+Backspace', {}, ''],
  ['nothing either, by the other key', '+Delete', {}, ''],
  ['no change', '+Escape', {}, undefined],
  ['a bare key, held', '+F13', { held: true }, 'F13'],
  ['a modifier, held', '+AltLeft -AltLeft', { held: true }, 'Alt'],
  [
    'the most modifiers, held',
    '+ShiftLeft +ControlRight -ShiftLeft -ControlRight',
    { held: true },
    'CommandOrControl+Shift',
  ],
])('%s', (_, presses, options, chosen) => {
  const read = record(presses, { held: false, mac: false, ...options });
  expect(read.chosen).toBe(chosen);
  // Who clears a shortcut may go on to choose another one.
  expect(read.done).toBe(chosen ? true : presses === '+Escape');
});
