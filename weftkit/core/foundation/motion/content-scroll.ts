/** Who takes a gesture that began in content that scrolls: the content, or the sheet around it. */
import type {
  Dragging,
  Pending,
  ScrollEnds,
  Scrolling,
  SheetConfig,
  Step,
} from '#weftkit/core/foundation/motion/sheet-types.ts';

// A sheet that close to its largest snap point can't be opened any further.
const THERE_PX = 0.5;

export const largestExtent = ({ snapPoints }: SheetConfig) => snapPoints.at(-1)?.extent ?? 0;

/** Closing waits until the content is back at its start; opening comes before any scrolling. */
export function handoff(
  towardMore: boolean,
  { atStart }: ScrollEnds,
  extent: number,
  config: SheetConfig,
): 'sheet' | 'scroll' {
  const takes = towardMore
    ? config.expandOnScroll && extent < largestExtent(config) - THERE_PX
    : atStart;
  return takes ? 'sheet' : 'scroll';
}

/** Leaves a press that has just begun to move to the browser, if the content takes it. */
export function claim(
  { extent, restingIndex, originY }: Pending,
  y: number,
  scroll: ScrollEnds | undefined,
  config: SheetConfig,
): Step | undefined {
  if (!scroll || handoff(y < originY, scroll, extent, config) === 'sheet') return undefined;
  return { state: { phase: 'scrolling', extent, restingIndex, lastY: y }, effects: [] };
}

/** The content scrolls until it's back at its start; from there, the finger has the sheet. */
export function scrollOn(state: Scrolling, y: number, scroll: ScrollEnds | undefined): Step {
  if (y <= state.lastY || !scroll?.atStart) return { state: { ...state, lastY: y }, effects: [] };
  const { extent, restingIndex } = state;
  return {
    state: {
      phase: 'dragging',
      ...{ extent, restingIndex, anchorY: y, anchorExtent: extent, lastY: y },
      isScrollingContent: false,
    },
    effects: [],
  };
}

/** Takes a step of a drag that goes on in the content; `fingerExtent` is where the finger is. */
export function dragContent(
  state: Dragging,
  y: number,
  fingerExtent: number,
  scroll: ScrollEnds | undefined,
  config: SheetConfig,
): Step | undefined {
  if (!scroll) return undefined;
  const delta = state.lastY - y;
  const hasRoom = delta > 0 ? !scroll.atEnd : !scroll.atStart;
  if (state.isScrollingContent && hasRoom) {
    return { state: { ...state, lastY: y }, effects: [{ type: 'scroll', delta }] };
  }

  const largest = largestExtent(config);
  if (delta <= 0 || fingerExtent <= largest || state.extent > largest || scroll.atEnd) {
    return undefined;
  }
  const scrollBy = { type: 'scroll', delta: fingerExtent - largest } as const;
  return {
    state: {
      ...state,
      ...{ extent: largest, anchorY: y, anchorExtent: largest, lastY: y },
      isScrollingContent: true,
    },
    effects: state.extent === largest ? [scrollBy] : [{ type: 'move', extent: largest }, scrollBy],
  };
}

/** Lets go of the content, which coasts on. A sheet that was opened first has come to its largest. */
export function releaseContent(
  { extent, restingIndex }: Dragging,
  velocity: number,
  config: SheetConfig,
): Step {
  const largest = config.snapPoints.length - 1;
  const index = extent < largestExtent(config) - THERE_PX ? restingIndex : largest;
  const id = config.snapPoints[index]?.id ?? '';
  return {
    state: { phase: 'idle', extent, restingIndex: index },
    effects: [
      { type: 'fling-scroll', velocity: -velocity },
      ...(restingIndex === index ? [] : [{ type: 'snap', id, reason: 'swipe' } as const]),
    ],
  };
}
