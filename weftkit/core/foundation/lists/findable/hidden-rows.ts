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

/** The rows from `start` to `end`. Fewer than it could hold, where rows joined in between. */
type Group = { readonly home: HTMLElement; start: number; end: number };

export function createHiddenRows(host: FindableHost) {
  const before = createLayer();
  const after = createLayer();
  const copyAt = new WeakMap<Element, HiddenCopy>();
  let copies: HiddenCopy[] = [];
  let groups: Group[] = [];
  /** Those whose texts may stand in drawn rows. */
  const lent = new Set<HiddenCopy>();
  /** Copies of rows that are drawn away from the others. */
  let kept: readonly HTMLElement[] = [];

  const elementsOf = (from: number, to: number) =>
    copies.slice(from, to).map((copy) => copy.element);

  /** The index of the group that a row lies in, or of the last one. */
  function groupOf(row: number) {
    const found = groups.findIndex(({ end }) => row < end);
    return found < 0 ? Math.max(0, groups.length - 1) : found;
  }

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
    const rowOf = (element: Element | null) => element && copyAt.get(element)?.row;
    for (const element of Array.from(edge.children)) {
      const row = rowOf(element) ?? -1;
      if (row < from || row >= to) element.remove();
    }
    const first = rowOf(edge.firstElementChild) ?? to;
    const last = rowOf(edge.lastElementChild) ?? to - 1;
    edge.prepend(...elementsOf(from, first));
    edge.append(...elementsOf(last + 1, to));
  }

  /** From the last to the first, so that each finds the one that follows it. */
  function bringHome({ element, edge }: Layer, from: number, to: number) {
    for (let index = to - 1; index >= from; index--) {
      const group = groups[index];
      if (!group || group.home.parentNode === element) continue;
      group.home.replaceChildren(...elementsOf(group.start, group.end));
      const next = groups[index + 1]?.home;
      const follower = element === before.element ? edge : null;
      element.insertBefore(group.home, next?.parentNode === element ? next : follower);
    }
  }

  /** Puts every copy where its row belongs. */
  function arrange() {
    const { start, end, firstGroup, lastGroup } = drawn();
    fill(before.edge, groups[firstGroup]?.start ?? 0, start);
    fill(after.edge, end, groups[lastGroup]?.end ?? 0);
    for (const { home } of groups.slice(firstGroup, lastGroup + 1)) home.remove();
    bringHome(before, 0, firstGroup);
    bringHome(after, lastGroup + 1, groups.length);

    for (const element of kept) hideUntilFound(element);
    const apart = host.items().filter(({ index }) => index < start || index >= end);
    kept = apart.flatMap(({ index }) => copies[index]?.element ?? []);
    for (const element of kept) element.hidden = true;
  }

  /** Lets a drawn row borrow its texts, so that the search marks them where a person sees them. */
  function adopt(row: number) {
    const copy = copies[row];
    const places = host.slots.get(row);
    if (!copy || !places) return;
    lent.add(copy);
    for (const [part, slot] of places.entries()) if (slot) copy.lend(part, slot.element);
  }

  /** Groups the rows anew around those that came or went. The others stay where they are. */
  function regroup(next: readonly HiddenCopy[]) {
    const most = Math.min(copies.length, next.length);
    let same = 0;
    while (same < most && copies[same] === next[same]) same++;
    let sameAtEnd = 0;
    while (sameAtEnd < most - same && copies.at(-1 - sameAtEnd) === next.at(-1 - sameAtEnd)) {
      sameAtEnd++;
    }
    if (same === copies.length && same === next.length) return;

    const goneUntil = copies.length - sameAtEnd;
    const isTouched = ({ start, end }: Group) => end >= same && start <= goneUntil;
    const touched = groups.filter(isTouched);
    const stayBefore = groups.filter((group) => !isTouched(group) && group.end < same);
    const stayAfter = groups.filter((group) => !isTouched(group) && group.start > goneUntil);
    const grown = next.length - copies.length;
    for (const { home } of touched) home.remove();
    for (const copy of copies.slice(same, goneUntil)) copy.element.remove();
    for (const group of stayAfter) {
      group.start += grown;
      group.end += grown;
    }
    const changed: Group[] = [];
    const until = stayAfter[0]?.start ?? next.length;
    for (let start = stayBefore.at(-1)?.end ?? 0; start < until; start += GROUP) {
      const home = document.createElement('div');
      hideUntilFound(home);
      changed.push({ home, start, end: Math.min(start + GROUP, until) });
    }
    groups = [...stayBefore, ...changed, ...stayAfter];
  }

  return {
    /** What stands around the list's own content. */
    before: before.element,
    after: after.element,
    count: () => copies.length,
    copy: (row: number) => copies[row],
    copyAt: (target: EventTarget | null) =>
      target instanceof Element ? copyAt.get(target) : undefined,
    arrange,
    adopt,
    takeBack: (row: number, part: number, place: Element) => copies[row]?.takeBack(part, place),

    /** Follows the rows that came, went or changed their texts; each costs only its own copy. */
    follow() {
      const known = new Map(copies.map((copy) => [copy.key, copy]));
      const next = Array.from({ length: host.count() }, (_, row) => {
        const key = host.key(row);
        const same = known.get(key);
        // Two rows with one key need a copy each.
        if (same && known.delete(key)) return same;
        const copy = createHiddenCopy(key);
        copyAt.set(copy.element, copy);
        return copy;
      });
      regroup(next);
      copies = next;
      next.forEach((copy, row) => {
        copy.row = row;
        copy.update(host.pieces(row));
      });
      const lenders = [...lent];
      lent.clear();
      for (const row of host.slots.keys()) adopt(row);
      for (const copy of lenders) copy.collect();
      arrange();
    },
    /** Hides a copy again, in its place among the others. */
    putBack({ element, row }: HiddenCopy) {
      hideUntilFound(element);
      element.remove();
      const { start, end, firstGroup, lastGroup } = drawn();
      if (copies[row]?.element !== element || (row >= start && row < end)) return;
      const group = groupOf(row);
      const edge = row < start ? before.edge : after.edge;
      const place = group < firstGroup || group > lastGroup ? groups[group]?.home : edge;
      const next = Array.from(place?.children ?? []).find(
        (other) => (copyAt.get(other)?.row ?? 0) > row,
      );
      place?.insertBefore(element, next ?? null);
    },
    /** A match opened the group along with the row. */
    closeGroup(row: number) {
      const home = groups[groupOf(row)]?.home;
      if (home) hideUntilFound(home);
    },
  };
}

type Layer = ReturnType<typeof createLayer>;

/** Takes no room. The copies of a group that is partly drawn lie in its `edge`. */
function createLayer() {
  const element = document.createElement('div');
  element.setAttribute('data-findable-layer', '');
  Object.assign(element.style, { position: 'absolute', width: '0', height: '0' });
  const edge = document.createElement('div');
  element.append(edge);
  return { element, edge };
}
