/** Lets a sheet ride above an on-screen keyboard: at once for the layout, softly for the eye. */
import { trackKeyboard } from '#weftkit/core/foundation/platform/keyboard.ts';

const MOTION = { duration: 250, easing: 'cubic-bezier(0.38, 0.7, 0.125, 1)' };

/** `relayout` brings the sheet to its new place. */
export function rideKeyboard(
  sheet: HTMLElement,
  host: HTMLElement,
  { calm, relayout }: { readonly calm: () => boolean; readonly relayout: () => void },
) {
  let top = 0;
  let height = visualViewport?.height;
  let slide: Animation | undefined;
  const stop = trackKeyboard(host, {
    before() {
      ({ top } = sheet.getBoundingClientRect());
    },
    after() {
      relayout();
      if (visualViewport?.height === height) return;
      height = visualViewport?.height;
      slide?.cancel();
      const shift = top - sheet.getBoundingClientRect().top;
      if (Math.abs(shift) < 1 || calm()) return;
      slide = host.animate({ translate: [`0 ${shift}px`, '0 0'] }, MOTION);
    },
  });
  return () => {
    slide?.cancel();
    stop();
  };
}
