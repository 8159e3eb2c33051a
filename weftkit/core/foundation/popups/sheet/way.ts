/** How a sheet gets from one extent to another: by its spring, or calmly for who wants no motion. */
import type { Motion } from '#weftkit/core/foundation/motion/sheet-types.ts';
import {
  settleTime,
  solveSpring,
  springLinearEasing,
} from '#weftkit/core/foundation/motion/spring.ts';

export type Way = {
  readonly duration: number;
  readonly easing: string;
  /** What goes along with the sheet follows this. */
  extentAt(elapsed: number): number;
  /** It doesn't move at all, but comes or goes where it stands. */
  readonly fades: boolean;
  /** Where the sheet itself is, and how fast it opens. */
  placeAt(elapsed: number): { readonly extent: number; readonly velocity: number };
};

const FADE_MS = 150;
const CALM_MS = 200;

export function wayOf(motion: Motion, calm: boolean): Way {
  const { from, to, velocity, response, dampingRatio } = motion;
  if (calm) return calmWay(from, to);
  const spring = solveSpring(response, dampingRatio, from - to, velocity);
  const duration = settleTime(spring);
  const extentAt = (elapsed: number) => to + spring.position(elapsed);
  return {
    duration,
    easing: springLinearEasing(spring, from, to, duration),
    extentAt,
    fades: false,
    placeAt: (elapsed) => ({ extent: extentAt(elapsed), velocity: spring.velocity(elapsed) }),
  };
}

/** Closed sheets stand below zero. */
function calmWay(from: number, to: number): Way {
  const fades = from < 0 || to < 0;
  const duration = fades ? FADE_MS : CALM_MS;
  const share = (elapsed: number) => 1 - (1 - Math.min(1, elapsed / duration)) ** 3;
  const extentAt = (elapsed: number) => from + (to - from) * share(elapsed);
  return {
    duration,
    easing: 'cubic-bezier(0.33, 1, 0.68, 1)',
    extentAt,
    fades,
    placeAt(elapsed) {
      const stands = fades && elapsed < duration;
      return { extent: stands ? Math.max(from, to) : extentAt(elapsed), velocity: 0 };
    },
  };
}

/** What a fade shows of the sheet, from its start to its end. */
export const fadeOf = (to: number) => ({ opacity: to < 0 ? [1, 0] : [0, 1] });
