/** What makes any element behave as a button: its attributes and its keys. */
import { clickByKey } from '#weftkit/core/foundation/kernel/modality.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/** A link is one only with an address. Before an element is bound, it may be anything. */
export type ButtonElement = 'button' | 'link' | 'other' | 'unknown';

export function buttonElement(element: Element): ButtonElement {
  if (element.localName === 'button') return 'button';
  return element.matches('a[href]') ? 'link' : 'other';
}

/** Keeps in the state what a part's element is, where that is no native button. */
export function noteElement(
  store: PrimitiveStore<{ elements: { readonly [key: string]: ButtonElement } }>,
  key: string,
  element: HTMLElement,
) {
  const { elements } = store.get();
  const kind = buttonElement(element);
  if (kind !== (elements[key] ?? 'button')) store.set({ elements: { ...elements, [key]: kind } });
}

export function buttonElementAttrs(
  element: ButtonElement,
  {
    type,
    disabled = false,
    focusable = false,
    tabindex,
  }: {
    readonly type?: string | undefined;
    readonly disabled?: boolean | undefined;
    /** Whether it takes the focus even when disabled. */
    readonly focusable?: boolean | undefined;
    readonly tabindex?: string | undefined;
  },
): Attributes {
  const native = element === 'button' || element === 'unknown';
  const unfocusable = disabled && !focusable;
  const silent = element === 'button' && unfocusable;
  return {
    type: native ? type : undefined,
    disabled: native && unfocusable ? '' : undefined,
    'aria-disabled': disabled && !silent ? 'true' : undefined,
    tabindex: tabindex ?? tabStop(element, unfocusable),
  };
}

/** Enter presses when it goes down, Space when it comes up, as on native buttons. */
export function buttonKeydown(event: KeyboardEvent, element: HTMLElement) {
  if (!isOwnKey(event, element)) return;
  event.preventDefault();
  if (event.key === 'Enter') clickByKey(event, element);
}

export function buttonKeyup(event: KeyboardEvent, element: HTMLElement) {
  if (isOwnKey(event, element) && event.key === ' ') clickByKey(event, element);
}

/** Whether a click on a link is for the browser: another tab or window, or a download. */
export function opensElsewhere(event: MouseEvent, element: Element) {
  if (!(element instanceof HTMLAnchorElement) || !element.href) return false;
  const { metaKey, ctrlKey, shiftKey, altKey, button } = event;
  return (
    metaKey ||
    ctrlKey ||
    shiftKey ||
    altKey ||
    button !== 0 ||
    element.hasAttribute('download') ||
    (element.target !== '' && element.target !== '_self')
  );
}

function tabStop(element: ButtonElement, unfocusable: boolean) {
  if (element === 'button' || element === 'unknown') return undefined;
  if (unfocusable) return '-1';
  return element === 'other' ? '0' : undefined;
}

function isOwnKey(event: KeyboardEvent, element: HTMLElement) {
  return (
    event.target === element &&
    buttonElement(element) === 'other' &&
    (event.key === 'Enter' || event.key === ' ')
  );
}
