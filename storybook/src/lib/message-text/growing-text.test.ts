import { expect, test } from 'vitest';
import { type MarkdownNode, wordsOf } from '#storybook/src/lib/markdown/tree.ts';
import { createGrowingText } from '#storybook/src/lib/message-text/growing-text.ts';
import { messageTree } from '#storybook/src/lib/message-text/message-tree.ts';

/** What shows, but for the colours of code. */
const plain = (nodes?: readonly MarkdownNode[]): unknown =>
  nodes?.map((node) => {
    if (typeof node === 'string') return node;
    return [node.tag, node.props, node.tag === 'pre' ? wordsOf(node) : plain(node.children)];
  });

test.each([
  'One\n\n## Two\n\n- a\n- b\n\n  c\n\n```js\nlet a = 1;\n\nlet b;\n```\nEnd **of** it',
  '> quoted\nnot quoted\n-# small\nmore ||hidden|| words\n\n| a | b |\n| - | - |\n| 1 | 2 |',
  'First\n\n>>> a\n\nb\n\nc',
  'Steps:\n\n1. a\n\n1. b\n\n12 of them',
  'See [this][1] and[^2]\n\nMore\n\n[1]: https://a.test\n\n[^2]: a note',
])('a text that grows comes out as when it is read at once: %j', (text) => {
  const read = createGrowingText({});
  let seen: readonly MarkdownNode[] = [];
  for (let end = 1; end <= text.length; end++) {
    const blocks = read(text.slice(0, end)) ?? [];
    // Finished blocks are what nobody has to draw again.
    if (seen.length > 2 && !text.includes('[1]: ')) expect(blocks[0]).toBe(seen[0]);
    seen = blocks;
  }
  expect(plain(seen)).toEqual(plain(messageTree(text)?.children));
});

test('a text that begins anew is read anew', () => {
  const read = createGrowingText({});
  read('One\n\nTwo\n\nThree');
  expect(plain(read('Other'))).toEqual(plain(messageTree('Other')?.children));
  expect(read('>'.repeat(40))).toBeUndefined();
});
