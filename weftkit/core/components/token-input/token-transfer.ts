/** Copies, cuts, pastes and drags. */
import { readTokens, writeTokens } from '#weftkit/core/components/token-input/token-clipboard.ts';
import type { TokenInputApi } from '#weftkit/core/components/token-input/token-input-api.ts';
import {
  replaceRange,
  sliceValue,
  valueLength,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { caretAt } from '#weftkit/core/components/token-input/token-text.ts';
import { isCaret, type TokenWriter } from '#weftkit/core/components/token-input/token-writer.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/**
 * Copy, cut and dragstart all hand over their tokens through `carry`. Cut, paste and drop read the
 * latest committed value and write through `writer`, so the browser never changes the field
 * itself. `dragged` lives from dragstart to drop or dragend, and is how a drop knows that it moves
 * text within this same field.
 */
export function bindTokenTransfer(
  element: HTMLElement,
  view: TokenView,
  { internal }: TokenInputApi,
  writer: TokenWriter,
) {
  /** What a drag out of this field carries. */
  let dragged: TextRange | undefined;

  /** Gives what is selected, if anything is. */
  function carry(data: DataTransfer | null) {
    const selection = view.selection();
    if (!selection || isCaret(selection)) return undefined;
    const { copy } = internal.options();
    const value = sliceValue(internal.latest(), selection.start, selection.end);
    writeTokens(data, value, internal.codec(), copy === 'label' ? 'label' : 'text');
    return selection;
  }

  // The browser's own cut is stopped before `editable` is asked, so a field that can't be edited
  // still copies but loses nothing.
  function cut(event: ClipboardEvent) {
    const selection = carry(event.clipboardData);
    if (!selection) return;
    event.preventDefault();
    if (!internal.editable()) return;
    // The commit keeps what was aimed at as the place to return to, so undo selects the removed
    // range again.
    internal.aim(selection);
    writer.write(selection, [], { reason: 'cut', event });
  }

  function paste(event: ClipboardEvent) {
    // Somebody else took it: a file, say.
    if (event.defaultPrevented) return;
    event.preventDefault();
    const selection = view.selection();
    if (!selection || !internal.editable()) return;
    const pasted = readTokens(event.clipboardData, internal.codec());
    if (!pasted.length) return;
    internal.aim(selection);
    writer.write(selection, pasted, { reason: 'paste', event });
  }

  function drop(event: DragEvent) {
    // Taken and cleared first, so that no early return leaves a range behind for the next drop.
    const from = dragged;
    dragged = undefined;
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (!internal.editable()) return;
    const content = readTokens(event.dataTransfer, internal.codec());
    if (!content.length) return;

    let value = internal.latest();
    let at = offsetAtPointer(event) ?? valueLength(value);
    if (from && !event.ctrlKey && !event.altKey) {
      // Strictly inside its own range a move leads nowhere; at either edge it goes on.
      if (at > from.start && at < from.end) return;
      value = replaceRange(value, from, []);
      // Taking the range out shifts all behind it. With 2 to 5 dragged to 8, three places go, so
      // the content lands at 5 and ends at 8.
      if (at >= from.end) at -= from.end - from.start;
    }
    const next = replaceRange(value, caretAt(at), content);
    const end = at + valueLength(content);
    // Removal and insertion are one edit, hence one step of undo. If it was declined or changed
    // nothing, the focus stays where it is.
    if (!writer.edit(next, caretAt(end), { reason: 'drop', event })) return;
    element.focus({ preventScroll: true });
    view.reveal(end);
  }

  function offsetAtPointer({ clientX, clientY }: DragEvent) {
    const position = element.ownerDocument.caretPositionFromPoint(clientX, clientY);
    const node = position?.offsetNode;
    // A point outside the field gives no offset, and the drop then goes to the end of the value.
    return node && element.contains(node) ? view.offsetAt(node, position.offset) : undefined;
  }

  return joinReleases([
    on(element, 'copy', (event) => {
      if (carry(event.clipboardData)) event.preventDefault();
    }),
    on(element, 'cut', cut),
    on(element, 'paste', paste),
    on(element, 'dragstart', (event) => {
      dragged = carry(event.dataTransfer);
    }),
    on(element, 'dragend', () => {
      dragged = undefined;
    }),
    on(element, 'drop', drop),
  ]);
}
