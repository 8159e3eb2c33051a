import { on } from '#weftkit/core/foundation/kernel/events.ts';

const EDGE_PX = 24;

/** Keeps the system from taking a swipe at the window's sides for itself, where a sheet is under it. */
export const guardEdges = (doc: Document, holds: (target: Node) => boolean) =>
  on(
    doc,
    'touchstart',
    (event) => {
      const { target, touches, cancelable } = event;
      const [finger] = touches;
      if (!finger || !cancelable || !(target instanceof Node) || !holds(target)) return;
      const isAtEdge = finger.clientX <= EDGE_PX || finger.clientX >= innerWidth - EDGE_PX;
      if (isAtEdge) event.preventDefault();
    },
    { capture: true, passive: false },
  );
