/**
 * Renames in place: a shown text turns into a field, which saves when it's left and puts the old text
 * back on Escape.
 *
 * One editor serves a whole list, whose texts have an id each.
 */
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { isComposing } from '#weftkit/core/foundation/kernel/events.ts';
import { storeKey } from '#weftkit/core/foundation/kernel/store-key.ts';
import { activeElement, hasNoFocus } from '#weftkit/core/foundation/platform/composed.ts';
import type { TextField } from '#weftkit/core/foundation/text/caret.ts';

type InlineEditOptions<State> = {
  /** The state key of the id whose text is edited. */
  readonly key: keyof State & string;
  readonly value: (id: string) => string;
  /** Tells whether the text was saved. */
  readonly commit: (id: string, text: string, details: GivenDetails) => boolean;
  readonly disabled?: (id: string) => boolean;
};

type StartDetails = Partial<GivenDetails> & {
  /** What was typed to begin with, in place of the text that is there. */
  readonly text?: string;
};

export function createInlineEdit<State extends object>(
  { store }: Pick<PrimitiveContext<never, State>, 'store'>,
  options: InlineEditOptions<State>,
) {
  const edited = storeKey<string, State>(store, options.key);
  let input: TextField | undefined;
  let before: Element | null = null;
  let around: HTMLElement | null = null;
  let first = { text: '', typed: false };

  const isDisabled = (id: string) => options.disabled?.(id) ?? false;

  function start(id: string, { text }: StartDetails = {}) {
    if (isDisabled(id) || edited.get() === id) return false;
    // What was typed elsewhere isn't lost, unless its owner refuses it.
    if (edited.get() !== null && !end('focus-out')) return false;
    before = activeElement();
    first = { text: text ?? options.value(id), typed: text !== undefined };
    edited.set(id);
    return true;
  }

  function end(reason = 'imperative', event?: Event) {
    const id = edited.get();
    if (id === null) return false;
    const text = input?.value ?? first.text;
    const leaves = reason === 'focus-out';
    // Somebody else may have renamed it meanwhile, and that stays unless the person wrote something.
    const isOwn = first.typed || text !== first.text;
    if (isOwn && text !== options.value(id) && !options.commit(id, text, { reason, event })) {
      if (!leaves) input?.focus();
      return false;
    }
    stop(!leaves);
    return true;
  }

  function stop(restores: boolean) {
    edited.set(null);
    if (restores) queueMicrotask(restoreFocus);
  }

  /** Once the field has gone, and only if nothing else took the focus with it. */
  function restoreFocus() {
    const target = [before, around].find((element) => element?.isConnected);
    if (hasNoFocus() && target instanceof HTMLElement) target.focus({ preventScroll: true });
  }

  return {
    editing: edited.of,
    start,
    end,
    cancel() {
      if (edited.get() !== null) stop(true);
    },

    /** For the shown text. Tells whether editing began. */
    keydown(event: KeyboardEvent, id: string) {
      const { key, altKey, ctrlKey, metaKey, repeat } = event;
      if (event.defaultPrevented || edited.get() !== null || ctrlKey || metaKey || altKey) {
        return false;
      }
      // Input methods begin with a key that has no letter yet.
      const types = [...key].length === 1 && key !== ' ' && !isComposing(event);
      const wanted = key === 'Enter' || key === 'F2' || types;
      // The key that ended one edit would begin the next while it is held.
      if (!wanted || repeat) return false;
      const started = types
        ? start(id, { reason: 'type', event, text: key })
        : start(id, { reason: 'edit-key', event });
      // Else its letter would come into the field once more.
      if (started) event.preventDefault();
      return started;
    },
    dblclick: (event: MouseEvent, id: string) => start(id, { reason: 'double-click', event }),

    bindInput(element: TextField) {
      input = element;
      around = element.parentElement?.closest<HTMLElement>('[tabindex]') ?? null;
      element.value = first.text;
      element.focus();
      if (first.typed) element.setSelectionRange(first.text.length, first.text.length);
      else element.select();
      return () => {
        if (input === element) input = undefined;
      };
    },
    inputKeydown(event: KeyboardEvent) {
      if (isComposing(event)) return;
      const { key, shiftKey } = event;
      const breaksLine = shiftKey && input instanceof HTMLTextAreaElement;
      if (key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        stop(true);
      } else if (key === 'Tab' || (key === 'Enter' && !breaksLine)) {
        event.preventDefault();
        if (!event.repeat) end(key === 'Tab' ? 'tab-key' : 'enter-key', event);
      }
    },
  };
}
