/**
 * Moves items within a list and between lists, by pointer and by keyboard, and tells screen readers of
 * each step.
 */

import { collapseSpaces } from '#common/texts/spaces.ts';
import { afterRest } from '#weftkit/core/foundation/drag-and-drop/after-rest.ts';
import { type Lists, listOf } from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';
import {
  type AutoScrollOptions,
  createAutoScroll,
} from '#weftkit/core/foundation/drag-and-drop/auto-scroll.ts';
import {
  createDraftMove,
  type DraftMoveOptions,
} from '#weftkit/core/foundation/drag-and-drop/draft-move.ts';
import { bindDragPreview } from '#weftkit/core/foundation/drag-and-drop/drag-preview.ts';
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { dropIndex } from '#weftkit/core/foundation/drag-and-drop/reorder.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import { keepFocus } from '#weftkit/core/foundation/focus/keep-focus.ts';
import { FOCUSABLE } from '#weftkit/core/foundation/focus/tab-order.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { distanceTo, type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

type TransferMessage = {
  readonly type: 'grab' | 'move' | 'drop' | 'cancel';
  readonly key: string;
  readonly label: string;
  /** The list's label. */
  readonly list: string;
  /** From 1. */
  readonly position: number;
  readonly total: number;
};

type TransferOptions<State> = DraftMoveOptions<State> & {
  readonly label?: (key: string) => string | undefined;
  readonly listLabel?: (list: string) => string | undefined;
  readonly message?: (message: TransferMessage) => string;
  /** The order that Left and Right follow. */
  readonly order?: () => readonly string[];
  readonly createAutoScroll?: false | AutoScrollOptions;
};

/** How long a finger rests on an item to pick it up, and how far it may wander meanwhile. */
const HOLD_MS = 350;
const HOLD_PX = 8;

const STATE_ATTRIBUTES = ['data-moving', 'data-dragging', 'data-grabbed'];

export function createTransfer<State extends object>(
  context: Pick<PrimitiveContext<never, State>, 'store' | 'onDestroy'>,
  options: TransferOptions<State>,
) {
  const draftMove = createDraftMove(context, options);
  const { draft, committed } = draftMove;
  const drags = createDragSession(context.onDestroy);
  const lists = new Map<string, HTMLElement>();
  const items = new Map<string, HTMLElement>();
  /** Which of its controls had the focus when the item was picked up. */
  let focusedIndex = -1;
  let dragged = false;
  let stopWatching = () => {};
  context.onDestroy(() => stopWatching());
  /** For the hold of a finger. */
  const waiting: (() => void)[] = [];
  const stopWaiting = joinReleases(waiting);
  context.onDestroy(stopWaiting);

  context.store.subscribe(() => {
    if (draft()) return;
    stopWatching();
    // Somebody else may have deleted what is being dragged.
    if (dragged) drags.cancel();
  });

  function textOf(key: string) {
    const item = items.get(key);
    return collapseSpaces(item?.textContent ?? '') || (item?.ariaLabel ?? '');
  }

  function say(type: TransferMessage['type'], key: string, arrangement: Lists) {
    const name = listOf(arrangement, key);
    const keys = (name !== undefined && arrangement[name]) || [];
    const message = {
      type,
      key,
      label: options.label?.(key) ?? textOf(key),
      list: name === undefined ? '' : (options.listLabel?.(name) ?? name),
      position: Math.max(1, keys.indexOf(key) + 1),
      total: keys.length,
    };
    announce((options.message ?? defaultMessage)(message), { priority: 'assertive' });
  }

  const focusablesOf = (item: HTMLElement) => [...item.querySelectorAll<HTMLElement>(FOCUSABLE)];

  function rememberFocus(key: string) {
    const item = items.get(key);
    focusedIndex = item ? focusablesOf(item).findIndex((one) => one.matches(':focus')) : -1;
  }
  const restoreFocus = (key: string) =>
    keepFocus(() => {
      const item = items.get(key);
      return item && (focusablesOf(item)[focusedIndex] ?? item);
    });

  function pickUp(key: string, pointer = false) {
    if (!draftMove.grab(key, pointer)) return false;
    rememberFocus(key);
    say('grab', key, committed());
    // Left behind, an item that the keyboard picked up would keep all others from moving.
    if (!pointer) {
      stopWatching = on(document, 'pointerdown', () => cancel({ focus: false }), true);
    }
    return true;
  }

  function moveTo(list: string, index: number) {
    if (!draftMove.moveTo(list, index)) return false;
    const held = draft();
    if (!held) return true;
    say('move', held.key, held.lists);
    if (!held.pointer) restoreFocus(held.key);
    return true;
  }

  function drop(event?: Event, reason = 'move-key') {
    const held = draft();
    if (!held) return false;
    const accepted = draftMove.drop({ reason, event });
    if (accepted) say('drop', held.key, held.lists);
    else say('cancel', held.key, committed());
    if (!held.pointer) restoreFocus(held.key);
    return accepted;
  }

  function cancel({ focus = true } = {}) {
    const held = draft();
    if (!held || !draftMove.cancel()) return false;
    say('cancel', held.key, committed());
    if (focus && !held.pointer) restoreFocus(held.key);
    return true;
  }

  /** Where the held item is in its list, and what stands around it. */
  function placeOf(key: string, arrangement: Lists) {
    const name = listOf(arrangement, key) ?? '';
    const keys = arrangement[name] ?? [];
    return { name, index: keys.indexOf(key), last: keys.length - 1 };
  }

  /** To the nearest list on that side which takes the item. */
  function moveAcross(step: 1 | -1) {
    const held = draft();
    if (!held) return;
    const { name, index } = placeOf(held.key, held.lists);
    const order = options.order?.() ?? Object.keys(held.lists);
    for (let at = order.indexOf(name) + step; at >= 0 && at < order.length; at += step) {
      const next = order[at];
      if (next !== undefined && moveTo(next, index)) return;
    }
  }

  function moveByKey(event: KeyboardEvent, key: string, arrangement: Lists) {
    const { name, index, last } = placeOf(key, arrangement);
    const across = event.altKey || event.ctrlKey || event.metaKey ? 0 : 1;
    const isMirrored = event.target instanceof Element && isRTL(event.target);
    const forward = isMirrored ? 'ArrowLeft' : 'ArrowRight';
    if (event.key === 'ArrowUp') moveTo(name, index - 1);
    else if (event.key === 'ArrowDown') moveTo(name, index + 1);
    else if (event.key === 'Home') moveTo(name, 0);
    else if (event.key === 'End') moveTo(name, last);
    else if (across && /^Arrow(Left|Right)$/.test(event.key)) {
      moveAcross(event.key === forward ? 1 : -1);
    } else return;
    event.preventDefault();
  }

  /** The nearest list, and the place in it, for something held at a point. */
  function track(key: string, point: Point) {
    let nearest: string | undefined;
    let least = Number.POSITIVE_INFINITY;
    for (const [name, element] of lists) {
      const distance = element.isConnected
        ? distanceTo(element.getBoundingClientRect(), point)
        : Number.POSITIVE_INFINITY;
      if (distance >= least) continue;
      nearest = name;
      least = distance;
    }
    const held = draft();
    if (nearest === undefined || !held) return;
    const others = (held.lists[nearest] ?? []).filter((one) => one !== key);
    const elements = others.map((one) => items.get(one)).filter((one) => one !== undefined);
    moveTo(nearest, dropIndex(elements, point.y, placeOf(key, held.lists).index));
  }

  function follow(press: PointerEvent, key: string, item: HTMLElement, onLeave = () => {}) {
    let preview: ReturnType<typeof bindDragPreview> | undefined;
    let hadFocus = false;
    let point = pointOf(press);
    const scrolling =
      options.createAutoScroll !== false
        ? createAutoScroll({
            ...options.createAutoScroll,
            ignore: () => preview?.element,
            onScroll: () => track(key, point),
          })
        : undefined;

    // Drawn in another list, the item is another element, and would lose the pointer.
    drags.start(item.ownerDocument.documentElement, press, {
      threshold: 3,
      cancelOnEscape: true,
      onStart() {
        hadFocus = item.contains(activeElement(item.ownerDocument));
        preview = bindDragPreview(item, point, { without: STATE_ATTRIBUTES });
        if (!pickUp(key, true)) {
          preview.remove();
          return false;
        }
        dragged = true;
        return true;
      },
      onMove({ x, y, event }) {
        event.preventDefault();
        point = { x, y };
        // Before anything moves: what is measured after that makes the browser lay the page out twice.
        track(key, point);
        preview?.move(point);
        scrolling?.update(point);
      },
      onEnd(event, canceled) {
        onLeave();
        scrolling?.stop();
        preview?.remove();
        if (!dragged) return;
        dragged = false;
        if (canceled) cancel();
        else drop(event, 'drag');
        if (hadFocus) restoreFocus(key);
      },
    });
  }

  /** A finger scrolls what it moves over, and picks up what it rests on. */
  function followOnceHeld(press: PointerEvent, key: string, item: HTMLElement) {
    const doc = item.ownerDocument;
    const isMine = ({ pointerId }: PointerEvent) => pointerId === press.pointerId;
    stopWaiting();
    const stopTimer = afterRest(() => {
      stopWaiting();
      // A person can't feel when it was long enough.
      item.dataset.grabbed = '';
      const held = [
        () => delete item.dataset.grabbed,
        // Drawn in another list, the item is another element, and the finger still belongs to this one.
        on(item, 'touchmove', (event) => event.preventDefault(), { passive: false }),
        on(doc, 'contextmenu', (event) => event.preventDefault()),
      ];
      follow(press, key, item, joinReleases(held));
    }, HOLD_MS);
    waiting.push(
      stopTimer,
      on(doc, 'pointermove', (event) => {
        const { x, y } = pointOf(event);
        const start = pointOf(press);
        if (isMine(event) && Math.hypot(x - start.x, y - start.y) > HOLD_PX) stopWaiting();
      }),
      on(doc, 'pointerup', (event) => isMine(event) && stopWaiting()),
      on(doc, 'pointercancel', (event) => isMine(event) && stopWaiting()),
    );
  }

  const remember = (elements: Map<string, HTMLElement>, element: HTMLElement, name: string) => {
    elements.set(name, element);
    return () => {
      if (elements.get(name) === element) elements.delete(name);
    };
  };

  return {
    bindList: (element: HTMLElement, list: string) => remember(lists, element, list),
    bindItem(element: HTMLElement, key: string) {
      const forget = remember(items, element, key);
      // Without one from the start, the browser scrolls without asking, also under an item that is held.
      const stopAsking = on(element, 'touchmove', () => {}, { passive: false });
      return () => {
        stopAsking();
        const before = committed();
        // Somebody else may have moved or deleted it, or its whole list.
        if (element.contains(activeElement(element.ownerDocument))) {
          keepFocus(() => items.get(heirOf(key, before, committed()) ?? ''));
        }
        forget();
      };
    },

    lists: draftMove.lists,
    moving: (state: State, key: string) => draftMove.draftOf(state)?.key === key,
    dragging(state: State, key: string) {
      const held = draftMove.draftOf(state);
      return held?.key === key && held.pointer;
    },

    /** Tells whether the key was for the item. */
    keydown(event: KeyboardEvent, key: string) {
      const held = draft();
      if (event.defaultPrevented || held?.pointer) return held !== null;
      const acts = event.key === ' ' || event.key === 'Enter';
      if (!held) {
        const [target] = event.composedPath();
        const isText = target instanceof Element && target.closest(EDITABLE) !== null;
        if (!acts || isText || event.altKey || event.ctrlKey || event.metaKey) return false;
        // Held down, it would pick the item up and drop it over and over.
        if (!event.repeat && !pickUp(key)) return false;
        event.preventDefault();
        return true;
      }
      if (event.key === 'Tab') {
        cancel({ focus: false });
      } else if (acts) {
        event.preventDefault();
        if (!event.repeat) drop(event);
      } else if (event.key === 'Escape') {
        event.preventDefault();
        event.stopPropagation();
        cancel();
      } else {
        moveByKey(event, held.key, held.lists);
      }
      return true;
    },

    pointerdown(event: PointerEvent, key: string) {
      const item = items.get(key);
      const [target] = event.composedPath();
      const isText = target instanceof Element && target.closest(EDITABLE) !== null;
      if (!item || isText || draft() || !drags.accepts(event)) return;
      if (event.pointerType === 'touch') followOnceHeld(event, key, item);
      else follow(event, key, item);
    },

    /** Picks an item up as Space does. */
    grab: (key: string) => pickUp(key),
    moveTo,
    drop: (event?: Event) => drop(event),
    cancel: () => cancel(),
    move(key: string, list: string, index: number) {
      const moved = draftMove.move(key, list, index);
      if (moved) say('drop', key, moved);
      return moved !== undefined;
    },
  };
}

/** Who is next in place of an item: itself elsewhere, what followed it, or the nearest one. */
function heirOf(key: string, before: Lists, next: Lists): string | undefined {
  if (listOf(next, key) !== undefined) return key;
  const list = listOf(before, key) ?? '';
  const names = Object.keys(before);
  const place = names.indexOf(list);
  const nearest = names
    .filter((name) => next[name]?.length)
    .sort((a, b) => Math.abs(names.indexOf(a) - place) - Math.abs(names.indexOf(b) - place));
  const keys = next[nearest[0] ?? ''] ?? [];
  return keys[Math.min(before[list]?.indexOf(key) ?? 0, keys.length - 1)];
}

function defaultMessage({ type, label, list, position, total }: TransferMessage) {
  const place = `${list}, position ${position} of ${total}.`;
  if (type === 'grab') return `Picked up ${label}, ${place}`;
  if (type === 'move') return `${label}, ${place}`;
  return type === 'drop' ? `Dropped ${label} in ${place}` : `Moved ${label} back to ${place}`;
}
