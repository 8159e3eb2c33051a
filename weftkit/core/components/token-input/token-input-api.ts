/**
 * The operations of a token input.
 *
 * What was committed last is the truth for all editing. An owner who holds the value hears of it at
 * once but gives it back only with their next render, and by then the person may have typed on.
 */
import {
  isToken,
  type NewToken,
  offsetText,
  removedTokens,
  replaceRange,
  type Segments,
  sameValue,
  sliceValue,
  type Token,
  type TokenCodec,
  type TokenInputValue,
  tokensOf,
  toLabel,
  toText,
  valueLength,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import {
  codecOf,
  describeToken,
  type TokenInputOptions,
  type TokenInputState,
  toValue,
} from '#weftkit/core/components/token-input/token-input-state.ts';
import type {
  TokenHost,
  TokenView,
} from '#weftkit/core/components/token-input/token-input-view.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { createUndoStack } from '#weftkit/core/foundation/kernel/undo-stack.ts';
import type {
  EditorAdapter,
  EditorChange,
  TextRange,
} from '#weftkit/core/foundation/text/editor-adapter.ts';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

export type TokenInputApi = ReturnType<typeof createTokenInputApi>;

type Cause = { readonly reason?: string | undefined; readonly event?: Event | undefined };

/** A token, a text or a value. */
export type TokenInputContent = string | NewToken | Segments;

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

type Entry = { readonly value: TokenInputValue; readonly selection: TextRange };

const NO_HOSTS: readonly TokenHost[] = [];

const BY_PERSON = new Set(['input-change', 'paste', 'drop', 'cut']);

const caret = (at: number): TextRange => ({ start: at, end: at });

export function createTokenInputApi(context: PrimitiveContext<TokenInputOptions, TokenInputState>) {
  const { id, store, options } = context;
  const change = createChange(context);
  const listeners = new Set<(change: EditorChange) => void>();

  let committed = store.get().value;
  /** The same as text, which is read several times for every letter. */
  let committedText = offsetText(committed);
  /** What the store held when it was last looked at. */
  let stored = committed;
  /** Where the caret is, or was when the field had the focus. */
  let selection: TextRange | undefined;
  let last: Entry = { value: committed, selection: caret(valueLength(committed)) };
  let view: TokenView | undefined;
  let focused = false;
  let composing = false;
  /** What stood in the field when an input method began the last word, until that is taken over. */
  let beforeWord: TokenInputValue | undefined;
  const history = createUndoStack(last, () => options().history);

  const element = () => context.element('editor');
  const tell = (heard: EditorChange) => {
    for (const listener of listeners) listener(heard);
  };
  const say = createSpeech(element);
  const describe = (token: Token) => describeToken(options(), token);
  const named = (token: Token) => `${describe(token)} ${token.label}`;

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
      last = { value: next, selection: selection ?? caret(valueLength(next)) };
      if (record) history.record(last, group === undefined ? {} : { group });
      show();
    }
    tellEditors();
    for (const token of removed) say(`Removed ${named(token)}`);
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
    else history.record({ value, selection: clamp(selection ?? caret(valueLength(value))) });
    show();
    tellEditors();
  });

  /** Steps that were declined, or led nowhere, are passed over. */
  function step(reason: 'undo' | 'redo', event?: Event) {
    for (let entry = history[reason](); entry; entry = history[reason]()) {
      if (sameValue(entry.value, committed)) continue;
      return commit(entry.value, { reason, event, selection: entry.selection, record: false });
    }
    return false;
  }

  const place = (at: TextRange | 'caret' | 'end') => {
    if (typeof at === 'object') return at;
    return (at === 'caret' && selection && clamp(selection)) || caret(valueLength(committed));
  };

  function insert(
    content: TokenInputContent,
    {
      at = 'caret',
      resolve,
      reason = 'imperative',
      event,
    }: Cause & {
      readonly at?: TextRange | 'caret' | 'end';
      /** Settles what a token that is still unknown stands for. */
      readonly resolve?: PromiseLike<unknown> | undefined;
    } = {},
  ): boolean {
    const range = place(at);
    let given: Segments = typeof content === 'string' ? [content] : toSegments(content);
    const [token] = given;
    const single = given.length === 1 && isToken(token) ? token : undefined;
    if (single) {
      const next = committedText.charAt(range.end);
      given = [
        resolve ? { ...single, status: 'pending' } : single,
        ...(/\s/.test(next) ? [] : [' ']),
      ];
    }
    const value = replaceRange(committed, range, given);
    const end = range.start + valueLength(toValue(given));
    if (!commit(value, { reason, event, selection: caret(end) })) return false;

    const written = tokensOf(sliceValue(committed, range.start, end));
    for (const token of written) say(`Inserted ${named(token)}`);
    const [inserted] = written;
    if (!inserted) return true;
    resolve?.then(
      (patch) => updateToken(inserted.id, { status: undefined, ...(patch as Partial<Token>) }),
      () => {
        say(`Couldn't add ${inserted.label}`);
        removeToken(inserted.id, { record: false });
      },
    );
    return true;
  }

  /** Also in what undo leads to, which would bring back a token that is out of date. */
  function updateToken(tokenId: string, patch: Partial<Omit<Token, 'id'>>): boolean {
    const update = (value: TokenInputValue) =>
      toValue(
        value.map((segment) =>
          isToken(segment) && segment.id === tokenId ? { ...segment, ...patch } : segment,
        ),
      );
    history.map((entry) => ({ ...entry, value: update(entry.value) }));
    const token = tokensOf(committed).find((known) => known.id === tokenId);
    if (!token) return false;
    const changed = commit(update(committed), { reason: 'imperative', record: false });
    if (changed && token.status === 'pending' && !patch.status) {
      say(`${patch.label ?? token.label} ready`);
    }
    return changed;
  }

  function removeToken(
    tokenId: string,
    { reason = 'imperative', event, record = true }: Cause & { readonly record?: boolean } = {},
  ): boolean {
    const without = (value: TokenInputValue) =>
      toValue(value.filter((segment) => !isToken(segment) || segment.id !== tokenId));
    if (!record) history.map((entry) => ({ ...entry, value: without(entry.value) }));
    const at = offsetOf(committed, tokenId);
    if (at === undefined) return false;
    const follow = (offset: number) => (offset > at ? offset - 1 : offset);
    return commit(without(committed), {
      reason,
      event,
      record,
      selection: selection && { start: follow(selection.start), end: follow(selection.end) },
    });
  }

  /** A text is read as the codec writes it. */
  function setValue(given: string | Segments, { reason = 'imperative', event }: Cause = {}) {
    const value = toValue(typeof given === 'string' ? codecOf(options()).parse(given) : given);
    return commit(value, { reason, event, selection: caret(valueLength(value)) });
  }

  const form = () => {
    const { form: formId } = options();
    const shown = element();
    if (!formId) return shown?.closest('form');
    const root = shown?.getRootNode() as Document | ShadowRoot | undefined;
    const found = root?.getElementById(formId);
    return found instanceof HTMLFormElement ? found : undefined;
  };
  const submit = (event?: Event) => {
    const { onSubmit } = options();
    if (onSubmit) onSubmit(committed, { event });
    else form()?.requestSubmit();
  };

  /** Leads back to where the person was, unless told to go to one of the ends. */
  const focus = ({ at }: { readonly at?: 'start' | 'end' } = {}) => {
    selection = at === 'start' ? caret(0) : place(at ?? 'caret');
    element()?.focus({ preventScroll: true });
    if (focused) view?.select(selection);
  };

  const editor: EditorAdapter = {
    get element() {
      return element();
    },
    tokens: true,
    textBefore(length) {
      if (!focused || !selection) return undefined;
      const { end } = clamp(selection);
      const offset = Math.max(0, end - length);
      return { text: committedText.slice(offset, end), offset };
    },
    selection: () => (focused && selection ? clamp(selection) : undefined),
    rectAt: (offset) => view?.rectAt(offset),
    replace(range, content, { pending } = {}) {
      insert(content, { at: range, resolve: pending, reason: 'item-press' });
    },
    subscribe: (listener) => join(listeners, listener),
    composing: () => composing,
    submit: () => submit(),
  };

  return {
    id,
    editor,
    getValue: () => committed,
    setValue,
    getText: (codec: TokenCodec = codecOf(options())) => toText(committed, codec),
    getLabel: () => toLabel(committed),
    insert,
    updateToken,
    removeToken: (tokenId: string, cause?: Cause) => removeToken(tokenId, cause),
    undo: (event?: Event) => step('undo', event),
    redo: (event?: Event) => step('redo', event),
    canUndo: history.canUndo,
    canRedo: history.canRedo,
    clear: (cause: Cause = {}) => setValue([], cause),
    focus,

    internal: {
      options,
      describe,
      say,
      commit,
      submit,
      seal: history.seal,
      codec: () => codecOf(options()),
      latest: () => committed,
      editable: () => !isLocked(store.get()),
      canSubmit: () => !!(options().onSubmit ?? form()),
      text: () => toText(committed, codecOf(options())),
      composing: () => composing,

      /** The parts of tokens are told apart by them. */
      keyOf: (tokenId: string) => tokenId,

      show,
      setView(next: TokenView | undefined) {
        view = next;
        show();
      },
      setCustom: (custom: boolean) => store.set({ custom }),
      countHosts: () => store.set({ hosts: store.get().hosts + 1 }),
      hosts: () => view?.hosts() ?? NO_HOSTS,

      /** Where the person is, or was before they left the field. */
      selection: () => selection && clamp(selection),
      setSelection(next: TextRange) {
        selection = next;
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
          selection: caret(range.start + word.inserted.length),
        };
      },

      reset() {
        const { value, defaultValue } = options();
        if (keepsValueOnReset(value, defaultValue)) return;
        commit(store.get().initial, { reason: 'reset', selection: caret(0) });
      },
      restore: (text: string) => setValue(text, { reason: 'restore' }),
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };
}

const toSegments = (content: NewToken | Segments): Segments =>
  isList(content) ? content : [content];

const isList = (content: NewToken | Segments): content is Segments => Array.isArray(content);

function offsetOf(value: TokenInputValue, tokenId: string) {
  let offset = 0;
  for (const segment of value) {
    if (isToken(segment) && segment.id === tokenId) return offset;
    offset += isToken(segment) ? 1 : segment.length;
  }
  return undefined;
}

/** Speaks all that happens in one turn as one message: a second one would cut the first short. */
function createSpeech(element: () => HTMLElement | undefined) {
  const messages: string[] = [];
  return (message: string) => {
    if (messages.push(message) > 1) return;
    queueMicrotask(() =>
      announce(messages.splice(0).join('. '), { doc: element()?.ownerDocument }),
    );
  };
}
