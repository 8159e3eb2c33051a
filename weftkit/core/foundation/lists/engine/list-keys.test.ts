/*
 * Runs each key combination through the step lookup twice, as on an Apple keyboard and as on
 * another.
 */
import { expect, test } from 'vitest';
import { listStep } from '#weftkit/core/foundation/lists/engine/list-keys.ts';

test.each([
  { keys: 'ArrowDown', step: 1 },
  { keys: 'ArrowUp', step: -1 },
  { keys: 'PageDown', step: 10 },
  { keys: 'PageUp', step: -10 },
  { keys: 'meta ArrowDown', step: 'last' },
  { keys: 'meta ArrowUp', step: 'first' },
  { keys: 'ctrl n', step: 1, elsewhere: undefined },
  { keys: 'ctrl p', step: -1, elsewhere: undefined },
  { keys: 'ctrl shift n', step: undefined },
  { keys: 'n', step: undefined },
])('$keys steps by $step on an Apple keyboard', ({ keys, step, ...other }) => {
  // Reversed, 'ctrl shift n' gives the key 'n' first and then the held 'shift' and 'ctrl'.
  const [key, ...held] = keys.split(' ').reverse();
  const modifiers = Object.fromEntries(held.map((name) => [`${name}Key`, true]));
  const event = { key, ...modifiers } as unknown as KeyboardEvent;
  expect(listStep(event, { apple: true })).toBe(step);
  // The row's `elsewhere` is undefined on purpose, so its presence is tested and not its value.
  expect(listStep(event, { apple: false })).toBe('elsewhere' in other ? other.elsewhere : step);
});
