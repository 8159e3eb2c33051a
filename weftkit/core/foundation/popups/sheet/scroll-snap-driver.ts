/**
 * Lets the browser move a sheet at the bottom: it lies in what its host scrolls, between snap points.
 *
 * So the scroll position is how far the sheet shows, and a finger gets the browser's own momentum. Moves
 * by code jump to where they lead, and an animation shows the way there.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { initialState, next } from '#weftkit/core/foundation/motion/machine.ts';
import type {
  SheetConfig,
  SheetMachineState,
  SnapReason,
} from '#weftkit/core/foundation/motion/sheet-types.ts';
import { scrollContext } from '#weftkit/core/foundation/popups/sheet/axis.ts';
import {
  afterFirstFrame,
  closedExtentFor,
  nextPlace,
  now,
  OPEN_HOLD_MS,
  placeOf,
  type SheetDriver,
  type SheetDriverOptions,
  setStyles,
} from '#weftkit/core/foundation/popups/sheet/driver.ts';
import { isDragSurface, mayDrag } from '#weftkit/core/foundation/popups/sheet/press.ts';
import { fadeOf, type Way, wayOf } from '#weftkit/core/foundation/popups/sheet/way.ts';

/** A move by code, while its animation shows the way. */
type Flip = {
  readonly animation: Animation;
  readonly target: number;
  placeAt: Way['placeAt'];
  startTime: number;
};

const CLOSED = closedExtentFor('bottom');
/** How far the host reaches below the window: a closed sheet lies there. */
export const HIDDEN_PX = -CLOSED;
const OVERSCROLL_PX = 24;
const NUDGE_PX = 20;
// A finger that rests trembles.
const HELD_PX = 1;
// Less is a finger that wanted something else.
const ATTEMPT_PX = 16;
const REST_MS = 120;
const UPWARDS = new Set(['ArrowUp', 'PageUp', 'Home']);

const HOST = {
  inset: `0 0 calc(var(--keyboard-inset, 0px) - ${HIDDEN_PX}px) 0`,
  display: 'block',
  'overflow-y': 'scroll',
  'overflow-x': 'hidden',
  'scroll-snap-type': 'y mandatory',
  'scrollbar-width': 'none',
  'overscroll-behavior': 'contain',
  'pointer-events': 'auto',
};
// What scrolls in the sheet hands on to the host what it has no room for.
const SHEET = { position: 'absolute', left: '0', right: '0', 'overscroll-behavior': 'auto' };

/** How far the sheet shows at least. */
const startOf = ({ dismissible, snapPoints }: SheetConfig) =>
  dismissible ? CLOSED : (snapPoints[0]?.extent ?? 0);

export function createScrollSnapDriver(options: SheetDriverOptions): SheetDriver {
  const { sheet, host, config } = options;
  const doc = sheet.ownerDocument;
  let state: SheetMachineState = initialState(0, -1);
  let target: string | null = null;
  let closing: 'swipe' | 'close' | undefined;
  let flip: Flip | undefined;
  /** The extent at the top of what the host scrolls. */
  let origin = CLOSED;
  let markers: HTMLElement[] = [];
  /** Holds a sheet where a finger caught it. */
  let caught: HTMLElement | undefined;
  let areas = new Map<HTMLElement, (() => void) | undefined>();
  const gesture: (() => void)[] = [];
  const letGo = joinReleases(gesture);
  let isTouched = false;
  let isDragging = false;
  let missedRest = false;
  /** Sizes changed while a finger was on the sheet. */
  let missedLayout = false;
  let restTimer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting = () => {};
  /** Takes presses on the page behind again. */
  let shield = () => {};

  const snapPoints = () => config().snapPoints;
  const largest = () => snapPoints().at(-1)?.extent ?? 0;
  const scrollExtent = () => Math.min(largest(), host.scrollTop + origin);
  const extentNow = () =>
    flip ? flip.placeAt(Math.max(0, now() - flip.startTime)).extent : scrollExtent();
  /** An opening that still waits for its first picture goes on waiting, wherever it leads. */
  const nextStart = () => Math.max(now(), flip?.startTime ?? 0);
  const scrollToExtent = (extent: number) => {
    host.scrollTop = Math.max(0, extent - origin);
  };

  const releases = [
    setStyles(host, HOST),
    setStyles(sheet, SHEET),
    on(host, 'scroll', onScroll, { passive: true }),
    on(host, 'scrollend', onRest),
    on(host, 'touchstart', onTouch, { passive: true }),
    // Where everybody else who wants the key has heard it.
    on(window, 'keydown', keepFromKeys),
    watchLeaving(),
    letGo,
  ];
  const release = joinReleases(releases);

  function addMarker(top: number, align: 'start' | 'none') {
    const marker = doc.createElement('div');
    marker.ariaHidden = 'true';
    marker.style.cssText = `position:absolute;left:0;width:1px;height:1px;top:${top}px;scroll-snap-align:${align};pointer-events:none`;
    host.append(marker);
    return marker;
  }

  function layout() {
    const { dimension, dismissible } = config();
    const extents = snapPoints().map(({ extent }) => extent);
    origin = startOf(config());
    sheet.style.top = `${dimension - origin}px`;
    const before = markers;
    markers = [
      // Out of sight is closed: the way on from there only takes the shade along.
      ...(dismissible ? [CLOSED, 0, ...extents] : extents).map((extent) =>
        addMarker(extent - origin, 'start'),
      ),
      // It only makes room.
      addMarker(largest() + OVERSCROLL_PX - origin + host.clientHeight - 1, 'none'),
    ];
    for (const marker of before) marker.remove();
    findAreas();
  }

  /** With a single snap point, the sheet is always at its largest, and nothing in it waits to scroll. */
  function findAreas() {
    const all = snapPoints().length > 1 ? [sheet, ...sheet.querySelectorAll<HTMLElement>('*')] : [];
    const found = all.filter(
      (element) => areas.has(element) || /auto|scroll/.test(getComputedStyle(element).overflowY),
    );
    for (const [area, unlock] of areas) if (!found.includes(area)) unlock?.();
    areas = new Map(found.map((area) => [area, areas.get(area)]));
  }

  /** Content scrolls only in a sheet that is fully open: until then, each drag moves the sheet. */
  function lockAreas(locked: boolean) {
    for (const [area, unlock] of areas) {
      if (locked && !unlock) areas.set(area, setStyle(area, 'overflow-y', 'hidden'));
      if (!locked) unlock?.();
      if (!locked) areas.set(area, undefined);
    }
  }

  function settle(id: string) {
    target = id;
    if (missedLayout) {
      relayout();
      return;
    }
    const index = snapPoints().findIndex((point) => point.id === id);
    const extent = snapPoints()[index]?.extent ?? 0;
    state = initialState(extent, index);
    scrollToExtent(extent);
    shield();
    shield = options.isInteractive(id) ? setStyle(host, 'pointer-events', 'none') : () => {};
    lockAreas(index < snapPoints().length - 1);
    options.onRest(id);
    followScroll();
  }

  /** Whatever goes along with the sheet follows the scroll position from here on, without us. */
  function followScroll() {
    const room = host.scrollHeight - host.clientHeight;
    const [start, end] = [origin, largest()];
    options.onMotion({
      type: 'timeline',
      timeline: new ScrollTimeline({ source: host, axis: 'block' }),
      extentAt: (progress) => Math.min(end, progress * room + start),
    });
  }

  function setDragging(dragging: boolean) {
    if (dragging === isDragging) return;
    isDragging = dragging;
    options.onDragChange(dragging);
  }

  function dropCaught() {
    caught?.remove();
    caught = undefined;
  }

  function onScroll() {
    if (flip || closing) return;
    const top = Number.parseFloat(caught?.style.top ?? '');
    if (isTouched && Math.abs(host.scrollTop - top) > HELD_PX) dropCaught();
    if (isTouched) setDragging(true);
    clearTimeout(restTimer);
  }

  function onTouch({ target: touched, touches }: TouchEvent) {
    const [finger] = touches;
    if (isTouched || !finger || !(touched instanceof Element)) return;
    if (touched !== host && !options.owns(touched)) return;
    // Whether it may close can change while it's open.
    if (origin !== startOf(config())) relayout();
    isTouched = true;
    missedRest = false;
    const start = { y: finger.clientY, top: host.scrollTop };
    const isAtStart = () => scrollContext(touched, sheet, 'bottom')?.atStart !== false;
    const couldPull = isAtStart();
    const end = (event: TouchEvent) => {
      if (event.touches.length) return;
      letGo();
      const { clientY = 0 } = event.changedTouches[0] ?? {};
      // What the sheet didn't follow, since it may not close.
      const rest = clientY - start.y - (start.top - host.scrollTop);
      const isAttempt = couldPull && isAtStart() && host.scrollTop <= 0 && rest > ATTEMPT_PX;
      if (isAttempt && !config().dismissible) options.onDismissAttempt(event);
      onLift();
    };
    // The events of a finger go to what it first touched, also when that has left the page.
    gesture.push(
      on(touched as HTMLElement, 'touchend', end, { passive: true }),
      on(touched as HTMLElement, 'touchcancel', end, { passive: true }),
    );
    if (flip && !closing) catchFlip();
  }

  function catchFlip() {
    const top = Math.max(0, extentNow() - origin);
    stopFlip();
    caught = addMarker(top, 'start');
    host.scrollTop = top;
    options.onFrame(scrollExtent());
    followScroll();
  }

  function onLift() {
    isTouched = false;
    setDragging(false);
    if (caught) {
      dropCaught();
      const nearest = nextPlace(snapPoints(), [], scrollExtent());
      if (nearest) moveTo(nearest.id, 'swipe');
      if (missedLayout) relayout();
    } else if (missedRest || missedLayout) {
      restTimer = setTimeout(onRest, REST_MS);
    }
    missedRest = false;
  }

  /** Keys scroll what is in the sheet, but not the sheet itself: that would be out of the window at once. */
  function keepFromKeys(event: KeyboardEvent) {
    const { target: at, key, shiftKey, defaultPrevented } = event;
    if (defaultPrevented || !options.owns(at) || !mayDrag(at, sheet)) return;
    const goesUp = UPWARDS.has(key) || (key === ' ' && shiftKey && isDragSurface(at, sheet));
    if (goesUp && scrollContext(at, sheet, 'bottom')?.atStart !== false) event.preventDefault();
  }

  function onRest() {
    if (isTouched) {
      missedRest = true;
      return;
    }
    if (closing) return;
    if (flip) {
      // The browser may have gone on to where a finger had thrown the sheet, whatever we set meanwhile.
      if (target === null || Math.abs(host.scrollTop + origin - flip.target) <= HELD_PX) return;
      stopFlip();
      moveTo(target, 'imperative');
      return;
    }
    const step = next(state, { type: 'rest', extent: scrollExtent() }, config());
    state = step.state;
    for (const effect of step.effects) {
      if (effect.type !== 'snap') continue;
      target = effect.id;
      options.onSnap(effect.id, effect.reason);
    }
    const place = snapPoints()[state.restingIndex];
    if (place) settle(place.id);
  }

  function watchLeaving() {
    const observer = new IntersectionObserver(
      (entries) => {
        const isGone = entries.at(-1)?.isIntersecting === false;
        if (!isGone || flip || closing || target === null || !config().dismissible) return;
        closing = 'swipe';
        target = null;
        options.onDismiss();
      },
      // What only touches the window's lower edge can't be seen.
      { root: host, rootMargin: `0px 0px ${-HIDDEN_PX - 1}px 0px` },
    );
    observer.observe(sheet);
    return () => observer.disconnect();
  }

  function stopFlip() {
    const running = flip;
    flip = undefined;
    running?.animation.cancel();
  }

  function animateTo(to: number, from: number, startTime: number, onFinish: () => void) {
    stopFlip();
    const { response, dampingRatio } = config().physics;
    const motion = { from, to, velocity: 0, response, dampingRatio };
    const { fades, easing, extentAt, placeAt, ...way } = wayOf(motion, options.reducedMotion());
    const duration = Math.max(1, way.duration);
    // What fades away does so where it stands.
    const scrolled = Math.max(origin, fades ? Math.max(from, to) : to);
    scrollToExtent(scrolled);
    const keyframes = fades
      ? fadeOf(to)
      : { translate: [`0 ${scrolled - from}px`, `0 ${scrolled - to}px`] };
    const animation = sheet.animate(keyframes, { duration, easing, fill: 'both' });
    animation.startTime = startTime;
    const own: Flip = { animation, target: to, placeAt, startTime };
    flip = own;
    options.onMotion({ type: 'settle', extentAt, startTime, duration });
    animation.finished.then(
      () => {
        if (flip !== own) return;
        // A sheet that closed stays out of sight until it's taken away.
        if (to > CLOSED) stopFlip();
        onFinish();
      },
      // It was called off.
      () => {},
    );
  }

  function moveTo(id: string, reason: SnapReason) {
    const place = placeOf(snapPoints(), id);
    if (!place || closing === 'close') return;
    closing = undefined;
    if (id !== target) {
      target = id;
      options.onSnap(id, reason);
    }
    animateTo(place.extent, extentNow(), nextStart(), () => settle(id));
  }

  return {
    open(id, animate, from = CLOSED) {
      closing = undefined;
      target = id;
      layout();
      const { extent = 0 } = placeOf(snapPoints(), id) ?? {};
      if (!animate) {
        settle(id);
        return;
      }
      animateTo(extent, from, now() + OPEN_HOLD_MS, () => settle(id));
      stopWaiting = afterFirstFrame((time) => {
        if (!flip || flip.startTime <= time) return;
        flip.animation.startTime = time;
        flip.startTime = time;
        options.onMotionStart(time);
      });
    },
    close() {
      if (closing === 'close') return;
      // Of what was swiped away, the shade is still to go.
      closing = 'close';
      target = null;
      animateTo(CLOSED, extentNow(), now(), () => options.onRest(null));
    },
    snapTo: moveTo,
    nudge() {
      const place = placeOf(snapPoints(), target);
      if (closing || options.reducedMotion() || !place) return;
      const { id, extent } = place;
      animateTo(extent, extent - NUDGE_PX, now(), () => settle(id));
    },
    relayout: (_immediate, fallback) => relayout(fallback),
    target: () => (closing ? null : target),
    isMoving: () => flip !== undefined || isDragging,
    extent: extentNow,
    destroy() {
      stopWaiting();
      stopFlip();
      dropCaught();
      clearTimeout(restTimer);
      shield();
      release();
      for (const marker of markers) marker.remove();
      lockAreas(false);
      setDragging(false);
      sheet.style.removeProperty('top');
    },
  };

  /** Brings the sheet to where its snap points are now. */
  function relayout(fallback?: string) {
    missedLayout = isTouched;
    if (closing || isTouched) return;
    const place = nextPlace(snapPoints(), [target, fallback], scrollExtent());
    if (!place) return;
    const { id, extent } = place;
    const [from, before] = [extentNow(), origin];
    layout();
    if (id !== target) {
      target = id;
      options.onSnap(id, 'content-resize');
    }
    if (!flip) {
      settle(id);
    } else if (flip.target !== extent || origin !== before) {
      animateTo(extent, from, nextStart(), () => settle(id));
    }
  }
}
