/**
 * The hidden copies of a list's rows, in the order of the rows: some stand before the drawn ones, some
 * after them. A drawn row has none, or the search would find it twice.
 */
import type { FindableHost } from '#weftkit/core/foundation/lists/findable/findable.ts';
import {
  createHiddenCopy,
  type HiddenCopy,
  hideUntilFound,
} from '#weftkit/core/foundation/lists/findable/hidden-copy.ts';

// Scrolling moves single copies only within a group, and beyond it whole groups.
const GROUP = 100;

const groupOf = (row: number) => Math.floor(row / GROUP);

export function createHiddenRows(host: FindableHost) {
  const before = createLayer();
  const after = createLayer();
  const rows = new WeakMap<Element, number>();
  let copies: HiddenCopy[] = [];
  let homes: HTMLElement[] = [];
  /** Copies of rows that are drawn away from the others. */
  let kept: readonly HTMLElement[] = [];

  const elementsOf = (from: number, to: number) =>
    copies.slice(from, to).map((copy) => copy.element);

  /** The rows drawn in one go, and the groups that they lie in. */
  function drawn() {
    const [first, last] = host.range();
    const start = Math.max(first, 0);
    return {
      start,
      end: last + 1,
      firstGroup: groupOf(start),
      lastGroup: groupOf(Math.max(start, last)),
    };
  }

  /** Of the copies in an edge, mostly only few come or go. */
  function fill(edge: Element, from: number, to: number) {
    const rowOf = (element: Element | null) => element && rows.get(element);
    for (const element of Array.from(edge.children)) {
      const row = rowOf(element) ?? -1;
      if (row < from || row >= to) element.remove();
    }
    const first = rowOf(edge.firstElementChild) ?? to;
    const last = rowOf(edge.lastElementChild) ?? to - 1;
    edge.prepend(...elementsOf(from, first));
    edge.append(...elementsOf(last + 1, to));
  }

  function bringHome(group: number, layer: Element, place: (home: Element) => void) {
    const home = homes[group];
    if (!home || home.parentNode === layer) return;
    home.replaceChildren(...elementsOf(group * GROUP, (group + 1) * GROUP));
    place(home);
  }

  /** Puts every copy where its row belongs. */
  function arrange() {
    const { start, end, firstGroup, lastGroup } = drawn();
    fill(before.edge, firstGroup * GROUP, start);
    fill(after.edge, end, (lastGroup + 1) * GROUP);
    for (const home of homes.slice(firstGroup, lastGroup + 1)) home.remove();
    for (let group = 0; group < firstGroup; group++) {
      bringHome(group, before.element, (home) => before.edge.before(home));
    }
    for (let group = homes.length - 1; group > lastGroup; group--) {
      bringHome(group, after.element, (home) => after.edge.after(home));
    }

    for (const element of kept) hideUntilFound(element);
    const apart = host.items().filter(({ index }) => index < start || index >= end);
    kept = apart.flatMap(({ index }) => copies[index]?.element ?? []);
    for (const element of kept) element.hidden = true;
  }

  /** Lets a drawn row borrow its texts, so that the search marks them where a person sees them. */
  function adopt(row: number) {
    for (const [part, slot] of host.slots.get(row)?.entries() ?? []) {
      if (slot) copies[row]?.lend(part, slot.element);
    }
  }

  return {
    /** What stands around the list's own content. */
    before: before.element,
    after: after.element,
    count: () => copies.length,
    element: (row: number) => copies[row]?.element,
    row: (target: EventTarget | null) => (target instanceof Element ? rows.get(target) : undefined),
    arrange,
    adopt,
    takeBack: (row: number, part: number, place: Element) => copies[row]?.takeBack(part, place),

    build() {
      for (const home of homes) home.remove();
      before.edge.replaceChildren();
      after.edge.replaceChildren();
      copies = Array.from({ length: host.count() }, (_, row) => {
        const copy = createHiddenCopy(host.pieces(row));
        rows.set(copy.element, row);
        return copy;
      });
      homes = Array.from({ length: Math.ceil(copies.length / GROUP) }, () => {
        const home = document.createElement('div');
        hideUntilFound(home);
        return home;
      });
      for (const row of host.slots.keys()) adopt(row);
      arrange();
    },
    /** Takes changed texts over. */
    update() {
      for (const [row, copy] of copies.entries()) {
        if (copy.update(host.pieces(row))) adopt(row);
      }
    },
    /** Hides a copy again, in its place among the others. */
    putBack(row: number) {
      const copy = copies[row]?.element;
      if (!copy) return;
      hideUntilFound(copy);
      copy.remove();
      const { start, end, firstGroup, lastGroup } = drawn();
      if (row >= start && row < end) return;
      const group = groupOf(row);
      const edge = row < start ? before.edge : after.edge;
      const place = group < firstGroup || group > lastGroup ? homes[group] : edge;
      const next = Array.from(place?.children ?? []).find((other) => (rows.get(other) ?? 0) > row);
      place?.insertBefore(copy, next ?? null);
    },
    /** A match opened the group along with the row. */
    closeGroup(row: number) {
      const home = homes[groupOf(row)];
      if (home) hideUntilFound(home);
    },
  };
}

/** Takes no room. The copies of a group that is partly drawn lie in its `edge`. */
function createLayer() {
  const element = document.createElement('div');
  element.setAttribute('data-findable-layer', '');
  Object.assign(element.style, { position: 'absolute', width: '0', height: '0' });
  const edge = document.createElement('div');
  element.append(edge);
  return { element, edge };
}
