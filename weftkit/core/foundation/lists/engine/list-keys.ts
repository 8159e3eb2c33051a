/** The keys that every list answers. */
import { clickByKey } from '#weftkit/core/foundation/kernel/modality.ts';
import type {
  ListboxEngine,
  ListStep,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';
import { isTypeaheadKey } from '#weftkit/core/foundation/text/typeahead.ts';

/** The keys that step, as a slot declares them. */
export const listStepKeys = [
  'ArrowDown',
  'ArrowUp',
  'PageDown',
  'PageUp',
  'ctrl+n',
  'ctrl+p',
] as const;

/** Where a key leads in a list, also while a text field has the focus. */
export function listStep(event: KeyboardEvent, { apple = isApple() } = {}): ListStep | undefined {
  const { key, metaKey, ctrlKey, altKey, shiftKey } = event;
  if (key === 'ArrowDown') return metaKey ? 'last' : 1;
  if (key === 'ArrowUp') return metaKey ? 'first' : -1;
  if (key === 'PageDown') return 10;
  if (key === 'PageUp') return -10;
  if (!apple || !ctrlKey || metaKey || altKey || shiftKey) return undefined;
  if (key === 'n') return 1;
  if (key === 'p') return -1;
}

/** Deals with a key in a list that has the focus while it belongs to a text field. */
export function listKeyDown(
  event: KeyboardEvent,
  list: {
    readonly listbox: ListboxEngine;
    readonly highlighted: string | null;
    choose(key: string, event: Event): void;
    /** Typing goes on in the field. */
    focusInput(): void;
  },
) {
  const { listbox, highlighted } = list;
  const step = fullStep(event);
  if (step !== undefined) {
    event.preventDefault();
    listbox.move(step, event);
  } else if (event.key === 'Enter' || event.key === ' ') {
    event.preventDefault();
    if (highlighted === null) return;
    if (event.key === ' ' || !followLink(listbox.element(highlighted), event)) {
      list.choose(highlighted, event);
    }
  } else if (isTypeaheadKey(event)) {
    list.focusInput();
  }
}

/** Clicks an item that is a link, as the key on it would have. Tells whether it is one. */
export function followLink(element: HTMLElement | undefined, event: Event): boolean {
  if (!element?.matches('a[href]')) return false;
  clickByKey(event, element);
  return true;
}

function fullStep(event: KeyboardEvent) {
  if (event.key === 'Home') return 'first';
  if (event.key === 'End') return 'last';
  return listStep(event);
}
