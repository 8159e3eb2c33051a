import { element, type MarkdownNode } from '#common/texts/markdown/tree.ts';

/** What the last word may stand in, so that something can follow it on its line. */
const OPEN = new Set(['', 'p', 'ul', 'ol', 'li', 'blockquote', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']);

/** Puts a `caret` behind the last word, or below what ends with something else. */
export function withCaret(nodes: readonly MarkdownNode[]): MarkdownNode[] {
  const last = nodes.at(-1);
  if (typeof last !== 'object' || !OPEN.has(last.tag)) return [...nodes, element('caret')];
  return [...nodes.slice(0, -1), { ...last, children: withCaret(last.children) }];
}
