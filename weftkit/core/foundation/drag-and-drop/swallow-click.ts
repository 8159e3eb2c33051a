import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

// A finger's click is a message of its own, which a busy page hears late.
const LATE_MS = 500;

/**
 * Eats the click that the browser sends after a press which was no click: a drag, or a hold.
 *
 * It comes right after the release. `untilRelease` waits for that, where the press still goes on.
 * Without a pointer's id, the click of any pointer is meant, though only one that comes at once.
 */
export function swallowNextClick(doc: Document, untilRelease = false, pointerId?: number) {
  const isMeant = (event: PointerEvent) => pointerId === undefined || event.pointerId === pointerId;
  const releases: (() => void)[] = [];
  const stop = joinReleases(releases);
  const stopSoon = (event?: PointerEvent) => {
    if (!event || isMeant(event)) setTimeout(stop, pointerId === undefined ? 0 : LATE_MS);
  };
  releases.push(
    on(
      doc,
      'click',
      (event) => {
        if (!isMeant(event)) return;
        event.preventDefault();
        event.stopPropagation();
        stop();
      },
      true,
    ),
    on(doc, 'pointerdown', (event) => isMeant(event) && stop(), true),
  );
  if (untilRelease) {
    releases.push(on(doc, 'pointerup', stopSoon, true), on(doc, 'pointercancel', stopSoon, true));
  } else {
    stopSoon();
  }
  return stop;
}
