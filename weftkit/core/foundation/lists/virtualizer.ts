/**
 * Tells which rows of a long list to draw now, and where each of them lies.
 *
 * It knows no framework: a component takes `items` as its store, places each row at its `start` and
 * hands the row's element to `measure`. What somebody reads stands still meanwhile, whatever the rows
 * around it turn out to measure.
 */

import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import type { FindableHost } from '#weftkit/core/foundation/lists/findable/findable.ts';
import {
  createDrawnRows,
  observeSizes,
  type RowSize,
} from '#weftkit/core/foundation/lists/long-list/drawn-rows.ts';
import { createFindableTexts } from '#weftkit/core/foundation/lists/long-list/findable-texts.ts';
import {
  movedBy,
  type ReadText,
  textBelow,
} from '#weftkit/core/foundation/lists/long-list/read-text.ts';
import { createRowPlaces } from '#weftkit/core/foundation/lists/long-list/row-places.ts';
import { createRowSearch } from '#weftkit/core/foundation/lists/long-list/row-search.ts';
import { joinScroller } from '#weftkit/core/foundation/lists/long-list/scroll-partners.ts';

/** All are read again on every use. */
type VirtualizerOptions<Version> = {
  readonly count: () => number;
  /** The pixels of a row that was never drawn. */
  readonly estimate: (index: number) => number;
  /** Another value whenever rows came, went or changed: they are all read again only then. */
  readonly version?: () => Version;
  /** With how many of its first rows, at least, another version still begins. */
  readonly stays?: (before: Version) => number;
  /** What tells a row from the others, wherever it moves. */
  readonly key?: (index: number) => string | undefined;
  /** How many rows to draw beyond each edge of the view. */
  readonly overscan?: number;
  /** Asks for more rows, once for each count, when so many or fewer are left below. */
  readonly onEnd?: () => void;
  readonly endThreshold?: number;
  /** Rows to draw wherever the list is scrolled to. */
  readonly keep?: () => readonly number[];
  /** The pixels inside the scroller before the first row. */
  readonly scrollMargin?: number;
  readonly horizontal?: boolean;
  /** For a list that begins at its end: about how many pixels of it will be in view. */
  readonly endView?: () => number;
  /** The text by which the browser's search finds a row, or one for each place that shows some. */
  readonly findable?: (index: number) => string | readonly string[];
};

type VirtualItem = {
  readonly index: number;
  readonly key: string;
  /** From the first row's start, without the margin. */
  readonly start: number;
  readonly size: number;
  /** The browser's search has just found something in it. */
  readonly found?: true;
};

export type Virtualizer = ReturnType<typeof createVirtualizer>;

type Align = 'auto' | 'start' | 'end' | 'center';

// Sizes are told in fractions of a pixel, by several ways that round differently.
const SAME_PX = 0.05;

export function createVirtualizer<Version = unknown>(options: VirtualizerOptions<Version>) {
  const places = createRowPlaces(options);
  const listeners = new Set<() => void>();
  const drawn = createDrawnRows({ horizontal: () => !!options.horizontal, onSizes: onRowSizes });
  const { elements } = drawn;
  const search = createRowSearch();

  let scroller: HTMLElement | undefined;
  let partners: ReturnType<typeof joinScroller> | undefined;

  let stale = true;
  let version: Version | undefined;
  let offset = 0;
  let viewport = 0;
  /** How far the scroller still has to move: it can't before the rows that make room are drawn. */
  let owed = 0;
  /** Where the page had it when it was last read. */
  let place = 0;
  let items: readonly VirtualItem[] = [];
  let range: readonly [first: number, last: number] = [-1, -1];
  let endedAt = -1;
  let found = -1;
  /** The row whose text stands still when others change, and all its words as they were. */
  let held: { index: number; text: ReadText; words?: string } = { index: 0, text: [] };
  let joinsAbove = false;
  /** How much the list has grown by what is no news to its reader. */
  let known = 0;
  let settling = false;

  const margin = () => options.scrollMargin ?? 0;
  const texts = createFindableTexts({
    pieces,
    count: options.count,
    findable: search.get,
  });

  function pieces(index: number): readonly string[] {
    const text = options.findable?.(index) ?? '';
    return typeof text === 'string' ? [text] : text;
  }

  const scrolled = () => (options.horizontal ? scroller?.scrollLeft : scroller?.scrollTop) ?? 0;

  /** How far the page lets it go. */
  function reach({ scrollWidth, clientWidth, scrollHeight, clientHeight }: HTMLElement) {
    return options.horizontal ? scrollWidth - clientWidth : scrollHeight - clientHeight;
  }

  function readScroller() {
    const now = scrolled();
    // Near its end the page itself moves it, as soon as the content has shrunk: that's part of the way.
    if (scroller && owed < 0 && now < place && now >= reach(scroller) - 1) {
      owed = Math.min(0, owed + place - now);
    }
    place = now;
    offset = now + owed;
    viewport = (options.horizontal ? scroller?.clientWidth : scroller?.clientHeight) ?? 0;
  }

  /** Where a log's rows went, what is read goes as well: older ones join above it. */
  function layOut() {
    const isSame = options.version?.() === version && options.count() === places.count();
    if (!stale && isSame) return;
    const isLog = partners?.others().some((partner) => partner.isLog);
    const foundKey = places.keyOf(found);
    places.read(stale || version === undefined ? 0 : options.stays?.(version));
    stale = false;
    version = options.version?.();
    if (found >= 0) found = places.indexOf(foundKey, found);

    const above = joinsAbove ? belowNew() : -1;
    joinsAbove = false;
    const stays = items.find(
      ({ key, index }) => index >= held.index && index > above && places.indexOf(key, index) >= 0,
    );
    const index = stays ? places.indexOf(stays.key, stays.index) : 0;
    held = stays?.index === held.index ? { ...held, index } : { index, text: [] };
    if (stays && isLog) shift(places.startOf(index) - stays.start);
  }

  /**
   * Which row new ones have joined above, where another one stays first: the one that tells of loading.
   * It may lose its head to them, so it isn't the one to keep in place.
   */
  function belowNew() {
    const [first] = items;
    if (!first || places.indexOf(first.key, first.index) !== first.index) return -1;
    return items.find(({ key, index }) => places.indexOf(key, index) > index)?.index ?? -1;
  }

  /** Moves the view along with the row that is read, as soon as the page has room for it. */
  function shift(by: number) {
    offset += by;
    owed += by;
    known += by;
  }

  /** Scrolls as far as is owed. What the page refuses now may be possible once the rows are drawn. */
  function pay() {
    // The page places it by whole pixels.
    if (!scroller || Math.abs(owed) <= 0.5) return;
    // Its reader may have scrolled on since it was last read.
    readScroller();
    const target = offset;
    const before = place;
    if (options.horizontal) scroller.scrollLeft = target;
    else scroller.scrollTop = target;
    place = scrolled();
    owed = target - place;
    if (place !== before) tellMoved();
  }

  function tellMoved(jumped = false) {
    for (const partner of partners?.others() ?? []) partner.moved(jumped);
  }

  /** The rows to draw now. The list stays the same one until something in it changes. */
  function compute() {
    layOut();
    const count = places.count();
    const wanted = new Set<number>();
    range = [-1, -1];
    if (count) {
      const { overscan = 4, endThreshold = 10, endView, onEnd } = options;
      if (!scroller && endView) {
        viewport = endView();
        offset = places.total();
      }
      // The page keeps its old room until rows that turned out smaller are drawn there.
      const top = Math.min(offset - margin(), places.total() - viewport);
      const from = places.rowAt(Math.max(0, top));
      let to = from;
      while (to < count - 1 && places.endOf(to) < top + viewport) to++;
      range = [Math.max(0, from - overscan), Math.min(count - 1, to + overscan)];
      for (let index = range[0]; index <= range[1]; index++) wanted.add(index);
      for (const index of options.keep?.() ?? []) {
        if (index >= 0 && index < count) wanted.add(index);
      }
      if (onEnd && to >= count - 1 - endThreshold && endedAt !== count) {
        endedAt = count;
        queueMicrotask(onEnd);
      }
    }
    const next = [...wanted]
      .sort((a, b) => a - b)
      .map((index) => ({
        index,
        key: places.keyOf(index),
        start: places.startOf(index),
        size: places.sizeOf(index),
        ...(index === found && { found: true as const }),
      }));
    if (!sameItems(items, next)) items = next;
    return items;
  }

  function update() {
    const before = items;
    compute();
    if (items === before) return;
    if (found >= 0 && !items.some(({ index }) => index === found)) found = -1;
    texts.release(new Set(items.map(({ index }) => index)));
    search.sync();
    for (const listener of [...listeners]) listener();
    settleSoon();
  }

  /** The owner draws the rows right after it has heard of them, and before anybody sees the page. */
  function settleSoon() {
    if (settling || !scroller) return;
    settling = true;
    queueMicrotask(() => {
      settling = false;
      if (!scroller) return;
      pay();
      // The page has all of its room by now: what is still owed lies beyond its end.
      if (Math.abs(owed) >= 1) owed = 0;
      readScroller();
      measureDrawn();
      update();
      hold();
      const grown = known;
      known = 0;
      for (const partner of partners?.others() ?? []) partner.laidOut?.(grown);
    });
  }

  /** Rows may have changed since the page told their sizes, and what is read then with them. */
  function measureDrawn() {
    for (const [index, element] of elements) {
      const by = drawn.aboutSizeOf(element) - places.sizeOf(index);
      // What changed by less than a pixel can wait until the page tells.
      if (places.isMeasured(index) && Math.abs(by) < 1) continue;
      resizeRow({ index, element, size: drawn.sizeOf(element) });
    }
    // One that was written anew may be as large as before.
    const read = elements.get(held.index);
    if (read && read.textContent !== held.words) stayAtText(read);
    pay();
  }

  /** What is read may have moved inside its row. */
  function stayAtText(row: HTMLElement) {
    const { index, text } = held;
    if (!text.length || !scroller) return;
    shift(movedBy(text, row) ?? 0);
    held = { index, ...lookAt(row, scroller.getBoundingClientRect().top) };
  }

  /** Remembers what is read: the first row in view that was there before others were drawn. */
  function hold() {
    if (!scroller) return;
    measureDrawn();
    const count = places.count();
    const top = offset - margin();
    const first = count ? places.rowAt(Math.max(0, top)) : 0;
    const edge = scroller.getBoundingClientRect().top;
    let firstDrawn: number | undefined;
    for (let index = first; index < count && places.startOf(index) < top + viewport; index++) {
      const row = elements.get(index);
      if (!row) continue;
      firstDrawn ??= index;
      const read = options.horizontal ? { text: [] } : lookAt(row, edge);
      // Of a row that ends at the edge maybe only the margin shows, which nobody reads.
      if (!read.text.length && !options.horizontal) continue;
      held = { index, ...read };
      return;
    }
    held = { index: firstDrawn ?? first, text: [] };
  }

  function onScroll() {
    readScroller();
    hold();
    update();
  }

  function resizeRow({ index, element, size }: RowSize) {
    layOut();
    const isNew = !places.isMeasured(index);
    if (!size || (!isNew && Math.abs(size - places.sizeOf(index)) < SAME_PX)) return;
    const grown = places.resize(index, size);
    if (index < held.index) {
      shift(grown);
    } else {
      if (index === held.index) stayAtText(element);
      if (isNew) known += grown;
    }
  }

  function onRowSizes(sizes: readonly RowSize[]) {
    for (const size of sizes) resizeRow(size);
    pay();
    update();
  }

  function scrollToIndex(
    index: number,
    { align = 'auto', behavior }: { align?: Align; behavior?: ScrollBehavior } = {},
  ) {
    layOut();
    if (!scroller || index < 0 || index >= places.count()) return;
    owed = 0;
    readScroller();
    const start = places.startOf(index) + margin();
    const size = places.sizeOf(index);
    const targets = {
      start: start - margin(),
      end: start + size - viewport,
      center: start + size / 2 - (viewport + margin()) / 2,
    };
    let target = offset;
    if (align !== 'auto') target = targets[align];
    else if (start < offset + margin()) target = targets.start;
    else if (start + size > offset + viewport) target = targets.end;
    target = Math.max(0, target);
    if (target === offset) return;

    scroller.scrollTo({ [options.horizontal ? 'left' : 'top']: target, behavior });
    readScroller();
    // The rows before it are still to be measured, and it's to stay where it is meanwhile.
    held = { index, text: [] };
    tellMoved(true);
    update();
  }

  function reveal(index: number) {
    found = index;
    scrollToIndex(index, { align: 'center', behavior: 'instant' });
    // It may have been in the middle before.
    update();
  }

  function forgetFound() {
    if (found < 0) return;
    search.get()?.release();
    found = -1;
    update();
  }

  /** After rows came, went or changed without a scroll. */
  function refresh() {
    stale ||= !options.version;
    readScroller();
    layOut();
    pay();
    update();
    texts.write();
    // Places that show a row's text borrow it from there.
    if (texts.slots.size) search.get()?.refresh();
    else search.refresh();
    settleSoon();
  }

  function createHost(element: HTMLElement): FindableHost {
    return {
      scroller: element,
      horizontal: !!options.horizontal,
      count: options.count,
      key: (index) => options.key?.(index) ?? String(index),
      pieces,
      range: () => range,
      items: () => items,
      elements,
      slots: texts.slots,
      place: (index) => ({
        start: places.startOf(index) + margin() - offset,
        size: places.sizeOf(index),
      }),
      reveal,
    };
  }

  return {
    items: compute,
    /** The room that all rows take, without the margin. */
    size() {
      layOut();
      return places.total();
    },
    subscribe: (listener: () => void) => join(listeners, listener),

    /** Gives the end. `findable` lets the browser's search find what isn't drawn. */
    connect(element: HTMLElement, { findable: isFindable = false } = {}) {
      scroller = element;
      owed = 0;
      const joined = joinScroller(element, {
        holds: true,
        prepends() {
          joinsAbove = true;
        },
        moved() {
          if (scroller !== element) return;
          owed = 0;
          onScroll();
        },
      });
      partners = joined;
      const sizes = observeSizes(() => {
        if (scroller !== element) return;
        readScroller();
        update();
      });
      sizes?.observe(element);
      const release = joinReleases([
        on(element, 'scroll', () => scroller === element && onScroll(), { passive: true }),
        on(element, 'pointerdown', forgetFound),
        on(element, 'keydown', forgetFound),
        () => sizes?.disconnect(),
        joined.leave,
        isFindable && options.findable ? search.attach(createHost(element)) : undefined,
      ]);
      readScroller();
      hold();
      update();

      return () => {
        release();
        if (scroller !== element) return;
        scroller = undefined;
        partners = undefined;
      };
    },

    /** Takes a drawn row's element, as its reference hands it over. Gives the end. */
    measure(index: number, element: HTMLElement | null | undefined) {
      if (!element) return () => {};
      if (drawn.add(index, element)) {
        // All rows that were drawn together are measured together.
        if (scroller) settleSoon();
        else resizeRow({ index, element, size: drawn.sizeOf(element) });
      }
      return () => drawn.remove(index, element);
    },

    scrollToIndex,
    /** Shows a row's findable text in an empty element, where the search then marks it. Gives the end. */
    findableText: texts.show,

    refresh,
    /** Forgets what all rows measured. */
    reset() {
      places.forget();
      stale = true;
      refresh();
    },
  };
}

const lookAt = (row: HTMLElement, edge: number) => ({
  text: textBelow(row, edge),
  words: row.textContent,
});

function sameItems(before: readonly VirtualItem[], next: readonly VirtualItem[]) {
  return (
    before.length === next.length &&
    before.every((item, at) => {
      const other = next[at];
      return (
        item.index === other?.index &&
        item.key === other.key &&
        item.start === other.start &&
        item.size === other.size &&
        item.found === other.found
      );
    })
  );
}
