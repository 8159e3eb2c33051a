/** How the focus comes into a popup that opens. */
import { moveFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import type { Opener } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

const WRITTEN = new Set(['text', 'search', 'url', 'tel', 'email', 'password']);

export const holdsFocus = (popup: HTMLElement) =>
  composedContains(popup, activeElement(popup.ownerDocument));

/** What takes the focus, by what opened the popup; `find` names the usual place. */
export function entryOf(
  opener: Opener,
  popup: HTMLElement,
  focusOnMount: boolean,
  find: (() => HTMLElement | undefined) | undefined,
) {
  if (opener === 'hover' || (opener === 'initial' && !focusOnMount)) return undefined;
  // A field would bring up the keyboard, which covers half of what just opened.
  return opener === 'touch' ? popup : find?.();
}

export function enterFocus(popup: HTMLElement, target: HTMLElement, isOpen: () => boolean) {
  moveFocus(target);
  if (isOpen() && activeElement(popup.ownerDocument) !== target && !holdsFocus(popup)) {
    moveFocus(popup);
  } else if (target instanceof HTMLInputElement && WRITTEN.has(target.type)) {
    // What is there is mostly written anew. A list that is open shows what it stands for.
    if (target.value && target.ariaExpanded !== 'true') target.select();
  }
}
