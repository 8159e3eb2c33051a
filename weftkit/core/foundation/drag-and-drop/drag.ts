import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';

/** What the pointer did since the last frame. The record is used again for the next one. */
type DragMove = {
  readonly x: number;
  readonly y: number;
  readonly movementX: number;
  readonly movementY: number;
  /** The pointer is hidden and stays where it is; only its movements count. */
  readonly locked: boolean;
  readonly event: PointerEvent;
};

export type DragOptions = {
  /** How far the pointer may wander, in pixels, before the drag starts. */
  readonly threshold?: number;
  /** False refuses the drag. */
  readonly onStart?: (event: PointerEvent) => boolean | undefined;
  readonly onMove?: (move: DragMove) => void;
  readonly onEnd?: (event: PointerEvent, canceled: boolean) => void;
  readonly cancelOnEscape?: boolean;
  /** Locks a mouse that drags, so that it never meets the edge of the screen. */
  readonly lock?: boolean;
};

// A hand that presses is never quite still.
const DRAG_PX = 3;

const followed = pageWide('weftkit.drag-presses@1', () => new WeakSet<Event>());

export const isDrag = (x: number, y: number) => Math.abs(x) >= DRAG_PX || Math.abs(y) >= DRAG_PX;

/** Whether a press belongs to a drag already, so that nobody else should follow it. */
export const isDragPress = (event: Event) => followed.has(event);

/** Whether a press is one to follow: of the main button or the first finger, and nobody took it. */
export const isFreePress = (event: PointerEvent) =>
  event.button === 0 &&
  (event.isPrimary || event.pointerType === 'mouse') &&
  !event.defaultPrevented;

/**
 * Follows the pointer of a press until it is released. Gives the way to stop earlier, which tells
 * nobody.
 */
export function bindDrag(element: HTMLElement, down: PointerEvent, options: DragOptions) {
  const { threshold = 0, onStart, onMove, onEnd, cancelOnEscape, lock } = options;
  const doc = element.ownerDocument;
  const releases: (() => void)[] = [];
  const release = joinReleases(releases);
  const move = { x: 0, y: 0, movementX: 0, movementY: 0, locked: false, event: down };
  let last = down;
  let started = false;
  let dragged = false;
  let frame = 0;

  function flush() {
    if (!frame) return;
    cancelAnimationFrame(frame);
    frame = 0;
    onMove?.(move);
    move.movementX = 0;
    move.movementY = 0;
  }

  function stop() {
    cancelAnimationFrame(frame);
    frame = 0;
    release();
  }

  function end(event: PointerEvent, canceled: boolean) {
    flush();
    // What just moved may have ended the drag itself.
    if (!releases.length) return;
    stop();
    onEnd?.(event, canceled);
  }

  function capture() {
    const { pointerId } = down;
    try {
      element.setPointerCapture(pointerId);
    } catch {
      // The pointer may be gone by now. Its moves still reach the document.
    }
    releases.push(() => {
      if (element.hasPointerCapture(pointerId)) element.releasePointerCapture(pointerId);
    });
  }

  function start() {
    started = true;
    if (cancelOnEscape) releases.push(on(doc, 'keydown', cancelByKey, true));
  }

  function cancelByKey(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    if (dragged) swallowNextClick(doc, true, down.pointerId);
    end(last, true);
  }

  function follow(event: PointerEvent) {
    if (event.pointerId !== down.pointerId) return;
    if (event.pointerType === 'mouse' && !event.buttons) {
      end(event, false);
      return;
    }
    const x = event.clientX - down.clientX;
    const y = event.clientY - down.clientY;
    if (!started) {
      if (Math.abs(x) <= threshold && Math.abs(y) <= threshold) return;
      if (onStart?.(event) === false) {
        stop();
        return;
      }
      if (threshold) capture();
      start();
    }
    if (!dragged && isDrag(x, y)) {
      dragged = true;
      if (lock && down.pointerType === 'mouse') releases.push(lockPointer(element));
    }
    move.locked = doc.pointerLockElement !== null;
    move.movementX += move.locked ? event.movementX : event.clientX - last.clientX;
    move.movementY += move.locked ? event.movementY : event.clientY - last.clientY;
    move.x = event.clientX;
    move.y = event.clientY;
    move.event = event;
    last = event;
    frame ||= requestAnimationFrame(flush);
  }

  followed.add(down);
  releases.push(
    on(doc, 'pointermove', follow),
    on(doc, 'pointerup', (event) => {
      if (event.pointerId !== down.pointerId) return;
      if (dragged) swallowNextClick(doc, false, down.pointerId);
      end(event, false);
    }),
    on(doc, 'pointercancel', (event) => {
      if (event.pointerId === down.pointerId) end(event, true);
    }),
  );
  if (!threshold) {
    capture();
    if (!onStart) start();
  }
  return stop;
}

/** The browser may refuse, or agree only when the drag is over. */
function lockPointer(element: HTMLElement) {
  const doc = element.ownerDocument;
  let wanted = true;
  const leave = () => {
    if (!wanted && doc.pointerLockElement) doc.exitPointerLock();
  };
  Promise.resolve(element.requestPointerLock()).then(leave, () => {});
  return () => {
    wanted = false;
    leave();
  };
}
