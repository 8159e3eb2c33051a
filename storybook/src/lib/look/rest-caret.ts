import type { Release } from '#common/releases.ts';

/** As on most desktops. */
const STEADY_MS = 10_000;

const TOUCHES = ['pointerdown', 'keydown', 'focusin'];

/**
 * Has the caret stand still in a page that nobody touches. Each blink paints the window anew, which took
 * more of an idle computer than all else that it does. Bots' faces that turn for show stop with it.
 */
export function restCaret(steadyMs = STEADY_MS): Release {
  const root = document.documentElement;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const blink = () => {
    clearTimeout(timer);
    root.removeAttribute('data-untouched');
    timer = setTimeout(() => root.setAttribute('data-untouched', ''), steadyMs);
  };
  blink();
  for (const touch of TOUCHES) addEventListener(touch, blink, { capture: true, passive: true });
  return () => {
    clearTimeout(timer);
    root.removeAttribute('data-untouched');
    for (const touch of TOUCHES) removeEventListener(touch, blink, { capture: true });
  };
}
