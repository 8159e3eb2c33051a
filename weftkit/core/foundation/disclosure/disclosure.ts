/** What opens and closes something else in the page, whatever element it is. */
import { clickByKey } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

// Longer than an owner takes to hand a value back, and shorter than a person takes to ask again.
const PENDING_MS = 100;

/**
 * Carries the reason of a request past an owner who holds the value: what changes right after it was
 * asked for, changes for that reason.
 */
export function createPendingReason(none: string) {
  let reason = none;
  let since = 0;
  return {
    set(next: string) {
      reason = next;
      since = performance.now();
    },
    take() {
      const taken = performance.now() - since < PENDING_MS ? reason : none;
      reason = none;
      return taken;
    },
  };
}

/** Lets an element that is no button be found and reached like one. */
export function prepareTrigger(trigger: HTMLElement) {
  if (trigger.localName === 'button') return;
  trigger.role ??= 'button';
  if (!trigger.matches('a[href]') && !trigger.hasAttribute('tabindex')) trigger.tabIndex = 0;
}

/** Focuses the trigger first: some browsers leave the focus elsewhere when a button is pressed. */
export function focusTrigger(trigger: HTMLElement) {
  if (activeElement(trigger.ownerDocument) !== trigger) trigger.focus({ preventScroll: true });
}

/** Presses the trigger by the keys that the browser itself doesn't turn into a click. */
export function triggerKeydown(event: KeyboardEvent, trigger: HTMLElement) {
  if (trigger.localName === 'button' || event.target !== trigger) return;
  const isLink = trigger.matches('a[href]');
  if (isLink && trigger.role !== 'button') return;
  if (event.key !== ' ' && (isLink || event.key !== 'Enter')) return;
  event.preventDefault();
  clickByKey(event, trigger);
}
