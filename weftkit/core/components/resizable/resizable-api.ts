/*
 * Runs a group of resizable panels: it measures them, turns pointer moves, keys and calls into
 * layouts, and asks for each through the layout requests. Binding a part or changing its size
 * leads to `reconcile`, which reads the page and writes ids, constraints and handles to the store;
 * sizes and handle values are derived from these. A gesture keeps the layout it began with, makes
 * requests as it goes, and is completed once with that start. Work goes on from
 * `requests.current()`, since an owner may not yet have shown what was asked.
 */
import { bindGrip, refreshCursor } from '#weftkit/core/components/resizable/grips.ts';
import { createLayoutRequests } from '#weftkit/core/components/resizable/layout-requests.ts';
import {
  carryLayout,
  constraintsOf,
  fitLayout,
  initialLayout,
  isCollapsed,
  type Layout,
  lowestSize,
  type PanelConstraints,
  type PanelOptions,
  type PanelSize,
  resizeAt,
  resizePanel,
  sameLayout,
  toPercent,
} from '#weftkit/core/components/resizable/panel-layout.ts';
import {
  handleValuesOf,
  lockedHandles,
  type ResizableOptions,
  type ResizableState,
  sizesOf,
} from '#weftkit/core/components/resizable/resizable-state.ts';
import { loadLayout } from '#weftkit/core/components/resizable/stored-layouts.ts';
import { watchFormDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { isAfter } from '#weftkit/core/foundation/kernel/order.ts';
import { elements, onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';
import type { Point } from '#weftkit/core/foundation/platform/box.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

type Given = Partial<GivenDetails>;
/**
 * The position of a panel, or its id.
 */
type PanelRef = string | number;

export type ResizableApi = ReturnType<typeof createResizableApi>;

export function createResizableApi(context: PrimitiveContext<ResizableOptions, ResizableState>) {
  const { store, options, element } = context;
  const requests = createLayoutRequests(context);
  /** How wide each panel was before it collapsed. */
  const openSizes = new Map<string, number>();
  /** The pixels that the panels share, and those of the page's "rem". */
  let space = 0;
  let rem: number | undefined;
  // The layout from which the running drag counts. It also marks that there is a drag: undefined
  // means none.
  let dragStart: Layout | undefined;
  /** How far the pointer has come, and how far it was when the drag went on with other panels. */
  let way = 0;
  let wayBefore = 0;
  // The layout before the first key of a row, kept until `commitKeys` reports them together.
  let keyStart: Layout | undefined;
  /** What too little room made of a layout, until there is more again. */
  let squeezed: { readonly from: Layout; readonly to: Layout } | undefined;

  const isVertical = () => store.get().orientation === 'vertical';
  const isMirrored = () => !isVertical() && isRTL(element('root'));
  // A threshold of 1 snaps at once, which suits keys and calls: a single step below the least size
  // collapses a panel. Drags pass 0.5.
  const rules = (threshold = 1) => {
    const state = store.get();
    return { constraints: state.constraints, threshold, locked: lockedHandles(state) };
  };
  // An id that isn't known gives -1, for which there are no constraints, so the callers refuse it.
  const indexOf = (panel: PanelRef) =>
    typeof panel === 'number' ? panel : store.get().ids.indexOf(panel);

  // A controlled layout counts only if it has a size for each panel. While panels come or go it
  // may not fit yet, and the layout at hand stays.
  deriveState(context, ['layout'], ({ controlledLayout, ids, layout }) =>
    controlledLayout?.length === ids.length && !sameLayout(controlledLayout, layout)
      ? { layout: controlledLayout }
      : undefined,
  );
  deriveState(context, ['sizes', 'handleValues'], (state) => {
    const next = { sizes: sizesOf(state), handleValues: handleValuesOf(state) };
    // Keeps the old objects where nothing differs, so those who compare them see no change.
    return sameWithin(next, { sizes: state.sizes, handleValues: state.handleValues })
      ? undefined
      : next;
  });

  /** Remembers the width to come back to, and asks for the layout. */
  function request(layout: Layout, details: GivenDetails) {
    const { ids, constraints } = store.get();
    const before = requests.current();
    for (const [index, panel] of constraints.entries()) {
      const id = ids[index];
      const sizes = [dragStart?.[index], before[index]];
      // The start of the drag comes first. A panel dragged from 35 passes its minimum of 20 before
      // it shuts; it should open again at 35, not at 20.
      const open = sizes.find((size) => size !== undefined && !isCollapsed(size, panel));
      const shuts = isCollapsed(layout[index] ?? 0, panel);
      if (id && open !== undefined && shuts && !isCollapsed(before[index] ?? 0, panel)) {
        openSizes.set(id, open);
      }
    }
    return requests.request(layout, details);
  }

  function commitNow(layout: Layout, { reason = 'imperative', event }: Given = {}) {
    // Must be read before the request, which already changes what `current` gives.
    const start = requests.current();
    const accepted = request(layout, { reason, event });
    if (accepted) requests.complete(start, { reason, event });
    return accepted;
  }

  const resizeTo = (index: number, size: number, given?: Given) =>
    commitNow(resizePanel(requests.current(), index, size, rules()), given);

  /** Tells whether the panel changed its state. */
  function setCollapsed(panel: PanelRef, collapse: boolean, given?: Given) {
    const index = indexOf(panel);
    const constraints = store.get().constraints[index];
    const size = requests.current()[index];
    if (!constraints?.collapsible || size === undefined) return false;
    // False as well when the panel already is as asked.
    if (isCollapsed(size, constraints) === collapse) return false;
    const { min, initial = min } = constraints;
    // The remembered size, else the default one, else the minimum. With a minimum of 20 and a
    // default of 0 it opens at 20, since a smaller size would leave it shut.
    const open = Math.max(min, openSizes.get(store.get().ids[index] ?? '') ?? initial);
    const target = resizePanel(
      requests.current(),
      index,
      collapse ? constraints.collapsed : open,
      rules(),
    );
    // It may have no room, or nobody to give its own to.
    if (isCollapsed(target[index] ?? 0, constraints) !== collapse) return false;
    return commitNow(target, given);
  }

  // The handles' own room isn't counted, so that 100 percent is what the panels really share.
  function measure() {
    const side = isVertical() ? 'height' : 'width';
    return elements(context, 'panel').reduce(
      (sum, { el }) => sum + el.getBoundingClientRect()[side],
      0,
    );
  }

  /** Reads panels and handles as they stand in the page. */
  function reconcile() {
    const panels = elements(context, 'panel');
    const measured = measure();
    // A hidden group has no width that its panels' own sizes could be compared with.
    if (!panels.length || measured <= 0) return;
    space = measured;
    const root = element('root');
    // Without a root this is undefined, and `toPercent` falls back to its own default.
    rem = root && Number.parseFloat(getComputedStyle(root.ownerDocument.documentElement).fontSize);
    const constraints = panels.map(({ props }) => constraintsOf(props as PanelOptions, space, rem));
    const places = elements(context, 'handle').map(({ el, key, props }) => {
      // A handle after two panels gets index 1, the panel before it. A panel that contains the
      // handle doesn't count, and a handle with none before it gets -1, which can't move.
      const before = panels.filter((panel) => isAfter(panel.el, el) && !panel.el.contains(el));
      return [key, { index: before.length - 1, disabled: props.disabled === true }] as const;
    });
    const handles = Object.fromEntries(places);

    const ids = panels.map(({ key }) => key);
    const known = store.get().ids;
    // Order counts too: the same panels in another order start a new layout, as sizes belong to
    // positions.
    if (ids.length !== known.length || ids.some((id, at) => id !== known[at])) {
      const layout = startLayout(ids, constraints);
      requests.forget();
      squeezed = undefined;
      // A drag goes on from here, with the panels that there are now.
      if (dragStart) dragStart = layout;
      // The way so far was spent on the old panels. If they change at 120 pixels, a pointer at 130
      // moves the new layout by 10.
      wayBefore = way;
      // Ids go in together with the rest, so the sizes never belong to another list of panels. The
      // call below then finds the ids unchanged and doesn't repeat itself.
      store.set({ ids, constraints, handles, layout });
      // Only now do they fill their group, and tell how much room there is.
      reconcile();
      return;
    }
    setConstraints(constraints);
    if (!sameWithin(handles, store.get().handles)) store.set({ handles });
  }
  const reconcileSoon = onceAfterBind(reconcile);

  function setConstraints(constraints: readonly PanelConstraints[]) {
    const state = store.get();
    // Compares with the tolerance of layouts, so rounding in a measurement doesn't count as a
    // change. A missing initial size becomes -1, which no real one can be, as those lie between 0
    // and 100.
    const isSame = constraints.every((panel, index) => {
      const before = state.constraints[index];
      return (
        before?.collapsible === panel.collapsible &&
        sameLayout(
          [before.min, before.max, before.collapsed, before.initial ?? -1],
          [panel.min, panel.max, panel.collapsed, panel.initial ?? -1],
        )
      );
    });
    if (isSame) return;
    store.set({ constraints });
    // The layout isn't moved under the pointer; `endDrag` fits it to the new constraints.
    if (dragStart) return;
    const now = requests.current();
    // A minimum of 240 pixels is 24 percent of 1000 but 40 of 600. A layout of 30 and 70 thus
    // becomes 40 and 60 when the group shrinks, and returns to 30 and 70 when it grows. If the
    // layout was changed in between, that newer one counts.
    const wanted = squeezed && sameLayout(squeezed.to, now) ? squeezed.from : now;
    const next = fitLayout(wanted, constraints);
    squeezed = { from: wanted, to: next };
    // Nobody completes it, and the next gesture begins at what its owner made of it.
    if (request(next, { reason: 'resize' })) requests.forget();
  }

  // The first that fits wins: the owner's layout, taken as it is; the one saved for just these
  // panels; the proportions from before; the default; and last the panels' initial sizes.
  function startLayout(ids: readonly string[], constraints: readonly PanelConstraints[]) {
    const { layout, defaultLayout, autoSaveId, storage } = options();
    if (layout?.length === ids.length) return layout;
    const stored = autoSaveId && loadLayout(autoSaveId, ids, storage);
    if (stored) return fitLayout(stored, constraints);
    const before = store.get();
    if (before.ids.length) return carryLayout(ids, constraints, before);
    if (defaultLayout?.length === ids.length) return fitLayout(defaultLayout, constraints);
    return initialLayout(constraints);
  }

  const indexOfHandle = (key: string) => store.get().handles[key]?.index ?? -1;
  const canMove = (key: string) => {
    const value = store.get().handleValues[key];
    return value !== undefined && !value.disabled;
  };

  function startDrag(key: string) {
    space = measure();
    // Also refuses a second handle of this group while one is dragged. Without room, the way
    // couldn't be turned into percent.
    if (!canMove(key) || space <= 0 || dragStart) return false;
    // Reports the keys as a change of their own before the drag notes its start.
    commitKeys();
    dragStart = requests.current();
    way = 0;
    wayBefore = 0;
    store.set({ dragging: key });
    return true;
  }
  function dragBy(key: string, { x, y }: Point, event: Event) {
    if (!dragStart) return;
    // In a mirrored group, a move to the left makes the panel before the handle larger.
    way = isVertical() ? y : isMirrored() ? -x : x;
    const delta = ((way - wayBefore) / space) * 100;
    // Counts from the start and not from the last event, so panels that were pushed together get
    // their sizes back when the pointer returns. In a room of 1000 pixels, 50 pixels are 5
    // percent.
    const next = resizeAt(dragStart, indexOfHandle(key), delta, rules(0.5));
    request(next, { reason: 'drag', event });
  }
  function endDrag(event?: Event, canceled = false) {
    const start = dragStart;
    if (!start) return;
    // Cleared before the store changes, so a listener that calls this again finds no drag to end.
    dragStart = undefined;
    store.set({ dragging: null });
    const details = { reason: 'drag', event };
    // A canceled drag goes back to its start, unless the browser itself took the pointer away:
    // then what was reached stays.
    const isTakenBack = canceled && event?.type !== 'pointercancel';
    // Fitted because the constraints may have changed during the drag.
    request(fitLayout(isTakenBack ? start : requests.current(), store.get().constraints), details);
    requests.complete(start, details);
  }

  /** Several keys in a row are one change. */
  function commitKeys(event?: Event) {
    const start = keyStart;
    // Cleared first, so calling this again without a new key does nothing.
    keyStart = undefined;
    if (start) requests.complete(start, { reason: 'step-key', event });
  }

  /** The change of size that a key asks of the panel before a handle. */
  function keyDelta({ key, shiftKey }: KeyboardEvent, handle: number) {
    const { step, largeStep, constraints } = store.get();
    const panel = constraints[handle];
    const size = requests.current()[handle] ?? 0;
    const by = shiftKey ? largeStep : step;
    const [forward, back] = isVertical()
      ? ['ArrowDown', 'ArrowUp']
      : isMirrored()
        ? ['ArrowLeft', 'ArrowRight']
        : ['ArrowRight', 'ArrowLeft'];
    if (key === forward) return by;
    if (key === back) return -by;
    // Home and End ask for the whole way to the bound, and `resizeAt` cuts it to what the others
    // allow.
    if (key === 'Home' && panel) return lowestSize(panel) - size;
    if (key === 'End' && panel) return panel.max - size;
    // Undefined, unlike 0, leaves the key to the browser.
    return undefined;
  }

  function toggle(key: string, event: Event) {
    if (!canMove(key)) return false;
    const { constraints } = store.get();
    const handle = indexOfHandle(key);
    // The panel before the handle goes first; the one after it is taken only if that can't
    // collapse.
    const index = [handle, handle + 1].find((at) => constraints[at]?.collapsible);
    const panel = index === undefined ? undefined : constraints[index];
    if (index === undefined || !panel) return false;
    const collapses = !isCollapsed(requests.current()[index] ?? 0, panel);
    return setCollapsed(index, collapses, { reason: 'collapse', event });
  }

  function cursorOf(key: string) {
    const value = store.get().handleValues[key];
    if (!value) return '';
    // The margin keeps rounding at a bound from looking like room to move.
    const shrinks = value.now > value.min + 0.01;
    const grows = value.now < value.max - 0.01;
    const ends = isVertical() ? ['n', 's'] : isMirrored() ? ['e', 'w'] : ['w', 'e'];
    // Both ways or neither gives the double arrow. At its minimum a panel can only grow, which
    // shows as "e-resize", or "w-resize" when mirrored.
    if (shrinks === grows) return isVertical() ? 'ns-resize' : 'ew-resize';
    return `${ends[grows ? 1 : 0]}-resize`;
  }

  return {
    // A copy, so changing it doesn't touch the layout in use.
    getLayout: () => [...requests.current()],
    setLayout(layout: Layout, given?: Given) {
      const { constraints } = store.get();
      // Before the first `reconcile` there are no constraints to fit a layout to.
      if (!constraints.length || layout.length !== constraints.length) return false;
      return commitNow(fitLayout(layout, constraints), given);
    },
    collapse: (panel: PanelRef, given?: Given) => setCollapsed(panel, true, given),
    expand: (panel: PanelRef, given?: Given) => setCollapsed(panel, false, given),
    resize(panel: PanelRef, size: PanelSize, given?: Given) {
      const index = indexOf(panel);
      // Pixels and rems are compared with the room last measured; where there is none they can't
      // be read and the call gives false.
      const target = toPercent(size, space, rem);
      return (
        !!store.get().constraints[index] && target !== undefined && resizeTo(index, target, given)
      );
    },
    isCollapsed(panel: PanelRef) {
      const index = indexOf(panel);
      const constraints = store.get().constraints[index];
      return !!constraints && isCollapsed(requests.current()[index] ?? 0, constraints);
    },

    internal: {
      bindRoot(root: HTMLElement) {
        let frame = 0;
        const sizes = new ResizeObserver(() => {
          cancelAnimationFrame(frame);
          // Waits for the next frame, since changing sizes while the observer reports them can
          // make it report again. Several reports before it lead to one reading.
          frame = requestAnimationFrame(reconcile);
        });
        sizes.observe(root);
        return joinReleases([
          watchFormDisabled(root, store),
          () => sizes.disconnect(),
          () => cancelAnimationFrame(frame),
        ]);
      },
      bindPanel(part: Part<ResizableState>) {
        reconcileSoon();
        // The last release reads the panels again once this one is gone, so the others take over
        // its room.
        return joinReleases([onProps(part, reconcileSoon), reconcileSoon]);
      },
      bindHandle(part: Part<ResizableState>, handle: HTMLElement) {
        const { key } = part;
        reconcileSoon();
        // A handle that goes away during its own drag must end it, or `dragStart` would block each
        // later one.
        const endHere = () => {
          if (store.get().dragging === key) endDrag();
        };
        return joinReleases([
          onProps(part, reconcileSoon),
          bindGrip({
            element: handle,
            group: () => element('root'),
            cursor: () => cursorOf(key),
            // When the pointer goes from one handle to another, the grips report the one left
            // first, so its null doesn't wipe out the new key.
            hover: (hovering) => store.set({ hovering: hovering ? key : null }),
            start: () => startDrag(key),
            move: (by, event) => dragBy(key, by, event),
            end: endDrag,
            toggle: (event) => toggle(key, event),
          }),
          store.subscribe(() => {
            // A handle that gets disabled or locked during its drag ends it with what was reached.
            if (store.get().dragging === key && !canMove(key)) endDrag();
            refreshCursor(handle.ownerDocument);
          }),
          endHere,
          reconcileSoon,
        ]);
      },

      keydown(event: KeyboardEvent, key: string) {
        if (event.altKey || event.ctrlKey || event.metaKey || !canMove(key)) return;
        if (event.key === 'Enter') {
          event.preventDefault();
          // Steps made before Enter are reported first, apart from the collapse.
          commitKeys(event);
          // Held, it would open and shut the panel over and over.
          if (!event.repeat) toggle(key, event);
          return;
        }
        const handle = indexOfHandle(key);
        const delta = keyDelta(event, handle);
        if (delta === undefined) return;
        event.preventDefault();
        // Only the first key of a row sets the start; later ones build on what was asked so far.
        keyStart ??= requests.current();
        request(resizeAt(requests.current(), handle, delta, rules()), {
          reason: 'step-key',
          event,
        });
      },
      commitKeys,
      toggle,
    },
  };
}
