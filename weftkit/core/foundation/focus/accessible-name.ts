/**
 * What assistive technologies call an element, as far as the kit has to know it: for labels, and for
 * the page agent.
 */

import { collapseSpaces } from '#common/texts/spaces.ts';
import { labelsOf } from '#weftkit/core/foundation/forms/labels.ts';
import { composedClosest } from '#weftkit/core/foundation/platform/composed.ts';

const IMPLICIT_ROLES = [
  ['button', 'button'],
  ['a[href]', 'link'],
  ['input[type=checkbox][switch]', 'switch'],
  ['input[type=checkbox]', 'checkbox'],
  ['input[type=radio]', 'radio'],
  ['input[type=range]', 'slider'],
  ['dialog', 'dialog'],
  ['h1, h2, h3, h4, h5, h6', 'heading'],
] as const;

const NAMED_BY_CONTENT = new Set(
  (
    'button cell checkbox columnheader gridcell heading link menuitem menuitemcheckbox ' +
    'menuitemradio option radio row rowheader switch tab treeitem'
  ).split(' '),
);

export function roleOf(element: Element): string {
  const written = element.getAttribute('role')?.trim().split(/\s+/)[0];
  return written || (IMPLICIT_ROLES.find(([selector]) => element.matches(selector))?.[1] ?? '');
}

export function isHidden(element: Element): boolean {
  if (element.hasAttribute('hidden') || element.ariaHidden === 'true') return true;
  const { display, visibility } = getComputedStyle(element);
  return display === 'none' || visibility === 'hidden';
}

/** What no name is read from now, as a selector. */
let leftOut: string | undefined;

/** The name as somebody reads it who mustn't see what `selector` matches. */
export function accessibleNameWithout(selector: string, element: Element): string {
  const outer = leftOut;
  leftOut = selector;
  try {
    return accessibleName(element);
  } finally {
    leftOut = outer;
  }
}

export function accessibleName(element: Element): string {
  const sources = [
    () => labelledByText(element),
    () => element.getAttribute('aria-label'),
    () =>
      labelsOf(element)
        .map((label) => contentOf(label))
        .join(' '),
    () => embeddedName(element),
    () => NAMED_BY_CONTENT.has(roleOf(element)) && contentOf(element),
    () => element.getAttribute('title'),
  ];
  for (const source of sources) {
    const name = collapseSpaces(source() || '');
    if (name) return name;
  }
  return '';
}

/**
 * The name that an element's content makes.
 *
 * `labelling` is for elements that name another one: they don't follow references in turn. `hidden`
 * counts hidden content, too, since a hidden element may name a visible one.
 */
export function contentOf(element: Element, labelling = false, hidden = isHidden(element)): string {
  let content = '';
  for (const node of element.childNodes) {
    if (node instanceof Text) content += node.data;
    if (!(node instanceof Element) || (!hidden && isHidden(node))) continue;
    if (leftOut && node.matches(leftOut)) continue;
    const name = nameWithin(node, labelling, hidden);
    content += standsApart(node, name) ? ` ${name} ` : name;
  }
  return content;
}

/** What an element adds to the name of one around it. */
export function nameWithin(element: Element, labelling: boolean, hidden: boolean): string {
  if (element.matches('input, select, textarea')) return '';
  const own =
    (!labelling && labelledByText(element)) ||
    element.getAttribute('aria-label')?.trim() ||
    embeddedName(element);
  if (own) return ` ${own} `;
  if (element instanceof SVGSVGElement) return '';
  const content = contentOf(element, labelling, hidden);
  if (content.trim()) return content;
  const title = element.getAttribute('title');
  return title ? ` ${title} ` : content;
}

function labelledByText(element: Element) {
  const ids = element.getAttribute('aria-labelledby')?.split(/\s+/) ?? [];
  const root = element.getRootNode();
  if (!(root instanceof Document || root instanceof ShadowRoot)) return '';
  return ids
    .map((id) => root.getElementById(id))
    .filter((label) => label !== null)
    .filter((label) => !leftOut || !composedClosest(label, leftOut))
    .map((label) => label.getAttribute('aria-label') || contentOf(label, true))
    .join(' ')
    .trim();
}

function embeddedName(element: Element) {
  if (element instanceof HTMLImageElement) return element.alt.trim();
  if (!(element instanceof SVGSVGElement)) return '';
  return element.querySelector(':scope > title')?.textContent.trim() ?? '';
}

/** Blocks read as words of their own; so do inline blocks, unless they show nothing. */
function standsApart(element: Element, name: string) {
  const { display } = getComputedStyle(element);
  if (!display || display === 'inline') return false;
  return !display.startsWith('inline') || name.trim() !== '';
}
