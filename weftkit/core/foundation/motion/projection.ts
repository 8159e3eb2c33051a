/** Where something that is let go would come to rest, and which of the places for it that means. */

// Nearer than that, it's there already.
const THERE_PX = 0.5;

export type Release = {
  readonly extent: number;
  readonly velocity: number;
  /** In rising order, and never empty. */
  readonly candidates: readonly number[];
  /** The share of its speed that it keeps in each millisecond. */
  readonly rate: number;
  /** What is slower goes to the nearest place. */
  readonly minFlingVelocity: number;
  /** Whether one throw may pass several places. */
  readonly skipSnapPoints: boolean;
};

export const projectDistance = (velocity: number, rate: number) => (velocity * rate) / (1 - rate);

/** The index of the candidate that it goes to. */
export function chooseSnapTarget(release: Release) {
  const { extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints } = release;
  if (Math.abs(velocity) < minFlingVelocity) return nearestIndex(candidates, extent);

  const direction = Math.sign(velocity);
  const next = firstBeyond(candidates, extent, direction);
  const target = nearestIndex(candidates, extent + projectDistance(velocity, rate));
  if (next < 0) return target;
  // Whatever is thrown leaves its place, however short the throw.
  const leaves = direction * ((candidates[target] ?? 0) - extent) > THERE_PX;
  if (!leaves || !skipSnapPoints) return next;
  return target;
}

/** The first candidate on that side; -1 where there is none. */
export const firstBeyond = (candidates: readonly number[], extent: number, direction: number) =>
  direction > 0
    ? candidates.findIndex((candidate) => candidate > extent + THERE_PX)
    : candidates.findLastIndex((candidate) => candidate < extent - THERE_PX);

export function nearestIndex(values: readonly number[], x: number) {
  const distances = values.map((value) => Math.abs(value - x));
  return distances.indexOf(Math.min(...distances));
}
