/**
 * What the sheet's gesture rules work with.
 *
 * An extent is how many pixels of the sheet show, from 0 beyond its edge. Pointers are told along the
 * sheet's way: `y` grows toward its edge, so a finger that opens the sheet lowers it.
 */
import type { PhysicsSettings } from '#weftkit/core/foundation/motion/physics.ts';

export type SheetConfig = {
  /** In rising order. */
  readonly snapPoints: readonly { readonly id: string; readonly extent: number }[];
  /** The room along the sheet's way. */
  readonly dimension: number;
  readonly dismissible: boolean;
  /** Whether a drag in content that scrolls opens the sheet first. */
  readonly expandOnScroll: boolean;
  readonly physics: PhysicsSettings;
};

type Resting = {
  readonly extent: number;
  /** The snap point that it rests at, or did last; -1 while it's closed. */
  readonly restingIndex: number;
};

export type Idle = Resting & { readonly phase: 'idle' };
/** A press that may still become anything. */
export type Pending = Resting & {
  readonly phase: 'pending';
  readonly originX: number;
  readonly originY: number;
  readonly slop: number;
  /** Whether the browser scrolls for it: it does for a finger, not for a mouse. */
  readonly scrollsByItself: boolean;
};
export type Dragging = Resting & {
  readonly phase: 'dragging';
  /** A place of the finger, and the extent that goes with it before any rubber band. */
  readonly anchorY: number;
  readonly anchorExtent: number;
  readonly lastY: number;
  /** The sheet stands still, and the pointer moves what is in it. */
  readonly isScrollingContent: boolean;
};
/** The browser scrolls what is in the sheet. */
export type Scrolling = Resting & { readonly phase: 'scrolling'; readonly lastY: number };
export type Settling = Resting & {
  readonly phase: 'settling';
  /** -1 when it closes. */
  readonly targetIndex: number;
  readonly startTime: number;
} & Motion;

export type SheetMachineState = Idle | Pending | Dragging | Scrolling | Settling;

/** A way by the spring, in extents; `velocity` in pixels per millisecond. */
export type Motion = {
  readonly from: number;
  readonly to: number;
  readonly velocity: number;
  readonly response: number;
  readonly dampingRatio: number;
};

/** What scrolls under the finger, seen along the sheet's way. */
export type ScrollEnds = { readonly atStart: boolean; readonly atEnd: boolean };

export type SnapReason = 'swipe' | 'imperative' | 'content-resize';

export type SheetMachineEvent =
  | {
      readonly type: 'down';
      readonly time: number;
      readonly x: number;
      readonly y: number;
      readonly pointer: 'touch' | 'mouse' | 'pen';
    }
  | {
      readonly type: 'move';
      readonly time: number;
      readonly x: number;
      readonly y: number;
      readonly scroll?: ScrollEnds | undefined;
    }
  /** `velocity` along `y`; 0 for a gesture that was cut off. */
  | { readonly type: 'up'; readonly time: number; readonly velocity: number }
  | { readonly type: 'settled' }
  /** Something else moved the sheet, and let it come to rest. */
  | { readonly type: 'rest'; readonly extent: number }
  | {
      readonly type: 'snap-to';
      readonly time: number;
      readonly id: string;
      readonly reason: SnapReason;
    }
  | { readonly type: 'nudge' | 'close'; readonly time: number };

export type SheetMachineEffect =
  | { readonly type: 'move'; readonly extent: number }
  | ({ readonly type: 'settle' } & Motion)
  /** Scrolls the content by that many pixels. */
  | { readonly type: 'scroll'; readonly delta: number }
  /** Lets the content coast. */
  | { readonly type: 'fling-scroll'; readonly velocity: number }
  /** It goes to another snap point. */
  | { readonly type: 'snap'; readonly id: string; readonly reason: SnapReason }
  | { readonly type: 'dismiss'; readonly reason: 'swipe' | 'imperative' }
  /** Somebody swiped a sheet away that doesn't let them. */
  | { readonly type: 'attempt-dismiss'; readonly reason: 'swipe' };

/** What an event makes of a state, and what is to be done in the page, in that order. */
export type Step = {
  readonly state: SheetMachineState;
  readonly effects: readonly SheetMachineEffect[];
};
