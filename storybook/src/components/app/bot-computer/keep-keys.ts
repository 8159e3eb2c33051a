import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/** Often enough that a thief gets a letter at most. */
const LOOK_MS = 100;

/**
 * Gives the focus back when a frame's page helps itself to it, and so to what somebody types. No attribute
 * of a frame forbids that in every browser. `remove` has to take the frame out of the page at once.
 */
export function keepKeysFrom(frame: HTMLIFrameElement, isUsed: () => boolean, remove: () => void) {
  const page = frame.ownerDocument;
  let last = activeElement(page);
  let timer: ReturnType<typeof setInterval> | undefined;
  function look() {
    if (page.activeElement !== frame || isUsed()) return;
    remove();
    if (last instanceof HTMLElement) last.focus({ preventScroll: true });
    else window.focus();
  }
  return joinReleases([
    on(page, 'focusin', () => {
      if (page.activeElement !== frame) last = activeElement(page);
    }),
    on(
      window,
      'blur',
      ({ target }) => {
        if (target !== window) return;
        look();
        clearInterval(timer);
        // Taken while another program or frame has the keys, the focus changes without a word.
        if (!frame.isConnected) return;
        timer = setInterval(look, LOOK_MS);
      },
      true,
    ),
    on(window, 'focus', ({ target }) => target === window && clearInterval(timer), true),
    () => clearInterval(timer),
  ]);
}
