/** Makes a sheet of an element: measures it, has it moved, and lets everything around follow. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { type PhysicsSettings, sheetPhysics } from '#weftkit/core/foundation/motion/physics.ts';
import {
  findSnapIndex,
  isAtOrBelow,
  type ResolvedSnapPoint,
  resolveSnapPoints,
  type SnapPointValue,
} from '#weftkit/core/foundation/motion/snap-points.ts';
import { isIOS, isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import {
  isVertical,
  type PhysicalSide,
  physicalSide,
} from '#weftkit/core/foundation/platform/sides.ts';
import { attachedSheets, sheetAt } from '#weftkit/core/foundation/popups/sheet/attached.ts';
import { sizeAlong } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import {
  closedExtentFor,
  type SheetDriver,
  type SheetDriverOptions,
} from '#weftkit/core/foundation/popups/sheet/driver.ts';
import { guardEdges } from '#weftkit/core/foundation/popups/sheet/edge-swipe.ts';
import {
  createSheetEffects,
  registerVariables,
} from '#weftkit/core/foundation/popups/sheet/effects.ts';
import {
  styleBackdrop,
  styleHost,
  styleSheet,
} from '#weftkit/core/foundation/popups/sheet/host.ts';
import type { Sheet, SheetOptions } from '#weftkit/core/foundation/popups/sheet/options.ts';
import { createPointerDriver } from '#weftkit/core/foundation/popups/sheet/pointer-driver.ts';
import { isDragSurface } from '#weftkit/core/foundation/popups/sheet/press.ts';
import { focusInPlace, revealFocused } from '#weftkit/core/foundation/popups/sheet/reveal-field.ts';
import { rideKeyboard } from '#weftkit/core/foundation/popups/sheet/ride-keyboard.ts';
import {
  createScrollSnapDriver,
  HIDDEN_PX,
} from '#weftkit/core/foundation/popups/sheet/scroll-snap-driver.ts';
import { dimThemeColor } from '#weftkit/core/foundation/popups/sheet/theme-color.ts';

const TOUCH_ONLY = '(hover: none) and (pointer: coarse)';
const CALM = '(prefers-reduced-motion: reduce)';
/**
 * Extents less than this apart count as equal in `areSame`: 300 and 300.4 leave the layout alone,
 * while 300 and 300.5 count as a change.
 */
const SAME_PX = 0.5;
const FONT_PX = 16;

/** How far sheets showed that were taken down in this task, for those that come back in it. */
const interrupted = new WeakMap<Element, number>();

/**
 * Styles the host and the sheet and creates the driver at once, but snap points exist only after
 * the first `measure`, which `open` or a relayout triggers. Snap points, side and physics are
 * asked of the owner again as they're needed. After `destroy`, `open`, `close` and another
 * `destroy` do nothing.
 */
export function attachSheet(sheet: HTMLElement, options: SheetOptions): Sheet {
  const { host } = options;
  const doc = sheet.ownerDocument;
  const reduced = matchMedia(CALM);
  const physics = createPhysics(options);
  let points: readonly ResolvedSnapPoint[] = [];
  let dimension = 0;
  let size = 0;
  let ancestors: readonly HTMLElement[] = [];
  let theme: ReturnType<typeof dimThemeColor> | undefined;
  // Set by whichever comes first, `open` or a relayout. The driver isn't told when a relayout
  // measures for the first time, as `open` hands it the starting point itself.
  let isMeasured = false;
  let isDestroyed = false;
  /** A field took the focus while the sheet moved. */
  let revealsAtRest = false;
  let restoreBackdrop = () => {};

  const resolveSide = () => physicalSide(options.side?.() ?? 'bottom', isRTL(sheet));
  // `measure` may change the side later, but the choice of driver on the next line is made once
  // and holds as long as the sheet is attached.
  let side = resolveSide();
  const scrollSnaps = usesScrollSnap(options, side);
  const calm = () => reduced.matches || isCalm(sheet);
  const backdrop = () => options.backdrop?.();
  const closedExtent = () => closedExtentFor(side);
  const valueAt = (id: string | null) => points.find((point) => point.id === id)?.value ?? null;
  const startId = () => points[findSnapIndex(points, options.snapPoint?.())]?.id;

  registerVariables();
  attachedSheets.add(sheet);
  let restoreHost = styleHost(host, side);
  const restoreSheet = styleSheet(sheet);
  const effects = createSheetEffects({
    sheet,
    backdrop,
    dimmed: options.hostBackdrop ? host : undefined,
    outlets: () => options.outlets?.() ?? [],
    ancestors: () => ancestors,
    themeColor: (dim) => theme?.write(dim),
  });

  const driverOptions: SheetDriverOptions = {
    sheet,
    host,
    side: () => side,
    config: () => ({
      snapPoints: points,
      dimension,
      dismissible: options.dismissible?.() ?? true,
      expandOnScroll: options.expandOnScroll?.() ?? true,
      physics: physics(),
    }),
    size: () => size,
    closedExtent,
    reducedMotion: calm,
    owns: (target) => sheetAt(target) === sheet,
    canMouseDrag: options.canMouseDrag ?? ((target) => isDragSurface(target, sheet)),
    isInteractive: (id) => isInteractiveAt(valueAt(id)),
    onSnap(id, reason, event) {
      const value = valueAt(id);
      if (value !== null) options.onSnap?.(value, reason, event);
    },
    // No id, or one that's no longer among the points, means closed: the effects get the closed
    // extent and the owner gets null. The wish to reveal a field is dropped even then, so it can't
    // carry over to the next opening.
    onRest(id) {
      if (isDestroyed) return;
      const point = points.find((other) => other.id === id);
      effects.apply(point?.extent ?? closedExtent(), { rest: true });
      options.onRest?.(point?.value ?? null);
      if (revealsAtRest && point) revealFocused(sheet, calm());
      revealsAtRest = false;
    },
    onDismiss: (event) => options.onDismiss?.(event),
    onDismissAttempt: (event) => options.onDismissAttempt?.(event),
    onDragChange: (dragging) => options.onDragChange?.(dragging),
    onFrame: effects.apply,
    onMotion: effects.play,
    onMotionStart: effects.sync,
  };
  const driver: SheetDriver = scrollSnaps
    ? createScrollSnapDriver(driverOptions)
    : createPointerDriver(driverOptions);
  sheet.dataset.driver = scrollSnaps ? 'scroll-snap' : 'pointer';

  // A resize observer also reports once after `observe`, so this may run although no size changed.
  // Then `measure` finds nothing new, or it's the first measurement, and the driver is left alone.
  const sizes = new ResizeObserver(() => relayout(false));
  sizes.observe(sheet);
  sizes.observe(host);
  const releases = [
    () => sizes.disconnect(),
    rideKeyboard(sheet, host, {
      calm,
      relayout() {
        relayout(true);
        revealFocused(sheet, calm());
      },
    }),
    on(sheet, 'focusin', () => {
      // The field's place is still changing during the motion, so revealing it is left to
      // `onRest`.
      if (driver.isMoving()) revealsAtRest = true;
      else revealFocused(sheet, calm());
    }),
    isIOS() ? focusInPlace(sheet, driver.isMoving) : undefined,
    options.preventEdgeSwipe?.()
      ? guardEdges(doc, (target) => host.contains(target) || !!backdrop()?.contains(target))
      : undefined,
  ];
  const release = joinReleases(releases);

  /** Tells whether anything is elsewhere than before. */
  function measure() {
    const newSide = resolveSide();
    if (newSide !== side) {
      restoreHost();
      side = newSide;
      restoreHost = styleHost(host, side);
    }
    const room = isVertical(side) ? host.clientHeight : host.clientWidth;
    const container = room - (scrollSnaps ? HIDDEN_PX : 0);
    size = sizeAlong(sheet, side);
    const resolved = resolveSnapPoints(options.snapPoints?.() ?? ['content'], {
      container,
      content: size,
      rootFontSize: Number.parseFloat(getComputedStyle(doc.documentElement).fontSize) || FONT_PX,
    });
    // Guarantees at least one point after measuring: a sheet 420 pixels tall whose snap points
    // resolve to none gets a single point with extent 420.
    const whole = { id: 'content', value: 'content', extent: size, ids: ['content'] };
    const next = resolved.length ? resolved : [whole];
    const changed = container !== dimension || !areSame(next, points);
    points = next;
    dimension = container;
    // Done even when no extent changed, because `modalAbove` may name another point by now.
    effects.configure({
      snapExtents: next.map(({ extent }) => extent),
      undimmedIndex: findSnapIndex(next, options.modalAbove?.()),
    });
    if (changed) options.onLayout?.({ side, snapPoints: next });
    return changed;
  }

  function relayout(immediate: boolean) {
    const isFirst = !isMeasured;
    isMeasured = true;
    // `measure` stands first so that it runs on the first pass too, where its result isn't passed
    // on.
    if (measure() && !isFirst) driver.relayout(immediate, startId());
  }

  function isInteractiveAt(value: SnapPointValue | null) {
    return isAtOrBelow(points, value, options.modalAbove?.());
  }

  return {
    element: sheet,
    parent: () => options.parent?.(),
    open(animate) {
      if (isDestroyed) return;
      ancestors = ancestorsOf(options.parent?.());
      isMeasured = true;
      // Has to come before the closed extent and the starting point are read: the one depends on
      // the side, the other on the points, and both may have changed since the last measurement.
      measure();
      // Kept across openings: `dimThemeColor` notes the page's own colours when it's called, and a
      // call while they're darkened would take the darkened ones for the page's own.
      if (options.themeColor?.()) theme ??= dimThemeColor(doc, physics().dim);
      const from = interrupted.get(sheet);
      // The effects start where the sheet will start. One taken down at 180 pixels in mid-motion
      // and opened again in the same task goes on from 180 instead of from closed.
      if (animate) effects.apply(from ?? closedExtent());
      restoreBackdrop();
      const dimming = backdrop();
      restoreBackdrop = dimming ? styleBackdrop(dimming) : () => {};
      driver.open(startId() ?? points[0]?.id ?? '', animate, from);
    },
    close() {
      if (!isDestroyed) driver.close();
    },
    snapTo(value, reason) {
      const id = points[findSnapIndex(points, value)]?.id;
      if (id !== undefined && id !== driver.target()) driver.snapTo(id, reason);
    },
    nudge: () => driver.nudge(),
    snapPoints: () => points,
    target: () => valueAt(driver.target()),
    isInteractiveAt,
    refresh: () => relayout(false),
    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      // Read while the driver still exists, and kept for the next `attachSheet` on this element.
      // The microtask drops it once the current script has run, so a sheet that comes back later
      // starts from closed. One that's at rest leaves no entry.
      const extent = driver.extent();
      if (driver.isMoving() && extent > 0) {
        interrupted.set(sheet, extent);
        queueMicrotask(() => interrupted.delete(sheet));
      }
      // Listeners and observers stop first, so that taking the styles away can't set off another
      // relayout.
      release();
      driver.destroy();
      effects.destroy();
      restoreBackdrop();
      theme?.restore();
      restoreHost();
      restoreSheet();
      delete sheet.dataset.driver;
      attachedSheets.delete(sheet);
    },
  };
}

/**
 * Scroll snapping is for the bottom side alone. There, a driver named by the owner wins; 'auto'
 * picks scrolling if the device is touch-only, `modalAbove` is unset and `expandOnScroll` isn't
 * off. So a bottom sheet on a phone scrolls by default, while the same sheet used with a mouse, or
 * one on the left, gets the pointer driver.
 */
function usesScrollSnap({ driver, modalAbove, expandOnScroll }: SheetOptions, side: PhysicalSide) {
  const wanted = driver?.() ?? 'auto';
  if (side !== 'bottom' || wanted !== 'auto') return side === 'bottom' && wanted === 'scroll-snap';
  return (
    modalAbove?.() === undefined && (expandOnScroll?.() ?? true) && matchMedia(TOUCH_ONLY).matches
  );
}

const areSame = (a: readonly ResolvedSnapPoint[], b: readonly ResolvedSnapPoint[]) =>
  a.length === b.length &&
  a.every(({ id, extent }, index) => {
    const other = b[index];
    return id === other?.id && Math.abs(extent - other.extent) < SAME_PX;
  });

/** The same object until the owner gives other settings. */
function createPhysics(options: SheetOptions) {
  let given: Partial<PhysicsSettings> | undefined;
  let physics: PhysicsSettings = sheetPhysics.ios;
  return () => {
    const next = options.physics?.();
    // Compared by identity: an owner that builds a new object at every call also gets new physics
    // every time. What the owner leaves out comes from the iOS settings.
    if (next !== given) physics = { ...sheetPhysics.ios, ...next };
    given = next;
    return physics;
  };
}

/**
 * Nearest parent first, then outwards; a sheet without a parent gets an empty list.
 */
function ancestorsOf(parent: Sheet | undefined): HTMLElement[] {
  return parent ? [parent.element, ...ancestorsOf(parent.parent())] : [];
}

/** The page's styles may ask for calm as well, since the person can do so outside the system. */
const isCalm = (sheet: HTMLElement) =>
  getComputedStyle(sheet).getPropertyValue('--sheet-motion').trim() === 'none';
