/** What a tooltip is to people who don't see it: the name of its trigger, or more about it. */
import { collapseSpaces } from '#common/texts/spaces.ts';
import { textOf } from '#weftkit/core/foundation/text/typeahead.ts';

const NAMED_ICON = 'img[alt]:not([alt=""]), [aria-label]:not([aria-label=""])';

/** Whether an element has a name of its own, without its tooltip. */
export function isNamed(trigger: HTMLElement) {
  if (textOf(trigger).trim() || trigger.ariaLabel?.trim() || trigger.title.trim()) return true;
  if (trigger.querySelector(NAMED_ICON)) return true;
  if ('labels' in trigger && trigger.labels instanceof NodeList && trigger.labels.length)
    return true;
  const labelledBy = trigger.getAttribute('aria-labelledby');
  const label = labelledBy && trigger.ownerDocument.getElementById(labelledBy);
  return !!labelledBy && !(label && label.dataset.slot === 'tooltip-content');
}

/** What each tooltip was named here. One observer for all: there are hundreds, and few ever change. */
const names = new Map<Element, string | undefined>();
let observer: MutationObserver | undefined;

/**
 * Names a tooltip by what may be spoken of it, where that isn't all. An element that is hidden itself
 * names others with everything in it, also with what is hidden from screen readers.
 */
export function keepSpokenLabel(content: HTMLElement) {
  observer ??= new MutationObserver((changes) => {
    const changed = new Set(changes.map(({ target }) => contentAround(target)));
    for (const element of changed) if (element) updateName(element);
  });
  observer.observe(content, CHANGES);
  names.set(content, undefined);
  updateName(content);
  return () => {
    setName(content, undefined);
    names.delete(content);
  };
}

const CHANGES = {
  subtree: true,
  childList: true,
  characterData: true,
  attributeFilter: ['aria-hidden', 'hidden'],
};

function contentAround(node: Node | null): Element | undefined {
  if (!node) return undefined;
  return node instanceof Element && names.has(node) ? node : contentAround(node.parentNode);
}

function updateName(content: Element) {
  // Most are nothing but text.
  if (!content.firstElementChild) {
    setName(content, undefined);
    return;
  }
  const spoken = collapseSpaces(textOf(content));
  setName(content, spoken === collapseSpaces(content.textContent) ? undefined : spoken);
}

/** Leaves alone what somebody else wrote. */
function setName(content: Element, name: string | undefined) {
  const written = names.get(content);
  if (written === name || content.getAttribute('aria-label') !== (written ?? null)) return;
  names.set(content, name);
  if (name === undefined) content.removeAttribute('aria-label');
  else content.setAttribute('aria-label', name);
}
