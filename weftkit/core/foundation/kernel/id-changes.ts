/** Tells when elements get another id. One observer for each tree, since most never do. */
import { join } from '#weftkit/core/foundation/kernel/store.ts';

type Watched = {
  readonly elements: Map<Node, Set<() => void>>;
  readonly observer: MutationObserver;
};
const trees = new Map<Node, Watched>();

export function onIdChange(element: Element, listener: () => void) {
  const root = element.getRootNode();
  const tree = trees.get(root) ?? watch(root);
  const listeners = tree.elements.get(element) ?? new Set();
  tree.elements.set(element, listeners);
  const leave = join(listeners, listener);
  return () => {
    leave();
    // A release may run twice. By then the element may have a new set, or the root a new observer,
    // so each is dropped only while it's still the one that this call joined.
    if (listeners.size || tree.elements.get(element) !== listeners) return;
    tree.elements.delete(element);
    if (tree.elements.size || trees.get(root) !== tree) return;
    tree.observer.disconnect();
    trees.delete(root);
  };
}

function watch(root: Node): Watched {
  const elements: Watched['elements'] = new Map();
  const observer = new MutationObserver((changes) => {
    // Two id changes of one element in a batch call its listeners once. The observer hears the
    // whole tree, so a target may have none; the copy lets listeners leave or join during the
    // loop.
    for (const target of new Set(changes.map((change) => change.target))) {
      for (const listener of [...(elements.get(target) ?? [])]) listener();
    }
  });
  observer.observe(root, { subtree: true, attributeFilter: ['id'] });
  const tree = { elements, observer };
  trees.set(root, tree);
  return tree;
}
