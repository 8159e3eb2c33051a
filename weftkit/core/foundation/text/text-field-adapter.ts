/*
 * Turns a plain text field into an editor that tells each edit as one replaced range with its new
 * text. `previous` holds the text last told; `textDiff` compares the field with it, and
 * `takeChange` then moves it on. Edits by `replace` come back through the same input listener as
 * typing, and `writing` tells the two apart. While an input method is at work, `composing` holds
 * the edits back until its word stands. The first subscriber attaches the DOM listeners for all,
 * and the last to leave releases them.
 */
import { on, trusted } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { createCaretRects, type TextField } from '#weftkit/core/foundation/text/caret.ts';
import type {
  EditorAdapter,
  EditorChange,
  EditorItem,
  TextRange,
} from '#weftkit/core/foundation/text/editor-adapter.ts';
import { insertText } from '#weftkit/core/foundation/text/insert-text.ts';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

/** Makes an editor of a plain text field. It listens only while somebody subscribes. */
export function textFieldAdapter(field: TextField) {
  const listeners = new Set<(change: EditorChange) => void>();
  let unlisten: (() => void) | undefined;
  let previous = field.value;
  let composing = false;
  let writing = false;
  // The selection last told, as "start:end". Blur empties it, so that coming back to the same
  // caret is told again.
  let selected = '';

  const tell = (change: EditorChange) => {
    for (const listener of listeners) listener(change);
  };
  const takeChange = () => {
    const change = textDiff(previous, field.value);
    previous = field.value;
    return change;
  };

  function checkSelection() {
    const key = `${field.selectionStart}:${field.selectionEnd}`;
    if (key === selected) return;
    selected = key;
    tell({ type: 'selection' });
  }

  function hearInput(event: Event) {
    // Decided at once: the callback may run from a timer, when `replace` has already cleared
    // `writing`.
    const user = !writing && trusted(event);
    whenHeard(field, event, () => {
      // An input event outside a composition ends one whose end was never heard, which would
      // otherwise mute the editor.
      if (!(event as InputEvent).isComposing) composing = false;
      if (composing) return;
      tell({ type: 'input', ...takeChange(), user });
      checkSelection();
    });
  }

  const listen = () =>
    joinReleases([
      on(field, 'beforeinput', () => {
        // Takes in what the page has set by script since, so that the diff holds this edit alone.
        // During a composition the text from its start must stay, or the word would be told in
        // pieces.
        if (!composing) previous = field.value;
      }),
      on(field, 'input', hearInput),
      on(field, 'compositionstart', () => {
        composing = true;
        previous = field.value;
        tell({ type: 'compositionstart' });
      }),
      on(field, 'compositionend', () => {
        composing = false;
        // Diffed before anybody is told: a listener that calls `replace` on hearing the end would
        // move `previous` on, and the word would be lost.
        const change = takeChange();
        tell({ type: 'compositionend' });
        const { range, inserted } = change;
        // A composition that was given up leaves an empty range and no text, and isn't told as
        // input.
        if (inserted || range.end > range.start) tell({ type: 'input', ...change, user: true });
      }),
      on(field, 'blur', () => {
        composing = false;
        selected = '';
        tell({ type: 'selection' });
      }),
      ...(['selectionchange', 'keyup', 'pointerup', 'focus'] as const).map((type) =>
        on(field, type, checkSelection),
      ),
    ]);

  const selection = (): TextRange | undefined => {
    const { selectionStart: start, selectionEnd: end } = field;
    // Some input types, such as `email`, have null for their selection, and count as having none.
    return field.matches(':focus') && start !== null && end !== null ? { start, end } : undefined;
  };

  return {
    element: field,
    selection,
    textBefore(length: number) {
      const caret = selection()?.end;
      if (caret === undefined) return undefined;
      // With the caret at 2, a length of 1 gives offset 1, and a length of 5 stops at 0.
      const offset = Math.max(0, caret - length);
      return { text: field.value.slice(offset, caret), offset };
    },
    rectAt: createCaretRects(field),
    replace(range: TextRange, content: string | EditorItem) {
      writing = true;
      try {
        insertText(field, range, typeof content === 'string' ? content : content.label);
      } finally {
        writing = false;
      }
      // Needed when nobody subscribes, as no listener has moved it on then.
      previous = field.value;
    },
    subscribe(listener: (change: EditorChange) => void) {
      const leave = join(listeners, listener);
      unlisten ??= listen();
      return () => {
        leave();
        if (listeners.size) return;
        unlisten?.();
        unlisten = undefined;
      };
    },
    composing: () => composing,
    submit: () => field.form?.requestSubmit(),
  } satisfies EditorAdapter;
}

/**
 * Runs `read` once everybody between the field and the window has heard the event: the page's own
 * handlers may still put another text into the field.
 */
function whenHeard(field: TextField, event: Event, read: () => void) {
  const { ownerDocument: doc } = field;
  const { defaultView: view } = doc;
  // An event that isn't composed ends at its shadow root, so waiting for it at the window would be
  // in vain.
  const reachesWindow =
    event.bubbles && field.isConnected && (event.composed || field.getRootNode() === doc);
  if (!view || !reachesWindow) {
    read();
    return;
  }
  const once = () => {
    // The window and the timer race. Whichever comes first calls off the other, so `read` runs
    // once.
    clearTimeout(timer);
    release();
    read();
  };
  const release = on(view, 'input', (heard) => {
    if (heard === event) once();
  });
  // Somebody on the way may keep the event from the window.
  const timer = setTimeout(once);
}
