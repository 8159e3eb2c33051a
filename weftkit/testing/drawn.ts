/**
 * How large the page of the tests is drawn. Nobody looks at it, and without a graphics card drawing it
 * takes as long as all the rest. Sizes on the page stay as they are, but whatever is told in the window's
 * points, such as input, is that much less.
 */
import { onTestFinished } from 'vitest';
import { cdp } from 'vitest/browser';

const SMALL = 1 / 4;
let scale = SMALL;

export const drawnScale = () => scale;

export async function drawSmall() {
  await draw(SMALL);
}

/** Until the test ends. How far a wheel or a finger scrolls is told in the points that are drawn. */
export async function drawWhole() {
  if (scale === 1) return;
  await draw(1);
  onTestFinished(drawSmall);
}

async function draw(next: number) {
  const { innerWidth: width, innerHeight: height } = window.top ?? window;
  scale = next;
  await cdp().send('Emulation.setDeviceMetricsOverride', {
    ...{ width, height, deviceScaleFactor: 1, mobile: false },
    scale,
  });
}
