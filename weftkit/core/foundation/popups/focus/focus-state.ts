/** Where the focus is, and whether it can be there at all. */
import { FOCUSABLE } from '#weftkit/core/foundation/focus/tab-order.ts';
import { activeElement, composedClosest } from '#weftkit/core/foundation/platform/composed.ts';
import type { Target } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

/** What a press focuses by itself. */
export const FOCUSED_BY_PRESS =
  'a[href],button,input,select,textarea,summary,[tabindex],[contenteditable]';

export const usable = (element: Element) =>
  element.isConnected && !composedClosest(element, '[inert]');

/** An area that a menu opens in can be pressed, but not focused. */
export const takesFocus = (element: Element) =>
  usable(element) && element.matches(FOCUSABLE) && !element.matches(':disabled');

/** Whether keys go nowhere, since what had the focus can't have it any more. */
export function focusIsLost(doc: Document = document) {
  const focused = activeElement(doc);
  return (
    !focused ||
    focused === doc.body ||
    !usable(focused) ||
    !focused.checkVisibility({ visibilityProperty: true })
  );
}

/** The element that is meant, if there is one. */
export function resolveTarget(target: Target | undefined, root: ParentNode) {
  const found = typeof target === 'function' ? target() : target;
  const element = typeof found === 'string' ? root.querySelector(found) : found;
  return element instanceof HTMLElement ? element : undefined;
}

/** A selection that can be put back as it was. */
export type Caret = { readonly range: Range; readonly backward: boolean };

function readCaret(selection: Selection): Caret {
  const range = selection.getRangeAt(0).cloneRange();
  const { anchorNode, anchorOffset } = selection;
  const backward =
    !range.collapsed && anchorNode === range.endContainer && anchorOffset === range.endOffset;
  return { range, backward };
}

/** The caret in a text that the page itself edits. Form fields keep theirs. */
export function caretIn(element: HTMLElement): Caret | undefined {
  const selection = element.ownerDocument.getSelection();
  if (!element.isContentEditable || !selection?.rangeCount) return undefined;
  return element.contains(selection.anchorNode) ? readCaret(selection) : undefined;
}

export function putCaret({ range, backward }: Caret) {
  const { startContainer, startOffset, endContainer, endOffset } = range;
  const selection = startContainer.ownerDocument?.getSelection();
  if (backward) selection?.setBaseAndExtent(endContainer, endOffset, startContainer, startOffset);
  else selection?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}
