/**
 * The text that a person writes while an agent works the page.
 *
 * What the agent opens doesn't take the focus, and doesn't hold the field inert: the letters would be lost,
 * and a blank would press whatever got them. It lasts until the person leaves the field themselves, since
 * what an agent opened may still be there, or only be on its way.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { isTypingIn } from '#weftkit/core/foundation/kernel/typing.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import {
  type Caret,
  caretIn,
  putCaret,
  usable,
} from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';

const EDITING = /^([acvxyz]|Arrow\w+|Backspace|Delete|End|Home|Enter)$/i;

let working = 0;
let kept: { readonly field: HTMLElement; readonly release: () => void } | undefined;
let stop: (() => void) | undefined;
/** The person did what may lead elsewhere, such as a press or a shortcut. */
let isLeaving = false;
let caret: Caret | undefined;

/** Keeps it while an agent works. Gives the end. */
export function keepWriting(): () => void {
  working++;
  if (!stop) isLeaving = false;
  stop ??= listen();
  keep(activeElement());
  return () => {
    working--;
    end();
  };
}

/** Whether what opens now has to leave the focus where it is. */
export const isWriting = () =>
  kept !== undefined && !isLeaving && activeElement() === kept.field && usable(kept.field);

function keep(element: Element | null | undefined) {
  if (!(element instanceof HTMLElement) || element === kept?.field || !isTypingIn(element)) return;
  kept?.release();
  kept = { field: element, release: bindPersistentLayer(element) };
}

function end() {
  if (working || kept) return;
  stop?.();
  stop = undefined;
}

function listen() {
  const capture = { capture: true };
  return joinReleases([
    on(
      document,
      'pointerdown',
      ({ isTrusted, target }) => {
        if (isTrusted) isLeaving = !kept?.field.contains(target as Node);
      },
      capture,
    ),
    on(
      document,
      'keydown',
      (event) => {
        if (event.isTrusted) isLeaving = leads(event);
      },
      capture,
    ),
    on(
      document,
      'focusout',
      ({ target }) => {
        // Once something else has the focus, nobody knows any more where it was.
        if (kept && target === kept.field) caret = caretIn(kept.field);
      },
      capture,
    ),
    on(
      document,
      'focusin',
      () => {
        const focused = activeElement();
        if (!kept || focused === kept.field) {
          if (working) keep(focused);
          return;
        }
        const { field, release } = kept;
        if (!isLeaving && usable(field)) {
          restoreFocus(field);
          if (caret) putCaret(caret);
          return;
        }
        kept = undefined;
        release();
        if (working) keep(focused);
        end();
      },
      capture,
    ),
  ]);
}

/** Letters don't, nor what edits a text. Once the agent is done, Enter may lead on, as from a search. */
function leads(event: KeyboardEvent) {
  const { key, ctrlKey, metaKey, altKey } = event;
  if (key === 'Tab' || /^F\d+$/.test(key)) return true;
  if (key === 'Enter' && !working) return true;
  const isCommand = (ctrlKey || metaKey || altKey) && !event.getModifierState('AltGraph');
  return isCommand && !EDITING.test(key);
}
