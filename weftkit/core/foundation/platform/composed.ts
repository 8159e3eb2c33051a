/** Looking through shadow roots and slots, as the person does. */

/** The focused element itself, where the document names only the host around it. */
export function activeElement(doc: Document = document): Element | null {
  let element = doc.activeElement;
  while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
  return element;
}

/** Whether keys go to the page as a whole. */
export function hasNoFocus(doc: Document = document) {
  const focused = activeElement(doc);
  return !focused || focused === doc.body;
}

/**
 * The node, then every slot that shows it and every host whose shadow root it is left through, from
 * the inside out. The parents between them are not listed.
 */
export function composedHops(node: Node): Node[] {
  const hops = [node];
  let at: Node | null = node;
  while (at) {
    const slot = slotOf(at);
    if (slot) {
      hops.push(slot);
      at = slot;
    } else if (at instanceof ShadowRoot) {
      hops.push(at.host);
      at = at.host;
    } else {
      at = at.parentNode;
    }
  }
  return hops;
}

/** What a node stands in, also where that is the host of its shadow root. */
export const composedParent = (node: Node) =>
  node instanceof ShadowRoot ? node.host : node.parentNode;

export function composedContains(container: Node, node: Node | null): boolean {
  return !!node && composedHops(node).some((hop) => container.contains(hop));
}

export function composedClosest(node: Node, selector: string): Element | null {
  for (const hop of composedHops(node)) {
    const match = (hop instanceof Element ? hop : hop.parentElement)?.closest(selector);
    if (match) return match;
  }
  return null;
}

function slotOf(node: Node): HTMLSlotElement | null {
  return node instanceof Element || node instanceof Text ? node.assignedSlot : null;
}
