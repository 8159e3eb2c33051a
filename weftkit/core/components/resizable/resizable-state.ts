/*
 * Turns the options of a group of resizable panels into state, and derives from that state what
 * the panels and handles show. The options pass through the same defaults on creation and on sync,
 * while a layout from outside is held apart as the controlled one. The derived records follow from
 * layout, ids, constraints and handles, so they have to be computed again when one of these
 * changes. Handle values also read their own former result, to keep objects that did not change.
 */
import {
  handleBounds,
  type Layout,
  type PanelConstraints,
  sameSize,
} from '#weftkit/core/components/resizable/panel-layout.ts';
import type { LayoutStorage } from '#weftkit/core/components/resizable/stored-layouts.ts';
import { type Orientation, orientationOf } from '#weftkit/core/foundation/focus/collection.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import type { ChangeDetails, CommitDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';

export const resizableOptions = {
  layout: layoutAttribute,
  defaultLayout: layoutAttribute,
  onLayoutChange: typed<(layout: Layout, details: ChangeDetails) => void>('callback'),
  onLayoutCommit: typed<(layout: Layout, details: CommitDetails) => void>('callback'),
  orientation: typed<Orientation>('string'),
  disabled: 'boolean',
  /** What an arrow key moves a handle by, in percent; with Shift held, the larger one. */
  step: 'number',
  largeStep: 'number',
  /** The name under which the layout lasts until the next visit. */
  autoSaveId: 'string',
  storage: typed<LayoutStorage>('value'),
  controller: 'value',
} as const;

export type ResizableOptions = OptionValues<typeof resizableOptions>;

type HandleValue = {
  /** The id of the panel before it, whose size it tells. */
  readonly panel: string;
  readonly now: number;
  readonly min: number;
  readonly max: number;
  readonly disabled: boolean;
};

/** Where a handle stands: after which panel. */
type HandlePlace = { readonly index: number; readonly disabled: boolean };

/**
 * The arrays go by place: layout[1] and constraints[1] belong to the panel ids[1], so their order
 * must change together. The records go by key, sizes by panel id and both handle records by handle
 * key.
 */
export type ResizableState = {
  orientation: Orientation;
  disabled: boolean;
  formDisabled: boolean;
  step: number;
  largeStep: number;
  layout: Layout;
  controlledLayout: Layout | undefined;
  ids: readonly string[];
  constraints: readonly PanelConstraints[];
  handles: Readonly<Record<string, HandlePlace>>;
  hovering: string | null;
  dragging: string | null;
  sizes: Readonly<Record<string, number>>;
  handleValues: Readonly<Record<string, HandleValue>>;
};

/**
 * The fallbacks apply to undefined, so a step of 0 stays 0.
 */
const settingsOf = ({ orientation, disabled = false, step, largeStep }: ResizableOptions) => ({
  orientation: orientationOf<Orientation>(orientation, 'horizontal'),
  disabled,
  step: step ?? 1,
  largeStep: largeStep ?? 10,
});

export const createResizableState = (options: ResizableOptions): ResizableState => ({
  ...settingsOf(options),
  formDisabled: false,
  layout: [],
  controlledLayout: options.layout,
  ids: [],
  constraints: [],
  handles: {},
  hovering: null,
  dragging: null,
  sizes: {},
  handleValues: {},
});

/**
 * Leaves the layout, the panels and a drag in progress alone, so new options can arrive at any
 * time.
 */
export const syncResizable = (options: ResizableOptions): Partial<ResizableState> => ({
  ...settingsOf(options),
  controlledLayout: options.layout,
});

/** Which handles let no space pass, by their place. */
export function lockedHandles(state: ResizableState) {
  // Filled by place, so it may have holes: handles at 0 (enabled) and 2 (disabled) give false, a
  // hole, true. A hole reads as not locked. Of two handles at one place, the later one counts.
  const locked: boolean[] = [];
  for (const { index, disabled } of Object.values(state.handles)) locked[index] = disabled;
  return locked;
}

/**
 * A panel that the layout has no size for yet gets 0.
 */
export const sizesOf = ({ ids, layout }: ResizableState) =>
  Object.fromEntries(ids.map((id, index) => [id, layout[index] ?? 0]));

export function handleValuesOf(state: ResizableState) {
  const { ids, layout, constraints, handles, handleValues } = state;
  const rules = { constraints, locked: lockedHandles(state) };
  const values: Record<string, HandleValue> = {};
  for (const [key, { index, disabled }] of Object.entries(handles)) {
    const panel = ids[index];
    // A handle needs a panel on both sides. With three panels, places 0 and 1 get values, and 2 or
    // an unknown place gets none.
    if (panel === undefined || index >= ids.length - 1) continue;
    const next = {
      panel,
      now: layout[index] ?? 0,
      ...handleBounds(layout, index, rules),
      disabled: disabled || isDisabled(state),
    };
    const before = handleValues[key];
    // One that stays as it was renders nobody.
    values[key] = before && sameHandle(before, next) ? before : next;
  }
  return values;
}

const sameHandle = (a: HandleValue, b: HandleValue) =>
  a.panel === b.panel &&
  a.disabled === b.disabled &&
  sameSize(a.now, b.now) &&
  sameSize(a.min, b.min) &&
  sameSize(a.max, b.max);

/** Reads "30,70". */
function layoutAttribute(text: string | null): Layout | undefined {
  // Number('') is 0, so a blank piece is made NaN by hand: "30,,70" is refused as a whole instead
  // of becoming 30, 0, 70. Missing text fails in the same way. The sum is not checked here.
  const sizes = (text ?? '').split(',').map((size) => (size.trim() ? Number(size) : Number.NaN));
  return sizes.every(Number.isFinite) ? sizes : undefined;
}
