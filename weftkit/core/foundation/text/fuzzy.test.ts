/*
 * Pins the exact scores of each kind of match, and how keywords weigh against the label.
 */
import { expect, test } from 'vitest';
import { fuzzyFilter, fuzzyScore } from '#weftkit/core/foundation/text/fuzzy.ts';

// In "Reset settings" the first "set" lies inside a word, so the later one at 6 counts. For "gh"
// both letters begin words: 0.1 + 0.4 * 2 / 4 = 0.3.
test.each([
  { text: 'Settings', query: 'settings', score: 1 },
  { text: 'Settings', query: '  ', score: 1 },
  { text: 'Settings', query: 'set', score: 0.9 + (0.09 * 3) / 8 },
  { text: 'Open settings', query: 'set', score: 0.75 + (0.09 * 3) / 13 },
  { text: 'Reset settings', query: 'set', score: 0.75 + (0.09 * 3) / 14 },
  { text: 'reset', query: 'set', score: 0.6 + (0.09 * 3) / 5 },
  { text: 'git hub', query: 'gh', score: 0.3 },
  { text: 'Café Zürich', query: 'zur', score: 0.75 + (0.09 * 3) / 11 },
  { text: 'Copy', query: 'xz', score: 0 },
])('"$text" answers "$query" with $score', ({ text, query, score }) => {
  expect(fuzzyScore(text, query)).toBeCloseTo(score);
});

test('a keyword answers a little less than the label', () => {
  const item = { label: 'Preferences', keywords: ['settings', 'options'] };
  expect(fuzzyFilter(item, 'settings')).toBeCloseTo(0.95);
  expect(fuzzyFilter(item, 'preferences')).toBe(1);
  expect(fuzzyFilter({ label: 'Preferences' }, 'settings')).toBe(0);
});
