/** Moves a sheet under a finger, a mouse or a pen, by the rules of its machine. */
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { handoff } from '#weftkit/core/foundation/motion/content-scroll.ts';
import { initialState, next } from '#weftkit/core/foundation/motion/machine.ts';
import type {
  SheetMachineEffect,
  SheetMachineEvent,
  SheetMachineState,
} from '#weftkit/core/foundation/motion/sheet-types.ts';
import { createVelocityTracker } from '#weftkit/core/foundation/motion/velocity.ts';
import { axisPoint, scrollContext } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import { createContentMover } from '#weftkit/core/foundation/popups/sheet/content-mover.ts';
import {
  afterFirstFrame,
  nextPlace,
  now,
  OPEN_HOLD_MS,
  placeOf,
  type SheetDriver,
  type SheetDriverOptions,
} from '#weftkit/core/foundation/popups/sheet/driver.ts';
import { type Hand, watchMouse, watchTouch } from '#weftkit/core/foundation/popups/sheet/hands.ts';
import { createMover } from '#weftkit/core/foundation/popups/sheet/mover.ts';

/**
 * The index of no snap point. It equals what findIndex gives for an unknown id, so rest() with
 * such an id also leaves the state as closed.
 */
const CLOSED = -1;
const SAME_PX = 0.5;

/**
 * Input and commands become machine events for dispatch(), which stores the next state and carries
 * out its effects. The mover holds what is on screen, so state and mover have to change together.
 */
export function createPointerDriver(options: SheetDriverOptions): SheetDriver {
  const { sheet, side } = options;
  // The horizon is read once, here; the other settings are asked for again through config().
  const tracker = createVelocityTracker({ horizon: options.config().physics.velocityHorizon });
  const content = createContentMover(side);
  const mover = createMover(options, finishSettle);
  let state: SheetMachineState = initialState(0, CLOSED);
  // Names the destination as soon as a snap is told, so during a motion it is already ahead of
  // what is shown.
  let target: string | null = null;
  // A 'swipe' can still be called back by snapTo(); after 'close' only open() or arriving closed
  // clears it.
  let closing: 'swipe' | 'close' | undefined;
  let isDragging = false;
  let isDestroyed = false;
  /** Sizes changed while a hand was on the sheet. */
  let missedLayout = false;
  /** What a hand found as it came: what grows beneath it doesn't decide where it led. */
  let found = options.config();
  /** Where the sheet goes with the next frame. */
  let pendingExtent: number | undefined;
  /** What scrolls under the pointer. */
  let area: HTMLElement | undefined;
  let frame = 0;
  let stopWaiting = () => {};

  const isHeld = () => ['pending', 'dragging', 'scrolling'].includes(state.phase);
  const config = () => (isHeld() ? found : options.config());
  const snapPoints = () => config().snapPoints;
  const rest = (id: string | null, extent: number) => {
    const index = snapPoints().findIndex((point) => point.id === id);
    state = initialState(extent, index);
  };

  /** An opening that still waits for its first picture goes on waiting, wherever it leads. */
  const nextStart = () => Math.max(now(), state.phase === 'settling' ? state.startTime : 0);

  /** The rules know the spring, but not that a sheet comes from below its edge, or fades where it stands. */
  function reached(time: number): SheetMachineState {
    // While settling, the state only knows where the motion began. An event that interrupts needs
    // the extent and speed of this moment. The start never moves back: with a start at 1050, an
    // event at 1000 keeps 1050.
    if (state.phase !== 'settling') return state;
    const { extent: from, velocity } = mover.at(time);
    return { ...state, from, velocity, startTime: Math.max(time, state.startTime) };
  }

  function dispatch(event: SheetMachineEvent, source?: Event) {
    if (isDestroyed) return;
    const step = next('time' in event ? reached(event.time) : state, event, config());
    state = step.state;
    const time = 'time' in event ? event.time : now();
    let isThere = false;
    for (const effect of step.effects) {
      // A settle with nothing to play never calls back by itself. That is remembered until the
      // loop is over, because finishSettle() dispatches again and the remaining effects of this
      // step should run first.
      if (effect.type === 'settle') isThere = !startSettle(effect, time);
      else run(effect, time, source);
    }
    if (isThere) finishSettle();
    noteDragging(state.phase === 'dragging');
    // Layout changes that came during a hold are made up for once the hand is off. The flag is
    // cleared first, since relayout() may dispatch and come back here.
    if (missedLayout && !isHeld()) {
      missedLayout = false;
      relayout(false);
    }
  }

  function startSettle(effect: Extract<SheetMachineEffect, { type: 'settle' }>, time: number) {
    // A drag position still waiting for its frame would otherwise be written over the place that
    // the settling starts from or leads to.
    pendingExtent = undefined;
    return mover.settle(effect, time);
  }

  function run(effect: SheetMachineEffect, time: number, source: Event | undefined) {
    switch (effect.type) {
      case 'move':
        // A running animation covers the inline translate, which may already hold the destination.
        // Cancelling alone could make the sheet jump there, so the caught extent is written in the
        // same turn, not with the next frame.
        if (mover.motion()) {
          // Whoever catches the sheet has it right there.
          mover.cancel();
          mover.write(effect.extent);
          options.onFrame(effect.extent);
        } else {
          // Several moves before one frame overwrite each other, and only the last is written.
          pendingExtent = effect.extent;
          requestFrame();
        }
        break;
      case 'scroll':
        content.scrollBy(effect.delta);
        requestFrame();
        break;
      case 'fling-scroll':
        content.coast(area, effect.velocity, time);
        requestFrame();
        break;
      case 'snap':
        target = effect.id;
        options.onSnap(effect.id, effect.reason, source);
        break;
      case 'dismiss':
        if (effect.reason === 'imperative') break;
        // Set before the callback, so that target() already gives null while the listener runs.
        closing = 'swipe';
        options.onDismiss(source);
        break;
      case 'attempt-dismiss':
        options.onDismissAttempt(source);
        break;
    }
  }

  function noteDragging(dragging: boolean) {
    if (dragging === isDragging) return;
    isDragging = dragging;
    options.onDragChange(dragging);
  }

  function requestFrame() {
    frame ||= requestAnimationFrame((time) => {
      // Cleared first, so that content which goes on coasting can ask for the next frame from in
      // here.
      frame = 0;
      if (content.step(area, time)) requestFrame();
      if (pendingExtent === undefined) return;
      mover.write(pendingExtent);
      pendingExtent = undefined;
      options.onFrame(mover.shown());
    });
  }

  // Runs when an animation ends by itself, or from dispatch() when there was none to play. Closed,
  // the resting index is -1, which finds no snap point, so the target becomes null.
  function finishSettle() {
    dispatch({ type: 'settled' });
    if (state.phase !== 'idle') return;
    const { restingIndex } = state;
    if (restingIndex === CLOSED) closing = undefined;
    target = snapPoints()[restingIndex]?.id ?? null;
    options.onRest(target);
  }

  const hand: Hand = {
    phase: () => state.phase,
    isClosing: () => closing !== undefined,
    track(event, at) {
      tracker.add(event.timeStamp, axisPoint(side(), at).y);
    },
    down(event, at, pointer) {
      content.stop();
      tracker.reset();
      const point = axisPoint(side(), at);
      tracker.add(event.timeStamp, point.y);
      // Taken before the dispatch: once that makes the phase a held one, config() answers with
      // this copy until the hand lets go.
      found = options.config();
      dispatch({ type: 'down', time: event.timeStamp, ...point, pointer }, event);
    },
    move(event, at, pressed) {
      const scroll = scrollContext(pressed, sheet, side());
      area = scroll?.area;
      const point = axisPoint(side(), at);
      dispatch({ type: 'move', time: event.timeStamp, ...point, scroll }, event);
      return scroll;
    },
    up(event, isCut) {
      const velocity = isCut ? 0 : tracker.velocity(event.timeStamp);
      dispatch({ type: 'up', time: event.timeStamp, velocity }, event);
    },
    wouldTake(from, at, scroll) {
      const [start, point] = [axisPoint(side(), from), axisPoint(side(), at)];
      // A press going more across than along is left alone: 10 across and 4 along gives false,
      // while equal distances go on to the next check.
      if (Math.abs(point.x - start.x) > Math.abs(point.y - start.y)) return false;
      return !scroll || handoff(point.y < start.y, scroll, mover.shown(), config()) === 'sheet';
    },
    catch() {
      // Noted as the press lands, because the phase will have changed by the time the sheet is
      // sent on. A sheet at rest has nothing to resume.
      const caught = state.phase === 'settling' ? target : null;
      return () => {
        const place = placeOf(snapPoints(), caught);
        if (!place) return false;
        // Puts the state at the extent shown now, so the new motion starts where the sheet was
        // caught.
        rest(place.id, mover.shown());
        dispatch({ type: 'snap-to', time: now(), id: place.id, reason: 'imperative' });
        return true;
      };
    },
  };
  const release = joinReleases([watchTouch(options, hand), watchMouse(options, hand)]);

  return {
    open(id, animate, from = 0) {
      closing = undefined;
      target = id;
      mover.cancel();
      const place = placeOf(snapPoints(), id);
      // Without a place for the id, even an opening that isn't to be animated takes the path
      // below.
      if (!animate && place) {
        rest(id, place.extent);
        mover.write(place.extent);
        options.onRest(id);
        return;
      }
      state = initialState(from, CLOSED);
      mover.write(from || options.closedExtent());
      // The start lies ahead by the hold, which keeps the sheet at its first position meanwhile.
      // The first frame then pulls the start forward, in the state and in the mover alike, as
      // reached() reads both. If the hold has run out by then, the motion is left as it is.
      dispatch({ type: 'snap-to', time: now() + OPEN_HOLD_MS, id, reason: 'imperative' });
      stopWaiting = afterFirstFrame((time) => {
        if (state.phase !== 'settling' || state.startTime <= time) return;
        state = { ...state, startTime: time };
        mover.restart(time);
        options.onMotionStart(time);
      });
    },
    // During a swipe this only hardens the closing, so that snapTo() is refused from then on; the
    // motion under way isn't started anew.
    close() {
      const isClosing = closing !== undefined;
      closing = 'close';
      if (!isClosing) dispatch({ type: 'close', time: now() });
    },
    snapTo(id, reason) {
      if (closing === 'close') return;
      closing = undefined;
      dispatch({ type: 'snap-to', time: nextStart(), id, reason });
    },
    nudge() {
      if (!closing && !options.reducedMotion()) dispatch({ type: 'nudge', time: now() });
    },
    relayout,
    target: () => (closing ? null : target),
    isMoving: () => state.phase !== 'idle',
    extent: () => mover.at(now()).extent,
    destroy() {
      // Set first, so that nothing released below can dispatch any more. The end of a drag is
      // therefore told by hand.
      isDestroyed = true;
      stopWaiting();
      cancelAnimationFrame(frame);
      release();
      mover.cancel();
      if (isDragging) options.onDragChange(false);
      sheet.style.removeProperty('translate');
    },
  };

  /** Brings the sheet to where its snap points are now. */
  function relayout(immediate: boolean, fallback?: string) {
    const { phase } = state;
    // The extent stays but the offset is written anew, as it depends on the size: 400 shown of 600
    // is an offset of 200, and of 700 it is 300.
    if (closing || target === null || isHeld()) {
      mover.write(mover.shown());
      missedLayout = isHeld();
      return;
    }
    const place = nextPlace(snapPoints(), [target, fallback], mover.shown());
    if (!place) return;
    const { id, extent } = place;
    const isThere = Math.abs(extent - mover.shown()) <= SAME_PX;
    if (immediate || (phase === 'idle' && isThere)) {
      mover.cancel();
      rest(id, extent);
      mover.write(extent);
      // Reached when the old target has gone and another place took over. Calling run() directly
      // updates the target and tells onSnap without starting a motion.
      if (id !== target) run({ type: 'snap', id, reason: 'content-resize' }, now(), undefined);
      if (immediate) options.onRest(id);
      return;
    }
    // The snap points may have changed in number or order, so the resting index is looked up again
    // before the machine uses it.
    if (phase === 'idle') rest(target, mover.shown());
    dispatch({ type: 'snap-to', time: nextStart(), id, reason: 'content-resize' });
  }
}
