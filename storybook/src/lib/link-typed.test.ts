/*
 * Checks which typed names become tokens, and that the text around them is kept. A small trigger
 * stands in for the search through people, and its answers include one that can't be linked.
 */
import { expect, test, vi } from 'vitest';
import { linkTyped, matchTyped, type TypedTrigger } from '#storybook/src/lib/link-typed.ts';

const people = ['Ada', 'Ada Lovelace', 'Zoë'].map((label, at) => ({
  label,
  reference: { kind: 'person' as const, id: `u${at}`, label },
  member: { name: label },
}));

const trigger: TypedTrigger = {
  char: '@',
  // This first one has no reference, so it must never win, though its label equals the query.
  search: (query) => [
    { label: query },
    ...people.filter(({ label }) => label.toLowerCase().startsWith(query.toLowerCase())),
  ],
};

/**
 * A token becomes a list of its label, which tells it from plain text.
 */
const link = (text: string) =>
  linkTyped([text], [trigger]).map((piece) => (typeof piece === 'string' ? piece : [piece.label]));

test.each([
  ['hi @ada.', ['hi ', ['@Ada'], '.']],
  ['@Ada Lovelace! @zoë', [['@Ada Lovelace'], '! ', ['@Zoë']]],
  ['(@ada)', ['(', ['@Ada'], ')']],
  ['email@ada', ['email@ada']],
  ['@adam @ada-x @nobody @', ['@adam @ada-x @nobody @']],
])('"%s" becomes %j', (text, pieces) => {
  expect(link(text)).toEqual(pieces);
});

test('tokens stay, and a linked one knows its member', () => {
  const token = { type: 'person', value: 'u9', label: '@ada' };
  expect(linkTyped([token, ' @ada'], [trigger])).toEqual([
    token,
    ' ',
    { type: 'person', value: 'u0', label: '@Ada', data: { member: { name: 'Ada' } } },
  ]);
});

test('a name that stands in a text again and again is looked up once', () => {
  const search = vi.fn(trigger.search);
  const value = linkTyped(['(@nobody) @ada '.repeat(100)], [{ ...trigger, search }]);
  expect(value.filter((piece) => typeof piece !== 'string')).toHaveLength(100);
  // Two hundred mentions make two searches; the bracket after "nobody" is cut off before the
  // lookup.
  expect(search.mock.calls).toEqual([['nobody'], ['ada']]);
});

test('a trigger may ask for more than one character', () => {
  const slow = { ...trigger, minQuery: 4 };
  expect(matchTyped('ada', slow)).toBeUndefined();
  expect(matchTyped('ada lovelace', trigger)?.label).toBe('Ada Lovelace');
});
