/** Makes a sheet of an element: measures it, has it moved, and lets everything around follow. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { type PhysicsSettings, sheetPhysics } from '#weftkit/core/foundation/motion/physics.ts';
import type { SheetConfig, SnapReason } from '#weftkit/core/foundation/motion/sheet-types.ts';
import {
  findSnapIndex,
  isAtOrBelow,
  type ResolvedSnapPoint,
  resolveSnapPoints,
  type SnapPointValue,
} from '#weftkit/core/foundation/motion/snap-points.ts';
import { trackKeyboard } from '#weftkit/core/foundation/platform/keyboard.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import {
  isVertical,
  type PhysicalSide,
  physicalSide,
  type Side,
} from '#weftkit/core/foundation/platform/sides.ts';
import type { SheetHandle } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import { sizeAlong } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import {
  closedExtentFor,
  type SheetDriver,
  type SheetDriverOptions,
} from '#weftkit/core/foundation/popups/sheet/driver.ts';
import {
  createSheetEffects,
  registerVariables,
  type SheetOutlet,
} from '#weftkit/core/foundation/popups/sheet/effects.ts';
import {
  styleBackdrop,
  styleHost,
  styleSheet,
} from '#weftkit/core/foundation/popups/sheet/host.ts';
import { createPointerDriver } from '#weftkit/core/foundation/popups/sheet/pointer-driver.ts';
import { isDragSurface } from '#weftkit/core/foundation/popups/sheet/press.ts';
import { revealFocused } from '#weftkit/core/foundation/popups/sheet/reveal-field.ts';
import {
  createScrollSnapDriver,
  HIDDEN_PX,
} from '#weftkit/core/foundation/popups/sheet/scroll-snap-driver.ts';
import { dimThemeColor } from '#weftkit/core/foundation/popups/sheet/theme-color.ts';

export type SheetLayout = {
  readonly side: PhysicalSide;
  readonly snapPoints: readonly ResolvedSnapPoint[];
};

/** Getters are asked whenever it matters, so what they give may change. */
export type SheetOptions = {
  /** Stands around the sheet, and fills the window. */
  readonly host: HTMLElement;
  /** Whether the host's own backdrop dims the page. */
  readonly hostBackdrop?: boolean;
  side?(): Side;
  snapPoints?(): readonly SnapPointValue[];
  /** Where it opens, and where it goes when its snap point has gone. */
  snapPoint?(): SnapPointValue | null;
  /** Whether it can be swiped away. */
  dismissible?(): boolean;
  /** Up to this snap point, the page behind stays bright and can be used. */
  modalAbove?(): SnapPointValue | undefined;
  /** "scroll-snap" leaves the moving to the browser, "auto" does so where there's only touch. */
  driver?(): string;
  /** Whether a drag in content that scrolls opens the sheet first. */
  expandOnScroll?(): boolean;
  physics?(): Partial<PhysicsSettings> | undefined;
  backdrop?(): HTMLElement | undefined;
  outlets?(): readonly SheetOutlet[];
  /** The sheet that this one stands on. */
  parent?(): Sheet | undefined;
  themeColor?(): boolean;
  /** Keeps the system from taking a swipe at the window's edge for itself. */
  preventEdgeSwipe?(): boolean;
  canMouseDrag?(target: Element): boolean;
  onSnap?(value: SnapPointValue, reason: SnapReason, event?: Event): void;
  onRest?(value: SnapPointValue | null): void;
  onDismiss?(event?: Event): void;
  onDismissAttempt?(event?: Event): void;
  onDragChange?(dragging: boolean): void;
  onLayout?(layout: SheetLayout): void;
};

export type Sheet = SheetHandle & {
  readonly element: HTMLElement;
  parent(): Sheet | undefined;
  open(animate: boolean): void;
  close(): void;
  snapTo(value: SnapPointValue, reason: SnapReason): void;
  snapPoints(): readonly ResolvedSnapPoint[];
  /** Where it rests or goes; nothing while it closes. */
  target(): SnapPointValue | null;
  isInteractiveAt(value: SnapPointValue): boolean;
  refresh(): void;
  destroy(): void;
};

const TOUCH_ONLY = '(hover: none) and (pointer: coarse)';
const CALM = '(prefers-reduced-motion: reduce)';
const EDGE_PX = 24;
const SAME_PX = 0.5;
const FONT_PX = 16;
const KEYBOARD_MOTION = { duration: 250, easing: 'cubic-bezier(0.38, 0.7, 0.125, 1)' };

const sheets = new Set<Element>();
/** How far sheets showed that were taken down in this task, for those that come back in it. */
const interrupted = new WeakMap<Element, number>();

/** The sheet that a target belongs to; none for what stands in a popup of its own within one. */
function sheetAt(target: EventTarget | null): Element | undefined {
  let node = target instanceof Node ? target : null;
  while (node) {
    if (node instanceof Element) {
      if (sheets.has(node)) return node;
      if (node.matches(':popover-open')) return undefined;
    }
    node = node instanceof ShadowRoot ? node.host : node.parentNode;
  }
  return undefined;
}

export function attachSheet(sheet: HTMLElement, options: SheetOptions): Sheet {
  const { host } = options;
  const doc = sheet.ownerDocument;
  const reduced = matchMedia(CALM);
  const physics = createPhysics(options);
  let points: readonly ResolvedSnapPoint[] = [];
  let snapPoints: SheetConfig['snapPoints'] = [];
  let dimension = 0;
  let size = 0;
  let ancestors: readonly HTMLElement[] = [];
  let theme: ReturnType<typeof dimThemeColor> | undefined;
  let isMeasured = false;
  let isDestroyed = false;
  /** A field took the focus while the sheet moved. */
  let revealsAtRest = false;
  let restoreBackdrop = () => {};

  const resolveSide = () => physicalSide(options.side?.() ?? 'bottom', isRTL(sheet));
  let side = resolveSide();
  const scrollSnaps = usesScrollSnap(options, side);
  const calm = () => reduced.matches || isCalm(sheet);
  const closedExtent = () => closedExtentFor(side);
  const valueAt = (id: string | null) => points.find((point) => point.id === id)?.value ?? null;
  const startId = () => points[findSnapIndex(points, options.snapPoint?.())]?.id;

  registerVariables();
  sheets.add(sheet);
  let restoreHost = styleHost(host, side);
  const restoreSheet = styleSheet(sheet);
  const effects = createSheetEffects({
    sheet,
    backdrop: () => options.backdrop?.(),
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
      snapPoints,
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

  const sizes = new ResizeObserver(() => relayout(false));
  sizes.observe(sheet);
  sizes.observe(host);
  const releases = [
    () => sizes.disconnect(),
    followKeyboard(),
    on(sheet, 'focusin', () => {
      if (driver.isMoving()) revealsAtRest = true;
      else revealFocused(sheet, calm());
    }),
    options.preventEdgeSwipe?.() ? guardEdges() : undefined,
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
    const rootFontSize = Number.parseFloat(getComputedStyle(doc.documentElement).fontSize);
    const values = options.snapPoints?.() ?? ['content'];
    const resolved = resolveSnapPoints(values, {
      container,
      content: size,
      rootFontSize: rootFontSize > 0 ? rootFontSize : FONT_PX,
    });
    const whole = { id: 'content', value: 'content', extent: size, ids: ['content'] };
    const next = resolved.length ? resolved : [whole];
    const changed =
      container !== dimension ||
      next.length !== points.length ||
      next.some(({ id, extent }, index) => {
        const before = points[index];
        return id !== before?.id || Math.abs(extent - before.extent) >= SAME_PX;
      });
    points = next;
    snapPoints = next;
    dimension = container;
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
    if (measure() && !isFirst) driver.relayout(immediate, startId());
  }

  function isInteractiveAt(value: SnapPointValue | null) {
    return isAtOrBelow(points, value, options.modalAbove?.());
  }

  /** The sheet rides above the keyboard: at once for the layout, softly for the eye. */
  function followKeyboard() {
    let top = 0;
    let height = visualViewport?.height;
    let slide: Animation | undefined;
    const stop = trackKeyboard(host, {
      before() {
        ({ top } = sheet.getBoundingClientRect());
      },
      after() {
        relayout(true);
        revealFocused(sheet, calm());
        if (visualViewport?.height === height) return;
        height = visualViewport?.height;
        slide?.cancel();
        const shift = top - sheet.getBoundingClientRect().top;
        if (Math.abs(shift) < 1 || calm()) return;
        slide = host.animate({ translate: [`0 ${shift}px`, '0 0'] }, KEYBOARD_MOTION);
      },
    });
    return () => {
      slide?.cancel();
      stop();
    };
  }

  function guardEdges() {
    return on(
      doc,
      'touchstart',
      (event) => {
        const [finger] = event.touches;
        const { target } = event;
        const isOurs =
          target instanceof Node &&
          (host.contains(target) || options.backdrop?.()?.contains(target));
        if (!finger || !event.cancelable || !isOurs) return;
        const { clientX: x } = finger;
        if (x <= EDGE_PX || x >= innerWidth - EDGE_PX) event.preventDefault();
      },
      { capture: true, passive: false },
    );
  }

  return {
    element: sheet,
    parent: () => options.parent?.(),
    open(animate) {
      if (isDestroyed) return;
      ancestors = ancestorsOf(options.parent?.());
      isMeasured = true;
      measure();
      if (options.themeColor?.()) theme ??= dimThemeColor(doc, physics().dim);
      const from = interrupted.get(sheet);
      if (animate) effects.apply(from ?? closedExtent());
      restoreBackdrop();
      const backdrop = options.backdrop?.();
      restoreBackdrop = backdrop ? styleBackdrop(backdrop) : () => {};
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
      const extent = driver.extent();
      if (driver.isMoving() && extent > 0) {
        interrupted.set(sheet, extent);
        queueMicrotask(() => interrupted.delete(sheet));
      }
      release();
      driver.destroy();
      effects.destroy();
      restoreBackdrop();
      theme?.restore();
      restoreHost();
      restoreSheet();
      delete sheet.dataset.driver;
      sheets.delete(sheet);
    },
  };
}

function usesScrollSnap({ driver, modalAbove, expandOnScroll }: SheetOptions, side: PhysicalSide) {
  const wanted = driver?.() ?? 'auto';
  if (side !== 'bottom' || wanted !== 'auto') return side === 'bottom' && wanted === 'scroll-snap';
  return (
    modalAbove?.() === undefined && (expandOnScroll?.() ?? true) && matchMedia(TOUCH_ONLY).matches
  );
}

/** The same object until the owner gives other settings. */
function createPhysics(options: SheetOptions) {
  let given: Partial<PhysicsSettings> | undefined;
  let physics: PhysicsSettings = sheetPhysics.ios;
  return () => {
    const next = options.physics?.();
    if (next !== given) physics = { ...sheetPhysics.ios, ...next };
    given = next;
    return physics;
  };
}

function ancestorsOf(parent: Sheet | undefined): HTMLElement[] {
  return parent ? [parent.element, ...ancestorsOf(parent.parent())] : [];
}

/** The page's styles may ask for calm as well, since the person can do so outside the system. */
const isCalm = (sheet: HTMLElement) =>
  getComputedStyle(sheet).getPropertyValue('--sheet-motion').trim() === 'none';
