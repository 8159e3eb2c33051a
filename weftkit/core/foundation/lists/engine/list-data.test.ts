/*
 * Pins how a value becomes its key and how grouped data becomes one flat run of options.
 */
import { expect, test } from 'vitest';
import { flattenData, itemKey } from '#weftkit/core/foundation/lists/engine/list-data.ts';

// A plain `value` field wins over `id`. Fields holding an object or null are passed over, so the
// last row ends as the text of the whole object.
test.each([
  { value: null, key: '' },
  { value: undefined, key: '' },
  { value: 'a b', key: 'a b' },
  { value: 7, key: '7' },
  { value: { id: 7 }, key: '7' },
  { value: { value: 'x', id: 7 }, key: 'x' },
  { value: { value: { a: 1 }, id: null }, key: '[object Object]' },
])('$value has the key "$key"', ({ value, key }) => {
  expect(itemKey(value)).toBe(key);
});

test('a list knows its own way to tell values apart', () => {
  const byName = ({ name }: { name: string }) => name;
  expect(itemKey({ id: 7, name: 'Ana' }, byName)).toBe('Ana');
  // Null is answered before the owner's function runs, which would throw on it.
  expect(itemKey(null, byName)).toBe('');
});

test('options keep their group when the data is laid flat', () => {
  const pear = { value: 1, label: 'Pear', disabled: true };
  // Groups are named by their place in the data: the separator takes 0, so this one is 'group-1'.
  const data = [{ type: 'separator' }, { type: 'group', items: ['Apple', pear] }, 'Plum'] as const;
  const entries = flattenData(data, itemKey).map(({ key, label, disabled, group }) => [
    key,
    label,
    disabled,
    group,
  ]);
  expect(entries).toEqual([
    ['Apple', 'Apple', false, 'group-1'],
    ['1', 'Pear', true, 'group-1'],
    ['Plum', 'Plum', false, undefined],
  ]);
});
