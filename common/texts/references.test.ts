/*
 * Writes references into texts and reads them back, since both directions must agree on escaping,
 * sigils and length. Later tests cover what lies between references, links that are none, and the
 * codec that turns references into tokens and back.
 */
import { expect, test } from 'vitest';
import {
  formatReference,
  parseReferences,
  type Reference,
  referenceCodec,
  referenceFromHref,
  toToken,
} from '#common/texts/references.ts';

// The third item holds what the way back changes: a sigil is dropped, a line break becomes a
// space, and an empty label becomes the kind's noun.
test.each<[Reference, string, Partial<Reference>?]>([
  [{ kind: 'person', id: 'u1', label: 'Ada' }, '[@Ada](person:u1)'],
  [{ kind: 'person', id: 'u1', label: '@Ada' }, '[@Ada](person:u1)', { label: 'Ada' }],
  [{ kind: 'chat', id: 'c1', label: '#general' }, '[#general](chat:c1)'],
  [{ kind: 'card', id: 'k1', label: 'a [b] c\\d' }, '[a \\[b\\] c\\\\d](card:k1)'],
  [{ kind: 'card', id: 'k1', label: 'a\nb' }, '[a b](card:k1)', { label: 'a b' }],
  [{ kind: 'file', id: '(a b)/é', label: 'x' }, '[x](file:%28a%20b%29%2F%C3%A9)'],
  [{ kind: 'card', id: 'k1', label: '' }, '[card](card:k1)', { label: 'card' }],
  [{ kind: 'tag', id: 't1', label: '#' }, '[#tag](tag:t1)', { label: 'tag' }],
])('%o is written %s and read back', (reference, text, changed) => {
  expect(formatReference(reference)).toBe(text);
  expect(parseReferences(text)).toEqual([{ ...reference, ...changed }]);
});

test('a long label is cut to what can be read back, without breaking a character', () => {
  const long = (label: string) =>
    parseReferences(formatReference({ kind: 'person', id: 'u1', label }));
  // The cut comes before the escaping: "@" and 199 brackets make 200, and the pattern counts each
  // bracket with its backslash as one.
  expect(long('['.repeat(300))).toEqual([{ kind: 'person', id: 'u1', label: '['.repeat(199) }]);
  // Each thumb takes two UTF-16 units, so "@" and 99 of them fill 199; the half that would be the
  // 200th is dropped.
  expect(long('👍'.repeat(150))).toEqual([{ kind: 'person', id: 'u1', label: '👍'.repeat(99) }]);
});

test('references stand between the words around them', () => {
  const ada = { kind: 'person', id: 'u1', label: 'Ada' };
  const dev = { kind: 'channel', id: 'c2', label: 'dev' };
  expect(parseReferences('see [@Ada](person:u1)[#dev](channel:c2)!')).toEqual([
    'see ',
    ada,
    dev,
    '!',
  ]);
  expect(parseReferences('')).toEqual([]);
});

// In turn: bytes that end too early to decode, an unknown kind, two kinds with capitals, which the
// pattern refuses, and an empty label.
test.each(['[x](person:%E0%A4)', '[x](user:1)', '[x](Person:1)', '[x](toString:1)', '[](card:1)'])(
  '%s is no reference',
  (text) => {
    expect(parseReferences(`a ${text} b`)).toEqual([`a ${text} b`]);
  },
);

test('an address names its reference', () => {
  expect(referenceFromHref('tag:x', '#urgent')).toEqual({ kind: 'tag', id: 'x', label: 'urgent' });
  expect(referenceFromHref('https://a.test')).toBeUndefined();
  expect(referenceFromHref()).toBeUndefined();
});

test('the codec writes tokens that are no references as their words', () => {
  const text = 'hi [@Ada](person:u1)';
  const value = referenceCodec.parse(text);
  // A token's label keeps the sigil, which a reference's label goes without.
  expect(value).toEqual(['hi ', { type: 'person', value: 'u1', label: '@Ada' }]);
  const written = value.map((piece) =>
    typeof piece === 'string' ? piece : referenceCodec.format(piece),
  );
  expect(written.join('')).toBe(text);
  expect(referenceCodec.format({ type: 'emoji', value: 'x', label: '[x]' })).toBe('[x]');
  expect(toToken({ kind: 'tag', id: 't1', label: '#urgent' }).label).toBe('#urgent');
});
