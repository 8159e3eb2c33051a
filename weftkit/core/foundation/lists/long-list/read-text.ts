/**
 * The text that somebody reads at the upper edge of a list, found again after its row has changed.
 *
 * A row may grow before that text or after it, and only the text's own place tells which.
 */
import { firstIndex } from '#common/first-index.ts';

type Piece = { readonly node: Text | Element; readonly text: string; readonly top: number };

export type ReadText = readonly Piece[];

// The first ones may be a name and a time, which go when the row joins the one above it.
const PIECES = 6;
// From here on, halving beats looking at each.
const MANY = 12;
const PICTURES = 'img, picture, video, canvas, svg, iframe';

/** What a row shows below the height `edge` on the screen, topmost first. */
export function textBelow(row: Element, edge: number): ReadText {
  const { top } = row.getBoundingClientRect();
  const found: Piece[] = [];

  function look(parent: Element) {
    const children = parent.childNodes;
    for (let at = firstBelow(children, edge); at < children.length; at++) {
      if (found.length === PIECES) return;
      const node = children[at];
      if (!(node instanceof Text || node instanceof Element)) continue;
      const box = boxOf(node);
      if (box?.height && box.bottom <= edge) continue;
      // One without a box of its own may still hold texts that show.
      if (node instanceof Element && !node.matches(PICTURES)) look(node);
      else if (box?.height) found.push({ node, text: textOf(node), top: box.top - top });
    }
  }
  look(row);
  return found;
}

/** How far the text has moved inside its row; nothing when it's gone. */
export function movedBy(read: ReadText, row: Element): number | undefined {
  const { top } = row.getBoundingClientRect();
  const shift = (piece: Piece, node: Text | Element) => {
    const box = boxOf(node);
    return box?.height ? box.top - top - piece.top : undefined;
  };
  const left = read.filter(({ node }) => row.contains(node) && boxOf(node)?.height);
  const same = left.find(({ node, text }) => textOf(node) === text);
  if (same) return shift(same, same.node);

  // The row was drawn anew, or its elements show other texts now. The longest is the surest to be the
  // one that was read, and of several alike the nearest.
  const byLength = read.filter(({ text }) => text).sort((a, b) => b.text.length - a.text.length);
  const texts = row.ownerDocument.createTreeWalker(row, NodeFilter.SHOW_TEXT);
  const drawn: Text[] = [];
  while (texts.nextNode()) drawn.push(texts.currentNode as Text);
  for (const piece of byLength) {
    const [nearest] = drawn
      .filter(({ data }) => data === piece.text)
      .map((node) => shift(piece, node))
      .filter((moved) => moved !== undefined)
      .sort((a, b) => Math.abs(a) - Math.abs(b));
    if (nearest !== undefined) return nearest;
  }
  const [changed] = left;
  return changed && shift(changed, changed.node);
}

/** The first child that can show something below the edge, where there are too many to look at. */
function firstBelow(children: NodeListOf<ChildNode>, edge: number) {
  if (children.length < MANY) return 0;
  return firstIndex(children.length, (index) => {
    const box = boxOf(children[index]);
    return box !== undefined && box.bottom > edge;
  });
}

function boxOf(node: Node | undefined) {
  if (node instanceof Element) return node.getBoundingClientRect();
  if (!(node instanceof Text) || !node.data.trim()) return undefined;
  const range = node.ownerDocument.createRange();
  range.selectNodeContents(node);
  return range.getBoundingClientRect();
}

const textOf = (node: Text | Element) => (node instanceof Text ? node.data : '');
