/**
 * Keeps a popup at its anchor while the page scrolls, grows and moves.
 *
 * Where nothing animates, the browser does it by itself and this only watches; otherwise it writes the
 * popup's place, frame by frame while something moves.
 */
import { ahead, registerUninherited } from '#weftkit/core/foundation/kernel/styles.ts';
import type { Position } from '#weftkit/core/foundation/platform/anchor.ts';
import { watchMoves } from '#weftkit/core/foundation/platform/moves.ts';
import { createPlacer } from '#weftkit/core/foundation/platform/placer.ts';

// What moves may pause for a frame or two.
const STILL_FRAMES = 3;
// Some moves have no event at all, such as those of a style sheet that has just arrived.
const SLOW_CHECK_MS = 500;

let prepared = false;

/** A popup inside another one must not think that it has the other one's room. */
export function preparePosition() {
  if (prepared) return;
  prepared = true;
  ahead(() => registerUninherited(['--available-height', '--available-width']));
}

export const position: Position = (anchor, popup, options) => {
  const placer = createPlacer(anchor, popup, options);
  let still = 0;
  let frame = 0;

  const request = () => {
    if (!frame && (still < STILL_FRAMES || placer.isRestless()))
      frame = requestAnimationFrame(next);
  };
  const next = () => {
    frame = 0;
    still = placer.update() ? 0 : still + 1;
    request();
  };
  const wake = () => {
    still = 0;
    request();
  };

  placer.update();
  wake();
  const leave = watchMoves(wake, popup);
  // A frame later, it would have been seen with its new size in its old place.
  const sizes = new ResizeObserver(() => {
    if (placer.isResized() && placer.update()) wake();
  });
  sizes.observe(popup);
  const slowly = setInterval(() => {
    if (!frame && placer.update()) wake();
  }, SLOW_CHECK_MS);

  const stop = () => {
    cancelAnimationFrame(frame);
    clearInterval(slowly);
    leave();
    sizes.disconnect();
    placer.stop();
  };
  return Object.assign(stop, {
    follow: wake,
    place() {
      placer.forget();
      placer.update();
    },
  });
};
