import { expect, test } from 'vitest';
import { mentionOf } from '#src/chat/lines/mention-of.ts';

const NAMES = ['here', 'ann', 'Ann.lee', 'c++ [bot]', 'zoë'];

test.each([
  ['Hi @Ann, is @ann.lee with you?', ['@Ann', '@ann.lee']],
  ['Ask @ann.', ['@ann']],
  ['@anna @ann-marie @ann.x @zoëx', []],
  ['@C++ [bot] runs', ['@C++ [bot]']],
  ['@HERE @Zoë!', ['@HERE', '@Zoë']],
])('"%s" mentions %j', (text, found) => {
  expect(text.match(mentionOf(NAMES) ?? /$^/) ?? []).toEqual(found);
});

test('nobody can be mentioned where there is nobody', () => {
  expect(mentionOf([])).toBeUndefined();
});
