/** Puts a sheet where it belongs: at once, or by an animation that the browser plays by itself. */
import type { Motion } from '#weftkit/core/foundation/motion/sheet-types.ts';
import { translateValue } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import type { SheetDriverOptions } from '#weftkit/core/foundation/popups/sheet/driver.ts';
import { fadeOf, type Way, wayOf } from '#weftkit/core/foundation/popups/sheet/way.ts';

const SAMPLE_MS = 1000 / 60;
const SAME_PX = 0.5;

export function createMover(options: SheetDriverOptions, onSettled: () => void) {
  const { sheet, closedExtent, reducedMotion } = options;
  let animation: Animation | undefined;
  let placeAt: Way['placeAt'] | undefined;
  let shown = 0;

  const translateAt = (extent: number) => translateValue(options.side(), options.size() - extent);
  const write = (extent: number) => {
    shown = extent;
    sheet.style.translate = translateAt(extent);
  };
  const cancel = () => {
    const running = animation;
    animation = undefined;
    running?.cancel();
  };

  function play(from: number, to: number, way: Way, startTime: number) {
    const { duration } = way;
    const { keyframes, easing } = way.fades
      ? { keyframes: fadeOf(to), easing: way.easing }
      : translates(from, to, way);
    const own = sheet.animate(keyframes, { duration, easing, fill: 'both' });
    own.startTime = startTime;
    animation = own;
    placeAt = way.placeAt;
    own.finished.then(
      () => {
        if (animation !== own) return;
        write(to);
        cancel();
        onSettled();
      },
      // It was called off.
      () => {},
    );
  }

  /** A way that ends near its start has no length to take shares of. */
  function translates(from: number, to: number, { extentAt, duration, easing }: Way) {
    if (Math.abs(to - from) >= 1) {
      return { keyframes: { translate: [translateAt(from), translateAt(to)] }, easing };
    }
    const samples: string[] = [];
    for (let time = 0; time < duration; time += SAMPLE_MS)
      samples.push(translateAt(extentAt(time)));
    return {
      keyframes: { translate: [...samples, translateAt(extentAt(duration))] },
      easing: 'linear',
    };
  }

  return {
    write,
    cancel,
    shown: () => shown,
    /** What plays now. */
    motion: () => animation,
    /** Where the sheet is at a moment, and how fast it opens. */
    at(time: number) {
      if (!animation || !placeAt) return { extent: shown, velocity: 0 };
      return placeAt(Math.max(0, time - Number(animation.startTime)));
    },

    /** Plays a motion, as if it had begun at `startTime`. Tells whether there was anything to play. */
    settle(motion: Motion, startTime: number): boolean {
      cancel();
      const from = motion.from > 0 ? motion.from : closedExtent();
      const to = motion.to > 0 ? motion.to : closedExtent();
      const way = wayOf({ ...motion, from, to }, reducedMotion());
      // What fades away does so where it stands.
      if (!way.fades || to > 0) write(to);
      const isThere = Math.abs(to - from) < SAME_PX && motion.velocity === 0;
      if (isThere || way.duration === 0) {
        write(to);
        return false;
      }
      play(from, to, way, startTime);
      options.onMotion({
        type: 'settle',
        extentAt: way.extentAt,
        startTime,
        duration: way.duration,
      });
      return true;
    },

    /** Lets the running motion begin at another time. */
    restart(startTime: number) {
      if (animation) animation.startTime = startTime;
    },
  };
}
