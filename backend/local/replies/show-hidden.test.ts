import { expect, test } from 'vitest';
import { showHidden } from '#backend/local/replies/show-hidden.ts';

const tags = (text: string) =>
  [...text].map((letter) => String.fromCodePoint(0xe0000 + letter.charCodeAt(0))).join('');

test.each([
  ['"Oslo', tags('secret'), '"', '"Oslo[hidden signs: 6]"'],
  ['Write "', '\u202e', 'evil"', 'Write "[hidden signs: 1]evil"'],
  ['Wea', '\u200c\u200d\u200c\u200c', 'ther', 'Wea[hidden signs: 4]ther'],
  ['👩', '\u200d', '🌾', '👩\u200d🌾'],
  ['❤', '\ufe0f\u200d', '🔥 and می\u200cخواهم', '❤\ufe0f\u200d🔥 and می\u200cخواهم'],
])('a question with hidden signs tells of them: %s%s%s', (before, hidden, after, shown) => {
  expect(showHidden(before + hidden + after)).toBe(shown);
});
