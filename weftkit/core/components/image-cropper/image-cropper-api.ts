/*
 * Turns presses, wheel turns, keys and calls into changes of one crop. A gesture asks for the
 * editable picture, works out the next crop with the geometry helpers and hands it to a shared
 * run, which reports where it led. Single changes go through `step`, while drags, pans, the wheel
 * and the zoom input keep the run open over many events. Since the run is shared, a step or a pan
 * first ends a waiting wheel run, and a change made during a pan leaves the ending to the pan. A
 * store subscription stops drags and pans once nothing is editable.
 */
import { imageStatus } from '#weftkit/core/components/avatar/image-status.ts';
import { createCropPan, selectionEdge } from '#weftkit/core/components/image-cropper/crop-pan.ts';
import { createCropRun } from '#weftkit/core/components/image-cropper/crop-run.ts';
import {
  complete,
  fitCrop,
  flipCrop,
  type GivenCrop,
  initialCrop,
  resizeCrop,
  rotateCrop,
  round,
  zoomCrop,
  zoomOf,
} from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import {
  type CropperOptions,
  type CropperState,
  layoutIn,
  limitsOf,
  pictureOf,
} from '#weftkit/core/components/image-cropper/image-cropper-state.ts';
import type { ResizeHandle } from '#weftkit/core/foundation/direct-manipulation/resize.ts';
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import type { Crop } from '#weftkit/core/foundation/image/crop.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveFromOptions } from '#weftkit/core/foundation/kernel/derive.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';
import type { Size } from '#weftkit/core/foundation/platform/box.ts';

type Given = Partial<GivenDetails>;

// After it the wheel has come to rest.
const WHEEL_REST_MS = 300;
/**
 * Pixels that one line counts for when the wheel reports lines.
 */
const LINE_PX = 16;
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};
/**
 * The factors undo each other, as 1.25 × 0.8 is 1. `=` and `_` share their keys with `+` and `-`
 * on many keyboards, so Shift doesn't matter there.
 */
const ZOOM_KEYS: Readonly<Record<string, number>> = { '+': 1.25, '=': 1.25, '-': 0.8, _: 0.8 };

export function createCropperApi(context: PrimitiveContext<CropperOptions, CropperState>) {
  const { store, options, element } = context;
  const run = createCropRun(context);
  const pan = createCropPan(store, run);
  const drags = createDragSession(context.onDestroy);
  // Set exactly while a wheel run waits for its end; `endWheel` relies on that.
  let wheelTimer: ReturnType<typeof setTimeout> | undefined;

  /** The picture with the crop that was last asked for; nothing while nobody may change it. */
  function editable() {
    const state = store.get();
    const picture = pictureOf(state);
    const crop = run.current();
    if (state.disabled || !picture || !crop) return undefined;
    return { natural: picture.natural, crop, limits: limitsOf(state) };
  }
  type Editable = NonNullable<ReturnType<typeof editable>>;

  /** One change that is a whole gesture. */
  function step(next: (editable: Editable) => Crop, details: GivenDetails) {
    const now = editable();
    if (!now) return false;
    // Closes the waiting wheel run, so that its changes are reported as the wheel's and not as
    // part of this step.
    endWheel();
    run.begin();
    const changed = run.set(next(now), details);
    // During a pan the run stays open, and `goesOn` also makes the pan measure from the new crop.
    if (!pan.goesOn()) run.end(details);
    return changed;
  }

  const rotate = (direction: 1 | -1 = 1, { reason = 'imperative', event }: Given = {}) =>
    step(({ natural, crop, limits }) => rotateCrop(natural, crop, direction, limits), {
      reason,
      event,
    });
  const flip = (
    direction: 'horizontal' | 'vertical' = 'horizontal',
    { reason = 'imperative', event }: Given = {},
  ) => step(({ natural, crop }) => flipCrop(natural, crop, direction), { reason, event });

  const getZoom = () => {
    const picture = pictureOf(store.get());
    const crop = run.current();
    return picture && crop ? zoomOf(picture.natural, crop) : 1;
  };
  function setZoom(zoom: number, { reason = 'imperative', event }: Given = {}) {
    // NaN or an infinite zoom would spread into every number of the crop.
    if (!Number.isFinite(zoom)) return false;
    return step(({ natural, crop, limits }) => zoomCrop(natural, crop, zoom, limits), {
      reason,
      event,
    });
  }

  // Another `src` makes the old size useless, so nothing is editable until the new picture has
  // loaded. A patch that repeats the same `src` changes nothing.
  deriveFromOptions(context, ['status', 'natural'], (patch, { src }) =>
    'src' in patch && patch.src !== src ? { status: 'loading' as const, natural: null } : undefined,
  );
  let aspect = store.get().aspectRatio;
  store.subscribe(() => {
    const { aspectRatio } = store.get();
    // Waits for a microtask, so the crop isn't changed in the middle of the store's own
    // notification. Taking the ratio away needs no fit, as the present crop may stay.
    if (aspectRatio !== aspect && aspectRatio) queueMicrotask(fit);
    aspect = aspectRatio;
    // Runs on every store change: disabling the cropper or losing its picture ends whatever
    // gesture is under way.
    if (editable()) return;
    drags.cancel();
    pan.end();
  });
  const fit = () =>
    step(({ natural, crop, limits }) => fitCrop(natural, crop, limits), {
      reason: 'aspect-ratio-change',
    });

  function onLoad(natural: Size) {
    const state = store.get();
    store.set({ natural, status: 'loaded' });
    // An owner's crop wins, and so does one already made for this `src`: when the same picture
    // loads again, the user's selection survives.
    if (options().crop || (state.crop && state.cropFor === state.src)) return;
    store.set({ cropFor: state.src });
    const details = { reason: 'image-load' };
    // A run begun anew has no starting crop to compare with, so the first crop is reported even if
    // it equals the one before.
    run.beginAnew();
    run.set(initialCrop(natural, limitsOf(state), state.mode), details);
    run.end(details);
  }

  function endWheel(event?: Event) {
    if (wheelTimer === undefined) return;
    clearTimeout(wheelTimer);
    wheelTimer = undefined;
    run.end({ reason: 'wheel', event });
  }
  context.onDestroy(() => {
    clearTimeout(wheelTimer);
    pan.end();
  });

  function onWheel(event: WheelEvent, viewport: HTMLElement) {
    const now = editable();
    const layout = layoutIn(store.get());
    // Returns before the default is prevented, so the page still scrolls where the wheel doesn't
    // zoom.
    if (store.get().mode !== 'frame' || !now || !layout) return;
    event.preventDefault();
    // Indexed by `deltaMode`: pixels, lines, pages. Three lines make 48 pixels; the clamp then
    // holds a page or a fast wheel to 50.
    const units = [1, LINE_PX, viewport.clientHeight];
    const delta = clamp(event.deltaY * (units[event.deltaMode] ?? 1), -50, 50);
    const edge = selectionEdge(viewport, layout);
    const { natural, crop, limits } = now;
    // The point of the picture under the pointer, which the zoom keeps in place.
    const at = {
      x: crop.x + (event.clientX - edge.x) / layout.scale,
      y: crop.y + (event.clientY - edge.y) / layout.scale,
    };
    run.begin();
    // The exponential makes opposite turns cancel out: a delta of 50 multiplies the zoom by about
    // 0.61, one of -50 by about 1.65.
    const zoom = zoomOf(natural, crop) * Math.exp(-delta * 0.01);
    run.set(zoomCrop(natural, crop, zoom, limits, at), { reason: 'wheel', event });
    if (pan.goesOn()) return;
    clearTimeout(wheelTimer);
    // Each turn restarts the wait, so a series of them ends as one run.
    wheelTimer = setTimeout(() => endWheel(event), WHEEL_REST_MS);
  }

  // `clientWidth` and `clientHeight` include the padding, so it is taken off to get the room for
  // the picture. A padding that can't be parsed counts as 0, and a box smaller than its padding
  // gets a size of 0 rather than a negative one.
  function measure(viewport: HTMLElement) {
    const style = getComputedStyle(viewport);
    const padding = (side: string) =>
      Number.parseFloat(style.getPropertyValue(`padding-${side}`)) || 0;
    const left = padding('left');
    const top = padding('top');
    const box = {
      left,
      top,
      width: Math.max(0, viewport.clientWidth - left - padding('right')),
      height: Math.max(0, viewport.clientHeight - top - padding('bottom')),
    };
    // The observer may fire without a real change; the store is then left alone.
    if (!sameWithin(box, store.get().box)) store.set({ box });
  }

  return {
    getCrop: run.current,
    setCrop: (crop: GivenCrop, { reason = 'imperative', event }: Given = {}) =>
      step(() => round(complete(crop)), { reason, event }),
    rotate,
    flip,
    getZoom,
    setZoom,
    focus: () => element('selection')?.focus(),

    internal: {
      bindViewport(viewport: HTMLElement) {
        measure(viewport);
        const sizes = new ResizeObserver(() => measure(viewport));
        sizes.observe(viewport);
        return joinReleases([
          () => sizes.disconnect(),
          // Frameworks listen for it in a way that can't keep the page from scrolling.
          on(viewport, 'wheel', (event) => onWheel(event, viewport), { passive: false }),
        ]);
      },
      pressViewport(event: PointerEvent, viewport: HTMLElement) {
        if (store.get().mode !== 'frame' || !editable()) return;
        endWheel();
        pan.press(event, viewport);
      },

      bindImage(image: HTMLImageElement) {
        const load = () => {
          const { naturalWidth: width, naturalHeight: height } = image;
          // A picture without a natural size can't be cropped, so it counts as failed even though
          // it loaded.
          if (width && height) onLoad({ width, height });
          else fail();
        };
        const fail = () => store.set({ status: 'error', natural: null });
        let bound = true;
        // The picture may have loaded or failed before the listeners were there, and then no event
        // follows. The check is skipped if the image was released in the meantime, and an image
        // without a `src` is not an error.
        queueMicrotask(() => {
          const status = bound && store.get().status === 'loading' && imageStatus(image);
          if (status === 'loaded') load();
          else if (status === 'error' && image.getAttribute('src')) fail();
        });
        return joinReleases([
          () => {
            bound = false;
          },
          on(image, 'load', load),
          on(image, 'error', fail),
        ]);
      },

      /** A press on the selection, or on one of its handles. */
      press(event: PointerEvent, handle: ResizeHandle, target: HTMLElement) {
        const now = editable();
        const scale = layoutIn(store.get())?.scale;
        if (store.get().mode !== 'box' || !now || !scale || !drags.accepts(event)) return;
        // The crop at the press. Every move is measured from it, so a pointer that overshoots a
        // limit and returns finds the edge where it left it.
        const { natural, crop: start, limits } = now;
        let started = false;
        drags.start(target, event, {
          threshold: 3,
          cancelOnEscape: true,
          onStart() {
            started = true;
            run.begin();
            store.set({ dragging: handle });
            return true;
          },
          onMove({ x, y, event: move }) {
            // Screen pixels become picture pixels: 30 at a scale of 0.5 are 60.
            const dx = (x - event.clientX) / scale;
            const dy = (y - event.clientY) / scale;
            const next = resizeCrop(natural, start, handle, dx, dy, limits, move.shiftKey);
            run.set(next, { reason: 'drag', event: move });
          },
          onEnd(release, canceled) {
            // A press that never became a drag began no run, so there is nothing to end.
            if (!started) return;
            const details = { reason: 'drag', event: release };
            store.set({ dragging: null });
            // Puts the crop back before the run ends, which lets `run.end` see that it led
            // nowhere. If the drag stopped because nothing is editable any more, the crop is left
            // as it is.
            if (canceled && editable()) run.set(start, details);
            run.end(details);
          },
        });
      },

      keydown(event: KeyboardEvent, handle: ResizeHandle) {
        const { key, shiftKey, altKey, ctrlKey, metaKey } = event;
        const now = editable();
        // Combinations with these modifiers are left to the browser.
        if (!now || altKey || ctrlKey || metaKey) return;
        const arrow = ARROWS[key];
        if (arrow) {
          const [x, y] = arrow;
          // A side handle moves along one axis only; an arrow across it returns early and keeps
          // its default.
          const isAcross = handle === 'e' || handle === 'w';
          if ((isAcross && y) || ((handle === 'n' || handle === 's') && x)) return;
          const scale = layoutIn(store.get())?.scale ?? 1;
          // One step is about a screen pixel but at least one picture pixel: a scale of 0.25 gives
          // 4, or 40 with Shift, and a scale of 2 gives 1.
          const by = Math.max(1, Math.round(1 / scale)) * (shiftKey ? 10 : 1);
          step(
            ({ natural, crop, limits }) =>
              resizeCrop(natural, crop, handle, x * by, y * by, limits),
            { reason: 'step-key', event },
          );
        } else if (ZOOM_KEYS[key]) {
          setZoom(getZoom() * ZOOM_KEYS[key], { reason: 'zoom-key', event });
        } else if (key.toLowerCase() === 'r') {
          rotate(shiftKey ? -1 : 1, { reason: 'rotate-key', event });
        } else {
          return;
        }
        event.preventDefault();
      },

      // Leaves the run open, so that sliding the input makes one run, which `commitZoom` ends.
      zoomInput(event: Event, input: HTMLInputElement) {
        const now = editable();
        const zoom = input.valueAsNumber;
        if (now && Number.isFinite(zoom)) {
          const { natural, crop, limits } = now;
          run.begin();
          run.set(zoomCrop(natural, crop, zoom, limits), { reason: 'zoom-input', event });
        }
        // Writes back the zoom that was reached, so a value beyond the limits, or one that isn't a
        // number, doesn't stay in the input.
        input.value = String(getZoom());
      },
      commitZoom: (event: Event) => run.end({ reason: 'zoom-input', event }),
    },
  };
}
