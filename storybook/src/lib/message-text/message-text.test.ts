/*
 * Runs messages through `messageTree` and compares the markup that React makes of the tree, from
 * mentions, links and pictures to emoji, code and text that is still being written. Previews,
 * references and the check for nothing but emoji are tested along with it, as they have to agree
 * on the same texts. The backend address is shared by all tests and has to be set before them,
 * since it decides which uploads count as our own.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { renderTree } from '#common/texts/markdown/render.ts';
import { type MarkdownNode, wordsOf } from '#common/texts/markdown/tree.ts';
import { formatReference, parseReferences } from '#common/texts/references.ts';
import { setBackendAddress } from '#storybook/src/lib/backend-address.ts';
import {
  type MessageTextOptions,
  messageTree,
} from '#storybook/src/lib/message-text/message-tree.ts';
import { onlyEmoji } from '#storybook/src/lib/message-text/only-emoji.ts';
import { HOSTILE_TEXTS } from '#storybook/src/lib/message-text/testing/hostile-texts.ts';
import { textOf } from '#storybook/src/lib/message-text/text-of.ts';

beforeAll(() => setBackendAddress('https://home.test'));
afterAll(() => setBackendAddress(''));

/**
 * The name keeps to the lower-case letters, digits and underscores that `CUSTOM_EMOJI` accepts.
 */
const wave = { name: 'wave_1', url: 'https://home.test/emoji/1' };

/**
 * Gives undefined where `messageTree` finds nothing to show, which some tests expect.
 */
const html = (text: string, options?: MessageTextOptions) => {
  const tree = messageTree(text, options);
  return tree && renderToStaticMarkup(renderTree(tree));
};

const mention = /@(?:Ann Lee|Ann|a_b)(?!\w)/giu;
const pill = (name: string) => `<span data-mention="${name}">@${name}</span>`;

test('a message shows all its pieces, and its preview their words', () => {
  const text = `Hi **@Ann**, ||the _end_|| of [#dev](channel:c1)
-# small
> quote
- [x] \`code\`

\`\`\`js
const a = 1;
\`\`\``;
  const link = '<a href="channel:c1">#dev</a>';
  const code = '<span class="hljs-keyword">const</span> a = <span class="hljs-number">1</span>;\n';
  expect(html(text, { mention })).toBe(
    [
      `<p>Hi <strong>${pill('Ann')}</strong>, <span data-spoiler="">the <em>end</em></span> of ${link}</p>`,
      '<p data-subtext="">small</p>',
      '<blockquote><p>quote</p></blockquote>',
      '<ul><li class="task-list-item"><input type="checkbox" disabled="" aria-label="Task" checked=""/> <code>code</code></li></ul>',
      `<pre><code class="language-js">${code}</code></pre>`,
    ].join(''),
  );
  // The preview drops the marks and keeps the words, except those of the spoiler.
  expect(snippet(text)).toBe('Hi @Ann, ▮▮▮ of #dev small quote code const a = 1;');
});

test.each([
  ['@ann lee@Ann!', `${pill('ann lee')}${pill('Ann')}!`],
  ['@Anna', '@Anna'],
  ['@a\\_b', pill('a_b')],
  ['||@Ann||', `<span data-spoiler="">${pill('Ann')}</span>`],
  ['`@Ann` [@Ann](https://a.test)', '<code>@Ann</code> <a href="https://a.test">@Ann</a>'],
])('names become mentions outside code and links: %s', (text, expected) => {
  expect(html(text, { mention })).toBe(`<p>${expected}</p>`);
});

// Whether an upload is ours is judged by the resolved address. "/api/uploads/../../b" leaves the
// folder and shows just its words, and the same path on another host becomes a link rather than a
// picture. A mail address is added behind the words of its link unless they hold it already.
test.each([
  // Nothing but the web, our own places and references is ever opened.
  ['[write](mailto:a@b.test?subject=x) [a@b.test](mailto:a@b.test)', 'write (a@b.test) a@b.test'],
  ['[a](javascript:alert(1)) [b](JaVaScRiPt&#58;alert(1)) <javascript:c>', 'a b javascript:c'],
  ['[a](data:text/html,x) [b](file:///etc/passwd) [c](//a.test) [d](/x) [e](x)', 'a b c d e'],
  ['[a](plenora://channels/s/c)', '<a href="plenora://channels/s/c">a</a>'],
  ['[a](plenora://settings/plan) a@b.test', 'a a@b.test'],
  ['[Fix *it*](card:k1)', '<a href="card:k1">Fix it</a>'],
  ['www.a.test', '<a href="http://www.a.test">www.a.test</a>'],
  // Pictures from elsewhere are never loaded.
  ['![a](https://a.test/b.png)', '<a href="https://a.test/b.png">a</a>'],
  ['![](https://a.test/b.png)', '<a href="https://a.test/b.png">https://a.test/b.png</a>'],
  ['[![a](https://a.test/b)](https://c.test)', '<a href="https://c.test">a</a>'],
  ['![a](javascript:b)', 'a'],
  ['![a](https://a.test/api/uploads/b)', '<a href="https://a.test/api/uploads/b">a</a>'],
  ['![a](/api/uploads/../../b)', 'a'],
  ['![a](/api/uploads/b)', '<img src="https://home.test/api/uploads/b" alt="a" decoding="async"/>'],
  ['[a](/api/uploads/b)', '<a href="https://home.test/api/uploads/b">a</a>'],
  ['<img src=x onerror=alert(1)><b>', '&lt;img src=x onerror=alert(1)&gt;&lt;b&gt;'],
])('addresses and HTML do no harm: %s', (text, expected) => {
  // React puts a preload link for a picture into the markup, which is no part of the message.
  expect(html(text)?.replace(/<link rel="preload"[^>]*>/g, '')).toBe(`<p>${expected}</p>`);
});

test.each([
  ['[Ann]: hi', '<p>[Ann]: hi</p>'],
  ['so\n[^1]: a note', '<p>so<br/>[^1]: a note</p>'],
  ['[Ann]: hi\n[ann]: ho', '<p>[Ann]: hi<br/>[ann]: ho</p>'],
  ['[a]: https://a.test\n[A]', '<p><a href="https://a.test">A</a></p>'],
  ['see[^1]\n\n[^1]: a note', '<p>see<sup>1</sup></p><ol><li><p>a note</p></li></ol>'],
])('what looks like a definition shows unless something refers to it: %s', (text, expected) => {
  expect(html(text)).toContain(expected);
});

// These labels hold characters that mean something in Markdown, or the name of an emoji that the
// server does have. They must survive both ways of reading: through `parseReferences` and as the
// words of the tree.
test.each([
  '__init__.py',
  'AT&amp;T',
  'a `b',
  '*a* ~~b~~ ||c|| <d>',
  'some_name',
  '_a',
  '\\',
  'Bye :wave_1:',
])('the name of a reference reads back as it was: %s', (label) => {
  const text = formatReference({ kind: 'card', id: 'k1', label });
  expect(parseReferences(text)).toEqual([{ kind: 'card', id: 'k1', label }]);
  const [paragraph] = messageTree(text, { emoji: [wave] })?.children ?? [];
  expect(wordsOf(paragraph ?? '')).toBe(label);
});

test('a server shows its own emoji, larger when they stand alone', () => {
  const options = { emoji: [wave] };
  expect(html(':wave_1:', options)).toMatch(/<img data-emoji="" class="inline size-\[1em\]"/);
  // An unknown name stays text, and code keeps even a known one as it was typed.
  const mixed = html(':wave_1: :other: `:wave_1:`', options);
  expect(mixed).toMatch(/size-\[1.375em\].* alt=":wave_1:".*> :other: <code>:wave_1:<\/code>/);
});

// The edge lies between 26 and 27 thumbs with one own emoji behind them: the first still counts,
// the second is too much. Own names are compared with their case, so ":Wave_1:" isn't known, and
// an empty text is no emoji message.
test.each([
  ['👍🏽 👨‍👩‍👧\n🇫🇷 1️⃣ :wave_1:', true],
  [`${'👍🏽'.repeat(26)}:wave_1:`, true],
  [`${'👍🏽'.repeat(27)}:wave_1:`, false],
  [`${'👍🏽'.repeat(20)}a`, false],
  [':other:', false],
  [':Wave_1:', false],
  ['', false],
])('"%s" is nothing but emoji: %s', (text, expected) => {
  expect(onlyEmoji(text, [wave])).toBe(expected);
});

// Marks are closed where the text ends, not where a paragraph does: in "a ||b", followed by a
// blank line, the bars stay as they are. A link whose address is still incomplete shows its words
// alone.
test.each([
  ['a **b', '<p>a <strong>b</strong></p>'],
  ['**a** b **c d*', '<p><strong>a</strong> b <strong>c d</strong></p>'],
  ['a `b* c', '<p>a <code>b* c</code></p>'],
  ['a\n\n- `b', '<p>a</p><ul><li><code>b</code></li></ul>'],
  ['see [the docs](https://a.te', '<p>see the docs</p>'],
  ['Steps:\n-', '<p>Steps:</p>'],
  ['- so **||the *butl', '<strong><span data-spoiler="">the <em>butl</em></span></strong>'],
  ['a ||b\n\nc || d', '<p>a ||b</p><p>c || d</p>'],
  ['```js\nlet a = "**', '<pre><code class="language-js">'],
])('marks close by themselves while a text is being written: %s', (text, expected) => {
  expect(html(text, { unfinished: true })).toContain(expected);
  // The same beginning without `unfinished` keeps its asterisks, so closing marks must stay tied
  // to that option.
  expect(html('a **b')).toBe('<p>a **b</p>');
});

// What stands behind the fence is taken for a language if the highlighter knows it. "let" is none,
// so the whole line returns to the code and the class goes; "js" is one, so "a.js" behind it isn't
// shown.
test.each([
  ['```let a = 1;\nlet b;\n```', '<pre><code>let a = 1;\nlet b;\n</code></pre>'],
  ['```not closed', '<pre><code>not closed\n</code></pre>'],
  ['```js a.js\n1\n```', '<pre><code class="language-js"><span class="hljs-number">1</span>\n'],
])('code may begin right behind its mark: %s', (text, expected) => {
  expect(html(text)).toContain(expected);
});

test('marks without a word between them show as they are', () => {
  // Undefined tells the caller to show the text as it was typed. A rule has no words either, but
  // is something to see, so "***" does give a tree.
  expect(['#', '>', '-', '```', '[](https://a.test)'].map((text) => html(text))).toEqual(
    Array(5).fill(undefined),
  );
  expect(html('***')).toBe('<hr/>');
});

test.each(Object.entries(HOSTILE_TEXTS))('%s come out harmless', (_, text) => {
  // Mentions and emoji are switched on so that their steps meet these texts too. Where no tree
  // comes back, the count below is 0.
  const shown = html(text, { mention, emoji: [wave] });
  // Left as it stands, or with few enough elements for any page.
  expect(shown?.match(/<[a-z]/g)?.length ?? 0).toBeLessThanOrEqual(5_001);
  expect(snippet(text).length).toBeLessThanOrEqual(text.length);
});

// Numbers count as words and nested lists are followed, while null and elements add nothing.
test('the words of rendered children leave elements out', () => {
  expect(textOf(['a', 1, ['b', null], renderTree({ tag: 'b', props: {}, children: [] })])).toBe(
    'a1b',
  );
});

// The first two are single runs of 5,001 and 16,000 units that have to be broken up. The greeting
// is 13 units long in all, so it must stay in one piece.
test.each([
  { text: `e${'\u0301'.repeat(5_000)}`, longest: 25 },
  { text: 'ب'.repeat(16_000), longest: 300 },
  { text: 'مرحبا بالعالم', longest: 13 },
])('no run of letters stops whoever reads it, and each stays whole: $longest', (given) => {
  const tree = messageTree(given.text);
  // Collects the texts one by one, without those of hidden elements.
  const runs = (node: MarkdownNode): string[] =>
    typeof node === 'string' ? [node] : node.props.hidden ? [] : node.children.flatMap(runs);
  if (!tree) throw new Error('Nothing to show');
  // Breaking up a run must not lose or change a letter: all the words together are still the text
  // that was given.
  expect(wordsOf(tree)).toBe(given.text);
  expect(Math.max(...runs(tree).map(({ length }) => length))).toBe(given.longest);
});
