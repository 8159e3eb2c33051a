/*
 * Runs messages through the whole path from source lines over the parser to the dialect's tree,
 * and compares the rendered HTML exactly. Previews and copied words are checked against the same
 * parser, since `snippet` and `readWords` start from `parseMessage` too. The last tests cover
 * links to channels, which are written and read without it.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import {
  channelLink,
  channelPath,
  linkToChannel,
  threadIn,
} from '#common/texts/chat-dialect/channel-link.ts';
import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';
import { readWords, snippet } from '#common/texts/chat-dialect/snippet.ts';
import { renderTree } from '#common/texts/markdown/render.ts';

/**
 * Gives undefined for a text that `parseMessage` refuses. `unfinished` isn't passed, so bars
 * without a partner stay text here.
 */
const html = (text: string) => {
  const tree = parseMessage(text);
  return tree && renderToStaticMarkup(renderTree(tree));
};

const spoiler = (inner: string) => `<span data-spoiler="">${inner}</span>`;

// Bars pair up only among the children of one element, so a blank line between them leaves both as
// text. An even run of backslashes escapes itself, not the pipe behind it.
test.each([
  ['a ||b *c*|| d', `<p>a ${spoiler('b <em>c</em>')} d</p>`],
  ['||||', '<p>||||</p>'],
  ['a || b', '<p>a || b</p>'],
  ['\\|\\|a\\|\\|', '<p>||a||</p>'],
  ['\\\\||a||', `<p>\\${spoiler('a')}</p>`],
  ['`a || b` ||c \\| d||', `<p><code>a || b</code> ${spoiler('c | d')}</p>`],
  ['`a \\| b`', '<p><code>a \\| b</code></p>'],
  ['||a\n\nb||', '<p>||a</p><p>b||</p>'],
  ['- ||a\n  # b\n  c||', '<ul><li>||a<h1>b</h1>c||</li></ul>'],
  [
    '||https://a.test/b|| c',
    `<p>${spoiler('<a href="https://a.test/b">https://a.test/b</a>')} c</p>`,
  ],
  ['||x <https://a.test/||>', '<p>||x <a href="https://a.test/%7C%7C">https://a.test/||</a></p>'],
])('bars hide what stands between them: %s', (text, expected) => {
  expect(html(text)).toBe(expected);
});

// Outside tables, code keeps the backslash of `\|`; inside one it is dropped, because a cell can't
// hold a pipe otherwise.
test('a pipe needs its escape in a table, code or not', () => {
  const cells = '|a|\n|-|\n|`b \\| c` \\|\\|d\\|\\||';
  expect(html(cells)).toContain('<td><code>b | c</code> ||d||</td>');
});

test('a name in code is the name alone', () => {
  const name = '[@ann\\_lee](person:u1)';
  expect(html(`\`npm i ${name}/x\``)).toContain('<code>npm i @ann_lee/x</code>');
  const links = '[a](b) [c](file:d)';
  expect(html(`\`\`\`\n${name} ${links}\n\`\`\``)).toContain(`<code>@ann_lee ${links}\n</code>`);
});

// A line of subtext gets an empty line before and after it in the source, which is why one
// paragraph becomes three.
test.each([
  ['a\n-# b *c*\nd', '<p>a</p><p data-subtext="">b <em>c</em></p><p>d</p>'],
  ['-#a', '<p>-#a</p>'],
  ['\\-# a', '<p>-# a</p>'],
  ['> a\nb', '<blockquote><p>a</p></blockquote><p>b</p>'],
  [
    'a\n>>> b\n\n- c\n-# d',
    '<p>a</p><blockquote><p>b</p><ul><li>c</li></ul><p data-subtext="">d</p></blockquote>',
  ],
  ['```\n>>> a\n-# b\n```', '<pre><code>&gt;&gt;&gt; a\n-# b\n</code></pre>'],
  // A piece of code may run over lines, which belong to it whatever they begin with.
  ['`a\n-# b` \\|', '<p><code>a -# b</code> |</p>'],
  [
    'a\nb\n`c`[^1] `d\n-# e`\n\n[^1]: f',
    '<p>a<br/>b<br/><code>c</code><sup>1</sup> <code>d -# e</code></p><ol><li><p>f</p></li></ol>',
  ],
])('lines may begin small print or quotes: %s', (text, expected) => {
  expect(html(text)).toBe(expected);
});

// 32 marks in a row still parse, and 33 match TOO_DEEP; "- 1. " has two marks, so 17 of them make
// 34. The other texts stay below that limit on every line, so they are refused by the `catch` in
// `parseMessage`.
test('marks that nest or pile up beyond reading leave a text as it is', () => {
  expect(html(`${'> '.repeat(32)}a`)).toContain('<p>a</p>');
  for (const text of [
    `b\n${'> '.repeat(33)}a`,
    `${'- 1. '.repeat(17)}a`,
    `${'*a **b '.repeat(100)}${'c** d*'.repeat(100)}`,
    Array.from({ length: 110 }, (_, depth) => `${'  '.repeat(depth)}- a`).join('\n'),
    `${'>'.repeat(32)}a\n\n`.repeat(400),
  ]) {
    expect(parseMessage(text)).toBeUndefined();
    // Without a tree, `snippet` falls back to the raw text and merely collapses its blanks.
    expect(snippet(text)).toBe(text.replace(/\s+/g, ' ').trim());
  }
});

test.each([
  ['||secret|| word', '▮▮▮ word'],
  ['![a *cat*](https://a.test) and [@Ada](person:u1)', 'a cat and @Ada'],
  ['# Title\n\n- one\n  - **t**wo\n\n`three`', 'Title\none\ntwo\nthree'],
  ['|a|b|\n|-|-|\n|c|*d*|', 'a b\nc d'],
  ['> quote  \n> more\nrest', 'quote\nmore\nrest'],
  ['<b>x</b>  y', '<b>x</b> y'],
  ['```not closed', '```not closed'],
])('the preview of %s', (text, lines) => {
  expect(snippet(text, { lines: true })).toBe(lines);
  expect(snippet(text)).toBe(lines.replaceAll('\n', ' '));
});

// Unlike a preview, copying opens spoilers and keeps the indentation of code.
test.each([
  ['hi [@bob](person:0689)', 'hi @bob'],
  ['**Two**\n\n- ||words||', 'Two\n\nwords'],
  ['```js\nif (a)\n  b();\n```', 'if (a)\n  b();'],
])('%s is copied as it is read', (text, words) => {
  expect(readWords(text)).toBe(words);
});

// The thread's id gains "threads." when the link is written, and `threadIn` takes it off again.
test('a link leads back to what it was written for', () => {
  const link = linkToChannel('s1', 'c2', '0a1b-2c');
  const [path, query] = channelLink(link)?.split('?') ?? [];
  expect([path, threadIn(query)]).toEqual(['/channels/s1/c2', '0a1b-2c']);
  expect(channelLink(linkToChannel('s1', 'c2'))).toBe(channelPath('s1', 'c2'));
});

// Rows with a single entry expect undefined: a thread without its "threads." prefix spoils the
// whole link, as do a third path segment, a user name or another host.
test.each<[string | undefined, string?]>([
  ['plenora://channels/s1/c.2', '/channels/s1/c.2'],
  ['plenora://channels/s1/c2?thread=threads.t-1', '/channels/s1/c2?thread=threads.t-1'],
  ['plenora://channels/s1/c2?thread=t1'],
  ['plenora://channels/s1/c2/x'],
  ['plenora://settings/s1/c2'],
  ['plenora://ada@channels/s1/c2'],
  ['https://channels/s1/c2'],
  ['channels'],
  [undefined],
])('%s leads to %s', (address, path) => {
  expect(channelLink(address)).toBe(path);
});
