/** Scrolls what is in a sheet under a finger that has the sheet as well, and lets it coast on. */
import type { PhysicalSide } from '#weftkit/core/foundation/platform/sides.ts';
import { scrollForward } from '#weftkit/core/foundation/popups/sheet/axis.ts';

// The share of its speed that it keeps in each millisecond, and the speed at which it stands.
const RATE = 0.998;
const STILL = 0.01;

type Coast = {
  readonly area: HTMLElement;
  readonly velocity: number;
  readonly startTime: number;
  travelled: number;
};

/** `step` does in each frame what is due; it tells whether there is more to come. */
export function createContentMover(side: () => PhysicalSide) {
  let pending = 0;
  let coast: Coast | undefined;

  return {
    scrollBy(delta: number) {
      pending += delta;
    },
    coast(area: HTMLElement | undefined, velocity: number, startTime: number) {
      coast = area && { area, velocity, startTime, travelled: 0 };
    },
    stop() {
      coast = undefined;
    },
    step(area: HTMLElement | undefined, time: number): boolean {
      if (area && pending) scrollForward(area, side(), pending);
      pending = 0;
      if (!coast) return false;
      const elapsed = Math.max(0, time - coast.startTime);
      const kept = RATE ** elapsed;
      const travelled = (coast.velocity * (kept - 1)) / Math.log(RATE);
      scrollForward(coast.area, side(), travelled - coast.travelled);
      coast.travelled = travelled;
      if (Math.abs(coast.velocity * kept) < STILL) coast = undefined;
      return coast !== undefined;
    },
  };
}
