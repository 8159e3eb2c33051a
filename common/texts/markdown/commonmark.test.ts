/** What the chat's dialect leaves alone comes out as CommonMark's own examples say. */
import { tests as examples } from 'commonmark-spec';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';
import { renderTree } from '#common/texts/markdown/render.ts';

/**
 * The dialect shows raw HTML as text, and definitions that nothing refers to. It lets no line join the
 * quote above it.
 */
const RAW_HTML = [308, 309, 344, 475, 476, 477, 491, 494, 524, 536];
const AFTER_QUOTE = [292, 320];
const UNUSED = [317, 545];
const CHANGED = new Set([...RAW_HTML, ...AFTER_QUOTE, ...UNUSED]);

const BLOCK = /\n*(<\/?(?:blockquote|h\d|hr|li|ol|p|pre|ul)\b[^>]*>)\n*/g;

/** One way of writing for both: React escapes more, and the examples break lines between blocks. */
const plain = (html: string) =>
  html
    .replace(/<link rel="preload"[^>]*>/g, '')
    // A line break shows in a message, too.
    .replace(/<br ?\/>\n?/g, '\n')
    .replaceAll(' />', '/>')
    .replaceAll('&#x27;', "'")
    .replace(BLOCK, '$1');

test.each([
  'Emphasis and strong emphasis',
  'Links',
  'List items',
  'Lists',
  'Code spans',
  'Fenced code blocks',
  'Indented code blocks',
])('%s', (name) => {
  const chosen = examples.filter(({ section, number }) => section === name && !CHANGED.has(number));
  expect(chosen.length).toBeGreaterThan(10);

  // The examples write tabs as arrows.
  const shown = chosen.map(({ markdown, number }) => {
    const tree = parseMessage(markdown.replaceAll('→', '\t'));
    return [number, tree && plain(renderToStaticMarkup(renderTree(tree)))];
  });
  expect(shown).toEqual(
    chosen.map(({ html, number }) => [number, plain(html.replaceAll('→', '\t'))]),
  );
});
