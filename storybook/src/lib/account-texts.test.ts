/*
 * Pins which typed texts pass as e-mail addresses, as codes and as invites. Each table pairs a
 * text with the expected answer, and blanks around a text make no difference.
 */
import { expect, test } from 'vitest';
import { isMailedCode, isResetCode, looksLikeEmail } from '#storybook/src/lib/account-texts.ts';
import { inviteCode } from '#storybook/src/lib/invite-code.ts';

test.each([
  ['a@b.c', true],
  ['  lena@brandt.example ', true],
  ['a@b', false],
  ['a b@c.d', false],
  ['a@b@c.d', false],
  ['', false],
])('"%s" looks like an e-mail address: %s', (text, looks) => {
  expect(looksLikeEmail(text)).toBe(looks);
});

// Sixteen letters in four groups reset a password, since the hyphens don't count; fifteen fall
// short.
test.each([
  [' 123456 ', true, true],
  ['12345', false, false],
  ['1234567', false, false],
  ['ABCD-EFGH-IJKL-MNOP', false, true],
  ['ABCD-EFGH-IJKL-MNO', false, false],
])('"%s" is a mailed code: %s, and resets a password: %s', (text, mailed, resets) => {
  expect([isMailedCode(text), isResetCode(text)]).toEqual([mailed, resets]);
});

// Bare codes of 6 and of 32 characters pass, those of 5 and 33 don't.
test.each([
  ['https://plenora.example/i/AbC123', 'AbC123'],
  [' https://plenora.example/invite/x9/ ', 'x9'],
  ['abcdef', 'abcdef'],
  ['a'.repeat(32), 'a'.repeat(32)],
  ['a'.repeat(33), undefined],
  ['abcde', undefined],
  ['abc def', undefined],
  ['https://plenora.example/i/AbC123?x', undefined],
  ['', undefined],
])('"%s" invites by %s', (text, code) => {
  expect(inviteCode(text)).toBe(code);
});
