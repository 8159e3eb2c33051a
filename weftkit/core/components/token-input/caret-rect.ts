import { HOST, isSentinel } from '#weftkit/core/components/token-input/token-lengths.ts';
import type { CaretRect } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** A place in the page, as selections and ranges have it. */
export type Point = readonly [Node, number];

/** Where the caret shows at a place of an editable element, which the browser doesn't tell for all. */
export function caretRect(element: HTMLElement, [node, offset]: Point): CaretRect {
  const range = element.ownerDocument.createRange();
  range.setStart(node, offset);
  range.collapse(true);
  const caret = range.getBoundingClientRect();
  if (caret.height) return { x: caret.left, y: caret.top, width: 0, height: caret.height };

  if (node instanceof Text && offset > 0) {
    // Behind a line break, the place belongs to what follows: the next letter, or the trailing break.
    const begins = node.data[offset - 1] === '\n';
    const next = offset === node.length ? node.nextSibling : null;
    if (!begins) range.setStart(node, offset - 1);
    else if (offset < node.length) range.setEnd(node, offset + 1);
    const box = (begins && isSentinel(next) ? next : range).getBoundingClientRect();
    const { top: y, height } = box;
    if (height) return { x: begins ? box.left : box.right, y, width: 0, height };
  }
  const before = node instanceof Text ? node.previousSibling : node.childNodes[offset - 1];
  if (before instanceof Element && before.hasAttribute(HOST)) {
    const host = before.getBoundingClientRect();
    return { x: host.right, y: host.top, width: 0, height: host.height };
  }
  return contentStart(element);
}

function contentStart(element: HTMLElement): CaretRect {
  const box = element.getBoundingClientRect();
  const style = getComputedStyle(element);
  const pixels = (length: string) => Number.parseFloat(length) || 0;
  return {
    x: box.left + pixels(style.borderLeftWidth) + pixels(style.paddingLeft),
    y: box.top + pixels(style.borderTopWidth) + pixels(style.paddingTop),
    width: 0,
    height: pixels(style.lineHeight) || pixels(style.fontSize) * 1.2,
  };
}
