import { writtenLines } from '#common/texts/chat-dialect/discord-source.ts';
import type { MarkdownNode } from '#common/texts/markdown/tree.ts';

/** A line that ends the paragraph above, unless a piece of code turns out to run across both. */
const OWN_BLOCK = /^(?:-# | {0,3}>)/m;
const BLANK = /^[\s>]*$/;

/** Tells where the blocks of a text begin while somebody still writes at its end. */
export function settledPlaces(text: string) {
  const written = writtenLines(text);
  const starts = [0, ...Array.from(text.matchAll(/\n/g), ({ index }) => index + 1)];
  const hasOwnBlocks = OWN_BLOCK.test(text);

  const lineOf = (node?: MarkdownNode) => written((typeof node === 'object' && node.line) || 0);
  const startOf = (node?: MarkdownNode) => starts[lineOf(node)] ?? 0;

  /** Whether a block surely begins where it seems to, whatever comes. */
  function isSettled(node: MarkdownNode): boolean {
    const line = lineOf(node);
    const start = startOf(node);
    const mayJoin = hasOwnBlocks && !BLANK.test(text.slice(starts[line - 1], start));
    if (mayJoin && text.includes('`')) return false;
    const linesBelow = starts.length - 1 - line;
    const tag = typeof node === 'object' && node.tag;
    // The line below a table's head may become any other, and a fence a piece of code among words.
    if (tag === 'table' || tag === 'pre') return linesBelow > 1;
    // Stars may still become a bold word, and a number an item, but not once there is a letter.
    return linesBelow > 0 || (!mayJoin && /\p{L}/u.test(text.slice(start)));
  }

  return {
    startOf,

    /** The last of some blocks that nothing below can join to the one above it any more. */
    lastSettled(nodes: readonly MarkdownNode[]) {
      const index = nodes.findLastIndex((node, at) => at > 0 && isSettled(node));
      return { index, start: index > 0 ? startOf(nodes[index]) : 0 };
    },
  };
}
