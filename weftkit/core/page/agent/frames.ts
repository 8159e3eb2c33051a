const FRAME_MS = 32;
// Frames stop without a word when the window is covered.
const LONGEST_MS = 500;

/** Long enough for the page to draw what just changed. */
export const frameTurn = () =>
  new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, document.hidden ? FRAME_MS : LONGEST_MS);
    if (document.hidden) return;
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        clearTimeout(timer);
        resolve();
      }),
    );
  });

export const wait = (ms: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, ms);
  });
