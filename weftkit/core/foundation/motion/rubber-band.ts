/**
 * What is dragged past its limit follows less and less, and never further than its own size.
 *
 * `dimension` is that size, `coefficient` how willingly it follows at first.
 */
const COEFFICIENT = 0.55;

// At its full size, nothing would tell how far the pointer is.
const MOST = 0.999999;

/** How far it goes for a pointer that is `overshoot` past the limit. */
export function rubberBand(overshoot: number, dimension: number, coefficient = COEFFICIENT) {
  if (overshoot <= 0) return 0;
  return (1 - 1 / ((overshoot * coefficient) / dimension + 1)) * dimension;
}

/** How far past the limit the pointer is for something that went `shown`. */
export function rubberBandInverse(shown: number, dimension: number, coefficient = COEFFICIENT) {
  if (shown <= 0) return 0;
  return ((1 / (1 - Math.min(shown / dimension, MOST)) - 1) * dimension) / coefficient;
}

/** How much of the pointer's speed is left there. */
export function rubberBandSlope(overshoot: number, dimension: number, coefficient = COEFFICIENT) {
  if (overshoot <= 0) return 1;
  return coefficient / ((overshoot * coefficient) / dimension + 1) ** 2;
}
