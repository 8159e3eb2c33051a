/**
 * Turns what a person does in the editable element into changes of the value.
 *
 * The browser edits nothing by itself but plain typing and the words of input methods, which are read
 * back afterwards: no page could write those as well as the browser does.
 */
import { lineAt, runsLeft } from '#weftkit/core/components/token-input/text-lines.ts';
import { createTokenDeletion } from '#weftkit/core/components/token-input/token-deletion.ts';
import type { TokenInputApi } from '#weftkit/core/components/token-input/token-input-api.ts';
import {
  offsetText,
  replaceRange,
  sliceValue,
  TOKEN_CHAR,
  tokenAt,
  tokensOf,
  valueLength,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { caretAt } from '#weftkit/core/components/token-input/token-text.ts';
import { bindTokenTransfer } from '#weftkit/core/components/token-input/token-transfer.ts';
import { createTokenWriter, isCaret } from '#weftkit/core/components/token-input/token-writer.ts';
import { isSubmitKey } from '#weftkit/core/foundation/forms/submit-key.ts';
import { isComposing, on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { isApple, isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { matchesShortcut } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** This text has no looks of its own. */
const FORMATS = ['mod+b', 'mod+i', 'mod+u'];

const ARROWS = ['ArrowLeft', 'ArrowRight', 'shift+ArrowLeft', 'shift+ArrowRight'];

export function bindTokenEditing(element: HTMLElement, view: TokenView, api: TokenInputApi) {
  const { internal } = api;
  const doc = element.ownerDocument;
  const writer = createTokenWriter(view, api);
  const deletion = createTokenDeletion(view, api, writer);
  /** The token under a press. Where it was selected before, the browser would leave nothing selected. */
  let pressed: TextRange | undefined;
  /** The focus comes by mouse, or did. */
  let byMouse = false;

  function targetOf(event: InputEvent): TextRange | undefined {
    const [range] = event.getTargetRanges();
    if (!range) return undefined;
    return {
      start: view.offsetAt(range.startContainer, range.startOffset),
      end: view.offsetAt(range.endContainer, range.endOffset),
    };
  }

  function beforeInput(event: InputEvent) {
    const { inputType } = event;
    if (!internal.editable()) {
      event.preventDefault();
      return;
    }
    if (inputType === 'historyUndo' || inputType === 'historyRedo') {
      event.preventDefault();
      travel(inputType === 'historyUndo' ? 'undo' : 'redo', event);
      return;
    }
    if (inputType === 'insertCompositionText' || internal.composing()) return;
    const selection = view.selection();
    if (!selection) return;
    internal.aim(selection);

    if (inputType === 'insertText' || inputType === 'insertReplacementText') {
      const range = targetOf(event) ?? selection;
      const anchor = doc.getSelection()?.anchorNode;
      const isPlain = inputType === 'insertText' && isCaret(range);
      if (isPlain && anchor && !view.inHost(anchor)) return;
      event.preventDefault();
      insert(event.data ?? event.dataTransfer?.getData('text/plain') ?? '', range, event);
      return;
    }
    event.preventDefault();
    if (inputType === 'insertParagraph' || inputType === 'insertLineBreak') {
      insert('\n', selection, event);
    } else if (inputType.startsWith('delete')) {
      deletion.remove(selection, event, targetOf(event));
    } else if (inputType === 'insertFromYank') {
      insert(event.data ?? '', selection, event);
    }
  }

  function insert(text: string, range: TextRange, event: InputEvent) {
    writer.noteTyped(text);
    writer.write(range, [text], {
      reason: 'input-change',
      event,
      inputType: event.inputType,
      group: 'insert',
      at: range.start,
    });
  }

  /** Takes over what the browser wrote. */
  function readBack(event?: InputEvent) {
    if (!internal.editable()) {
      internal.show();
      return;
    }
    const shown = view.read();
    const caret = view.selection() ?? caretAt(valueLength(shown));
    const { value, selection } = internal.merged(shown, caret);
    const text = event?.data ?? '';
    writer.noteTyped(text);
    writer.edit(value, selection, {
      reason: 'input-change',
      event,
      inputType: event?.inputType,
      ...(event && { group: 'insert' }),
      at: selection.end - text.length,
    });
  }

  function travel(way: 'undo' | 'redo', event: Event) {
    writer.endGroup();
    if (!internal.editable() || !api[way](event)) return;
    view.reveal(internal.selection()?.end ?? 0);
  }

  function keydown(event: KeyboardEvent) {
    if (event.defaultPrevented || isComposing(event)) return;
    const pressed = (shortcut: string) => matchesShortcut(event, shortcut);
    if (pressed('mod+z')) {
      event.preventDefault();
      travel('undo', event);
    } else if (pressed('mod+shift+z') || (!isApple() && pressed('ctrl+y'))) {
      event.preventDefault();
      travel('redo', event);
    } else if (FORMATS.some(pressed)) {
      event.preventDefault();
    } else if (ARROWS.some(pressed)) {
      cross(event);
    } else if (isSubmitKey(event, internal.options().submitShortcut ?? 'enter')) {
      if (!internal.canSubmit()) return;
      event.preventDefault();
      // A key held too long would send the next message as well.
      if (!event.repeat) internal.submit(event);
    }
  }

  /** Leads the caret, or the end of a selection, over a whole token, as the line runs that it stands in. */
  function cross(event: KeyboardEvent) {
    const selection = view.selection();
    const caret = view.focusOffset();
    const { shiftKey: extend } = event;
    if (!selection || caret === undefined || !(extend || isCaret(selection))) return;
    const value = internal.latest();
    const leftward = runsLeft(offsetText(value), caret);
    const forward = (event.key === 'ArrowRight') !== leftward;
    if (tokenAt(value, forward ? caret : caret - 1)) {
      event.preventDefault();
      const beyond = caret + (forward ? 1 : -1);
      if (extend) view.extend(beyond);
      else view.select(caretAt(beyond));
      view.reveal(beyond);
    } else if (!extend) {
      // Beside an invisible letter, the browser would step only over that.
      view.select(selection);
    } else if (leftward !== isRTL(element)) {
      // The browser would go by the direction of the whole text, and so back to the token just passed.
      event.preventDefault();
      view.extendByLetter(forward);
      view.reveal(view.focusOffset() ?? caret);
    }
  }

  function mouseDown(event: MouseEvent) {
    byMouse = true;
    if (event.button !== 0) return;
    const target = event.target as Node;
    const at = view.offsetAt(target, 0);
    pressed = view.inHost(target) ? { start: at, end: at + 1 } : undefined;
    if (event.detail > 2) selectLine(event);
  }

  /** With a third press, the browser would select no further than to the next chip. */
  function selectLine(event: MouseEvent) {
    const text = internal.latestText();
    const line = lineAt(text, view.selection()?.start ?? 0);
    if (!text.slice(line.start, line.end).includes(TOKEN_CHAR)) return;
    event.preventDefault();
    view.select(line);
  }

  function selectionChange() {
    const { rangeCount, anchorNode = null, focusNode = null } = doc.getSelection() ?? {};
    const token = pressed;
    pressed = undefined;
    if (!rangeCount && token && internal.focused()) view.select(token);
    if (!rangeCount || !element.contains(anchorNode)) return;
    const range = view.selection();
    if (!range) return;
    const isInside = [anchorNode, focusNode].some((node) => node && view.inHost(node));
    if (isInside && !internal.composing()) view.select(range);
    deletion.disarm(range);
    internal.setSelection(range);
  }

  function focus() {
    internal.setFocused(true);
    // The keyboard leads back to where the person was, or behind a draft; a press puts the caret elsewhere right after.
    view.select(internal.selection() ?? caretAt(valueLength(internal.latest())));
    const selection = view.selection();
    if (!selection) return;
    internal.setSelection(selection);
    // What is pressed shows already, and must not move away under the pointer.
    if (!byMouse) view.reveal(selection.end, element);
  }

  /** For the word of an input method, which the browser writes. */
  function makeRoom() {
    let selection = view.selection();
    if (!selection) return;
    internal.aim(selection);
    const value = internal.latest();
    if (tokensOf(sliceValue(value, selection.start, selection.end)).length) {
      // The browser would leave the chips that the word is to replace. They are taken over with it.
      view.render(replaceRange(value, selection, []));
      selection = caretAt(selection.start);
    }
    // Into a selection that begins at a chip instead of in a text, the browser would write nothing.
    // Where everything was selected and deleted, it would leave the word's first letter behind.
    view.select(selection, true);
  }

  /** A field that isn't empty only by an unfinished word must not show its placeholder. */
  function setComposing(composing: boolean) {
    element.toggleAttribute('data-composing', composing);
    internal.setComposing(composing);
  }

  const releases = [
    on(element, 'beforeinput', beforeInput),
    on(element, 'input', (event) => {
      const typed = event as InputEvent;
      if (!internal.composing() && !typed.isComposing) readBack(typed);
    }),
    on(element, 'keydown', keydown),
    on(element, 'mousedown', mouseDown),
    bindTokenTransfer(element, view, api, writer),
    on(element, 'compositionstart', () => {
      makeRoom();
      setComposing(true);
    }),
    on(element, 'compositionend', () => {
      setComposing(false);
      internal.history.seal();
      readBack();
      internal.history.seal();
    }),
    on(element, 'focus', focus),
    on(element, 'blur', () => {
      byMouse = false;
      setComposing(false);
      internal.setFocused(false);
    }),
    on(doc, 'selectionchange', selectionChange),
  ];
  if (element.matches(':focus')) focus();
  return joinReleases(releases);
}
