/** What people would call a component, from the texts it shows. */
import { accessibleNameWithout, roleOf } from '#weftkit/core/foundation/focus/accessible-name.ts';
import { labelsOf } from '#weftkit/core/foundation/forms/labels.ts';
import { isOffLimits, offLimits, textOf } from '#weftkit/core/page/agent/guard.ts';
import type { BoundPart } from '#weftkit/core/page/observe/registry.ts';

type Parts = readonly BoundPart[];

const LENGTH = 80;
export const ROW = 'li, tr, [role=row], [role=listitem]';

const NAMED_PLACE = '[aria-label], [aria-labelledby]';

/** The accessible name, without what agents mustn't read. */
export const nameOf = (element: Element) => accessibleNameWithout(offLimits(), element);

export function componentLabel(parts: Parts): string | undefined {
  const labels = partsOf(parts, 'label');
  const group = partsOf(parts, 'group').find(isKeyless) ?? partsOf(parts, 'root').find(isKeyless);
  return (
    (labels[0] && shortText(labels[0].el)) ||
    (group && nameOf(group.el)) ||
    controlName(parts) ||
    headingName(parts) ||
    anyName(parts) ||
    undefined
  );
}

/** What else stands in the row of a list or table that holds the component. */
export function rowOf(parts: Parts): string | undefined {
  const at = parts.find(({ slot }) => slot === 'trigger' || slot === 'root') ?? parts[0];
  const row = at?.el.closest(ROW);
  if (!row || isHeader(row) || parts.some(({ el }) => el.contains(row))) return undefined;

  const own = parts.flatMap(({ el }) => [el, ...labelsOf(el)]);
  const texts: string[] = [];
  let length = 0;
  const walker = document.createTreeWalker(row, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT, {
    acceptNode(node) {
      if (node instanceof Text) return NodeFilter.FILTER_ACCEPT;
      const isLeft = own.includes(node as HTMLElement) || isHiddenHere(node as Element);
      return isLeft ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
    },
  });
  while (length < LENGTH && walker.nextNode()) {
    const text = (walker.currentNode as Text).data.trim();
    if (!text) continue;
    texts.push(text);
    length += text.length + 1;
  }
  if (!texts.length || isOffLimits([row])) return undefined;
  return texts.join(' ').slice(0, LENGTH);
}

/** The names of what lies around an element, the nearest first. */
export function placesOf(element: Element): string[] {
  const places: string[] = [];
  let around = element.parentElement?.closest(NAMED_PLACE);
  while (around) {
    if (!isOffLimits([around])) places.push(nameOf(around));
    around = around.parentElement?.closest(NAMED_PLACE);
  }
  return places.filter(Boolean);
}

const isKeyless = ({ key }: BoundPart) => !key;

const isHiddenHere = (element: Element) => element.matches(offLimits());

const shortText = (element: Element) => textOf(element).slice(0, LENGTH);

/** The parts of a slot, where one of them stands for all: the only one, those of one key, the keyless. */
function partsOf(parts: Parts, slot: string): Parts {
  const found = parts.filter((part) => part.slot === slot);
  const isOne = found.every(({ key }) => key === found[0]?.key);
  return isOne ? found : found.filter(isKeyless);
}

/** The name of the field that a component is typed into, unless that lies in its popup. */
function controlName(parts: Parts) {
  const popup = partsOf(parts, 'content')[0]?.el;
  const control = parts.find(
    ({ slot, el }) =>
      (slot === 'input' || (slot === 'control' && el.matches('input, textarea'))) &&
      !popup?.contains(el),
  );
  return control && nameOf(control.el);
}

function headingName(parts: Parts) {
  const root = parts.find((part) => part.slot === 'root' && isKeyless(part));
  const candidates = [
    partsOf(parts, 'title')[0],
    partsOf(parts, 'heading')[0],
    partsOf(parts, 'trigger')[0],
    root && roleOf(root.el) === 'button' ? root : undefined,
  ];
  for (const part of candidates) {
    const name = part && (nameOf(part.el) || shortText(part.el));
    if (name) return name;
  }
  return undefined;
}

function anyName(parts: Parts) {
  const keyed = parts.filter(({ key }) => key);
  const alone = keyed.filter(
    (part) =>
      !part.slot.startsWith('group') &&
      !part.el.closest('[hidden]') &&
      keyed.every(
        (other) => other === part || (other.slot !== part.slot && other.key !== part.key),
      ),
  );
  const alike = keyed.every(({ key }) => key === keyed[0]?.key) ? keyed : [];
  for (const { el } of [...parts.filter(isKeyless), ...alone, ...alike]) {
    const name = nameOf(el);
    if (name) return name;
  }
  return undefined;
}

/** Of a table: what it says belongs to the columns. */
function isHeader(row: Element) {
  if (row.closest('thead')) return true;
  const cells = [...row.children];
  return (
    cells.length > 0 &&
    cells.every((cell) => cell.localName === 'th' || roleOf(cell) === 'columnheader')
  );
}
