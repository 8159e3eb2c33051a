/** What a sheet is asked for, and what it offers. */
import type { PhysicsSettings } from '#weftkit/core/foundation/motion/physics.ts';
import type { SnapReason } from '#weftkit/core/foundation/motion/sheet-types.ts';
import type {
  ResolvedSnapPoint,
  SnapPointValue,
} from '#weftkit/core/foundation/motion/snap-points.ts';
import type { PhysicalSide, Side } from '#weftkit/core/foundation/platform/sides.ts';
import type { SheetHandle } from '#weftkit/core/foundation/popups/popup/popup-types.ts';
import type { SheetOutlet } from '#weftkit/core/foundation/popups/sheet/effects.ts';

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
