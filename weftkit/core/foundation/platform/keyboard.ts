/**
 * Tells a page's styles how much an on-screen keyboard covers.
 *
 * It doesn't make the window smaller, only the part that can be seen; so does enlarging the page.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { createShared } from '#weftkit/core/foundation/platform/shared.ts';

/** What of a window can be seen, in pixels. */
type ViewportMeasure = {
  readonly layoutHeight: number;
  readonly height: number;
  readonly width: number;
  readonly offsetTop: number;
  readonly scale: number;
};

// Heights are rounded in different ways.
const SAME_PX = 1;
const SAME_SCALE = 0.01;

/** How much a window was enlarged when it last had no keyboard. */
const pageZoom = new WeakMap<Window, number>();
const earlyMeasures = new Map<Window, ViewportMeasure>();
const followers = new Map<(measure: ViewportMeasure) => void, Window>();

/** The height in whole pixels that a keyboard covers. */
export function keyboardInset(view: Window, measure: ViewportMeasure) {
  const { layoutHeight, height, scale } = measure;
  if (Math.abs(layoutHeight - height) <= SAME_PX) pageZoom.set(view, scale);
  return scale > (pageZoom.get(view) ?? 1) + SAME_SCALE ? 0 : Math.round(coveredIn(measure));
}

/** Measures before a keyboard can come up for what is about to open. Holds for this task. */
export function measureViewportEarly(view: Window | null) {
  if (!view?.visualViewport || earlyMeasures.has(view)) return;
  earlyMeasures.set(view, measureOf(view));
  setTimeout(() => earlyMeasures.delete(view));
}

/**
 * Keeps the inset on an element until the release. `before` and `after` run around each change of it,
 * but not for the first value.
 */
export function trackKeyboard(
  element: HTMLElement,
  { before, after }: { before?(): void; after?(): void } = {},
) {
  const view = element.ownerDocument.defaultView;
  if (!view?.visualViewport) return () => {};
  let last: number | undefined;

  const apply = (measure: ViewportMeasure) => {
    const inset = keyboardInset(view, measure);
    const changed = last !== undefined && last !== inset;
    last = inset;
    if (changed) before?.();
    element.style.setProperty('--keyboard-inset', `${inset}px`);
    element.style.setProperty('--visual-viewport-height', `${Math.round(measure.height)}px`);
    element.toggleAttribute('data-keyboard', inset > 0);
    if (changed) after?.();
  };
  const early = earlyMeasures.get(view);
  apply(early && coveredIn(early) <= SAME_PX ? early : measureOf(view));
  followers.set(apply, view);
  const leave = listen(view);

  return () => {
    followers.delete(apply);
    leave();
    element.style.removeProperty('--keyboard-inset');
    element.style.removeProperty('--visual-viewport-height');
    element.removeAttribute('data-keyboard');
  };
}

/** Measures once for all who follow a window. */
const listen = createShared((view: Window) => {
  const { visualViewport } = view;
  if (!visualViewport) return () => {};
  const tell = () => {
    const measure = measureOf(view);
    for (const [apply, followed] of followers) if (followed === view) apply(measure);
  };
  const ends = [on(visualViewport, 'resize', tell), on(visualViewport, 'scroll', tell)];
  return joinReleases(ends);
});

const coveredIn = ({ layoutHeight, height, offsetTop }: ViewportMeasure) =>
  Math.max(0, layoutHeight - offsetTop - height);

function measureOf({ innerHeight, innerWidth, visualViewport: seen }: Window): ViewportMeasure {
  return {
    layoutHeight: innerHeight,
    height: seen?.height ?? innerHeight,
    width: seen?.width ?? innerWidth,
    offsetTop: seen?.offsetTop ?? 0,
    scale: seen?.scale ?? 1,
  };
}
