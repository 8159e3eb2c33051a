/*
 * Checks the arithmetic of panel layouts and the storing of them, without a page. Options become
 * constraints first, and the layout functions then work on plain lists of percentages. Rounding is
 * used where scaling or division may leave small remainders. Storage is a map in memory, so its
 * exact text can be compared too.
 */
import { expect, test } from 'vitest';
import {
  carryLayout,
  constraintsOf,
  fitLayout,
  handleBounds,
  initialLayout,
  type PanelOptions,
  resizeAt,
  resizePanel,
  toPercent,
} from '#weftkit/core/components/resizable/panel-layout.ts';
import { loadLayout, saveLayout } from '#weftkit/core/components/resizable/stored-layouts.ts';

/**
 * In a room of 1000 pixels, 10 pixels are one percent.
 */
const panels = (...options: PanelOptions[]) => options.map((one) => constraintsOf(one, 1_000));
const rounded = (layout: readonly number[]) => layout.map((size) => Math.round(size * 100) / 100);

const plain = panels({ minSize: 20 }, { minSize: 20 });
const sidebar = panels({ minSize: 20, collapsible: true }, {});
const three = panels({ minSize: 10 }, { minSize: 10 }, { minSize: 10 });

// The sidebar's least size is 20 and it collapses to 0, so the default threshold of 0.5 puts the
// snap at 10. Moving by -9 asks for 11 and stays at 20; moving by -11 asks for 9 and shuts.
test.each([
  { name: 'takes what its neighbour can give', of: plain, from: [50, 50], by: 40, to: [80, 20] },
  { name: 'holds at the least width', of: sidebar, from: [20, 80], by: -9, to: [20, 80] },
  { name: 'shuts past half of it', of: sidebar, from: [20, 80], by: -11, to: [0, 100] },
  { name: 'stays shut at first', of: sidebar, from: [0, 100], by: 9, to: [0, 100] },
  { name: 'opens again', of: sidebar, from: [0, 100], by: 11, to: [20, 80] },
  { name: 'pushes the next ones', of: three, from: [30, 40, 30], by: 50, to: [80, 10, 10] },
])('a handle $name', ({ of, from, by, to }) => {
  expect(rounded(resizeAt(from, 0, by, { constraints: of }))).toEqual(to);
});

test('a locked handle lets no space pass', () => {
  // With handle 1 locked, only the middle panel can give: 40 down to 10, so the first one stops at
  // 60. Without the lock, the last adds its 20.
  const rules = { constraints: three, locked: [false, true] };
  expect(resizeAt([30, 40, 30], 0, 50, rules)).toEqual([60, 10, 30]);
  expect(handleBounds([30, 40, 30], 0, rules)).toEqual({ min: 10, max: 60 });
  expect(handleBounds([30, 40, 30], 0, { constraints: three })).toEqual({ min: 10, max: 80 });
  expect(resizePanel([30, 40, 30], 1, 60, rules)).toEqual([10, 60, 30]);
});

test('layouts fit what panels ask for', () => {
  expect(rounded(fitLayout([45, 45], plain))).toEqual([50, 50]);
  expect(fitLayout([5, 95], plain)).toEqual([20, 80]);
  // Two panels of at most 30 can't fill 100. The last one takes the rest, past its maximum, as the
  // sum matters more.
  expect(fitLayout([50, 50], panels({ maxSize: 30 }, { maxSize: 30 }))).toEqual([30, 70]);
  expect(initialLayout(panels({ defaultSize: '200px' }, {}, {}))).toEqual([20, 40, 40]);
  const before = { ids: ['a', 'b'], layout: [25, 75] };
  // The newcomer "c" gets a third, and the other two thirds are split 25 to 75 between "a" and
  // "b".
  expect(rounded(carryLayout(['a', 'c', 'b'], three, before))).toEqual([16.67, 33.33, 50]);
});

test.each([
  ['240px', 24],
  [' 10rem ', 16],
  ['30', 30],
  [12, 12],
  ['wide', undefined],
  ['', undefined],
])('%j is %s percent', (size, percent) => {
  expect(toPercent(size, 1_000)).toBe(percent);
});

test('stored layouts are read back for the same panels only, and nonsense is none', () => {
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
  };
  const key = 'weftkit-resizable:split';
  saveLayout('split', ['a', 'b'], [33.33333, 66.66667], storage);
  saveLayout('split', ['a'], [100], storage);
  // Sizes are kept to three decimals, and each list of panels has its own entry under the one key.
  expect(stored.get(key)).toBe('{"a,b":[33.333,66.667],"a":[100]}');
  expect(loadLayout('split', ['a', 'b'], storage)).toEqual([33.333, 66.667]);
  expect(loadLayout('split', ['b', 'a'], storage)).toBeUndefined();
  // Among them are sizes that aren't numbers, too many sizes for one panel, and text that isn't
  // JSON.
  for (const nonsense of ['{"a":["wide"]}', '{"a":[1,2]}', '[1]', 'null', '{']) {
    stored.set(key, nonsense);
    expect(loadLayout('split', ['a'], storage)).toBeUndefined();
  }
});
