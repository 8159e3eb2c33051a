/*
 * Checks which words are marked by reading the mark elements back from static HTML.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { highlight } from '#storybook/src/lib/highlight.tsx';

// "bobcat" stays plain because a match has to begin a word; "(" is sought literally.
test.each([
  [['cat'], 'Cats! A bobcat, the catalogue', ['Cats', 'catalogue']],
  [['a.b', '('], 'a.b axb (c)', ['a.b', '(c']],
  [['éc'], 'école', ['école']],
  [[], 'cat', []],
])('%j marks whole words in "%s"', (words, text, marked) => {
  const html = renderToStaticMarkup(highlight(text, words));
  expect([...html.matchAll(/<mark[^>]*>(.*?)<\/mark>/g)].map(([, word]) => word)).toEqual(marked);
  expect(html.replace(/<[^>]+>/g, '')).toBe(text);
});
