/** Counts what an editable element shows as its value does: a token is one, and what only holds a place nothing. */
import { ANCHOR } from '#weftkit/core/components/token-input/token-input-model.ts';

/** Marks the element of a token by the token's id. */
export const HOST = 'data-token-id';
/** The trailing line break gives the last line its height, and the caret a place on it. */
export const SENTINEL_ATTRIBUTE = 'data-ui-sentinel';

export const isSentinel = (node: Node | null): node is HTMLBRElement =>
  node instanceof HTMLBRElement && node.hasAttribute(SENTINEL_ATTRIBUTE);

/**
 * Whether a line break only gives the last line its height: ours, or one that the browser adds where it
 * takes a text away, as when somebody gives up the word of an input method.
 */
export function isFiller(node: Node) {
  const { nextSibling: next } = node;
  return node instanceof HTMLBRElement && (isSentinel(node) || !next || isSentinel(next));
}

/** Without the letters that only hold a place. */
export function lengthOf(text: string) {
  let length = text.length;
  for (let at = text.indexOf(ANCHOR); at >= 0; at = text.indexOf(ANCHOR, at + 1)) length--;
  return length;
}

export function nodeLength(node: Node): number {
  if (node instanceof Text) return lengthOf(node.data);
  if (!(node instanceof Element) || isFiller(node)) return 0;
  if (node.hasAttribute(HOST) || node.localName === 'br') return 1;
  return sum(node.childNodes);
}

export function sum(nodes: Iterable<Node>) {
  let length = 0;
  for (const node of nodes) length += nodeLength(node);
  return length;
}

/** The offset at which a node begins. */
export function startOf(node: Node, root: Node) {
  let start = 0;
  for (let at: Node | null = node; at && at !== root; at = at.parentNode) {
    for (let before = at.previousSibling; before; before = before.previousSibling) {
      start += nodeLength(before);
    }
  }
  return start;
}

/**
 * Behind the letter that holds the place after a token, and before the one in front of the next. Right at
 * a token, an input method would lose its word.
 */
export function indexIn({ data, previousSibling }: Text, length: number) {
  let index = data.startsWith(ANCHOR) && (data.length > 1 || previousSibling) ? 1 : 0;
  for (let rest = length; rest > 0 && index < data.length; index++) {
    if (data[index] !== ANCHOR) rest--;
  }
  return index;
}
