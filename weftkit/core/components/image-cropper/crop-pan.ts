/** Moves and zooms the picture under a selection that stands still: one finger, two, or the mouse. */
import type { CropRun } from '#weftkit/core/components/image-cropper/crop-run.ts';
import {
  type CropLayout,
  resizeCrop,
  zoomCrop,
  zoomOf,
} from '#weftkit/core/components/image-cropper/image-cropper-geometry.ts';
import {
  type CropperState,
  layoutIn,
  limitsOf,
  pictureOf,
} from '#weftkit/core/components/image-cropper/image-cropper-state.ts';
import type { Crop } from '#weftkit/core/foundation/image/crop.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { type Point, pointOf } from '#weftkit/core/foundation/platform/box.ts';

/** How all pointers lay when the last one came or went. */
type Snapshot = {
  readonly crop: Crop;
  readonly layout: CropLayout;
  readonly centre: Point;
  readonly spread: number;
};

/**
 * Each press and each lifted finger takes a snapshot, and moves are worked out from it rather than
 * from the previous move, so limits and rounding don't add up along the way. `releases` holds the
 * listeners of the running pan, and its length tells whether there is one.
 */
export function createCropPan(store: PrimitiveStore<CropperState>, run: CropRun) {
  const pointers = new Map<number, Point>();
  const releases: (() => void)[] = [];
  const letGo = joinReleases(releases);
  // The crop that a cancelled pan goes back to.
  let before: Crop | null = null;
  let snapshot: Snapshot | undefined;
  let isStale = false;
  let reason = 'drag';

  const centreOf = (points: readonly Point[]): Point => ({
    x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
    y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
  });
  // Only the first two pointers count; with one the spread is 0, which `follow` takes as a plain
  // drag.
  const spreadOf = ([a, b]: readonly Point[]) => (a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 0);

  function takeSnapshot() {
    isStale = false;
    const points = [...pointers.values()];
    const crop = run.current();
    const layout = layoutIn(store.get());
    snapshot =
      crop && layout
        ? { crop, layout, centre: centreOf(points), spread: spreadOf(points) }
        : undefined;
  }

  function follow(event: PointerEvent, viewport: HTMLElement) {
    if (!pointers.has(event.pointerId)) return;
    // Must come before the new position is stored: the snapshot then pairs the changed crop with
    // the old positions, and this move still counts.
    if (isStale) takeSnapshot();
    pointers.set(event.pointerId, pointOf(event));
    const state = store.get();
    const picture = pictureOf(state);
    if (!snapshot || !picture) return;

    const { natural } = picture;
    const { crop, layout, centre, spread } = snapshot;
    const limits = limitsOf(state);
    const points = [...pointers.values()];
    const to = centreOf(points);
    // The crop moves against the pointer: 30 pixels to the right at a scale of 0.5 take 60 from
    // its x. Two pointers on the same spot also end up here, as a spread of 0 can't be divided by.
    if (points.length < 2 || !spread) {
      const x = (centre.x - to.x) / layout.scale;
      const y = (centre.y - to.y) / layout.scale;
      run.set(resizeCrop(natural, crop, 'move', x, y, limits), { reason, event });
      return;
    }
    reason = 'pinch';
    const edge = selectionEdge(viewport, layout);
    // The point of the picture that lay under the pointers' centre at the snapshot.
    const anchor = {
      x: crop.x + (centre.x - edge.x) / layout.scale,
      y: crop.y + (centre.y - edge.y) / layout.scale,
    };
    // Fingers that go from 100 to 150 pixels apart multiply the zoom by 1.5.
    const zoom = (zoomOf(natural, crop) * spreadOf(points)) / spread;
    const zoomed = zoomCrop(natural, crop, zoom, limits, anchor);
    // The selection keeps its size on the screen while the crop shrinks, so the scale has to be
    // worked out anew: 300 pixels over a crop 150 wide give 2.
    const scale = layout.selection.width / zoomed.width;
    // Brings the anchor under the centre where it is now, so two fingers can pan while they zoom.
    // `zoomed.x` is taken off because a move expects a distance, not a position.
    const x = anchor.x - (to.x - edge.x) / scale - zoomed.x;
    const y = anchor.y - (to.y - edge.y) / scale - zoomed.y;
    run.set(resizeCrop(natural, zoomed, 'move', x, y, limits), { reason, event });
  }

  function end(event?: Event) {
    if (!releases.length) return;
    // Listeners and pointers go before the store is told, since its subscribers may call `end` in
    // turn.
    letGo();
    pointers.clear();
    snapshot = undefined;
    store.set({ dragging: null });
    run.end({ reason, event });
  }

  function cancel(event: Event) {
    if (before) run.set(before, { reason, event });
    end(event);
  }

  function begin(viewport: HTMLElement) {
    reason = 'drag';
    before = run.current();
    run.begin();
    store.set({ dragging: 'pan' });
    const release = (event: PointerEvent) => {
      // Pointers that never pressed here are ignored.
      if (!pointers.delete(event.pointerId)) return;
      // The centre jumps when one of two fingers lifts; a new snapshot keeps the picture from
      // jumping with it.
      if (pointers.size) takeSnapshot();
      else end(event);
    };
    releases.push(
      on(viewport, 'pointermove', (event) => follow(event, viewport)),
      on(viewport, 'pointerup', release),
      on(viewport, 'pointercancel', (event) => pointers.has(event.pointerId) && cancel(event)),
      on(
        viewport.ownerDocument,
        'keydown',
        (event) => {
          if (event.key !== 'Escape') return;
          // It would close the dialog around it, too.
          event.preventDefault();
          event.stopPropagation();
          cancel(event);
        },
        true,
      ),
    );
  }

  return {
    press(event: PointerEvent, viewport: HTMLElement) {
      if (event.defaultPrevented || (event.pointerType === 'mouse' && event.button !== 0)) return;
      event.preventDefault();
      try {
        viewport.setPointerCapture(event.pointerId);
      } catch {
        // The pointer may be gone by now.
      }
      // Only the first pointer begins a pan, so this has to be asked before the pointer is added.
      if (!pointers.size) begin(viewport);
      pointers.set(event.pointerId, pointOf(event));
      takeSnapshot();
    },
    end,
    /**
     * After the wheel or a key has changed the crop. Tells whether a pan is under way: it goes on from
     * there, and its end reports both.
     */
    goesOn() {
      isStale = true;
      return releases.length > 0;
    },
  };
}

/** The selection's corner on the screen. */
export function selectionEdge(viewport: HTMLElement, { selection }: CropLayout): Point {
  const { left, top } = viewport.getBoundingClientRect();
  // The rectangle includes the border while the selection is measured inside it, hence
  // `clientLeft` and `clientTop`.
  return {
    x: left + viewport.clientLeft + selection.left,
    y: top + viewport.clientTop + selection.top,
  };
}
