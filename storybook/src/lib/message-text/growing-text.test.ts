/*
 * Holds the reader that takes a text piece by piece to what `messageTree` gives for the same text
 * at once. The trees are compared by what they show, and finished blocks and parts also by
 * identity, since keeping the same objects is what spares drawing them again. Each test makes its
 * own reader, because a reader remembers what it has finished from one call to the next.
 */
import { expect, test } from 'vitest';
import { renderTree } from '#common/texts/markdown/render.ts';
import { type MarkdownElement, type MarkdownNode, wordsOf } from '#common/texts/markdown/tree.ts';
import { createGrowingText } from '#storybook/src/lib/message-text/growing-text.ts';
import { messageTree } from '#storybook/src/lib/message-text/message-tree.ts';

/** What shows, but for the colours of code. */
const plain = (nodes?: readonly MarkdownNode[]): unknown =>
  nodes?.map((node) => {
    if (typeof node === 'string') return node;
    // The reader colours code once its block is finished, which splits it into spans, so a `pre`
    // counts by its words. The `finished` mark on parts is left out of the comparison too.
    return [node.tag, node.props, node.tag === 'pre' ? wordsOf(node) : plain(node.children)];
  });

test.each([
  'One\n\n## Two\n\n- a\n- b\n\n  c\n\n```js\nlet a = 1;\n\nlet b;\n```\nEnd **of** it',
  '> quoted\nnot quoted\n-# small\nmore ||hidden|| words\n\n| a | b |\n| - | - |\n| 1 | 2 |',
  'First\n\n>>> a\n\nb\n\nc',
  'Steps:\n\n1. a\n\n1. b\n\n12 of them',
  'See [this][1] and[^2]\n\nMore\n\n[1]: https://a.test\n\n[^2]: a note',
  '- a\n- b\n- [x] c\n  more\n- -# d\n\n- e\n\n--\n- f\n\n  g\n- h',
  '- a\n - b\n  - c\n   - d\n      - e\n\n        f\n- g\n  ```\n  h\n\n- i\n* j\n***k***',
  '7. a\n8. # b\n12. c\n\n    d\n\n\n1. e\n1) f',
  'Title\n| a | b |\n|:-:| - |\n| 1 | `\\|` |\n| 2 |\n3\n***4***\n# End',
  '> a\n> b\n>\n> - c\n>\n> - d\n> # e\n> f **g\n> h** `i\nj` k\n\n- l\n  > m\n- n\n- o',
  '- [a] b\n- c\n- d\n\n> [a]: https://a.test\n\ne',
])('a text that grows comes out as when it is read at once: %j', (text) => {
  const read = createGrowingText({});
  let seen: readonly MarkdownNode[] = [];
  // One reader gets every beginning of the text in turn, so each place where a block could be
  // finished too early is passed, also in the middle of a mark.
  for (let end = 1; end <= text.length; end++) {
    const written = text.slice(0, end);
    const blocks = read(written) ?? [];
    expect(plain(blocks)).toEqual(plain(messageTree(written, { unfinished: true })?.children));
    // Finished blocks are what nobody has to draw again.
    if (seen.length > 2 && !text.includes('[1]: ')) expect(blocks[0]).toBe(seen[0]);
    seen = blocks;
  }
  // Here the other side is read without `unfinished`, so a sample has to end in a way that both
  // readings show alike.
  expect(plain(seen)).toEqual(plain(messageTree(text)?.children));
});

test.each([
  { name: 'list', begin: '', part: '- **a** b\n' },
  { name: 'list with blank lines', begin: '- a\n', part: '- a\n\n  b\n\n' },
  { name: 'table', begin: '| a |\n| - |\n', part: '| b |\n' },
  { name: 'quote', begin: '', part: '> a\n> \n' },
])('a $name that grows keeps its finished parts, however long it is', ({ begin, part }) => {
  const read = createGrowingText({});
  // The rows of a table are in its second child, behind the head; lists and quotes hold their
  // parts directly.
  const partsAfter = (count: number) => {
    const [block] = (read(begin + part.repeat(count)) ?? []) as MarkdownElement[];
    const body = block?.tag === 'table' ? (block.children[1] as MarkdownElement) : block;
    return body?.children ?? [];
  };
  // Parts become finished through the calls before, so the text has to grow step by step. A first
  // read of eight parts would have nothing to keep.
  for (let count = 1; count < 8; count++) partsAfter(count);
  const before = partsAfter(8);
  const after = partsAfter(9);
  expect(after.length).toBe(before.length + 1);
  for (const at of [0, 5]) {
    expect(after[at]).toBe(before[at]);
    // React draws only what it wasn't given before.
    expect(renderTree(after[at] ?? '')).toBe(renderTree(before[at] ?? ''));
  }
});

// All three sizes go to the same reader. It must add what it has finished to what it reads anew,
// or the last rows alone would seem few enough.
test('a text of more elements than a message may hold shows as it stands, also while it grows', () => {
  const read = createGrowingText({});
  for (const count of [10, 700])
    expect(read(`|a|b|\n|-|-|\n${'|1|2|\n'.repeat(count)}`)).toHaveLength(1);
  expect(read(`|a|b|\n|-|-|\n${'|1|2|\n'.repeat(1_000)}`)).toBeUndefined();
});

test('a text that begins anew is read anew', () => {
  const read = createGrowingText({});
  // This leaves finished text behind that "Other" doesn't begin with, so the reader has to drop
  // it.
  read('One\n\nTwo\n\nThree');
  expect(plain(read('Other'))).toEqual(plain(messageTree('Other')?.children));
  expect(read('>'.repeat(40))).toBeUndefined();
});
