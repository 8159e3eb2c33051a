/** What a sheet and whoever moves it ask of each other. */

import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { nearestIndex } from '#weftkit/core/foundation/motion/projection.ts';
import type { SheetConfig, SnapReason } from '#weftkit/core/foundation/motion/sheet-types.ts';
import type { PhysicalSide } from '#weftkit/core/foundation/platform/sides.ts';

/** A way that the browser plays by itself; `extentAt` tells where the sheet is meanwhile. */
export type SheetMotion =
  | {
      readonly type: 'settle';
      /** By the milliseconds since its start. */
      extentAt(elapsed: number): number;
      readonly startTime: number;
      readonly duration: number;
    }
  | {
      readonly type: 'timeline';
      readonly timeline: AnimationTimeline;
      /** By how far it has scrolled, from 0 to 1. */
      extentAt(progress: number): number;
    };

export type SheetDriverOptions = {
  readonly sheet: HTMLElement;
  readonly host: HTMLElement;
  side(): PhysicalSide;
  config(): SheetConfig;
  /** The sheet's own size along its way. */
  size(): number;
  closedExtent(): number;
  reducedMotion(): boolean;
  /** Whether a target belongs to this sheet, and not to a popup that stands in it. */
  owns(target: EventTarget | null): boolean;
  canMouseDrag(target: Element): boolean;
  onSnap(id: string, reason: SnapReason, event?: Event): void;
  /** It came to rest; nothing once it's closed. */
  onRest(id: string | null): void;
  onDismiss(event?: Event): void;
  onDismissAttempt(event?: Event): void;
  onDragChange(dragging: boolean): void;
  /** Whether the page behind can be used at a snap point. */
  isInteractive(id: string): boolean;
  /** The sheet was put somewhere at once. */
  onFrame(extent: number): void;
  onMotion(motion: SheetMotion): void;
  /** The motion that was told last starts only now. */
  onMotionStart(startTime: number): void;
};

export type SheetDriver = {
  /** `from` is where it stands already, if it was about to close. */
  open(id: string, animate: boolean, from?: number): void;
  close(): void;
  snapTo(id: string, reason: SnapReason): void;
  nudge(): void;
  /** Sizes changed; `fallback` takes the place of a snap point that has gone. */
  relayout(immediate: boolean, fallback?: string): void;
  /** The snap point that it's at or on its way to; nothing while it closes. */
  target(): string | null;
  isMoving(): boolean;
  /** How much of it shows right now. */
  extent(): number;
  destroy(): void;
};

/**
 * The first pictures of what just opened take their time. Until then its motion waits: it's made with a
 * start that far ahead.
 */
export const OPEN_HOLD_MS = 1000;

/** Tells when the first picture is there. Gives the way to call it off. */
export function afterFirstFrame(start: (time: number) => void) {
  let frame = requestAnimationFrame(() => {
    frame = requestAnimationFrame(start);
  });
  return () => cancelAnimationFrame(frame);
}

/** A closed sheet lies that far beyond its edge, so that its shade does, too. */
export const closedExtentFor = (side: PhysicalSide) => (side === 'bottom' ? -120 : -32);

type Place = SheetConfig['snapPoints'][number];

export const placeOf = (places: readonly Place[], id: string | null | undefined) =>
  places.find((place) => place.id === id);

/** The first of some snap points that is still there, else the one nearest to where the sheet is. */
export function nextPlace(
  places: readonly Place[],
  wanted: readonly (string | null | undefined)[],
  extent: number,
): Place | undefined {
  const found = wanted.map((id) => placeOf(places, id)).find((place) => place !== undefined);
  const extents = places.map((place) => place.extent);
  return found ?? places[nearestIndex(extents, extent)];
}

/** Sets inline styles. Gives what restores them all. */
export const setStyles = (element: HTMLElement, styles: Readonly<Record<string, string>>) =>
  joinReleases(Object.entries(styles).map(([name, value]) => setStyle(element, name, value)));

export const now = () => performance.now();
