/** Text fields in a toolbar: they keep the arrow keys for as long as their caret can use them. */
import { fieldKeepsKey } from '#weftkit/core/foundation/focus/collection.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

export function fieldKeeps(element: Element, key: string) {
  // Where nobody can tell whether the caret is at an edge, Tab leaves the text.
  if (!isField(element)) return element instanceof HTMLElement && element.isContentEditable;
  // Whoever leaves would close the list that is open at the field.
  if (element.ariaExpanded === 'true') return true;
  const { selectionStart: start, selectionEnd: end, value, type } = element;
  return fieldKeepsKey(key, {
    start,
    end,
    length: value.length,
    rtl: isRTL(element),
    usesUpDown: type === 'textarea' || type === 'number',
  });
}

/** Puts the caret where one more press of the same key leaves the field again. */
export function placeCaret(element: Element, at: 'start' | 'end') {
  // Some types, such as numbers, tell nothing of their caret and let nobody move it.
  if (!isField(element) || element.selectionStart === null) return;
  const place = at === 'end' ? element.value.length : 0;
  element.setSelectionRange(place, place);
}

const isField = (element: Element) =>
  element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
