/** Native labels, also for controls that they can't name by themselves. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';

const LABELABLE = new Set(['button', 'input', 'select', 'textarea', 'meter', 'output', 'progress']);

export const isLabelable = (element: Element) => LABELABLE.has(element.localName);

/** The id of the control in a field. */
export const fieldControlId = (fieldId: string) => `${fieldId}-control`;

/** The native labels of an element, in the order of the document. */
export function labelsOf(element: Element): HTMLLabelElement[] {
  const { labels } = element as Partial<HTMLInputElement>;
  // Of a form, it may be a field with that name.
  return labels instanceof NodeList ? Array.from(labels) : [];
}

/**
 * Names an element by labels that the platform wouldn't connect to it. What an author wrote stays.
 * The labels are sought again whenever the focus comes into `watch`.
 */
export function labelledBy(
  element: Element,
  findLabels: () => readonly Element[],
  watch: HTMLElement = element as HTMLElement,
) {
  let written: string | undefined;
  let stopped = false;
  const update = () => {
    const current = element.getAttribute('aria-labelledby');
    if (stopped || element.hasAttribute('aria-label') || (current && current !== written)) return;
    const ids = findLabels().map(labelId).join(' ');
    if (ids && ids !== current) element.setAttribute('aria-labelledby', ids);
    if (!ids && written) element.removeAttribute('aria-labelledby');
    written = ids || undefined;
  };
  queueMicrotask(update);
  const leave = on(watch, 'focusin', update);
  return () => {
    stopped = true;
    leave();
  };
}

/** The id of a label, which gets one if it has none. */
export function labelId(label: Element): string {
  label.id ||= `weftkit-label-${++pageWide('weftkit.label-ids@1', () => ({ count: 0 })).count}`;
  return label.id;
}
