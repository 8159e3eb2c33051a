/**
 * Asks the owner for each layout that a gesture leads to, and reports the last one once more when the
 * gesture is over.
 */
import { type Layout, sameLayout } from '#weftkit/core/components/resizable/panel-layout.ts';
import type {
  ResizableOptions,
  ResizableState,
} from '#weftkit/core/components/resizable/resizable-state.ts';
import { saveLayout } from '#weftkit/core/components/resizable/stored-layouts.ts';
import { createChange, createCommit } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';

// So long an owner who holds the layout has to show what was asked.
const ANSWER_MS = 100;

export function createLayoutRequests(context: PrimitiveContext<ResizableOptions, ResizableState>) {
  const { store, options, onDestroy } = context;
  const change = createChange(context);
  const commit = createCommit(context);
  let requested: Layout | undefined;
  let stopWaiting = () => {};
  onDestroy(() => stopWaiting());

  const isControlled = () => options().layout !== undefined;
  const current = () => requested ?? store.get().layout;

  /** Tells whether the owner agreed. */
  function request(layout: Layout, details: GivenDetails) {
    if (sameLayout(layout, current())) return false;
    stopWaiting();
    const before = requested;
    requested = layout;
    const accepted = change('layout', layout, details);
    if (!accepted) requested = before;
    else if (!isControlled()) requested = undefined;
    return accepted;
  }

  function finish(start: Layout, details: GivenDetails) {
    stopWaiting();
    requested = undefined;
    const { layout, ids } = store.get();
    if (sameLayout(layout, start)) return;
    const { autoSaveId, storage } = options();
    if (autoSaveId) saveLayout(autoSaveId, ids, layout, storage);
    commit('layout', [...layout], details);
  }

  function complete(start: Layout, details: GivenDetails) {
    const { layout } = store.get();
    if (!requested || sameLayout(requested, layout)) {
      finish(start, details);
      return;
    }
    const leave = store.subscribe(() => {
      if (store.get().layout !== layout) finish(start, details);
    });
    const timer = setTimeout(() => finish(start, details), ANSWER_MS);
    stopWaiting = () => {
      leave();
      clearTimeout(timer);
      stopWaiting = () => {};
    };
  }

  return {
    current,
    request,
    /** Ends the gesture that began at `start`. */
    complete,
    /** What was asked of other panels means nothing to these. */
    forget() {
      stopWaiting();
      requested = undefined;
    },
  };
}
