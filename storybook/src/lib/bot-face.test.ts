import { expect, test } from 'vitest';
import { faceShapes } from '#storybook/src/lib/bot-face.ts';

test('a face is drawn from the hash of its text', () => {
  // The empty text hashes to 0x811c9dc5: the third hue, two shades, and the family of rings.
  expect(faceShapes('').map(({ kind, attributes: { r, stroke } }) => [kind, r, stroke])).toEqual([
    ['circle', 10, 'oklch(0.78 0.15 200)'],
    ['circle', 6.5, 'oklch(0.64 0.15 200)'],
    ['circle', 3, 'oklch(0.78 0.15 200)'],
  ]);
});

test('characters outside the basic plane count by their high surrogates alone', () => {
  expect(faceShapes('🦊')).toEqual(faceShapes('🦋'));
  expect(faceShapes('comet')).not.toEqual(faceShapes('bloom'));
});
