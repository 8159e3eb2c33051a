/** Follows what presses a sheet: a finger by its touches, a mouse or a pen by the pointer. */
import { isDragPress } from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import type { SheetMachineState } from '#weftkit/core/foundation/motion/sheet-types.ts';
import { type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import type { ScrollContext } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import type { SheetDriverOptions } from '#weftkit/core/foundation/popups/sheet/driver.ts';
import { mayDrag } from '#weftkit/core/foundation/popups/sheet/press.ts';

/** The sheet under a hand. */
export type Hand = {
  phase(): SheetMachineState['phase'];
  isClosing(): boolean;
  /** Notes where the pointer was, for its speed. */
  track(event: Event, at: Point): void;
  down(event: Event, at: Point, pointer: 'touch' | 'mouse' | 'pen'): void;
  /** `target` is what was pressed. Gives what of it scrolls. */
  move(event: Event, at: Point, target: EventTarget | null): ScrollContext | undefined;
  /** A gesture that was cut off throws nothing. */
  up(event: Event, isCut: boolean): void;
  /** Whether a press that barely moved yet is the sheet's, rather than its content's. */
  wouldTake(from: Point, at: Point, scroll: ScrollContext | undefined): boolean;
  /** Notes where a sheet goes that is about to be caught. Gives what sends it on, if it went anywhere. */
  catch(): () => boolean;
};

type Watched = Pick<SheetDriverOptions, 'sheet' | 'owns' | 'canMouseDrag'>;

const CAPTURE = { capture: true };
const WATCHING = { ...CAPTURE, passive: true };
const DECIDING = { ...CAPTURE, passive: false };

const pointOfTouch = ({ clientX: x, clientY: y }: Touch): Point => ({ x, y });

export function watchTouch({ sheet, owns }: Watched, hand: Hand) {
  const doc = sheet.ownerDocument;
  let press: Event | undefined;
  const gesture: (() => void)[] = [];
  const letGo = joinReleases(gesture);

  function notePress(event: PointerEvent) {
    press = event;
  }

  function start(event: TouchEvent) {
    // Controls that are dragged take their press before the touch is told.
    const isTaken = press !== undefined && isDragPress(press);
    press = undefined;
    const { target } = event;
    const [finger] = event.changedTouches;
    if (!finger || gesture.length || event.touches.length > 1 || isTaken || hand.isClosing())
      return;
    if (!owns(target) || !mayDrag(target, sheet)) return;
    follow(event, target, finger);
  }

  function follow(down: TouchEvent, target: Element, finger: Touch) {
    const origin = pointOfTouch(finger);
    const ours = (event: TouchEvent) =>
      [...event.changedTouches].find(({ identifier }) => identifier === finger.identifier);
    const end = (event: TouchEvent) => {
      if (!ours(event)) return;
      letGo();
      hand.up(event, event.type === 'touchcancel');
    };
    // The events of a finger go to what it first touched, also when that has left the page.
    gesture.push(
      on(target as HTMLElement, 'touchmove', onMove, DECIDING),
      on(target as HTMLElement, 'touchend', end, WATCHING),
      on(target as HTMLElement, 'touchcancel', end, WATCHING),
    );
    hand.down(down, origin, 'touch');

    function onMove(event: TouchEvent) {
      const touch = ours(event);
      if (!touch) return;
      const at = pointOfTouch(touch);
      const before = hand.phase();
      hand.track(event, at);
      const scroll = hand.move(event, at, target);
      const phase = hand.phase();
      const takes =
        phase === 'dragging' || (phase === 'pending' && hand.wouldTake(origin, at, scroll));
      if (!takes) return;
      if (event.cancelable) {
        event.preventDefault();
      } else if (phase === 'dragging' && before !== phase && scroll) {
        // The browser scrolls already, and would go on with what is around.
        gesture.push(setStyle(scroll.area, 'overscroll-behavior', 'none'));
      }
    }
  }

  return joinReleases([
    on(sheet, 'pointerdown', notePress, CAPTURE),
    on(doc, 'touchstart', start, WATCHING),
    // Only where somebody may refuse does the browser wait with its own scrolling.
    on(sheet, 'touchmove', () => {}, DECIDING),
    letGo,
  ]);
}

export function watchMouse({ sheet, owns, canMouseDrag }: Watched, hand: Hand) {
  const doc = sheet.ownerDocument;
  const gesture: (() => void)[] = [];
  const letGo = joinReleases(gesture);

  function start(down: PointerEvent) {
    const { target, pointerId, pointerType, button } = down;
    if (pointerType === 'touch' || button !== 0 || gesture.length || hand.isClosing()) return;
    if (!owns(target) || !mayDrag(target, sheet) || !canMouseDrag(target)) return;

    let isDragging = false;
    const resume = hand.catch();
    const end = (event: PointerEvent, isCut: boolean) => {
      letGo();
      // A control that is dragged turned out to have the press.
      const isTaken = isDragPress(down);
      if (!isTaken || !resume()) hand.up(event, isCut || isTaken);
      if (isDragging && !isCut) swallowNextClick(doc, false, pointerId);
    };
    const move = (event: PointerEvent) => {
      const isReleased = pointerType === 'mouse' && !event.buttons;
      if (isReleased || isDragPress(down)) {
        end(event, true);
        return;
      }
      const samples = event.getCoalescedEvents();
      for (const sample of samples.length ? samples : [event]) hand.track(sample, pointOf(sample));
      hand.move(event, pointOf(event), target);
      if (isDragging || hand.phase() !== 'dragging') return;
      isDragging = true;
      doc.getSelection()?.removeAllRanges();
      gesture.push(setStyle(sheet, 'user-select', 'none'));
      try {
        sheet.setPointerCapture(pointerId);
      } catch {
        // The pointer may be gone by now. Its moves still reach the document.
      }
    };
    const hear = (type: 'pointermove' | 'pointerup' | 'pointercancel', run: typeof move) =>
      on(doc, type, (event) => event.pointerId === pointerId && run(event), CAPTURE);
    gesture.push(
      hear('pointermove', move),
      hear('pointerup', (event) => end(event, false)),
      hear('pointercancel', (event) => end(event, true)),
      // A picture would go along with the mouse instead.
      on(doc, 'dragstart', (event) => event.preventDefault(), CAPTURE),
    );
    hand.down(down, pointOf(down), pointerType === 'pen' ? 'pen' : 'mouse');
  }

  return joinReleases([on(sheet, 'pointerdown', start), letGo]);
}
