/**
 * Labels for controls that the platform can't label by itself, such as a checkbox made of a `div`.
 *
 * Such a control is named by all its labels together, and a press on one of them reaches it. What the
 * platform connects is left to it.
 */
import { activateControl, findControl } from '#weftkit/core/foundation/forms/control.ts';
import { isDisabledElement } from '#weftkit/core/foundation/forms/disabled.ts';
import { documentOrder } from '#weftkit/core/foundation/kernel/order.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

const INTERACTIVE = 'a[href], button, input, select, textarea';

/** What decides which control a label has, and whether the label names it. */
const DECIDING = { attributeFilter: ['for', 'id', 'role', 'type', 'aria-hidden', 'aria-label'] };

/** A control's labels, and the `aria-labelledby` that they made. */
type Naming = { readonly labels: Set<HTMLElement>; written: string | undefined };

const namings = new WeakMap<HTMLElement, Naming>();

/** Labels whose control may still come into the page, or leave it. */
const seeking = new Set<() => void>();

const watchTree = createShared((root: Node) => {
  const observer = new MutationObserver(() => {
    for (const seek of seeking) seek();
  });
  observer.observe(root, { subtree: true, childList: true });
  return () => observer.disconnect();
});

/** The control that the label has to look after itself. */
export function ownControl(label: HTMLElement): HTMLElement | undefined {
  const native = nativeControl(label);
  const id = label.getAttribute('for');
  if (id === null) return native ? undefined : findControl(label);
  const root = label.getRootNode() as Document | ShadowRoot;
  const target = root.getElementById(id);
  return target && target !== native ? findControl(target) : undefined;
}

/** Passes a click on to the label's control. */
export function pressLabel(label: HTMLElement, event: MouseEvent) {
  const control = ownControl(label);
  if (control && !isDisabledElement(control) && !isForOther(label, control, event)) {
    activateControl(control, event);
  }
}

/** Keeps quick presses on a label from selecting its text. */
export function keepUnselected(label: HTMLElement, event: MouseEvent) {
  if (event.detail > 1 && !isForOther(label, ownControl(label), event)) event.preventDefault();
}

/** Names the label's control, whichever it is, as long as both are there. */
export function bindLabel(label: HTMLElement) {
  let control: HTMLElement | undefined;
  let unwatch: (() => void) | undefined;
  let bound = true;
  const changes = new MutationObserver(() => update());
  changes.observe(label, DECIDING);

  const update = () => {
    if (!bound) return;
    const found = ownControl(label);
    if (found !== control) {
      if (control) removeLabel(control, label);
      changes.disconnect();
      changes.observe(label, DECIDING);
      if (found) changes.observe(found, DECIDING);
      control = found;
    }
    if (found) addLabel(found, label);
    // A native label around its control needs nobody to look for one.
    if (label.hasAttribute('for') || !nativeControl(label)) {
      seeking.add(seek);
      unwatch ??= watchTree(label.getRootNode());
    } else {
      stopSeeking();
    }
  };
  const seek = () => {
    if (!control?.isConnected) update();
  };
  const stopSeeking = () => {
    seeking.delete(seek);
    unwatch?.();
    unwatch = undefined;
  };
  queueMicrotask(update);

  return () => {
    bound = false;
    changes.disconnect();
    stopSeeking();
    if (control) removeLabel(control, label);
  };
}

function addLabel(control: HTMLElement, label: HTMLElement) {
  const naming = namings.get(control) ?? { labels: new Set(), written: undefined };
  namings.set(control, naming);
  naming.labels.add(label);
  writeName(control, naming);
}

function removeLabel(control: HTMLElement, label: HTMLElement) {
  const naming = namings.get(control);
  if (!naming?.labels.delete(label)) return;
  writeName(control, naming);
}

/** What an author wrote names the control, whatever its labels say. */
function writeName(control: HTMLElement, naming: Naming) {
  const current = control.getAttribute('aria-labelledby');
  if (current && current !== naming.written) return;
  const ids = Array.from(naming.labels)
    .toSorted(documentOrder)
    .map(({ id }) => id);
  naming.written = control.hasAttribute('aria-label') ? undefined : ids.join(' ') || undefined;
  if (!naming.written) control.removeAttribute('aria-labelledby');
  else if (naming.written !== current) control.setAttribute('aria-labelledby', naming.written);
}

const nativeControl = (label: HTMLElement) =>
  label instanceof HTMLLabelElement ? label.control : null;

/** Whether a press on the label means the control itself, or something else that can be pressed. */
function isForOther(label: HTMLElement, control: HTMLElement | undefined, { target }: MouseEvent) {
  if (!(target instanceof Element)) return false;
  const interactive = target.closest(INTERACTIVE);
  return !!control?.contains(target) || (!!interactive && label.contains(interactive));
}
