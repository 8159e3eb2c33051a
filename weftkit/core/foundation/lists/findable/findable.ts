/**
 * Lets the browser's own search find the rows that a long list doesn't draw.
 *
 * Each of them has a hidden copy of its text. When the search opens one, the list scrolls to its row.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { HiddenCopy } from '#weftkit/core/foundation/lists/findable/hidden-copy.ts';
import { createHiddenRows } from '#weftkit/core/foundation/lists/findable/hidden-rows.ts';
import { supportsHiddenUntilFound } from '#weftkit/core/foundation/motion/panel.ts';

/** What the list tells of its rows. */
export type FindableHost = {
  readonly scroller: HTMLElement;
  readonly horizontal: boolean;
  count(): number;
  /** Tells a row from the others, wherever it stands. */
  key(index: number): string;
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

/** Gives nothing where the web view can't open what it finds. */
export function attachFindable(host: FindableHost, list: HTMLElement) {
  if (!supportsHiddenUntilFound()) return undefined;
  const hidden = createHiddenRows(host);
  /** The copy that lies open over its row, since the search marks the text there. */
  let parked: HiddenCopy | undefined;
  /** That of the row which the list is scrolling to. */
  let matching: HiddenCopy | undefined;
  let frame = 0;

  function onMatch({ target }: Event) {
    const copy = hidden.copyAt(target);
    // Its group opens next, which isn't meant.
    if (!copy) return;
    release();
    matching = copy;
    host.reveal(copy.row);
    park(copy);
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => show(copy));
  }

  /** The browser scrolls to the text that it found, so that has to lie where the row is. */
  function park(copy: HiddenCopy) {
    parked = copy;
    const { element, row } = copy;
    const { scroller, horizontal } = host;
    const { start, size } = host.place(row);
    const layer = (
      hidden.before.contains(element) ? hidden.before : hidden.after
    ).getBoundingClientRect();
    const view = scroller.getBoundingClientRect();
    const left = view.left + scroller.clientLeft - layer.left;
    const top = view.top + scroller.clientTop - layer.top;
    Object.assign(element.style, {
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
  function show(copy: HiddenCopy) {
    const { row } = copy;
    matching = undefined;
    hidden.closeGroup(row);
    const element = host.elements.get(row);
    const slots = host.slots.get(row);
    (element ?? slots?.[0]?.element)?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    if (slots) {
      hidden.adopt(row);
      release();
    } else if (element && parked === copy) {
      Object.assign(copy.element.style, { left: '0', top: '0', width: '100%', height: '100%' });
      element.append(copy.element);
    }
    sync();
  }

  function release() {
    if (!parked) return;
    const copy = parked;
    parked = undefined;
    copy.element.removeAttribute('style');
    hidden.closeGroup(copy.row);
    hidden.putBack(copy);
  }

  function sync() {
    if (matching) return;
    if (hidden.count() !== host.count()) {
      follow();
      return;
    }
    if (!host.items().some(({ index }) => index === parked?.row)) release();
    hidden.arrange();
  }

  function follow() {
    hidden.follow();
    // Its row may be gone, and then nobody shows it any more.
    if (parked && hidden.copy(parked.row) !== parked) release();
  }

  list.prepend(hidden.before);
  list.append(hidden.after);
  const leaves = [hidden.before, hidden.after].map((layer) => on(layer, 'beforematch', onMatch));
  follow();

  return {
    /** After every change of the drawn rows. */
    sync,
    /** After rows came, went or changed their texts. */
    refresh: follow,
    /** Lets a drawn row borrow its texts. */
    adopt(row: number) {
      if (hidden.count() === host.count()) hidden.adopt(row);
      else follow();
    },
    /** Takes a text back from a place that leaves. */
    restore: hidden.takeBack,
    /** The row being scrolled to for the search, -1 for none. */
    matching: () => matching?.row ?? -1,
    /** Closes what the search opened. */
    release,
    detach() {
      cancelAnimationFrame(frame);
      for (const leave of leaves) leave();
      release();
      hidden.before.remove();
      hidden.after.remove();
    },
  };
}
