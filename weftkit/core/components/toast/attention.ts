/** Whether a person is busy with an element, or with something else altogether. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';

type AttentionReport = {
  hover(over: boolean): void;
  /** `from` had the focus before, outside the element. */
  focus(inside: boolean, from?: HTMLElement): void;
  away(reason: 'window-blur' | 'page-hide', away: boolean): void;
};

export function watchAttention(element: HTMLElement, report: AttentionReport) {
  const doc = element.ownerDocument;
  const view = doc.defaultView ?? window;
  let leaving: ReturnType<typeof setTimeout> | undefined;

  const holds = (target: EventTarget | null) => target instanceof Node && element.contains(target);
  const tellVisibility = () => report.away('page-hide', doc.visibilityState === 'hidden');
  // A finger doesn't hover, so touch is left out. Otherwise a tap would be reported as hovering.
  const hover = (over: boolean) => (event: PointerEvent) => {
    if (event.pointerType !== 'touch') report.hover(over);
  };

  const ends = [
    () => clearTimeout(leaving),
    on(element, 'pointerenter', hover(true)),
    on(element, 'pointerleave', hover(false)),
    on(element, 'focusin', ({ relatedTarget: from }) =>
      report.focus(true, from instanceof HTMLElement && !holds(from) ? from : undefined),
    ),
    on(element, 'focusout', ({ relatedTarget: next }) => {
      // With a known next target the answer is immediate, and moves between two elements inside
      // aren't reported as leaving.
      if (next) {
        if (!holds(next)) report.focus(false);
        return;
      }
      // Without a next target, the focus may have gone nowhere or left the window. The document's
      // active element is settled only after the event, so the question waits for a microtask.
      queueMicrotask(() => {
        if (!doc.hasFocus() || !composedContains(element, activeElement(doc))) report.focus(false);
      });
    }),
    on(view, 'blur', () => {
      // Only after the event is it known whether a frame of the page took the focus.
      leaving = setTimeout(() => {
        // Focusing a frame blurs the window although the person is still on the page, so that
        // doesn't count as away.
        if (!(activeElement(doc) instanceof HTMLIFrameElement)) report.away('window-blur', true);
      });
    }),
    on(view, 'focus', () => {
      // Cancels a blur that is still waiting. Its report would otherwise arrive after this one and
      // leave the window marked as away.
      clearTimeout(leaving);
      report.away('window-blur', false);
    }),
    on(doc, 'visibilitychange', tellVisibility),
  ];
  // The event only tells of changes, so a page that is hidden from the start has to be reported
  // here.
  if (doc.visibilityState === 'hidden') tellVisibility();

  return joinReleases(ends);
}
