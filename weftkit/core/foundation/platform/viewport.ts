import type { Box } from '#weftkit/core/foundation/platform/box.ts';

/** What of the page can be seen: less than the window holds, when it's enlarged or has a keyboard. */
export function visibleViewport(): Box {
  if (visualViewport) {
    const { offsetLeft: x, offsetTop: y, width, height } = visualViewport;
    return { x, y, width, height };
  }
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  return { x: 0, y: 0, width, height };
}

/** Whether all that the window holds can be seen. */
export function fillsLayoutViewport({ x, y, width, height }: Box) {
  const { clientWidth, clientHeight } = document.documentElement;
  return (
    x === 0 && y === 0 && Math.abs(width - clientWidth) <= 1 && Math.abs(height - clientHeight) <= 1
  );
}
