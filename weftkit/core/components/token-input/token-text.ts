/**
 * The text of a token input as it is now: what was written last, where the caret is, and the way back.
 *
 * What was committed last is the truth for all editing. An owner who holds the value hears of it at
 * once but gives it back only with their next render, and by then the person may have typed on.
 */
import type { Token } from '#common/texts/token.ts';
import {
  offsetText,
  removedTokens,
  replaceRange,
  type Segments,
  sameValue,
  sliceValue,
  type TokenInputValue,
  tokensOf,
  valueLength,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  type TokenInputOptions,
  type TokenInputState,
  toValue,
} from '#weftkit/core/components/token-input/token-input-state.ts';
import type { TokenView } from '#weftkit/core/components/token-input/token-input-view.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { createUndoStack } from '#weftkit/core/foundation/kernel/undo-stack.ts';
import type { EditorChange, TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

export type Commit = {
  readonly reason: string;
  readonly event?: Event | undefined;
  readonly inputType?: string | undefined;
  readonly selection?: TextRange | undefined;
  /** Edits of one group that follow each other are one step of undo. */
  readonly group?: string | undefined;
  /** Whether it can be undone. */
  readonly record?: boolean | undefined;
};

type Entry = {
  readonly value: TokenInputValue;
  /** Where the edit that led here left the person. */
  readonly selection: TextRange;
  /** Where they were when they went on, which may be far from there. */
  readonly left?: TextRange | undefined;
};

const BY_PERSON = new Set(['input-change', 'paste', 'drop', 'cut']);

export const caretAt = (at: number): TextRange => ({ start: at, end: at });

export function createTokenText(
  { store, options, ...context }: PrimitiveContext<TokenInputOptions, TokenInputState>,
  /** Hears of the tokens that an edit takes away. */
  onRemoved: (tokens: readonly Token[]) => void,
) {
  const change = createChange({ store, options, ...context });
  const listeners = new Set<(change: EditorChange) => void>();

  let committed = store.get().value;
  /** The same as text, which is read several times for every letter. */
  let committedText = offsetText(committed);
  /** What the store held when it was last looked at. */
  let stored = committed;
  /** Where the caret is, or was when the field had the focus. */
  let selection: TextRange | undefined;
  /** The same before a word that is being composed. */
  let origin: TextRange | undefined;
  let last: Entry = { value: committed, selection: caretAt(valueLength(committed)) };
  let view: TokenView | undefined;
  let focused = false;
  let composing = false;
  /** What stood in the field when an input method began the last word, until that is taken over. */
  let beforeWord: TokenInputValue | undefined;
  const history = createUndoStack(last, () => options().history);

  const tell = (heard: EditorChange) => {
    for (const listener of listeners) listener(heard);
  };

  const clamp = ({ start, end }: TextRange): TextRange => {
    const length = valueLength(committed);
    return { start: Math.min(start, length), end: Math.min(end, length) };
  };

  /** An input method loses its word when somebody writes into the field meanwhile, so that waits. */
  function show() {
    if (!view || composing) return;
    view.render(committed);
    if (focused && selection) view.select(clamp(selection));
  }

  function take(next: TokenInputValue, user: boolean) {
    const text = offsetText(next);
    const difference = textDiff(committedText, text);
    committed = next;
    committedText = text;
    return () => tell({ type: 'input', ...difference, user });
  }

  function commit(given: Segments, details: Commit): boolean {
    const { reason, event, inputType, group, record = true } = details;
    const next = toValue(given);
    const before = { committed, committedText, selection };
    const left = origin;
    selection = details.selection ?? selection;
    if (sameValue(next, committed)) {
      show();
      return false;
    }
    const removed = removedTokens(committed, next);
    const tellEditors = take(next, BY_PERSON.has(reason));
    if (!change('value', next, { reason, event, inputType, removed })) {
      // Its owner may have asked for another value meanwhile.
      if (committed === next) ({ committed, committedText, selection } = before);
      show();
      return false;
    }
    if (committed === next) {
      last = { value: next, selection: selection ?? caretAt(valueLength(next)) };
      if (record) {
        history.amend((entry) => ({ ...entry, left }));
        history.record(last, group === undefined ? {} : { group });
      }
      if (!composing) origin = selection;
      show();
    }
    tellEditors();
    onRemoved(removed);
    if (options().value !== undefined) setTimeout(() => checkOwner(next));
    return true;
  }

  /** An owner who holds the value and kept the old one has declined. */
  function checkOwner(asked: TokenInputValue) {
    const { value } = store.get();
    if (committed !== asked || sameValue(value, asked)) return;
    take(value, false)();
    show();
  }

  store.subscribe(() => {
    const { value } = store.get();
    if (value === stored) return;
    stored = value;
    if (value === committed) return;
    if (sameValue(value, committed)) {
      committed = value;
      return;
    }
    const tellEditors = take(value, false);
    // It may be what was asked for after all, only late.
    if (sameValue(value, last.value)) selection = last.selection;
    else history.record({ value, selection: clamp(selection ?? caretAt(valueLength(value))) });
    show();
    tellEditors();
  });

  /** Steps that were declined, or led nowhere, are passed over. */
  function step(reason: 'undo' | 'redo', event?: Event) {
    for (let entry = history[reason](); entry; entry = history[reason]()) {
      if (sameValue(entry.value, committed)) continue;
      const at = (reason === 'undo' && entry.left) || entry.selection;
      return commit(entry.value, { reason, event, selection: at, record: false });
    }
    return false;
  }

  return {
    commit,
    step,
    show,
    history,
    latest: () => committed,
    /** As text, with one character for each token. */
    latestText: () => committedText,
    /** Where the person is, or was before they left the field. */
    selection: () => selection && clamp(selection),
    /** The same, but only while they are there. */
    activeSelection: () => (focused && selection ? clamp(selection) : undefined),
    focused: () => focused,
    composing: () => composing,
    view: () => view,
    subscribe: (listener: (change: EditorChange) => void) => join(listeners, listener),

    setView(next: TokenView | undefined) {
      view = next;
      show();
    },
    /** Where the person is, before the page tells, or will be with the next focus. */
    aim(next: TextRange) {
      selection = next;
      origin = next;
    },
    setSelection(next: TextRange) {
      selection = next;
      if (!composing) origin = next;
      const selected = tokensOf(sliceValue(committed, next.start, next.end));
      store.set({ selected: selected.map((token) => token.id).join(' ') });
      tell({ type: 'selection' });
    },
    setFocused(next: boolean) {
      focused = next;
      if (!next) tell({ type: 'selection' });
    },
    setComposing(next: boolean) {
      if (next === composing) return;
      composing = next;
      if (next) beforeWord = committed;
      tell({ type: next ? 'compositionstart' : 'compositionend' });
    },

    /** What the field shows, with what was written by others while a word was being composed. */
    merged(shown: TokenInputValue, at: TextRange): Pick<Entry, 'value' | 'selection'> {
      const before = beforeWord ?? committed;
      beforeWord = undefined;
      if (before === committed) return { value: shown, selection: at };
      const word = textDiff(offsetText(before), offsetText(shown));
      const others = textDiff(offsetText(before), committedText);
      const follow = (offset: number) => {
        if (offset <= others.range.start) return offset;
        const moved = others.inserted.length - (others.range.end - others.range.start);
        return Math.max(others.range.start, offset + moved);
      };
      const range = { start: follow(word.range.start), end: follow(word.range.end) };
      const { start } = word.range;
      const written = sliceValue(shown, start, start + word.inserted.length);
      return {
        value: replaceRange(committed, range, written),
        selection: caretAt(range.start + word.inserted.length),
      };
    },
  };
}
