/** The elements that are sheets right now. */
export const attachedSheets = new Set<Element>();

/** The sheet that a target belongs to; none for what stands in a popup of its own within one. */
export function sheetAt(target: EventTarget | null): Element | undefined {
  let node = target instanceof Node ? target : null;
  while (node) {
    if (node instanceof Element) {
      if (attachedSheets.has(node)) return node;
      if (node.matches(':popover-open')) return undefined;
    }
    node = node instanceof ShadowRoot ? node.host : node.parentNode;
  }
  return undefined;
}
