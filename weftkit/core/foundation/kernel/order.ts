/** Elements in the order of the document, whatever the order they came in. */
import { firstIndex } from '#common/first-index.ts';

type Entry = { readonly el: Element };
type Keyed = Entry & { readonly key: string };

// Below this, comparing pairs is quicker than walking.
const WALK_FROM = 16;
// Elements met for each entry before a walk gives up: entries may lie far apart.
const WALK_BUDGET = 32;

export const isAfter = (node: Node, later: Node) =>
  (node.compareDocumentPosition(later) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

export const documentOrder = (a: Node, b: Node) => (isAfter(a, b) ? -1 : 1);

export function inDocumentOrder<Item extends Entry>(entries: readonly Item[]): Item[] {
  const walked = entries.length >= WALK_FROM ? walk(entries) : undefined;
  return walked ?? [...entries].sort((a, b) => documentOrder(a.el, b.el));
}

/**
 * A collection that is read far more often than it changes: its order is kept until an entry comes
 * or goes, or an element moves.
 */
export function createOrder<Item extends Keyed>() {
  const entries = new Map<string, Item>();
  let kept: readonly Item[] | undefined;
  let added: Item[] = [];
  let removed = false;
  const moves = watchMoves(() => {
    kept = undefined;
  });

  const isCurrent = (item: Item) => entries.get(item.key) === item;
  const canMerge = (order: readonly Item[]) =>
    added.length * Math.log2(order.length + 2) <= order.length &&
    added.every(({ el }) => el.isConnected);

  const merge = (order: readonly Item[]) => {
    const merged = removed ? order.filter(isCurrent) : [...order];
    const known = merged[0];
    for (const item of added) {
      if (isCurrent(item)) merged.splice(placeOf(item, merged), 0, item);
    }
    // One that was there stands for all: their ways up are watched as far as they meet.
    if (added.length) moves.watch(known ? [...added, known] : added, merged);
    return merged;
  };
  const sort = () => {
    moves.stop();
    const connected = [...entries.values()].filter(({ el }) => el.isConnected);
    const sorted = inDocumentOrder(connected);
    if (connected.length === entries.size) {
      moves.watch(sorted, sorted);
      kept = sorted;
    }
    return sorted;
  };

  return {
    /** Takes the place of an earlier entry with its key. Gives its removal. */
    add(item: Item) {
      if (entries.has(item.key)) removed = true;
      entries.set(item.key, item);
      added.push(item);
      return () => {
        if (!isCurrent(item)) return;
        entries.delete(item.key);
        removed = true;
        if (entries.size) return;
        moves.stop();
        kept = undefined;
        added = [];
      };
    },
    get: (key: string) => entries.get(key),
    size: () => entries.size,

    /** Those in the page. The same list until something changes. */
    list(): readonly Item[] {
      moves.settle();
      // All of them may have left together, below what is watched.
      if (kept?.[0]?.el.isConnected === false) kept = undefined;
      if (kept && !added.length && !removed) return kept;

      if (kept && canMerge(kept)) kept = merge(kept);
      else kept = undefined;
      const list = kept ?? sort();
      added = [];
      removed = false;
      return list;
    },
  };
}

/** Tells when children change between some elements and the ancestor that they share. */
function watchMoves(onMove: () => void) {
  let observer: MutationObserver | undefined;
  const watched = new Set<Node>();
  return {
    watch(items: readonly Entry[], all: readonly Entry[]) {
      if (!items.length) return;
      const first = all[0]?.el ?? null;
      const last = all.at(-1)?.el ?? null;
      observer ??= new MutationObserver(onMove);
      for (const { el } of items) {
        for (let node = el.parentNode; node; node = node.parentNode) {
          if (!watched.has(node)) observer.observe(node, { childList: true });
          watched.add(node);
          if (node.contains(first) && node.contains(last)) break;
        }
      }
    },
    /** Reports what the observer would only tell after this task. */
    settle() {
      if (observer?.takeRecords().length) onMove();
    },
    stop() {
      observer?.disconnect();
      watched.clear();
    },
  };
}

/** Where an entry belongs in a list that is in order. */
const placeOf = ({ el }: Entry, order: readonly Entry[]) =>
  firstIndex(order.length, (index) => {
    const other = order[index];
    return !other || !isAfter(other.el, el);
  });

/** One walk through what the entries share, which may find them too far apart. */
function walk<Item extends Entry>(entries: readonly Item[]): Item[] | undefined {
  const wanted = new Map<Node, Item>(entries.map((entry) => [entry.el, entry]));
  let shared = entries[0]?.el.parentNode;
  for (const { el } of entries) {
    while (shared && !shared.contains(el)) shared = shared.parentNode;
  }
  if (!shared || wanted.size < entries.length) return undefined;

  const found: Item[] = [];
  const walker = document.createTreeWalker(shared, NodeFilter.SHOW_ELEMENT);
  for (let budget = entries.length * WALK_BUDGET; budget > 0 && walker.nextNode(); budget--) {
    const entry = wanted.get(walker.currentNode);
    if (entry && found.push(entry) === entries.length) return found;
  }
  return undefined;
}
