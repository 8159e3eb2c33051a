/**
 * Brings the focus back from a frame inside a popup that keeps it.
 *
 * Keys pressed in a frame never reach the page, so Tab leaves the popup from there. A stop on either
 * side of the frame catches it.
 */
import { composedTabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { css } from '#weftkit/core/foundation/kernel/css.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/**
 * Unseen by opacity and not by `display` or `visibility`, which would take the guard out of the
 * Tab order.
 */
const UNSEEN = css({
  position: 'fixed',
  width: '1px',
  height: '1px',
  opacity: 0,
  'pointer-events': 'none',
  outline: 'none',
});

export function guardFrames(popup: HTMLElement, keepsFocus: () => boolean) {
  const doc = popup.ownerDocument;
  let guards: { frame: HTMLElement; before: HTMLElement; after: HTMLElement } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const look = () => {
    const frame = activeElement(doc);
    // While the focus is inside a frame, the page sees the frame element itself as the active one.
    if (guards || !keepsFocus() || !(frame instanceof HTMLIFrameElement)) return;
    if (!popup.contains(frame)) return;
    guards = { frame, before: createGuard(doc), after: createGuard(doc) };
    frame.before(guards.before);
    frame.after(guards.after);
  };
  // During `focusout` the active element may not be the frame yet, so a second look follows once
  // the event is over.
  const lookTwice = () => {
    look();
    clearTimeout(timer);
    timer = setTimeout(look);
  };
  const remove = () => {
    guards?.before.remove();
    guards?.after.remove();
    guards = undefined;
  };
  const onFocusIn = (event: FocusEvent) => {
    if (!guards) return;
    const { frame, before, after } = guards;
    const { target } = event;
    // The guards can be tabbed to as well, so they go before the stops are counted.
    remove();
    if (target !== before && target !== after) return;
    const stops = composedTabbables(popup);
    // With three stops and the frame first, `before` gives -1, which `at` reads as the last; with
    // the frame last, `after` gives 3 % 3 = 0, the first. Without stops the index is NaN, nothing
    // is found, and the popup gets the focus.
    const next = stops.indexOf(frame) + (target === before ? -1 : 1);
    (stops.at(next % stops.length) ?? popup).focus({ preventScroll: true });
  };

  // A look still waiting could put guards in after the end, so the timer goes too.
  const ends = [
    on(window, 'blur', lookTwice),
    on(doc, 'focusout', lookTwice),
    on(doc, 'focusin', onFocusIn),
    () => clearTimeout(timer),
    remove,
  ];
  return joinReleases(ends);
}

function createGuard(doc: Document) {
  const guard = doc.createElement('span');
  guard.tabIndex = 0;
  guard.ariaHidden = 'true';
  guard.style.cssText = UNSEEN;
  return guard;
}
