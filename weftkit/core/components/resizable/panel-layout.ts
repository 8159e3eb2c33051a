/**
 * How panels share the room of their group. A layout is a list of sizes in percent, which sum to 100.
 *
 * Handle `h` stands between panel `h` and the next one.
 */
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';

export type Layout = readonly number[];

export type PanelConstraints = {
  readonly min: number;
  readonly max: number;
  readonly collapsible: boolean;
  /** The size of the panel when it is collapsed. */
  readonly collapsed: number;
  readonly initial: number | undefined;
};

/** A number or "30" for percent, "240px" or "15rem" for a size of its own. */
export type PanelSize = number | string;

export type PanelOptions = {
  readonly defaultSize?: PanelSize | undefined;
  readonly minSize?: PanelSize | undefined;
  readonly maxSize?: PanelSize | undefined;
  readonly collapsible?: boolean | undefined;
  readonly collapsedSize?: PanelSize | undefined;
};

/** `threshold` is the share of the way to collapsing at which a panel snaps; 1 snaps at once. */
type ResizeRules = {
  readonly constraints: readonly PanelConstraints[];
  readonly threshold?: number;
  /** Handles that let no space pass. */
  readonly locked?: readonly boolean[];
};

const EPSILON = 1e-6;
const REM_PX = 16;

const sum = (sizes: readonly number[]) => sizes.reduce((total, size) => total + size, 0);

export const sameSize = (a: number, b: number) => Math.abs(a - b) < EPSILON;
export const sameLayout = (a: Layout, b: Layout) =>
  a.length === b.length && a.every((size, index) => sameSize(size, b[index] ?? Number.NaN));

/** Nothing where a size can't be read, or there's no room to compare it with. */
export function toPercent(size: PanelSize | undefined, space: number, rem = REM_PX) {
  if (typeof size === 'number') return Number.isFinite(size) ? size : undefined;
  const [, digits, unit] = size?.trim().match(/^(-?[\d.]+)(px|rem)?$/) ?? [];
  const number = Number(digits);
  if (digits === undefined || !Number.isFinite(number)) return undefined;
  if (!unit) return number;
  return space > 0 ? ((unit === 'rem' ? number * rem : number) / space) * 100 : undefined;
}

/** A size as styles take it. */
export function toCss(size: PanelSize) {
  const text = String(size).trim();
  return /px$|rem$/.test(text) ? text : `${text}%`;
}

export function constraintsOf(options: PanelOptions, space: number, rem?: number) {
  const percent = (size: PanelSize | undefined) => toPercent(size, space, rem);
  const min = clamp(percent(options.minSize) ?? 0, 0, 100);
  const initial = percent(options.defaultSize);
  return {
    min,
    max: clamp(percent(options.maxSize) ?? 100, min, 100),
    collapsible: options.collapsible ?? false,
    collapsed: clamp(percent(options.collapsedSize) ?? 0, 0, min),
    initial: initial === undefined ? undefined : clamp(initial, 0, 100),
  } satisfies PanelConstraints;
}

export const lowestSize = ({ collapsible, collapsed, min }: PanelConstraints) =>
  collapsible ? collapsed : min;

export const isCollapsed = (size: number, { collapsible, collapsed, min }: PanelConstraints) =>
  collapsible && collapsed < min && size <= collapsed + EPSILON;

const isAllowed = (size: number, { min, max, collapsible, collapsed }: PanelConstraints) =>
  (size >= min - EPSILON && size <= max + EPSILON) || (collapsible && sameSize(size, collapsed));

/** The size that a panel takes when it's asked for `target`. */
function settle(target: number, current: number, panel: PanelConstraints, threshold: number) {
  const { min, max, collapsible, collapsed } = panel;
  if (target >= min - EPSILON) return clamp(target, min, max);
  if (!collapsible) return min;
  const span = min - collapsed;
  if (current <= collapsed + EPSILON) {
    return target > collapsed + span * (1 - threshold) ? min : collapsed;
  }
  return target < collapsed + span * threshold ? collapsed : min;
}

/** Moves a handle by `delta` percent. The same layout where it can't move. */
export function resizeAt(
  layout: Layout,
  handle: number,
  delta: number,
  { constraints, threshold = 0.5, locked = [] }: ResizeRules,
): Layout {
  const forward = delta > 0;
  const pivot = forward ? handle : handle + 1;
  const size = layout[pivot];
  const grown = constraints[pivot];
  const isHandle = handle >= 0 && handle < layout.length - 1;
  if (Math.abs(delta) < EPSILON || !isHandle || size === undefined || !grown) return layout;

  const giving: { index: number; size: number; panel: PanelConstraints }[] = [];
  const step = forward ? 1 : -1;
  for (let index = pivot + step; index >= 0 && index < layout.length; index += step) {
    const between = forward ? index - 1 : index;
    if (giving.length && locked[between]) break;
    const panel = constraints[index];
    if (panel) giving.push({ index, size: layout[index] ?? 0, panel });
  }
  const room = grown.max - size;
  const capacity = sum(giving.map((one) => Math.max(0, one.size - lowestSize(one.panel))));
  const amount = Math.min(Math.abs(delta), room, capacity);
  const wanted = settle(size + amount, size, grown, threshold) - size;
  if (wanted <= EPSILON) return layout;

  const next = [...layout];
  let given = 0;
  for (const { index, size: before, panel } of giving) {
    const missing = wanted - given;
    if (missing <= EPSILON) break;
    let after = Math.min(before, settle(before - missing, before, panel, threshold));
    // One that collapses may give more than the other can take.
    if (given + before - after > room + EPSILON) after = Math.max(panel.min, before - missing);
    next[index] = after;
    given += before - after;
  }
  if (given <= EPSILON || !isAllowed(size + given, grown)) return layout;
  next[pivot] = size + given;
  return next;
}

/** Brings a panel as near to a size as its two handles can. */
export function resizePanel(layout: Layout, panel: number, target: number, rules: ResizeRules) {
  const size = layout[panel] ?? 0;
  const { locked = [] } = rules;
  const distance = (candidate: Layout) => Math.abs((candidate[panel] ?? 0) - target);
  let best = layout;
  const consider = (handle: number, delta: number) => {
    if (handle < 0 || handle >= layout.length - 1 || locked[handle]) return;
    const candidate = resizeAt(layout, handle, delta, rules);
    if (distance(candidate) < distance(best) - EPSILON) best = candidate;
  };
  consider(panel, target - size);
  consider(panel - 1, size - target);
  return best;
}

/** How small and how large a handle can make the panel before it. */
export function handleBounds(layout: Layout, handle: number, rules: ResizeRules) {
  const size = layout[handle] ?? 0;
  const panel = rules.constraints[handle];
  if (!panel) return { min: size, max: size };
  const after = (delta: number) =>
    resizeAt(layout, handle, delta, { ...rules, threshold: 1 })[handle] ?? size;
  return { min: after(lowestSize(panel) - size), max: after(panel.max - size) };
}

export function fitLayout(layout: Layout, constraints: readonly PanelConstraints[]): Layout {
  const total = sum(layout);
  const scale = total > EPSILON ? 100 / total : 1;
  const next = constraints.map((panel, index) => {
    const size = (layout[index] ?? 0) * scale;
    return settle(size, size, panel, 0.5);
  });
  let rest = 100 - sum(next);
  for (const [index, panel] of constraints.entries()) {
    const size = next[index] ?? 0;
    if (Math.abs(rest) < EPSILON) break;
    if (isCollapsed(size, panel)) continue;
    const fitting = clamp(size + rest, panel.min, panel.max);
    next[index] = fitting;
    rest -= fitting - size;
  }
  const last = next.length - 1;
  if (last >= 0) next[last] = (next[last] ?? 0) + rest;
  return next;
}

export function initialLayout(constraints: readonly PanelConstraints[]) {
  const taken = sum(constraints.map(({ initial = 0 }) => initial));
  const sharing = constraints.filter(({ initial }) => initial === undefined).length;
  const share = Math.max(0, 100 - taken) / (sharing || 1);
  return fitLayout(
    constraints.map(({ initial = share }) => initial),
    constraints,
  );
}

/** Keeps the proportions of the panels that stay when others come or go. */
export function carryLayout(
  ids: readonly string[],
  constraints: readonly PanelConstraints[],
  before: { readonly ids: readonly string[]; readonly layout: Layout },
) {
  const known = ids.map((id) => before.layout[before.ids.indexOf(id)]);
  if (known.every((size) => size === undefined)) return initialLayout(constraints);
  const fresh = known.map((size, index) =>
    size === undefined ? (constraints[index]?.initial ?? 100 / ids.length) : 0,
  );
  const left = Math.max(0, 100 - sum(fresh));
  const stayed = sum(known.map((size = 0) => size)) || 1;
  return fitLayout(
    known.map((size, index) => (size === undefined ? (fresh[index] ?? 0) : (size / stayed) * left)),
    constraints,
  );
}
