import type { TextField } from '#weftkit/core/foundation/text/caret.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** Writes into a field as if it were typed, so that the person can undo it. */
export function insertText(field: TextField, { start, end }: TextRange, text: string) {
  if (!field.matches(':focus')) field.focus({ preventScroll: true });
  field.setSelectionRange(start, end);
  if (edit(field, text, start === end)) return;
  field.setRangeText(text, start, end, 'end');
  field.dispatchEvent(
    new InputEvent('input', { bubbles: true, inputType: 'insertText', data: text }),
  );
}

/** Only the old editing commands reach the history that undo goes through. */
function edit(field: TextField, text: string, isCaret: boolean) {
  // A command goes to whatever has the focus, which a field may have refused.
  if (!field.matches(':focus')) return false;
  try {
    return text || isCaret
      ? field.ownerDocument.execCommand('insertText', false, text)
      : field.ownerDocument.execCommand('delete');
  } catch {
    return false;
  }
}
