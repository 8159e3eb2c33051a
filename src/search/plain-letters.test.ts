/*
 * Checks that the separate matchers agree on what counts as the same letters: switcher, picker,
 * highlighting, mentions and message search. Names are typed plainly, without accents, case or
 * special forms, and must be found by all of them.
 */
import { expect, test } from 'vitest';
import { hasAllWords } from '#common/search/has-all-words.ts';
import { people } from '#src/chat/composer/triggers.ts';
import { rank } from '#storybook/src/lib/rank.ts';
import { textMatches } from '#weftkit/core/foundation/lists/search/filter.ts';
import { matchRanges } from '#weftkit/core/foundation/text/match.ts';

/** What is typed, and the name that it means. */
const NAMES = [
  ['jon', 'Jón'],
  ['aegir', 'Ægir'],
  ['soren', 'Søren'],
  ['strasse', 'Straße'],
  ['lodz', 'Łódź'],
  ['izmir', 'İzmir'],
  ['isparta', 'ISPARTA'],
  ['dundar', 'Dündar Işık'],
  ['thor', 'Þór'],
  ['nguyen', 'Nguyễn Thị'],
  ['francois', 'Franc\u0327ois'],
  ['ann lee', 'Ann\u00a0Lee'],
  ['annlee', 'Ann\u200bLee'],
  ['σισυφος', 'ΣΊΣΥΦΟΣ'],
  ['елка', 'Ёлка'],
  ['иван', 'ИВАН'],
  ['יוסף', 'יוֹסֵף'],
  ['محمد', 'مُحَمَّد'],
  ['احمد', 'أحمد'],
  ['हिन्दी', 'हिन्दी मंच'],
  ['한글', '한글 모임'],
  ['が', 'がっこう'],
  ['full', 'Ｆｕｌｌ'],
  ['fish', 'ﬁsh'],
  ["o'neil", 'O’Neil'],
] as const;

test.each(NAMES)('"%s" finds "%s" wherever people look for a name', (typed, name) => {
  // Each matcher answers in its own way: a rank, a truth value, or a list whose length counts. A
  // single mark means that the match is highlighted as one unbroken range.
  const found = {
    switcher: rank(typed, [name]) >= 0.8,
    picker: textMatches(name, typed, 'contains'),
    mark: matchRanges(name, typed, 'contains').length,
    mention: people(typed, [{ name }]).length,
    message: hasAllWords(`Hi ${name}!`, typed),
  };
  expect(found).toEqual({ switcher: true, picker: true, mark: 1, mention: 1, message: true });
});

// Words may stand in any order, and inside a run of text without spaces. Still, all must occur: 京都
// isn't in 東京, and か isn't が.
test.each([
  ['meeting 東京', 'Meeting in 東京', true],
  ['東京 meeting', 'Meeting in 東京都', true],
  ['ประชุม พรุ่งนี้', 'เราประชุมกันพรุ่งนี้', true],
  ['教室', '金継ぎ教室', true],
  ['meeting 京都', 'Meeting in 東京', false],
  ['か', 'がっこう', false],
  ['की', 'का', false],
])('"%s" is in "%s": %s', (typed, text, is) => {
  expect(hasAllWords(text, typed)).toBe(is);
});

test('somebody is offered by either name, and both show', () => {
  const guest = { name: 'guest-4867', alias: 'Änn', id: 'a' };
  const others = [{ name: 'anna' }, { name: 'ben' }, guest];
  // The alias finds the guest, yet the name stays the label and the alias becomes the hint.
  expect(people('ann', others)).toMatchObject([
    { label: 'anna' },
    { label: 'guest-4867', hint: 'Änn' },
  ]);
  // A match by the second name alone ranks far below the 0.8 asked for above.
  expect(rank('ann', [guest.name, guest.alias])).toBe(0.3);
});
