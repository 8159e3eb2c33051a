/*
 * Checks which step, if any, `stepFromKey` reads from a key with its modifiers and arrow options.
 */
import { expect, test } from 'vitest';
import { stepFromKey } from '#weftkit/core/foundation/number/keys.ts';

// Shift outranks Alt, and page keys stay large whatever is held. Key code 229 marks a press that
// belongs to text composition.
test.each([
  { press: { key: 'ArrowUp' }, move: { direction: 1, size: 'step' } },
  { press: { key: 'ArrowUp', altKey: true }, move: { direction: 1, size: 'small' } },
  {
    press: { key: 'ArrowUp', altKey: true, shiftKey: true },
    move: { direction: 1, size: 'large' },
  },
  { press: { key: 'PageDown', altKey: true }, move: { direction: -1, size: 'large' } },
  { press: { key: 'ArrowUp', keyCode: 229 }, move: undefined },
  { press: { key: 'ArrowUp' }, options: { arrows: 'horizontal' }, move: undefined },
  { press: { key: 'ArrowLeft' }, options: { arrows: 'vertical' }, move: undefined },
] as const)('$press with $options asks for $move', ({ press, options, move }) => {
  expect(stepFromKey(press, options)).toEqual(move);
});
