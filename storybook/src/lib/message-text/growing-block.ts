/**
 * A block that grows part by part: a list by its items, a table by its rows, a quote by what it holds.
 *
 * Below finished parts the text is read without them. What the parser has to know of them stands in
 * their place.
 */
import { parseMessage } from '#common/texts/chat-dialect/parse-message.ts';
import type { MarkdownElement, MarkdownNode } from '#common/texts/markdown/tree.ts';

export type BegunBlock = {
  /** Stands in the text for the finished parts. */
  frame: string;
  parts: readonly MarkdownNode[];
  /** The same as they show in a list with a blank line anywhere between its items. */
  spaced: readonly MarkdownNode[];
};

const ITEM_MARK = /[-+*]|\d+[.)]/;

/** Quotes all that follows, though the lines themselves don't say so. */
const QUOTE_THE_REST = /^>>> /m;

/** What a block grows by; nothing for one that can only be read whole. */
export function partsOf({ tag, children }: MarkdownElement, text: string): readonly MarkdownNode[] {
  const [, body] = children;
  if (tag === 'table') return typeof body === 'object' ? body.children : [];
  return isList(tag) || (tag === 'blockquote' && !QUOTE_THE_REST.test(text)) ? children : [];
}

/** Takes more parts as finished. `above` is their text, below the last frame or the block's beginning. */
export function beginBlock(
  { tag }: MarkdownElement,
  above: string,
  finished: readonly MarkdownNode[],
  begun?: BegunBlock,
): BegunBlock {
  const { parts = [], spaced = [] } = begun ?? {};
  const [first] = finished;
  const added = begun && isList(tag) ? finished.slice(1) : finished;
  const hasChanged = !begun || (isSpaced(first) && !begun.frame.endsWith('\n\n'));
  return {
    frame: hasChanged ? frameOf(tag, above) : begun.frame,
    parts: [...parts, ...added.map((part) => finishedPart(part, false))],
    spaced: [...spaced, ...added.map((part) => finishedPart(part, true))],
  };
}

/** The whole block, of which `rest` was read below the frame. */
export function joinBlock(begun: BegunBlock, rest: MarkdownElement): MarkdownElement {
  const [first, ...others] = rest.children;
  if (rest.tag === 'table') {
    const bodies = others.map((body) => (typeof body === 'object' ? joinBlock(begun, body) : body));
    return { ...rest, children: [first ?? '', ...bodies] };
  }
  if (!isList(rest.tag)) return { ...rest, children: [...begun.parts, ...rest.children] };
  return { ...rest, children: [...(isSpaced(first) ? begun.spaced : begun.parts), ...others] };
}

function frameOf(tag: string, above: string): string {
  if (tag === 'blockquote') return '';
  if (tag === 'table') return `${above.split('\n', 2).join('\n')}\n`;
  const [mark = ''] = ITEM_MARK.exec(above) ?? [];
  const [list] = parseMessage(`${above}${mark} x`)?.children ?? [];
  const spaced = typeof list === 'object' && isSpaced(list.children.at(-1));
  // The words stand so far in that no indented item below can belong to this one.
  return `${mark}    x\n${spaced ? '\n' : ''}`;
}

const isList = (tag: string) => tag === 'ul' || tag === 'ol';

/** Whether an item of nothing but a word makes a paragraph of it. */
function isSpaced(item?: MarkdownNode): boolean {
  const [words] = typeof item === 'object' ? item.children : [];
  return typeof words === 'object' && words.tag === 'p';
}

function finishedPart(part: MarkdownNode, spaced: boolean): MarkdownNode {
  if (typeof part !== 'object') return part;
  if (part.tag !== 'li') return { ...part, finished: true };
  const children = part.children.map((child) => {
    const isWords = typeof child === 'object' && ['', 'p'].includes(child.tag);
    return isWords && !('data-subtext' in child.props)
      ? { ...child, tag: spaced ? 'p' : '' }
      : child;
  });
  return { ...part, children, finished: true };
}
