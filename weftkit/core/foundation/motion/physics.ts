/** How a sheet feels. */
export type PhysicsSettings = {
  /** The time in seconds of one swing of its spring without damping. */
  readonly response: number;
  readonly dampingRatio: number;
  /** For what was thrown: it goes a little too far. */
  readonly momentumDampingRatio: number;
  /** The share of its speed that it keeps in each millisecond, once let go. */
  readonly projectionRate: number;
  /** In pixels per millisecond; what is slower goes to the nearest snap point. */
  readonly minFlingVelocity: number;
  /** Whether one throw may pass several snap points. */
  readonly skipSnapPoints: boolean;
  /** How willingly it follows past its last snap point, and how far at most. */
  readonly rubberBand: number;
  readonly rubberBandDimension?: number | undefined;
  /** How far a press may wander, in pixels, before it moves the sheet. */
  readonly touchSlop: number;
  readonly mouseSlop: number;
  /** How much of the page's theme colour it darkens at most. */
  readonly dim: number;
  /** How far back, in milliseconds, the pointer's way counts for its speed. */
  readonly velocityHorizon: number;
};

export const sheetPhysics = {
  ios: {
    response: 0.34,
    dampingRatio: 1,
    momentumDampingRatio: 0.88,
    projectionRate: 0.99,
    minFlingVelocity: 0.5,
    skipSnapPoints: true,
    rubberBand: 1.9,
    rubberBandDimension: 24,
    touchSlop: 8,
    mouseSlop: 4,
    dim: 0.2,
    velocityHorizon: 70,
  },
} satisfies Record<string, PhysicsSettings>;
