import { runInThisContext } from 'node:vm';
import { expect, test } from 'vitest';
import { escapeLetters } from '#scripts/plain-scripts.mjs';

test.each([
  ['`Uploading… 😀`'],
  [String.raw`"a\\é"`],
  [String.raw`"\é"`],
  ['/^[｜é]+$/u.test("é｜é")'],
  ['/^.$/u.test("😀")'],
])('%s says the same in ASCII', (code) => {
  const plain = escapeLetters(code);
  expect(plain).toMatch(/^[\0-\x7f]+$/);
  expect(runInThisContext(plain)).toBe(runInThisContext(code));
});
