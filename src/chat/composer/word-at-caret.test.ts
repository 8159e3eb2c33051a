/*
 * Checks which text before the caret asks for suggestions, and where text and caret end up once
 * one is put in. `read` turns a string with a bar into both values, for input and expected result
 * alike.
 */
import { expect, test } from 'vitest';
import { completeWord, wordAtCaret } from '#src/chat/composer/word-at-caret.ts';

/** The bar stands for the caret. */
const read = (written: string) => {
  const caret = written.indexOf('|');
  return { text: written.replace('|', ''), caret };
};

test.each([
  ['hi @|', 'mention', '@'],
  ['hi @an|na', 'mention', '@an'],
  ['a@an|', undefined, undefined],
  [':s|', undefined, undefined],
  ['so :sm|', 'emoji', ':sm'],
  ['/br|', 'command', '/br'],
  ['a /br|', undefined, undefined],
  ['/brief re|', undefined, undefined],
])('at %s a %s is being written', (written, kind, word) => {
  const { text, caret } = read(written);
  const found = wordAtCaret(text, caret);
  expect([found?.kind, found?.word]).toEqual([kind, word]);
});

test.each([
  ['hi @an|', '@Anna ', 'hi @Anna |'],
  ['hi @an|na, you', '@Anna ', 'hi @Anna|, you'],
  ['hi @an| you', '@Anna ', 'hi @Anna |you'],
  ['so :sm|ile: ok', '🙂 ', 'so 🙂 |ok'],
  ['/br|ief', '/brief refresh', '/brief refresh|'],
])('%s completed by "%s" is %s', (written, insert, expected) => {
  const { text, caret } = read(written);
  const word = wordAtCaret(text, caret);
  if (!word) throw new Error('No word');
  expect(completeWord(text, caret, word, insert)).toEqual(read(expected));
});
