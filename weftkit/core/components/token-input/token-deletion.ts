/** What Backspace, Delete and their relatives take. */

import type { Token } from '#common/texts/token.ts';
import type { TokenInputApi } from '#weftkit/core/components/token-input/token-input-api.ts';
import {
  lineBoundary,
  offsetText,
  type TokenInputValue,
  tokenAt,
  valueLength,
  wordBoundary,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { isCaret, type TokenWriter } from '#weftkit/core/components/token-input/token-writer.ts';
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** These write without blanks, so that only the browser's dictionary knows where a word ends. */
const UNSPACED =
  /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]/u;

export function createTokenDeletion(
  view: TokenView,
  { internal }: TokenInputApi,
  writer: TokenWriter,
) {
  /** The token that a second delete takes. */
  let armed: string | undefined;

  // The token takes one offset, from `at` to `at + 1`. By option, it is selected first, turned
  // back into text, or removed at once.
  function removeToken(token: Token, at: number, event: InputEvent) {
    const { tokenDeletion } = internal.options();
    const range = { start: at, end: at + 1 };
    if (tokenDeletion === 'select' && armed !== token.id) {
      armed = token.id;
      // The selection change that follows covers just this token, so `disarm` leaves it armed.
      view.select(range);
      const named = `${token.label}, ${internal.describe(token)}`;
      internal.say(`${named}, selected. Press Backspace again to remove it`);
      return;
    }
    armed = undefined;
    const text = tokenDeletion === 'revert' ? triggerOf(token) + token.label : '';
    writer.write(range, [text], {
      reason: 'input-change',
      event,
      inputType: event.inputType,
    });
  }

  return {
    /** `named` is what the browser would take. */
    remove(range: TextRange, event: InputEvent, named: TextRange | undefined) {
      const { inputType } = event;
      const { start: caret } = range;
      const value = internal.latest();
      const direction = inputType.includes('Backward') ? -1 : 1;
      // The offset of what lies next to the caret: from 5, backward looks at 4 and forward at 5.
      const ahead = direction < 0 ? caret - 1 : caret;
      const neighbour = isCaret(range) ? tokenAt(value, ahead) : undefined;
      // Deleting by line doesn't stop here, and takes tokens along with the rest of the line.
      if (neighbour && /^delete(Content|Word)/.test(inputType)) {
        removeToken(neighbour, ahead, event);
        return;
      }
      armed = undefined;
      const reason = inputType === 'deleteByCut' ? 'cut' : 'input-change';
      const details = { reason, event, inputType };
      // The second press on a selected token ends here too: its range is one long, no caret, so it
      // goes like any other selection.
      if (!isCaret(range)) {
        writer.write(range, [], details);
        return;
      }
      const reached = boundary(value, caret, direction, inputType, named);
      const target = clamp(reached, 0, valueLength(value));
      // Nothing lies that way, as at the start of the value, so no change is written.
      if (target === caret) return;
      const taken = { start: Math.min(caret, target), end: Math.max(caret, target) };
      // Only deletions from a caret name a group. Selections and tokens are written without one.
      writer.write(taken, [], { ...details, group: 'delete', at: caret });
    },

    /** Whoever goes elsewhere no longer means to remove the token. */
    disarm({ start, end }: TextRange) {
      if (armed === undefined) return;
      const only = end - start === 1 && tokenAt(internal.latest(), start);
      // Stays armed only while the selection covers exactly the armed token. Another token, or a
      // caret beside this one, disarms it.
      if (!only || only.id !== armed) armed = undefined;
    },
  };
}

/**
 * Finds the offset up to which a delete from a caret reaches. The result may lie outside the
 * value, so the caller clamps it.
 */
function boundary(
  value: TokenInputValue,
  caret: number,
  direction: 1 | -1,
  inputType: string,
  named: TextRange | undefined,
) {
  if (inputType.includes('Line')) return lineBoundary(value, caret, direction);
  const text = offsetText(value);
  const target = direction < 0 ? named?.start : named?.end;
  // The browser's range counts only if it reaches past the caret in the direction of the delete:
  // backward from 5, a start of 3 does and a start of 5 doesn't.
  const isAhead = target !== undefined && (target - caret) * direction > 0;
  if (inputType.includes('Word')) {
    const reached = wordBoundary(value, caret, direction);
    const passed = text.slice(Math.min(caret, reached), Math.max(caret, reached));
    if (!isAhead || !UNSPACED.test(passed)) return reached;
    // Of the two ends, the one nearer to the caret wins. Backward from 8, with 2 found here and 6
    // named by the browser, the delete stops at 6.
    return direction < 0 ? Math.max(target, reached) : Math.min(target, reached);
  }
  // The browser knows which letters belong together: a whole flag, but only the accent of a letter.
  if (isAhead) return target;
  // Without help from the browser, at least the two halves of a surrogate pair must go together,
  // or a broken letter would stay behind.
  const isPair =
    direction < 0
      ? /[\uDC00-\uDFFF]/.test(text.charAt(caret - 1))
      : /[\uD800-\uDBFF]/.test(text.charAt(caret));
  return caret + direction * (isPair ? 2 : 1);
}

/** What the person typed to get the token. */
function triggerOf({ data }: Token): string {
  // The data of a token can be anything, so its shape is checked first. Without a trigger, only
  // the label comes back.
  if (typeof data !== 'object' || !data || !('trigger' in data)) return '';
  return String(data.trigger);
}
