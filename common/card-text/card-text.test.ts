/*
 * Holds the reading and writing of descriptions against each other. The samples in TEXTS go
 * through twice: with their old text at hand, where untouched blocks must come back unchanged, and
 * without it, where the result has to show the same. Paragraphs full of markdown signs then try
 * the escaping, and the last test pins which blocks fall back to source.
 */
import type { Node } from '@tiptap/pm/model';
import { expect, test } from 'vitest';
import { readCardText, writeCardText } from '#common/card-text/card-text.ts';
import { cardSchema } from '#common/card-text/extensions.ts';
import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';

const TEXTS = [
  'One line',
  'Two\nlines  \nand\\\nmore',
  '**bold** *or* _slanted_, ~~gone~~ and `code *x*`',
  '# Title\n\n### Smaller\n\nSetext\n---',
  '* star\n* list\n    * inner\n\n+ plus',
  '- one\n\n- loose',
  '3. three\n4. four',
  '1) one\n2) two',
  '> said\n> twice\n\nanswered',
  '```ts\nconst a = `b`;\n```',
  '~~~\nold fence\n~~~',
  '    indented code',
  'a\n\n***\n\nb',
  'see [@Ada](person:u1) and [#dev](channel:c2), [a link](https://a.example/b_(c) "title")',
  'https://a.example/~me/*x* and <https://b.example>',
  '| a | b |\n|---|:-:|\n| *1* | 2 |',
  '![a picture](https://a.example/x.png) beside text',
  'a ||secret **word**|| here',
  '-# small print',
  '>>> all\nthe rest',
  'named [here][x]\n\n[x]: https://a.example',
  'a note[^1]\n\n[^1]: told',
  '- [x] done\n- [ ] open',
  '- [ ] one\n  - [x] **part**\n\n* plain\n\n- [ ] other',
  '1\\. March, a \\* b, &amp; and &lt;b&gt;',
  '<b>no markup</b>',
  ':rocket: a || b | c',
  '\n\n  late start  \n\n\nand gaps',
];

/**
 * Leaves out the two keys that readBlock ignores as well, so a rewrite that differs in nothing
 * else counts as the same.
 */
const shows = (text: string) =>
  JSON.stringify(parseMessage(text), (name, value) =>
    name === 'line' || name === 'bare' ? undefined : value,
  );

test.each(TEXTS)('%j stays letter by letter while others are edited', (text) => {
  expect(writeCardText(readCardText(text), text)).toBe(text);
  const edited = `${text}\n\nold end`;
  const doc = readCardText(edited);
  const end = cardSchema.node('paragraph', null, cardSchema.text('new end'));
  // Cuts out the last block by its size and puts a closed slice in its place: the paragraph is
  // swapped whole, and the blocks before it still equal those read from the edited text.
  const changed = doc.replace(
    doc.content.size - doc.child(doc.childCount - 1).nodeSize,
    doc.content.size,
    cardSchema.node('doc', null, end).slice(0),
  );
  // The new paragraph matches no known block, so writeBlock writes it, parted by a blank line;
  // what stands before it comes from the stored sources.
  expect(writeCardText(changed, edited)).toBe(`${text}\n\nnew end`);
});

test.each(TEXTS)('%j shows the same when all of it is written anew', (text) => {
  // Without an earlier text there are no known blocks, so nothing can be copied and writeBlock has
  // to write them all.
  expect(shows(writeCardText(readCardText(text)))).toBe(shows(text));
});

const paragraphOf = (text: string): Node =>
  cardSchema.node('doc', null, cardSchema.node('paragraph', null, cardSchema.text(text)));

test.each([
  '&amp; stays',
  '1.',
  '1. March',
  '12) x',
  '+',
  '- a',
  '-',
  '---',
  '===',
  '# x',
  '#',
  '> x',
  '*a* _b_ ~~c~~ `d` [e](f) <g>',
  '||h||',
  '-# i',
  '| a |',
  '\\ and \\*',
  '[@Ada](person:u1)',
  '![x](y)',
  '```',
  '~~~',
  'snake_case_name and 2*3*4',
  'https://a.example/~me',
])('%j, typed as text, is read as that text', (text) => {
  // "1. March" is written as "1\. March"; without the backslash it would come back as an ordered
  // list.
  expect(readCardText(writeCardText(paragraphOf(text))).toJSON()).toEqual(
    paragraphOf(text).toJSON(),
  );
});

test('what stands as its source is what nothing else could show', () => {
  const kinds = (text: string) => readCardText(text).children.map(({ type }) => type.name);
  // Tables and pictures have no entry in the parser's specs, so it throws; the spoiler and the
  // small print parse as plain text, whose escaped form shows differently.
  expect(kinds('a\n\n| b |\n|---|\n\n![c](d)\n\n||e||\n\n-# f')).toEqual([
    'paragraph',
    ...Array(4).fill('source'),
  ]);
  expect(kinds('- a\n\n- b\n\n1. c\n\n   d\n\n2. e\n\n* [ ] f\n\n* [x] g')).toEqual([
    'bulletList',
    'orderedList',
    'taskList',
  ]);
  // The item "f" has no box, so taskRule leaves the last list a bullet list. Its "[ ]" would then
  // be written escaped and show differently, hence the source.
  expect(kinds('- [x] a\n- [ ] b\n  - [ ] c\n\n1. d\n\n- [ ] e\n- f')).toEqual([
    'taskList',
    'orderedList',
    'source',
  ]);
  expect(kinds('**a**\n\n- b\n\n1. c\n\n> d\n\n```\ne\n```\n\n# f\n\n[@Ada](person:u1)')).toEqual([
    'paragraph',
    'bulletList',
    'orderedList',
    'blockquote',
    'codeBlock',
    'heading',
    'paragraph',
  ]);
});
