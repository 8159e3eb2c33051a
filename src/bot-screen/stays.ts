/**
 * Whether a step may leave something behind, or reach others: whatever others have done on a lent screen
 * waits for its owner then. What only leads elsewhere, or can't be told to do more, needn't.
 */
import type { PlannedStep } from '#weftkit/core/page/agent/agent-types.ts';

const SHOWING = new Set([
  ...['collapsible', 'dialog', 'hover-card', 'menu', 'popover', 'tabs', 'tooltip'],
  // What is written there waits for "Send", which asks by itself.
  'token-input',
]);
const OPENING = /^(set(Open|Query|Pages)|open|close|show|hide|expand|collapse)$/;
const SEARCH = '[type=search], [role=searchbox], [role=combobox]';
const LEADING = 'a[href], [aria-haspopup], [aria-expanded], [role=tab]';
const LEAVING = /^(Back|Cancel|Close)$/;

export function stays({ component, action, target }: PlannedStep, element: Element | undefined) {
  if (action !== 'press') {
    const isSearch = component === 'input' && !!element?.matches(SEARCH);
    return !SHOWING.has(component) && !OPENING.test(action) && !isSearch;
  }
  if (!element || element.matches(LEADING) || LEAVING.test(target ?? '')) return !element;
  const isInNavigation = element.closest('nav, [role=menu], [role=dialog]')?.localName === 'nav';
  return !isInNavigation || element.hasAttribute('aria-pressed');
}
