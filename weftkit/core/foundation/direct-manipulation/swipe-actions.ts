/**
 * Rows that are swiped sideways to reveal buttons behind them, or swiped far to run one at once.
 *
 * At most one row is open. The owner renders each row with its moving content and the actions of each
 * side; the arrow keys do all that a finger can.
 */

import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { FOCUSABLE } from '#weftkit/core/foundation/focus/tab-order.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import { storeKey } from '#weftkit/core/foundation/kernel/store-key.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { rubberBand } from '#weftkit/core/foundation/motion/rubber-band.ts';
import { createVelocityTracker } from '#weftkit/core/foundation/motion/velocity.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { scrolls } from '#weftkit/core/foundation/platform/scrolls.ts';

export type SwipeSide = 'start' | 'end';
export type OpenRow = { readonly key: string; readonly side: SwipeSide };
export type SwipeDraft = OpenRow & {
  /** How far the content has moved, in pixels, positive to the right. */
  readonly x: number;
  /** Letting go now runs the action for a long swipe. */
  readonly full: boolean;
};

type SwipeOptions<State> = {
  /** The state key of the open row. */
  readonly key: keyof State & string;
  /** That of the swipe in progress. */
  readonly draft: keyof State & string;
  readonly disabled?: (row: string) => boolean;
  /** The share of the row's width from which a swipe is a long one. */
  readonly fullSwipe?: () => number;
  /** Tells whether it did something; the row stays open where it didn't. */
  readonly onFullSwipe?: (
    row: string,
    side: SwipeSide,
    details: { readonly event: PointerEvent },
  ) => boolean;
};

const SLOP_PX = 8;
const FLICK_PX_PER_MS = 0.3;

export function createSwipeActions<State extends object>(
  context: Pick<PrimitiveContext<never, State>, 'store' | 'onDestroy'>,
  options: SwipeOptions<State>,
) {
  const { store } = context;
  const openRow = storeKey<OpenRow, State>(store, options.key);
  const draft = storeKey<SwipeDraft, State>(store, options.draft);
  const drags = createDragSession(context.onDestroy);
  const rows = new Map<string, HTMLElement>();
  const actions = new Map<string, HTMLElement>();
  let stopWatching = () => {};
  context.onDestroy(() => stopWatching());

  const placeOf = (row: string, side: SwipeSide) => `${side}:${row}`;
  const actionsOf = (row: string, side: SwipeSide) => actions.get(placeOf(row, side));
  const widthOf = (row: string, side: SwipeSide) => actionsOf(row, side)?.offsetWidth ?? 0;
  const buttonsOf = (row: string, side: SwipeSide) =>
    Array.from(actionsOf(row, side)?.querySelectorAll<HTMLElement>(FOCUSABLE) ?? []);
  const isDisabled = (row: string) => options.disabled?.(row) ?? false;

  /** The content moves to the right to show the start, or to the left in right-to-left rows. */
  const signOf = (row: string, side: SwipeSide) =>
    (side === 'start') === isRTL(rows.get(row)) ? -1 : 1;
  const sideOf = (row: string, x: number): SwipeSide =>
    Math.sign(x) === signOf(row, 'start') ? 'start' : 'end';

  const openSide = (state: State, row: string) => {
    const open = openRow.of(state);
    return open?.key === row ? open.side : undefined;
  };
  const draftOf = (state: State, row: string) => {
    const swipe = draft.of(state);
    return swipe?.key === row ? swipe : undefined;
  };
  const restOf = (state: State, row: string) => {
    const side = openSide(state, row);
    return side ? widthOf(row, side) * signOf(row, side) : 0;
  };
  const offset = (state: State, row: string) => draftOf(state, row)?.x ?? restOf(state, row);

  /** Writes the open row together with the end of the swipe, so that nothing jumps in between. */
  function settle(open: OpenRow | null) {
    stopWatching();
    stopWatching = () => {};
    store.set({ [openRow.name]: open, [draft.name]: null } as Partial<State>);
    const row = open && rows.get(open.key);
    if (!row) return;
    stopWatching = on(
      row.ownerDocument,
      'pointerdown',
      (event) => {
        const [target] = event.composedPath();
        if (event.isPrimary && target instanceof Node && !row.contains(target)) settle(null);
      },
      true,
    );
  }

  function show(row: string, side: SwipeSide, { focus = false } = {}) {
    if (isDisabled(row) || !widthOf(row, side)) return false;
    settle({ key: row, side });
    if (focus) {
      // Its attributes may follow only with the next render, and until then nothing takes the focus.
      actionsOf(row, side)?.removeAttribute('inert');
      buttonsOf(row, side)[0]?.focus({ preventScroll: true });
    }
    return true;
  }

  function close({ focus = false } = {}) {
    const open = openRow.get();
    if (!open) return false;
    // While its buttons still hold the focus, or it would be lost with them.
    if (focus) rows.get(open.key)?.focus({ preventScroll: true });
    settle(null);
    return true;
  }

  function swipe(press: PointerEvent, key: string, row: HTMLElement) {
    const from = restOf(store.get(), key);
    const width = Math.max(1, row.offsetWidth);
    const fraction = options.fullSwipe?.() ?? 0.6;
    const speed = createVelocityTracker();
    const isTaken = scrollsWithin(press, row);
    speed.add(press.timeStamp, press.clientX);

    function follow({ event }: { readonly event: PointerEvent }) {
      speed.add(event.timeStamp, event.clientX);
      const raw = from + event.clientX - press.clientX;
      const side = sideOf(key, raw);
      const room = widthOf(key, side);
      const runs = !!options.onFullSwipe && room > 0;
      const limit = runs ? width : room;
      const distance = Math.abs(raw);
      const shown = Math.min(distance, limit) + rubberBand(distance - limit, width);
      const full = runs && distance >= width * fraction;
      draft.set({ key, side, x: Math.sign(raw) * shown, full });
    }

    function end(event: PointerEvent, canceled: boolean) {
      const swiped = draftOf(store.get(), key);
      if (!swiped || isDisabled(key)) {
        settle(null);
        return;
      }
      const { side, x, full } = swiped;
      if (full && !canceled && options.onFullSwipe?.(key, side, { event })) {
        settle(null);
        return;
      }
      const velocity = canceled ? 0 : speed.velocity(event.timeStamp);
      const isFlick = Math.abs(velocity) >= FLICK_PX_PER_MS;
      const room = widthOf(key, side);
      const opens = isFlick ? Math.sign(velocity) === Math.sign(x) : Math.abs(x) >= room / 2;
      settle(opens && room && x ? { key, side } : null);
    }

    drags.startOnMove(row, press, {
      pick(event) {
        const x = Math.abs(event.clientX - press.clientX);
        const y = Math.abs(event.clientY - press.clientY);
        return Math.hypot(x, y) < SLOP_PX ? undefined : y < x && !isTaken;
      },
      onTap: () => openSide(store.get(), key) && close(),
      onMove: follow,
      onEnd: end,
    });
  }

  /** Moves the focus among the buttons of the open side, and out of it towards the content. */
  function move(row: string, side: SwipeSide, forward: boolean) {
    const buttons = buttonsOf(row, side);
    const at = buttons.findIndex((button) => button.matches(':focus'));
    const next = at < 0 ? undefined : buttons[at + (forward ? 1 : -1)];
    const towardsContent = forward === (side === 'start');
    if (next) next.focus({ preventScroll: true });
    else if (towardsContent) close({ focus: true });
    else if (at < 0) buttons[0]?.focus({ preventScroll: true });
  }

  function takesKey(event: KeyboardEvent, row: string) {
    const side = openSide(store.get(), row);
    if (event.key === 'Escape') return !!side && close({ focus: true });
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return false;
    // In the reading direction.
    const forward = (event.key === 'ArrowRight') !== isRTL(rows.get(row));
    if (side) {
      move(row, side, forward);
      return true;
    }
    return !event.repeat && show(row, forward ? 'start' : 'end', { focus: true });
  }

  return {
    open: openRow.get,
    offset,
    /** Live attributes of a row's moving content. */
    contentAttrs(state: State, row: string): Attributes {
      const x = offset(state, row);
      const swiped = draftOf(state, row);
      return {
        style: `--swipe-x:${x}px`,
        'data-swipe': x ? sideOf(row, x) : undefined,
        'data-swiping': swiped && '',
        'data-full': swiped?.full ? '' : undefined,
      };
    },
    actionsAttrs: (state: State, row: string, side: SwipeSide): Attributes => ({
      'data-side': side,
      inert: openSide(state, row) === side ? undefined : '',
    }),

    bindRow(element: HTMLElement, row: string) {
      rows.set(row, element);
      // Else the browser takes a finger that moves sideways for itself.
      const restore = setStyle(element, 'touch-action', 'pan-y');
      return () => {
        restore();
        if (rows.get(row) === element) rows.delete(row);
      };
    },
    bindActions(element: HTMLElement, row: string, side: SwipeSide) {
      const place = placeOf(row, side);
      actions.set(place, element);
      return () => {
        if (actions.get(place) === element) actions.delete(place);
      };
    },

    show,
    close,
    pointerdown(event: PointerEvent, row: string, element: HTMLElement) {
      if (!drags.accepts(event) || isDisabled(row)) return;
      const side = openSide(store.get(), row);
      const [target] = event.composedPath();
      if (side && target instanceof Node && actionsOf(row, side)?.contains(target)) return;
      if (side || widthOf(row, 'start') || widthOf(row, 'end')) swipe(event, row, element);
    },
    /** Tells whether the key was for the row. */
    keydown(event: KeyboardEvent, row: string) {
      const { altKey, ctrlKey, metaKey, shiftKey, defaultPrevented } = event;
      if (altKey || ctrlKey || metaKey || shiftKey || defaultPrevented) return false;
      const [target] = event.composedPath();
      // The arrows move the caret there.
      if (target instanceof Element && target.closest(EDITABLE)) return false;
      if (!takesKey(event, row)) return false;
      event.preventDefault();
      return true;
    },
  };
}

/** Whether the finger is on something in the row that it scrolls sideways, as a long line of code. */
function scrollsWithin(press: Event, row: Element) {
  const [target] = press.composedPath();
  let at = target instanceof Element ? target : null;
  while (at && at !== row && !scrolls(at, 'x')) at = at.parentElement;
  return at !== null && at !== row;
}
