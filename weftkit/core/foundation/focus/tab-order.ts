/** Where Tab can go, and in which order, also through shadow roots and slots. */
import { isAfter } from '#weftkit/core/foundation/kernel/order.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';

/** What takes the focus, if anything does. */
export const FOCUSABLE = [
  'a[href]',
  'button',
  'input:not([type="hidden"])',
  'select',
  'textarea',
  'iframe',
  'summary',
  '[contenteditable]:not([contenteditable="false"])',
  '[tabindex]',
].join();

const CANDIDATES = `${FOCUSABLE},area[href],audio[controls],video[controls]`;

/** A stop of Tab, or what lies inside a shadow root or a slot, as one place among others. */
type Entry = { readonly index: number; readonly stops: HTMLElement[] };

export function isTabbable(element: Element): element is HTMLElement {
  return (
    element instanceof HTMLElement &&
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    !composedClosest(element, '[inert]') &&
    !yieldsToChecked(element) &&
    element.checkVisibility({ visibilityProperty: true })
  );
}

/** The stops inside an element, in document order, without those in shadow roots. */
export const tabbables = (root: ParentNode): HTMLElement[] =>
  [...root.querySelectorAll(CANDIDATES)].filter(isTabbable);

/** The stops inside an element, also through shadow roots and slots. */
export function composedTabbables(root: Element): HTMLElement[] {
  const entries: Entry[] = [];
  for (const child of root.children) gather(child, entries);
  return entries.flatMap(({ stops }) => stops);
}

/** The stops that come before all others, since their tab index says so. */
export function positiveTabStops(stops: readonly HTMLElement[], root: Element) {
  const isSlotted = (stop: Element) => root.shadowRoot !== null && root.contains(stop);
  return stops
    .filter((stop) => stop.tabIndex > 0 && !isSlotted(stop))
    .sort((a, b) => a.tabIndex - b.tabIndex);
}

/** Where Tab goes from a node, if `skip` weren't there. */
export function nextTabbable(node: Node, skip?: Node): HTMLElement | undefined {
  return tabbables(node.ownerDocument?.body ?? document.body).find(
    (stop) => isAfter(node, stop) && !stop.contains(node) && !skip?.contains(stop),
  );
}

/** Whether Tab would stop anywhere inside an element. */
export const holdsFocusable = (element: Element, root = element) =>
  [...element.querySelectorAll(FOCUSABLE)].some((inner) => isStopWithin(inner, root));

/** Whether Tab stops at an element inside `root`, which may be inert itself just now. */
export function isStopWithin(element: Element, root: Element) {
  if (!(element instanceof HTMLElement) || element.tabIndex < 0 || element.matches(':disabled')) {
    return false;
  }
  const inert = element.closest('[inert]');
  return !inert || inert === root || !root.contains(inert);
}

function gather(element: Element, scope: Entry[]) {
  if (element.hasAttribute('inert')) return;
  const { shadowRoot } = element;
  const index = Number.parseInt(element.getAttribute('tabindex') ?? '', 10) || 0;
  if (shadowRoot && index < 0) return;

  const own = element.matches(CANDIDATES) && !shadowRoot?.delegatesFocus && isTabbable(element);
  const stops = own ? [element] : [];
  const inner =
    shadowRoot?.children ??
    (element instanceof HTMLSlotElement && element.assignedElements().length
      ? element.assignedElements()
      : undefined);
  if (inner) {
    const within: Entry[] = [];
    for (const child of inner) gather(child, within);
    scope.push({ index, stops: [...stops, ...inTabOrder(within)] });
    return;
  }
  if (own) scope.push({ index, stops });
  for (const child of element.children) gather(child, scope);
}

/** Positive tab indexes come first, and count only within their own tree. */
function inTabOrder(entries: readonly Entry[]) {
  const first = entries.filter(({ index }) => index > 0).sort((a, b) => a.index - b.index);
  const rest = entries.filter(({ index }) => index <= 0);
  return [...first, ...rest].flatMap(({ stops }) => stops);
}

/** A group of radio buttons has one stop, and that is the checked one. */
function yieldsToChecked(element: HTMLElement) {
  if (!isRadio(element) || element.checked) return false;
  return radiosOf(element).some((radio) => radio.checked && isTabbable(radio));
}

export const isRadio = (element: Element): element is HTMLInputElement =>
  element instanceof HTMLInputElement && element.type === 'radio';

/** The radio buttons of the same group, itself among them. */
export function radiosOf(radio: HTMLInputElement): HTMLInputElement[] {
  const { name, form } = radio;
  if (!name) return [radio];
  const root = radio.getRootNode() as ParentNode & Node;
  return [...(form?.elements ?? root.querySelectorAll('input'))]
    .filter(isRadio)
    .filter((other) => other.name === name && other.form === form);
}
