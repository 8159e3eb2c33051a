/** Writes edits into the value, and decides which of them are one step of undo. */
import type { TokenInputApi } from '#weftkit/core/components/token-input/token-input-api.ts';
import {
  replaceRange,
  type Segments,
  valueLength,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import type { TokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { type Commit, caretAt } from '#weftkit/core/components/token-input/token-text.ts';
import type { TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

type Edit = Omit<Commit, 'selection' | 'group'> & {
  readonly group?: 'insert' | 'delete';
  /** Where the edit begins; elsewhere than the last one ended, a new step of undo begins. */
  readonly at?: number;
};

export type TokenWriter = ReturnType<typeof createTokenWriter>;

export const isCaret = ({ start, end }: TextRange) => start === end;

export function createTokenWriter(view: TokenView, { internal }: TokenInputApi) {
  /** The caret after the last edit of a group. */
  let lastEnd = -1;
  /** Whether the last typed text ended in a blank: the next word is a step of undo of its own. */
  let afterSpace = false;

  /** For what the browser wrote, which has scrolled by itself. */
  function edit(value: Segments, selection: TextRange, { at, ...details }: Edit) {
    if (details.group && at !== lastEnd) internal.history.seal();
    const changed = internal.commit(value, { ...details, selection });
    lastEnd = details.group ? selection.end : -1;
    return changed;
  }

  return {
    edit,

    /** Puts `content` in the place of a range, with the caret behind it. */
    write(range: TextRange, content: Segments, details: Edit) {
      const end = range.start + valueLength(content);
      const value = replaceRange(internal.latest(), range, content);
      if (edit(value, caretAt(end), details)) view.reveal(end);
    },

    noteTyped(text: string) {
      if (afterSpace && /\S/.test(text)) internal.history.seal();
      if (text) afterSpace = /\s$/.test(text);
    },

    endGroup() {
      lastEnd = -1;
    },
  };
}
