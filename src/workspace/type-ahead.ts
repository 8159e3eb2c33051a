/**
 * Whoever goes somewhere to write may begin before the place is there. What they type until then is for its
 * readers alone, and mustn't come into a composer that is still open.
 */
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

export const COMPOSER = '[data-slot="composer"] :is([contenteditable="true"], textarea)';

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>;

const isPlain = ({ ctrlKey, metaKey, altKey }: Key) => !ctrlKey && !metaKey && !altKey;

/** Whether a key writes something that isn't empty. */
export const isLetter = (event: Key) =>
  [...event.key].length === 1 && event.key !== ' ' && isPlain(event);

const inComposer = (target: EventTarget | null): target is HTMLElement =>
  target instanceof HTMLElement && target.closest(COMPOSER) !== null;

/** A dialog that fades still has the focus in its field. */
const takesKeys = (target: EventTarget | null) =>
  target instanceof Element && target.closest(EDITABLE) && !target.closest('[data-closed]');

let stopLast = () => {};

/**
 * Gathers what is typed from now on, and gives the end, which tells it. Whoever presses a composer
 * meanwhile writes there.
 * @param isAwaited false once the person has gone elsewhere
 */
export function typeAhead(isAwaited = () => true): () => string {
  let words = '';

  function gather(event: KeyboardEvent) {
    if (event.defaultPrevented || !isAwaited() || takesKeys(event.target)) return;
    if (isLetter(event)) words += event.key;
    // Before the first letter, these press what has the focus.
    else if (!words || !isPlain(event)) return;
    else if (event.key === ' ') words += ' ';
    else if (event.key === 'Enter') words += '\n';
    else if (event.key === 'Backspace') words = [...words].slice(0, -1).join('');
    else return;
    event.preventDefault();
  }
  // What closes gives the focus back to where the person was writing.
  const keepOut = (target: EventTarget | null) => {
    if (isAwaited() && inComposer(target)) target.blur();
  };

  stopLast();
  keepOut(activeElement());
  const release = joinReleases([
    on(window, 'keydown', gather),
    on(document, 'focusin', ({ target }) => keepOut(target)),
    on(
      document,
      'pointerdown',
      ({ target }) => {
        if (inComposer(target)) release();
      },
      { capture: true },
    ),
  ]);
  stopLast = release;
  return () => {
    release();
    const typed = words.replace(/\n+$/, '');
    words = '';
    return typed;
  };
}

/** Whether somebody writes on where they are, though they have asked for another place. */
export const isWriting = () => inComposer(activeElement());

/** Puts what was typed on the way into the composer of a channel or thread, behind what stands there. */
export function writeInto(paneId: string, words: string) {
  if (words) saveDraft(paneId, getDraft(paneId) + words);
}
