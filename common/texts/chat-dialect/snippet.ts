import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';
import { type MarkdownNode, shows } from '#common/texts/markdown/tree.ts';
import { collapseSpaces } from '#common/texts/spaces.ts';

const HIDDEN = '▮▮▮';
const CELLS = new Set(['td', 'th']);
const INLINE = new Set(['a', 'code', 'del', 'em', 'input', 'span', 'strong', 'sup']);

/** A message's words without its marks, on one line unless `lines` keeps them apart. */
export function snippet(text: string, { lines = false } = {}): string {
  const tree = parseMessage(text);
  // Marks alone are what the message shows, too.
  const words = tree && shows(tree) ? plainText(tree) : text;
  return lines
    ? words.split('\n').map(collapseSpaces).filter(Boolean).join('\n')
    : collapseSpaces(words);
}

/** What a person reads of a message, as selecting it gives: pieces of code keep their blanks. */
export function readWords(text: string): string {
  const tree = parseMessage(text);
  if (!tree || !shows(tree)) return text;
  return plainText(tree, true)
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

function plainText(node: MarkdownNode, open = false): string {
  if (typeof node === 'string') return node;
  if ('data-spoiler' in node.props && !open) return HIDDEN;
  if (node.tag === 'img') return `${node.props.alt}`;
  const words = node.children.map((child) => plainText(child, open)).join('');
  if (CELLS.has(node.tag)) return `${words} `;
  return INLINE.has(node.tag) ? words : `\n${words}\n`;
}
