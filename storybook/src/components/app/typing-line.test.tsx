/*
 * Checks the wording for one, two, three and more names, as plain text.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { typingText } from '#storybook/src/components/app/typing-line.tsx';

test.each([
  [['Ann'], 'Ann is typing'],
  [['Ann', 'Bo'], 'Ann and Bo are typing'],
  [['Ann', 'Bo', 'Cy'], 'Ann, Bo and Cy are typing'],
  [['Ann', 'Bo', 'Cy', 'Di', 'Ed'], 'Ann, Bo and 3 others are typing'],
])('%j are named as they type', (names, sentence) => {
  // Names come wrapped in tags, which are stripped before comparing. Five names leave 5 − 2 = 3
  // others.
  expect(renderToStaticMarkup(typingText(names)).replace(/<[^>]+>/g, '')).toBe(sentence);
});
