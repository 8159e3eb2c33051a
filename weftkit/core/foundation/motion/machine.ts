/**
 * The rules of a sheet under somebody's finger, apart from any page.
 *
 * They tell when a press becomes a drag, how far the sheet gives way past its ends, and where it goes
 * once it's let go.
 */
import {
  claim,
  dragContent,
  largestExtent,
  releaseContent,
  scrollOn,
} from '#weftkit/core/foundation/motion/content-scroll.ts';
import { chooseSnapTarget, nearestIndex } from '#weftkit/core/foundation/motion/projection.ts';
import {
  rubberBand,
  rubberBandInverse,
  rubberBandSlope,
} from '#weftkit/core/foundation/motion/rubber-band.ts';
import type {
  Dragging,
  Idle,
  Pending,
  SheetConfig,
  SheetMachineEffect,
  SheetMachineEvent,
  SheetMachineState,
  SnapReason,
  Step,
} from '#weftkit/core/foundation/motion/sheet-types.ts';
import { solveSpring } from '#weftkit/core/foundation/motion/spring.ts';

/**
 * Picks an event by its `type`. 'nudge' and 'close' share one member of the union, so asking for
 * either alone gives `never`.
 */
type EventOf<Type extends SheetMachineEvent['type']> = Extract<SheetMachineEvent, { type: Type }>;

/**
 * An index that no snap point has: `snapPoints[CLOSED]` is undefined, so `settleTo` aims at extent
 * 0 and `snapEffects` tells of no snap.
 */
const CLOSED = -1;
// Less of a sheet is none.
const HIDDEN_PX = 1;
/**
 * In pixels per millisecond, and negative, so it pushes toward closed before the spring brings the
 * sheet back.
 */
const NUDGE_VELOCITY = -1;

export const initialState = (extent: number, restingIndex: number): Idle => ({
  phase: 'idle',
  extent,
  restingIndex,
});

/**
 * Changes nothing itself: it returns the next state and the effects to carry out. An event that
 * doesn't fit the phase, such as 'up' while idle, gives the same state back without effects.
 */
export function next(
  state: SheetMachineState,
  event: SheetMachineEvent,
  config: SheetConfig,
): Step {
  switch (event.type) {
    case 'down':
      return onDown(state, event, config);
    case 'move':
      return onMove(state, event, config);
    case 'up':
      return onUp(state, event, config);
    case 'settled':
      // Once a press has caught the sheet, its phase is 'dragging', and a 'settled' that comes
      // late is ignored.
      return stay(state.phase === 'settling' ? initialState(state.to, state.targetIndex) : state);
    case 'rest':
      return onRest(state, event.extent, config);
    case 'snap-to': {
      const index = config.snapPoints.findIndex(({ id }) => id === event.id);
      if (index < 0 || state.phase === 'dragging') return stay(state);
      // A spring under way hands over its place and speed, so a new target bends its course
      // instead of starting from a standstill.
      const { extent, velocity } = currentMotion(state, event.time);
      return settleTo(index, { ...event, state, config, extent, velocity });
    }
    case 'nudge': {
      const { phase, extent, restingIndex } = state;
      if (phase !== 'idle' || restingIndex === CLOSED) return stay(state);
      const start = { state, config, time: event.time, extent, velocity: NUDGE_VELOCITY };
      return settleTo(restingIndex, { ...start, reason: 'imperative' });
    }
    case 'close': {
      // Unlike 'snap-to' and 'nudge', this works in every phase, even under a finger; the moves
      // that follow are ignored, because the state is 'settling' by then.
      const start = { state, config, time: event.time, ...currentMotion(state, event.time) };
      const outcome = { type: 'dismiss', reason: 'imperative' } as const;
      return settleTo(CLOSED, { ...start, reason: 'imperative', outcome });
    }
  }
}

/** Where the sheet is at a moment, and how fast it opens. */
export function currentMotion(state: SheetMachineState, time: number) {
  // While settling, `state.extent` still holds where the spring began, so the present place has to
  // be worked out.
  if (state.phase !== 'settling') return { extent: state.extent, velocity: 0 };
  const { from, to, velocity, response, dampingRatio, startTime } = state;
  // The spring works in distances from its target: on the way from 300 to 500 it starts at -200,
  // and adding `to` gives the extent again.
  const spring = solveSpring(response, dampingRatio, from - to, velocity);
  const elapsed = Math.max(0, time - startTime);
  return { extent: to + spring.position(elapsed), velocity: spring.velocity(elapsed) };
}

/** Where the sheet shows for a finger that is at `fingerExtent`: past its ends it gives way less. */
export function constrainExtent(fingerExtent: number, config: SheetConfig) {
  const [smallest, largest] = endsOf(config);
  const band = bandOf(config);
  // With the `ios` settings, a finger 24 pixels past the largest snap point moves the sheet (1 - 1
  // / 2.9) * 24, about 15.7 pixels, past it.
  if (fingerExtent > largest) return largest + rubberBand(fingerExtent - largest, ...band);
  if (config.dismissible) return Math.max(0, fingerExtent);
  return fingerExtent < smallest
    ? smallest - rubberBand(smallest - fingerExtent, ...band)
    : fingerExtent;
}

/** Where the finger is for a sheet that shows `extent`. */
export function unconstrainExtent(extent: number, config: SheetConfig) {
  const [smallest, largest] = endsOf(config);
  const band = bandOf(config);
  if (extent > largest) return largest + rubberBandInverse(extent - largest, ...band);
  return extent < smallest && !config.dismissible
    ? smallest - rubberBandInverse(smallest - extent, ...band)
    : extent;
}

/** How much of the finger's speed the sheet has there. */
export function bandSlope(extent: number, config: SheetConfig) {
  const [smallest, largest] = endsOf(config);
  // The slope depends on the finger's overshoot, not on the shown one, so the band is undone
  // first.
  const finger = unconstrainExtent(extent, config);
  const overshoot = config.dismissible
    ? finger - largest
    : Math.max(finger - largest, smallest - finger);
  return rubberBandSlope(overshoot, ...bandOf(config));
}

const endsOf = (config: SheetConfig) =>
  [config.snapPoints[0]?.extent ?? 0, largestExtent(config)] as const;

const bandOf = ({ physics, dimension }: SheetConfig) =>
  [physics.rubberBandDimension ?? dimension, physics.rubberBand] as const;

const stay = (state: SheetMachineState): Step => ({ state, effects: [] });

function onDown(
  state: SheetMachineState,
  { time, x, y, pointer }: EventOf<'down'>,
  config: SheetConfig,
): Step {
  // A press on a moving sheet catches it at once, without any slop. The anchor is the extent with
  // the band undone, so a sheet caught past its end doesn't jump at the first move.
  if (state.phase === 'settling') {
    const { extent } = currentMotion(state, time);
    return {
      state: {
        phase: 'dragging',
        ...{ extent, restingIndex: state.targetIndex, anchorY: y, lastY: y },
        anchorExtent: unconstrainExtent(extent, config),
        isScrollingContent: false,
      },
      effects: [{ type: 'move', extent }],
    };
  }
  const { extent, restingIndex } = state;
  if (state.phase !== 'idle' || restingIndex === CLOSED) return stay(state);
  return stay({
    phase: 'pending',
    ...{ extent, restingIndex, originX: x, originY: y },
    slop: config.physics[pointer === 'mouse' ? 'mouseSlop' : 'touchSlop'],
    scrollsByItself: pointer !== 'mouse',
  });
}

function onMove(state: SheetMachineState, event: EventOf<'move'>, config: SheetConfig): Step {
  switch (state.phase) {
    case 'pending':
      return leavePending(state, event, config);
    case 'scrolling':
      return scrollOn(state, event.y, event.scroll);
    case 'dragging':
      return drag(state, event, config);
    default:
      return stay(state);
  }
}

function leavePending(state: Pending, event: EventOf<'move'>, config: SheetConfig): Step {
  const { extent, restingIndex, originX, originY, slop } = state;
  const [across, along] = [Math.abs(event.x - originX), Math.abs(event.y - originY)];
  if (Math.max(across, along) < slop) return stay(state);
  // A press that goes mostly crosswise is given up until the next 'down', as an idle sheet ignores
  // moves.
  if (across > along) return stay(initialState(extent, restingIndex));
  const claimed = claim(state, event.y, event.scroll, config);
  // Where the browser scrolls, the claim is the whole answer. A claimed mouse press goes on as a
  // drag with `isScrollingContent` set.
  if (claimed && state.scrollsByItself) return claimed;

  // It follows from where the press began to count, and doesn't jump.
  const anchorY = originY + Math.sign(event.y - originY) * slop;
  // With a slop of 8, a press at `y` 400 that gets to 389 is anchored at 392, so the sheet opens
  // by 3 pixels, not by 11.
  const start = {
    phase: 'dragging',
    ...{ extent, restingIndex, anchorY, anchorExtent: extent, lastY: anchorY },
    isScrollingContent: claimed !== undefined,
  } as const;
  return drag(start, event, config);
}

function drag(state: Dragging, { y, scroll }: EventOf<'move'>, config: SheetConfig): Step {
  const { isScrollingContent, extent, lastY } = state;
  // What the content took is no way of the sheet's.
  const anchor = isScrollingContent
    ? { anchorY: lastY, anchorExtent: extent }
    : { anchorY: state.anchorY, anchorExtent: state.anchorExtent };
  // A falling `y` opens the sheet: anchored at extent 300 and `y` 500, a finger at 460 gives 340.
  // Counting from the anchor, not from the last shown extent, keeps the band from being applied
  // twice.
  const fingerExtent = anchor.anchorExtent + anchor.anchorY - y;
  const taken = dragContent(state, y, fingerExtent, scroll, config);
  if (taken) return taken;

  const shown = constrainExtent(fingerExtent, config);
  return {
    state: { ...state, ...anchor, extent: shown, lastY: y, isScrollingContent: false },
    effects: [{ type: 'move', extent: shown }],
  };
}

function onUp(
  state: SheetMachineState,
  { time, velocity: fingerVelocity }: EventOf<'up'>,
  config: SheetConfig,
): Step {
  const { extent, restingIndex } = state;
  if (state.phase === 'pending' || state.phase === 'scrolling') {
    return stay(initialState(extent, restingIndex));
  }
  if (state.phase !== 'dragging') return stay(state);
  if (state.isScrollingContent) return releaseContent(state, fingerVelocity, config);

  // `y` grows toward the edge and extents grow away from it, hence the sign. Past an end, the
  // sheet has only part of the finger's speed.
  const velocity = -fingerVelocity * bandSlope(extent, config);
  const target = targetOf(extent, velocity, config);
  const start = { state, config, time, extent, velocity, reason: 'swipe' } as const;
  if (config.dismissible) {
    const outcome = target === CLOSED ? ({ type: 'dismiss', reason: 'swipe' } as const) : undefined;
    return settleTo(target, { ...start, outcome });
  }
  // Whether the person meant to close it shows without the band that held it back.
  const finger = state.anchorExtent + state.anchorY - state.lastY;
  // With `ios` and a smallest snap point of 300, a finger held still at 100 shows the sheet at
  // about 277. That is nearest to 300, but the finger itself is nearest to 0, so it counts as an
  // attempt.
  const isAttempt = targetOf(finger, -fingerVelocity, config) === CLOSED;
  return isAttempt
    ? settleTo(0, { ...start, outcome: { type: 'attempt-dismiss', reason: 'swipe' } })
    : settleTo(Math.max(0, target), start);
}

/** The snap point that a release goes to; -1 for closed. */
function targetOf(extent: number, velocity: number, { snapPoints, physics }: SheetConfig) {
  // Closed goes in front as extent 0, and the 1 taken off below turns the result into a snap point
  // index or -1. With snap points 300 and 600 and `ios`, a release at 380 with velocity 1 is
  // projected 99 further, to 479; 600 is nearest, so it gives 1.
  const candidates = [0, ...snapPoints.map((point) => point.extent)];
  const { projectionRate: rate, minFlingVelocity, skipSnapPoints } = physics;
  const release = { extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints };
  return chooseSnapTarget(release) - 1;
}

function onRest(state: SheetMachineState, extent: number, config: SheetConfig): Step {
  if (extent < HIDDEN_PX && config.dismissible) {
    return {
      state: initialState(0, CLOSED),
      effects: [{ type: 'dismiss', reason: 'swipe' }],
    };
  }
  // The state keeps the extent it was told, even between snap points; only the index goes to the
  // nearest.
  const extents = config.snapPoints.map((point) => point.extent);
  const index = nearestIndex(extents, extent);
  return {
    state: initialState(extent, index),
    effects: snapEffects(index, state.restingIndex, 'swipe', config),
  };
}

type Start = {
  readonly state: SheetMachineState;
  readonly config: SheetConfig;
  readonly time: number;
  readonly extent: number;
  readonly velocity: number;
  readonly reason: SnapReason;
  readonly outcome?: SheetMachineEffect | undefined;
};

/** Lets the spring take the sheet to a snap point, or out of sight. */
function settleTo(targetIndex: number, start: Start): Step {
  const { state, config, time, extent, velocity, reason, outcome } = start;
  // A velocity of exactly `minFlingVelocity` already counts as a throw and gets
  // `momentumDampingRatio`.
  const { response, dampingRatio, momentumDampingRatio, minFlingVelocity } = config.physics;
  const motion = {
    from: extent,
    to: config.snapPoints[targetIndex]?.extent ?? 0,
    velocity,
    response,
    dampingRatio: Math.abs(velocity) >= minFlingVelocity ? momentumDampingRatio : dampingRatio,
  };
  // Who turns back halfway has already heard where it was going.
  const heading = state.phase === 'settling' ? state.targetIndex : state.restingIndex;
  const { restingIndex } = state;
  // State and 'settle' effect carry the same motion, so `currentMotion` can work out the sheet's
  // place from the time alone. `restingIndex` stays the old one until 'settled'.
  return {
    state: { phase: 'settling', extent, restingIndex, targetIndex, startTime: time, ...motion },
    effects: [
      { type: 'settle', ...motion },
      ...snapEffects(targetIndex, heading, reason, config),
      ...(outcome ? [outcome] : []),
    ],
  };
}

function snapEffects(
  index: number,
  before: number,
  reason: SnapReason,
  { snapPoints }: SheetConfig,
): SheetMachineEffect[] {
  // Closing finds no point here, and a return to the same index, as after a nudge, isn't news.
  const point = snapPoints[index];
  return point && index !== before ? [{ type: 'snap', id: point.id, reason }] : [];
}
