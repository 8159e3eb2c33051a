/**
 * A damped spring, solved rather than stepped: any moment can be asked for, and a whole motion handed
 * to the browser as one animation.
 */
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

/** How far from its target something is, in pixels, and how fast, by the milliseconds since. */
export type SpringSolver = {
  position(time: number): number;
  velocity(time: number): number;
};

const SAME = 1e-6;
const FRAME_MS = 1000 / 120;

// Closer and slower than that, nobody sees it move.
const SETTLED = { positionTolerance: 0.5, velocityTolerance: 0.02, step: 1, limit: 10_000 };

/** `response` is the time in seconds of one swing without damping; a `dampingRatio` of 1 never swings. */
export function solveSpring(
  response: number,
  dampingRatio: number,
  displacement: number,
  velocity: number,
): SpringSolver {
  const frequency = (2 * Math.PI) / (1000 * response);
  const decay = dampingRatio * frequency;

  if (Math.abs(dampingRatio - 1) < SAME) {
    const rate = velocity + frequency * displacement;
    const fade = (time: number) => Math.exp(-frequency * time);
    return {
      position: (time) => fade(time) * (displacement + rate * time),
      velocity: (time) => fade(time) * (rate - frequency * (displacement + rate * time)),
    };
  }

  if (dampingRatio < 1) {
    const swing = frequency * Math.sqrt(1 - dampingRatio ** 2);
    const sine = (velocity + decay * displacement) / swing;
    const at = (time: number, ofCosine: number, ofSine: number) =>
      Math.exp(-decay * time) *
      (ofCosine * Math.cos(swing * time) + ofSine * Math.sin(swing * time));
    return {
      position: (time) => at(time, displacement, sine),
      velocity: (time) =>
        at(time, sine * swing - decay * displacement, -displacement * swing - decay * sine),
    };
  }

  const spread = frequency * Math.sqrt(dampingRatio ** 2 - 1);
  const [fast, slow] = [-decay - spread, -decay + spread];
  const slowShare = (velocity - fast * displacement) / (slow - fast);
  const fastShare = displacement - slowShare;
  return {
    position: (time) => slowShare * Math.exp(slow * time) + fastShare * Math.exp(fast * time),
    velocity: (time) =>
      slowShare * slow * Math.exp(slow * time) + fastShare * fast * Math.exp(fast * time),
  };
}

/** The milliseconds until it has come to rest. */
export function settleTime(solver: SpringSolver, tolerances: Partial<typeof SETTLED> = {}) {
  const { positionTolerance, velocityTolerance, step, limit } = { ...SETTLED, ...tolerances };
  for (let time = 0; time < limit; time += step) {
    const isNear = Math.abs(solver.position(time)) <= positionTolerance;
    if (isNear && Math.abs(solver.velocity(time)) <= velocityTolerance) return time;
  }
  return limit;
}

/** The motion as a timing function for an animation between the same ends. */
export function springLinearEasing(
  solver: SpringSolver,
  from: number,
  to: number,
  duration: number,
  step = FRAME_MS,
) {
  const distance = to - from;
  if (Math.abs(distance) < SAME) return 'linear';
  const shares: number[] = [];
  for (let time = 0; time < duration; time += step) {
    shares.push(1 + solver.position(time) / distance);
  }
  return linearEasing([...shares, 1]);
}

/** A timing function that goes through `stops`, evenly spread over the time. */
export const linearEasing = (stops: readonly number[]) =>
  `linear(${stops.map((stop) => roundTo(stop, 4)).join(', ')})`;
