/**
 * Lets the browser's own search find the rows that a long list doesn't draw.
 *
 * Each of them has a hidden copy of its text, in the order of the rows: some stand before the drawn
 * ones, some after them. When the search opens a copy, the list scrolls to its row.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import {
  createHiddenCopy,
  type HiddenCopy,
  hideUntilFound,
} from '#weftkit/core/foundation/lists/hidden-copy.ts';

/** What the list tells of its rows. */
export type FindableHost = {
  readonly scroller: HTMLElement;
  readonly horizontal: boolean;
  count(): number;
  /** The texts of a row, one for each place that shows one. */
  pieces(index: number): readonly string[];
  /** The first and the last row of those drawn in one go; -1 for none. */
  range(): readonly [first: number, last: number];
  /** Every drawn row, also those kept outside that range. */
  items(): readonly { readonly index: number }[];
  readonly elements: ReadonlyMap<number, HTMLElement>;
  /** The places in drawn rows that take a text over, by row and piece. */
  readonly slots: ReadonlyMap<number, readonly ({ readonly element: HTMLElement } | undefined)[]>;
  /** Where a row begins, from the visible edge of the scroller, and how long it is. */
  place(index: number): { readonly start: number; readonly size: number };
  /** Scrolls a row into the middle at once. */
  reveal(index: number): void;
};

export type Findable = NonNullable<ReturnType<typeof attachFindable>>;

const LAYER = 'data-findable-layer';
// Scrolling moves single copies only within a group, and beyond it whole groups.
const GROUP = 100;

/** Gives nothing where the web view can't open what it finds. */
export function attachFindable(host: FindableHost, list: HTMLElement) {
  if (!('onbeforematch' in list)) return undefined;
  const before = createLayer();
  const after = createLayer();
  let copies: HiddenCopy[] = [];
  let homes: HTMLElement[] = [];
  const rows = new WeakMap<Element, number>();
  /** Copies of rows that are drawn outside the range, which nobody may find twice. */
  let kept: readonly HiddenCopy[] = [];
  /** The copy that lies open over its row, since the search marks the text in it. */
  let parked = -1;
  let matching = -1;
  let frame = 0;

  const elementsOf = (from: number, to: number) =>
    copies.slice(from, to).map((copy) => copy.element);

  function build() {
    release();
    copies = Array.from({ length: host.count() }, (_, row) => createHiddenCopy(host.pieces(row)));
    for (const [row, { element }] of copies.entries()) rows.set(element, row);
    for (const home of homes) home.remove();
    homes = Array.from({ length: Math.ceil(copies.length / GROUP) }, () => {
      const home = document.createElement('div');
      hideUntilFound(home);
      return home;
    });
    before.edge.replaceChildren();
    after.edge.replaceChildren();
    for (const row of host.slots.keys()) adopt(row);
    arrange();
  }

  /** The rows drawn in one go, and the groups that they lie in. */
  function drawn() {
    const [first, last] = host.range();
    const start = Math.max(first, 0);
    const end = last + 1;
    const groupOf = (row: number) => Math.floor(row / GROUP);
    return { start, end, firstGroup: groupOf(start), lastGroup: groupOf(Math.max(start, last)) };
  }

  /** Puts every copy where its row belongs, without those of drawn rows. */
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

    for (const { element } of kept) hideUntilFound(element);
    kept = host
      .items()
      .filter(({ index }) => index < start || index >= end)
      .flatMap(({ index }) => copies[index] ?? []);
    for (const { element } of kept) element.setAttribute('hidden', '');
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

  function adopt(row: number) {
    for (const [part, slot] of host.slots.get(row)?.entries() ?? []) {
      if (slot) copies[row]?.lend(part, slot.element);
    }
  }

  function onMatch({ target }: Event) {
    // A group opens along with the copy in it, and isn't meant.
    const row = target instanceof Element ? rows.get(target) : undefined;
    if (row === undefined) return;
    release();
    matching = row;
    host.reveal(row);
    park(row);
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => show(row));
  }

  /** The browser scrolls to the text that it found, so that lies where the row will be. */
  function park(row: number) {
    const copy = copies[row]?.element;
    if (!copy) return;
    parked = row;
    const { scroller, horizontal } = host;
    const { start, size } = host.place(row);
    const layer = copy.closest(`[${LAYER}]`)?.getBoundingClientRect();
    const view = scroller.getBoundingClientRect();
    const left = view.left + scroller.clientLeft - (layer?.left ?? 0);
    const top = view.top + scroller.clientTop - (layer?.top ?? 0);
    Object.assign(copy.style, {
      position: 'absolute',
      left: `${horizontal ? left + start : left}px`,
      top: `${horizontal ? top : top + start}px`,
      width: `${horizontal ? size : scroller.clientWidth}px`,
      height: `${horizontal ? scroller.clientHeight : size}px`,
      opacity: '0',
      pointerEvents: 'none',
      overflow: 'hidden',
    });
  }

  /** The row has been drawn by now. */
  function show(row: number) {
    matching = -1;
    const home = homes[Math.floor(row / GROUP)];
    if (home) hideUntilFound(home);
    const element = host.elements.get(row);
    const slots = host.slots.get(row);
    (element ?? slots?.[0]?.element)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    const copy = copies[row]?.element;
    if (slots) {
      adopt(row);
      release();
    } else if (copy && element && parked === row) {
      Object.assign(copy.style, { left: '0', top: '0', width: '100%', height: '100%' });
      element.append(copy);
    }
    sync();
  }

  /** Puts the parked copy back among the others. */
  function release() {
    const copy = copies[parked]?.element;
    if (!copy) return;
    const row = parked;
    parked = -1;
    copy.removeAttribute('style');
    hideUntilFound(copy);
    copy.remove();
    const { start, end, firstGroup, lastGroup } = drawn();
    if (row >= start && row < end) return;
    const group = Math.floor(row / GROUP);
    const edge = row < start ? before.edge : after.edge;
    const place = group < firstGroup || group > lastGroup ? homes[group] : edge;
    const next = Array.from(place?.children ?? []).find((other) => (rows.get(other) ?? 0) > row);
    place?.insertBefore(copy, next ?? null);
  }

  function sync() {
    if (matching >= 0) return;
    if (copies.length !== host.count()) {
      build();
      return;
    }
    if (!host.items().some(({ index }) => index === parked)) release();
    arrange();
  }

  list.prepend(before.element);
  list.append(after.element);
  const leaves = [before, after].map(({ element }) => on(element, 'beforematch', onMatch));
  build();

  return {
    /** After every change of the drawn rows. */
    sync,
    /** After the texts of rows changed. */
    refresh() {
      if (copies.length !== host.count()) build();
      else
        for (const [row, copy] of copies.entries()) if (copy.update(host.pieces(row))) adopt(row);
    },
    /** Lets a drawn row borrow its texts. */
    adopt,
    /** Takes a text back from a place that leaves. */
    restore: (row: number, part: number, place: Element) => copies[row]?.takeBack(part, place),
    /** The row being scrolled to for the search, -1 for none. */
    matching: () => matching,
    /** Closes what the search opened. */
    release,
    detach() {
      cancelAnimationFrame(frame);
      for (const leave of leaves) leave();
      release();
      before.element.remove();
      after.element.remove();
    },
  };
}

/** Takes no room, and holds the copies of one side. Those of a group that is partly drawn lie in `edge`. */
function createLayer() {
  const element = document.createElement('div');
  element.setAttribute(LAYER, '');
  Object.assign(element.style, { position: 'absolute', width: '0', height: '0' });
  const edge = document.createElement('div');
  element.append(edge);
  return { element, edge };
}
