/**
 * Keeps a log at its end while its reader is there, and lets go once they scroll up.
 *
 * Away from the end, what is read stands still. Where a virtualizer draws the rows of the same
 * scroller, it sees to that.
 */

import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { rowsOf, watchContent } from '#weftkit/core/foundation/lists/long-list/log-content.ts';
import {
  movedBy,
  type ReadText,
  textBelow,
} from '#weftkit/core/foundation/lists/long-list/read-text.ts';
import { joinScroller } from '#weftkit/core/foundation/lists/long-list/scroll-partners.ts';

type LogState = {
  /** The log scrolls to its end whenever its content grows. */
  readonly following: boolean;
  readonly atBottom: boolean;
  /** Something came below that the reader hasn't seen. */
  readonly unseen: boolean;
};

export type StickToBottomOptions = {
  /** Whether the log begins at its end. */
  readonly initial?: boolean;
  /** So near to the end, in pixels, the log counts as being there. */
  readonly threshold?: number;
  readonly onChange?: (state: LogState) => void;
};

export type StickToBottom = ReturnType<typeof createStickToBottom>;

/** A row with its place in the content, and what is read of it. */
type Pin = { readonly row: Element; readonly top: number; readonly text: ReadText };

// Whoever scrolls up goes on within that time, or has stopped.
const REST_MS = 300;
const UPWARDS = new Set(['ArrowUp', 'PageUp', 'Home']);

export function createStickToBottom({
  initial = true,
  threshold = 24,
  onChange,
}: StickToBottomOptions = {}) {
  const listeners = new Set<(state: LogState) => void>();
  let state: LogState = { following: initial, atBottom: initial, unseen: false };
  /** Whether the reader stays at the end, which a pause only keeps the log from following. */
  let stays = initial;
  /** The row that stands still meanwhile, and how far below the log's upper edge. */
  let pause: { readonly row: Element; top: number } | undefined;
  let scroller: HTMLElement | undefined;
  let partners: ReturnType<typeof joinScroller> | undefined;
  /** Runs while the reader scrolls up and is still near the end. */
  let leaving: ReturnType<typeof setTimeout> | undefined;
  /** No frame has shown the log yet: where its size changes, that has moved it, and no reader. */
  let isNew = false;
  /** Where the log has just scrolled to itself. */
  let ours: number | undefined;
  let lastTop = 0;
  let lastHeight = 0;
  /** The distance from the end that is to stay while rows join above. */
  let anchor: number | undefined;
  let pinned: readonly Pin[] = [];

  function set(change: Partial<LogState>) {
    const next = { ...state, ...change };
    if (next.atBottom) next.unseen = false;
    const { following, atBottom, unseen } = state;
    if (next.following === following && next.atBottom === atBottom && next.unseen === unseen) {
      return;
    }
    state = next;
    onChange?.(next);
    for (const listener of [...listeners]) listener(next);
  }

  function follow(next: boolean) {
    stays = next;
    set({ following: next && !pause });
  }

  const distance = (element: HTMLElement) =>
    element.scrollHeight - element.clientHeight - element.scrollTop;
  const isAtBottom = (element: HTMLElement) => distance(element) <= threshold;

  /** A virtualizer on the same scroller knows its rows better. */
  const isHeld = () => partners?.others().some((partner) => partner.holds) ?? false;

  function moveTo(element: HTMLElement, top: number, behavior?: ScrollBehavior) {
    ours = Math.max(0, Math.round(top));
    const before = element.scrollTop;
    if (behavior === 'smooth') element.scrollTo({ top, behavior });
    else element.scrollTop = top;
    if (element.scrollTop === before) return;
    for (const partner of partners?.others() ?? []) partner.moved(true);
  }

  const goToEnd = (element: HTMLElement, behavior?: ScrollBehavior) =>
    moveTo(element, element.scrollHeight - element.clientHeight, behavior);

  /** Remembers the first rows in view: the very first may be taken away. */
  function pin(element: HTMLElement) {
    pinned = [];
    if (state.following || isHeld()) return;
    const { top, bottom } = element.getBoundingClientRect();
    const rows = rowsOf(element);
    const first = firstInView(rows, top);
    if (first < 0) return;
    pinned = rows
      .slice(first, first + 3)
      .map((row, at) => ({ row, box: row.getBoundingClientRect(), at }))
      .filter(({ box }) => box.height > 0 && box.top < bottom)
      .map(({ row, box, at }) => ({
        row,
        top: box.top - top + element.scrollTop,
        text: at ? [] : textBelow(row, top),
      }));
  }

  /** How far what is read has been pushed down. */
  function pushed(element: HTMLElement) {
    const stays = pinned.find(({ row }) => element.contains(row));
    if (!stays) return undefined;
    const { row, top, text } = stays;
    const edge = element.getBoundingClientRect().top;
    const now = row.getBoundingClientRect().top - edge + element.scrollTop;
    return now - top + (movedBy(text, row) ?? 0);
  }

  const topIn = (element: HTMLElement, row: Element) =>
    row.getBoundingClientRect().top - element.getBoundingClientRect().top;

  /** Also a row in view above it may have grown. */
  function holdPaused(element: HTMLElement) {
    if (!pause || !element.contains(pause.row)) return;
    const { row, top } = pause;
    const now = topIn(element, row);
    // Whoever scrolled on from it reads something else.
    const isSeen = top < element.clientHeight && top + row.getBoundingClientRect().height > 0;
    if (!isSeen) pause.top = now;
    else if (Math.abs(now - top) >= 1) moveTo(element, element.scrollTop + now - top);
  }

  /** Whether somebody scrolled up, and not the web view because the content or the log's box changed. */
  function turnedAway(element: HTMLElement) {
    if (isNew && element.scrollHeight !== lastHeight) return false;
    const reachable = Math.min(lastHeight, element.scrollHeight) - element.clientHeight;
    return element.scrollTop < Math.min(lastTop, reachable) - 1 && !isAtBottom(element);
  }

  /** Whether somebody scrolls in a pause, and reads on from there. */
  const wentOn = (element: HTMLElement) =>
    !!pause && Math.abs(element.scrollTop - lastTop) > 1 && !isAtBottom(element);

  /** `known` is growth that is no news to the reader. */
  function onResize(element: HTMLElement, known = 0) {
    // Its event is still to come.
    if ((stays && turnedAway(element)) || wentOn(element)) onScroll(element);
    isNew = false;
    const height = element.scrollHeight;
    let unseen = false;
    if (state.following) {
      goToEnd(element);
    } else if (isHeld()) {
      unseen = height - known > lastHeight + 1;
    } else {
      let shift = pushed(element);
      if (anchor !== undefined && shift === undefined && height !== lastHeight) {
        shift = height - element.clientHeight - anchor - element.scrollTop;
      }
      shift ??= 0;
      if (Math.abs(shift) >= 1) {
        // Where the content shrank, the web view has moved the scroller already.
        const clamped = element.scrollTop < lastTop && distance(element) <= 1;
        moveTo(element, (clamped ? lastTop : element.scrollTop) + shift);
      }
      unseen = height - shift > lastHeight + 1;
    }
    holdPaused(element);
    if (height !== lastHeight) anchor = undefined;
    lastHeight = height;
    lastTop = element.scrollTop;
    pin(element);
    set({ atBottom: isAtBottom(element), ...(unseen && { unseen }) });
  }

  function stay() {
    clearTimeout(leaving);
    leaving = undefined;
  }

  function onScroll(element: HTMLElement) {
    const top = element.scrollTop;
    const atBottom = isAtBottom(element);
    if (top > lastTop) stay();
    if (ours !== undefined && Math.abs(top - ours) <= 1) {
      if (atBottom) ours = undefined;
    } else if (turnedAway(element) || wentOn(element)) {
      ours = undefined;
      follow(false);
    } else if (atBottom && leaving === undefined) {
      follow(true);
    }
    if (pause) pause.top -= top - lastTop;
    lastTop = top;
    set({ atBottom });
    pin(element);
  }

  /** The reader turns away from the end, before anything has moved. */
  function letGo(element: HTMLElement, following = false) {
    if (element.scrollHeight <= element.clientHeight) return;
    ours = undefined;
    if (following) return;
    // A trackpad goes a pixel at a time, and the end would take its reader back after each.
    stay();
    leaving = setTimeout(() => {
      stay();
      if (scroller === element) onScroll(element);
    }, REST_MS);
    if (!stays) return;
    follow(false);
    pin(element);
  }

  function onWheel(element: HTMLElement, event: WheelEvent) {
    // With Control held it zooms.
    if (event.deltaY >= 0 || event.ctrlKey || event.defaultPrevented) return;
    if (!scrollsWithin(event, element)) letGo(element);
  }

  function onKey(element: HTMLElement, event: KeyboardEvent) {
    if (!UPWARDS.has(event.key) || event.defaultPrevented) return;
    const [target] = event.composedPath();
    if (target instanceof Element && target.closest(EDITABLE)) return;
    if (!scrollsWithin(event, element)) letGo(element);
  }

  /** Goes to the end, and follows it from now on. */
  function scrollToBottom({ behavior }: { behavior?: ScrollBehavior } = {}) {
    pause = undefined;
    follow(true);
    if (scroller) goToEnd(scroller, behavior);
  }

  return {
    get: () => state,
    subscribe: (listener: (state: LogState) => void) => join(listeners, listener),

    /** Follows the element as the scroller. Gives the end. */
    connect(element: HTMLElement) {
      scroller = element;
      const isCurrent = () => scroller === element;
      const joined = joinScroller(element, {
        isLog: true,
        moved(jumped) {
          if (!isCurrent()) return;
          if (jumped) {
            onScroll(element);
            return;
          }
          // The event that follows isn't the reader's turning away.
          lastTop = element.scrollTop;
          set({ atBottom: isAtBottom(element) });
        },
        laidOut: (known) => isCurrent() && onResize(element, known),
      });
      partners = joined;
      const stopWatching = watchContent(element, isHeld, () => isCurrent() && onResize(element));
      const release = joinReleases([
        // The web view would hold the content as well.
        setStyle(element, 'overflow-anchor', 'none'),
        // Before a virtualizer draws the rows there, and asks the log whether it follows.
        on(element, 'scroll', () => isCurrent() && onScroll(element), {
          passive: true,
          capture: true,
        }),
        stay,
        on(element, 'wheel', (event) => onWheel(element, event), { passive: true }),
        on(element, 'touchmove', () => letGo(element, true), { passive: true }),
        on(element, 'keydown', (event) => onKey(element, event)),
        stopWatching,
        joined.leave,
      ]);
      isNew = true;
      lastHeight = element.scrollHeight;
      if (state.following) goToEnd(element);
      lastTop = element.scrollTop;
      set({ atBottom: isAtBottom(element) });

      return () => {
        release();
        if (!isCurrent()) return;
        scroller = undefined;
        partners = undefined;
        pinned = [];
      };
    },

    scrollToBottom,
    /** Lets go of the end, as if the reader had scrolled up. */
    release() {
      follow(false);
      if (scroller) pin(scroller);
    },
    /**
     * Stands still for a reader who is busy with a row. Gives the end: the log follows again then, if it
     * did before and nobody has scrolled meanwhile.
     */
    pause(row: Element) {
      const own = { row, top: scroller ? topIn(scroller, row) : 0 };
      pause = own;
      follow(stays);
      if (scroller) {
        lastTop = scroller.scrollTop;
        pin(scroller);
      }
      return () => {
        if (pause !== own) return;
        pause = undefined;
        if (stays) scrollToBottom();
      };
    },
    /** Whether the log follows its end, or will again after a pause. */
    stays: () => stays,
    /** Right before content joins above: what is read is to stay where it is. */
    prepend() {
      if (scroller) anchor = distance(scroller);
      for (const partner of partners?.others() ?? []) partner.prepends?.();
    },
  };
}

/** The first row that ends below the height `top`. */
function firstInView(rows: readonly Element[], top: number) {
  let found = -1;
  let low = 0;
  let high = rows.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    let probe = middle;
    // Rows that aren't displayed have no place.
    while (probe < high && !rows[probe]?.getClientRects().length) probe++;
    const row = probe < high ? rows[probe] : undefined;
    if (row && row.getBoundingClientRect().bottom <= top) {
      low = probe + 1;
    } else {
      if (row) found = probe;
      high = middle;
    }
  }
  return found;
}

/** Whether something inside the log takes the turn of the wheel, or the key, for itself. */
function scrollsWithin(event: Event, scroller: Element) {
  const [target] = event.composedPath();
  let at = target instanceof Element ? target : null;
  for (; at && at !== scroller; at = at.parentElement) {
    if (at.scrollHeight <= at.clientHeight) continue;
    const { overflowY, overscrollBehaviorY } = getComputedStyle(at);
    const scrolls = overflowY === 'auto' || overflowY === 'scroll';
    if (scrolls && (at.scrollTop > 0 || overscrollBehaviorY !== 'auto')) return true;
  }
  return false;
}
