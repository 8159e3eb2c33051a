/** The operations of a token input. */
import type { NewToken, Token } from '#common/texts/token.ts';
import {
  isToken,
  replaceRange,
  type Segments,
  sliceValue,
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
import type { TokenHost } from '#weftkit/core/components/token-input/token-input-view.ts';
import { createSpeech } from '#weftkit/core/components/token-input/token-speech.ts';
import { caretAt, createTokenText } from '#weftkit/core/components/token-input/token-text.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { EditorAdapter, TextRange } from '#weftkit/core/foundation/text/editor-adapter.ts';

export type TokenInputApi = ReturnType<typeof createTokenInputApi>;

type Cause = { readonly reason?: string | undefined; readonly event?: Event | undefined };

/** A token, a text or a value. */
type TokenInputContent = string | NewToken | Segments;

/**
 * One array for all calls, so that a comparison by identity sees no change while there is no view.
 */
const NO_HOSTS: readonly TokenHost[] = [];

/**
 * Builds the public operations and, under `internal`, what the element's bindings need. Operations
 * that change the value work out the next one from `latest()` and hand it to `commit`, whose
 * result tells whether it was taken. Undo and redo go through `text.step` instead.
 */
export function createTokenInputApi(context: PrimitiveContext<TokenInputOptions, TokenInputState>) {
  const { id, store, options } = context;
  // Looked up at each call, as the operations can be called while no element is there.
  const element = () => context.element('editor');
  const say = createSpeech(element);
  const describe = (token: Token) => describeToken(options(), token);
  const named = (token: Token) => `${describe(token)} ${token.label}`;
  const text = createTokenText(context, (removed) => {
    for (const token of removed) say(`Removed ${named(token)}`);
  });
  const { commit, history, latest } = text;

  // Without a selection, the caret falls back to the end of the value. A given range is used as it
  // is.
  const place = (at: TextRange | 'caret' | 'end') => {
    if (typeof at === 'object') return at;
    return (at === 'caret' && text.selection()) || caretAt(valueLength(latest()));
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
      // Empty at the end of the text, which counts as no blank, so one is added there as well.
      const next = text.latestText().charAt(range.end);
      given = [
        resolve ? { ...single, status: 'pending' } : single,
        ...(/\s/.test(next) ? [] : [' ']),
      ];
    }
    const value = replaceRange(latest(), range, given);
    // Measured on what is inserted, not on the range it replaces. A token put at 3 with its blank
    // ends at 5. Where a blank follows already, the caret stops at 4, before it.
    const end = range.start + valueLength(toValue(given));
    // A refused change is neither spoken nor waited for.
    if (!commit(value, { reason, event, selection: caretAt(end) })) return false;

    // Read back from the stored value, because the later update or removal needs the id that the
    // token has there.
    const written = tokensOf(sliceValue(latest(), range.start, end));
    for (const token of written) say(`Inserted ${named(token)}`);
    const [inserted] = written;
    if (!inserted) return true;
    // The patch comes after the cleared status, so it may set a status of its own. Only the first
    // token written is settled, by its id, wherever it has moved meanwhile.
    resolve?.then(
      (patch) => updateToken(inserted.id, { status: undefined, ...(patch as Partial<Token>) }),
      () => {
        say(`Couldn't add ${inserted.label}`);
        // Unrecorded, so the token also leaves the history and undo can't bring back one that
        // failed.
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
    // Comes before the token is looked for: one that was deleted meanwhile is still brought up to
    // date in the history, though the result is then false.
    history.map((entry) => ({ ...entry, value: update(entry.value) }));
    const token = tokensOf(latest()).find((known) => known.id === tokenId);
    if (!token) return false;
    const changed = commit(update(latest()), { reason: 'imperative', record: false });
    // `token` was read before the commit and still has its old status, so "ready" is said only
    // when pending ends.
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
    // A recorded removal leaves the older entries alone, so that undo brings the token back.
    if (!record) history.map((entry) => ({ ...entry, value: without(entry.value) }));
    const at = offsetOf(latest(), tokenId);
    if (at === undefined) return false;
    // Offsets behind the token move up by the one it took. With the token at 4, 7 becomes 6 and 5
    // becomes 4, while 4 stays.
    const follow = (offset: number) => (offset > at ? offset - 1 : offset);
    // Taken before the commit, since its offsets must be those of the value that still has the
    // token.
    const selection = text.selection();
    return commit(without(latest()), {
      reason,
      event,
      record,
      selection: selection && { start: follow(selection.start), end: follow(selection.end) },
    });
  }

  /** A text is read as the codec writes it. */
  function setValue(given: string | Segments, { reason = 'imperative', event }: Cause = {}) {
    const value = toValue(typeof given === 'string' ? codecOf(options()).parse(given) : given);
    return commit(value, { reason, event, selection: caretAt(valueLength(value)) });
  }

  const form = () => {
    const { form: formId } = options();
    const shown = element();
    if (!formId) return shown?.closest('form');
    // An id holds only within its own tree, so inside a shadow root the form is sought there and
    // not in the document.
    const root = shown?.getRootNode() as Document | ShadowRoot | undefined;
    const found = root?.getElementById(formId);
    return found instanceof HTMLFormElement ? found : undefined;
  };
  const submit = (event?: Event) => {
    const { onSubmit } = options();
    // The handler takes the place of the form: with both, the form isn't submitted.
    // `requestSubmit` validates and fires the submit event, as a press on a button would.
    if (onSubmit) onSubmit(latest(), { event });
    else form()?.requestSubmit();
  };

  /** Leads back to where the person was, unless told to go to one of the ends. */
  const focus = ({ at }: { readonly at?: 'start' | 'end' } = {}) => {
    const range = at === 'start' ? caretAt(0) : place(at ?? 'caret');
    // Comes before the focus, whose handler puts the caret at the stored selection. Scrolling is
    // prevented because that handler reveals the caret itself.
    text.aim(range);
    element()?.focus({ preventScroll: true });
    // The element may have refused the focus, and then the selection is left where it is.
    if (text.focused()) text.view()?.select(range);
  };

  const editor: EditorAdapter = {
    get element() {
      return element();
    },
    tokens: true,
    textBefore(length) {
      const end = text.activeSelection()?.end;
      if (end === undefined) return undefined;
      // Near the start there is less text than asked for: with the caret at 10, a length of 4
      // gives the text from 6, but with the caret at 2 it begins at 0.
      const offset = Math.max(0, end - length);
      return { text: text.latestText().slice(offset, end), offset };
    },
    selection: text.activeSelection,
    rectAt: (offset) => text.view()?.rectAt(offset),
    // What is pending becomes `resolve`, so a single token shows as pending until it settles.
    replace(range, content, { pending } = {}) {
      insert(content, { at: range, resolve: pending, reason: 'item-press' });
    },
    subscribe: text.subscribe,
    composing: text.composing,
    submit: () => submit(),
  };

  return {
    id,
    editor,
    getValue: latest,
    setValue,
    // The default is worked out at each call, so changed options count at once.
    getText: (codec: TokenCodec = codecOf(options())) => toText(latest(), codec),
    getLabel: () => toLabel(latest()),
    insert,
    updateToken,
    removeToken: (tokenId: string, cause?: Cause) => removeToken(tokenId, cause),
    undo: (event?: Event) => text.step('undo', event),
    redo: (event?: Event) => text.step('redo', event),
    canUndo: history.canUndo,
    canRedo: history.canRedo,
    clear: (cause: Cause = {}) => setValue([], cause),
    focus,

    internal: {
      ...text,
      options,
      describe,
      say,
      submit,
      codec: () => codecOf(options()),
      editable: () => !isLocked(store.get()),
      // Lets a key handler leave the key to the browser where there is neither a handler nor a
      // form to submit to.
      canSubmit: () => !!(options().onSubmit ?? form()),
      text: () => toText(latest(), codecOf(options())),
      /** The parts of tokens are told apart by them. */
      keyOf: (tokenId: string) => tokenId,
      setCustom: (custom: boolean) => store.set({ custom }),
      // Grows by one with each call. The hosts themselves come from `hosts()`.
      countHosts: () => store.set({ hosts: store.get().hosts + 1 }),
      hosts: () => text.view()?.hosts() ?? NO_HOSTS,

      reset() {
        const { value, defaultValue } = options();
        // Where the options keep the value, a reset of the form changes nothing. Otherwise the
        // initial value returns, with the caret at its start.
        if (keepsValueOnReset(value, defaultValue)) return;
        commit(store.get().initial, { reason: 'reset', selection: caretAt(0) });
      },
      restore: (text: string) => setValue(text, { reason: 'restore' }),
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };
}

const toSegments = (content: NewToken | Segments): Segments =>
  isList(content) ? content : [content];

/**
 * `Array.isArray` alone doesn't narrow a readonly array out of the union, so the guard says it.
 */
const isList = (content: NewToken | Segments): content is Segments => Array.isArray(content);

/**
 * Texts count their length and tokens one: after "Hi " a token is at 3. A token at the very start
 * gives 0, so callers must compare with undefined instead of testing for truth.
 */
function offsetOf(value: TokenInputValue, tokenId: string) {
  let offset = 0;
  for (const segment of value) {
    if (isToken(segment) && segment.id === tokenId) return offset;
    offset += isToken(segment) ? 1 : segment.length;
  }
  return undefined;
}
