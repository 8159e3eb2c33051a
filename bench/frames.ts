/** How smoothly the page draws while something goes on in each of its frames. */
import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { median } from '#bench/figure.ts';

export const nextFrame = () => new Promise<number>((done) => requestAnimationFrame(done));

/** Until the browser has painted what stands in the page now. */
export const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));

/** What it takes until the picture of a change is there. People act at any moment, not with a frame. */
export async function timed(act: () => void) {
  await new Promise((done) => setTimeout(done, Math.random() * 16));
  const begun = performance.now();
  act();
  await painted();
  return performance.now() - begun;
}

const ROUNDS = 10;

/** The median time in milliseconds from showing something until the browser has painted it. */
export async function timePainted(show: () => { unmount: () => void }) {
  const times: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const begun = performance.now();
    const { unmount } = show();
    await painted();
    // The first round warms up.
    if (round) times.push(performance.now() - begun);
    unmount();
    await nextFrame();
  }
  return median(times);
}

/** As a mouse does it, whose button is down until `pointerup`. */
export const firePointer = (
  target: EventTarget | null | undefined,
  type: 'pointerdown' | 'pointermove' | 'pointerup',
  { x, y }: { x: number; y: number },
) =>
  target?.dispatchEvent(
    new PointerEvent(type, {
      ...{ clientX: x, clientY: y, pointerId: 1, pointerType: 'mouse', isPrimary: true },
      ...{ buttons: type === 'pointerup' ? 0 : 1, bubbles: true, cancelable: true },
    }),
  );

/** A place in the page whose content stays, and is drawn again. */
export function placeLive() {
  const container = document.createElement('div');
  document.body.append(container);
  const root = createRoot(container);
  return {
    container,
    draw: (content: ReactNode) => flushSync(() => root.render(content)),
    remove() {
      root.unmount();
      container.remove();
    },
  };
}

/** How long the screen's own frames are apart, with nothing to draw. */
export async function usualFrame() {
  const times: number[] = [];
  let before = await nextFrame();
  for (let frame = 0; frame < 60; frame++) {
    const now = await nextFrame();
    times.push(now - before);
    before = now;
  }
  return times.sort((a, b) => a - b)[30] ?? 16.7;
}

/** The frames of 100 that came in time while `step` ran in each of them. */
export async function onTime(frames: number, step: (frame: number) => void) {
  const usual = await usualFrame();
  let missed = 0;
  let before = await nextFrame();
  for (let frame = 0; frame < frames; frame++) {
    step(frame);
    const now = await nextFrame();
    missed += Math.max(0, Math.round((now - before) / usual) - 1);
    before = now;
  }
  return (100 * frames) / (frames + missed);
}
