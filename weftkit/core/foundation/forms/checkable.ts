/** What checkboxes, switches and radios share: their keys, and the mark that comes and goes. */
import { submitImplicitly } from '#weftkit/core/foundation/forms/submit.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { animateIn, animateOut } from '#weftkit/core/foundation/motion/transitions.ts';

/** Native buttons turn Space into a click by themselves. */
const isNativeButton = (element: Element) => element.localName === 'button';

/** Takes Enter, which submits the form and never checks, and Space. Tells whether it was one of them. */
export function checkableKeydown(
  event: KeyboardEvent,
  element: HTMLElement,
  form: () => HTMLFormElement | null | undefined,
) {
  if (event.key === ' ') {
    // The page would scroll.
    if (!isNativeButton(element)) event.preventDefault();
    return true;
  }
  if (event.key !== 'Enter') return false;
  event.preventDefault();
  submitImplicitly(form());
  return true;
}

/** Whether a key that comes up presses an element that is no button. */
export const isSpacePress = (event: KeyboardEvent, element: HTMLElement) =>
  event.key === ' ' && !isNativeButton(element);

/** Tells whether the state's key was ever changed since now. */
export function watchFirstChange<Key extends string>(
  store: PrimitiveStore<Record<Key, unknown>>,
  key: Key,
) {
  const first = store.get()[key];
  let changed = false;
  const leave = store.subscribe(() => {
    if (store.get()[key] === first) return;
    changed = true;
    leave();
  });
  return () => changed;
}

type Mark = {
  shown(): boolean;
  /** Whether anything changed since the control was made: what was there from the start just shows. */
  hasChanged(): boolean;
  /** Whether the mark stays to show its exit. */
  leaves(): boolean;
  /** What the styles animate by. The element gets it at once, before anybody renders it. */
  attrs(): Attributes;
  left(): void;
  subscribe(listener: () => void): () => void;
};

/** Lets a mark enter and leave with what it marks. */
export function bindMark(element: HTMLElement, mark: Mark) {
  let shown = mark.shown();
  let stop = shown && mark.hasChanged() ? animateIn(element) : undefined;
  const leave = mark.subscribe(() => {
    for (const [name, value] of Object.entries(mark.attrs())) {
      element.toggleAttribute(name, value !== undefined);
    }
    if (mark.shown() === shown) return;
    shown = !shown;
    stop?.();
    if (shown) stop = animateIn(element);
    else stop = mark.leaves() ? animateOut(element, mark.left) : undefined;
  });
  return () => {
    leave();
    stop?.();
  };
}
