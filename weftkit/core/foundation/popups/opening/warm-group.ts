/**
 * Popups of which one is open at a time, and that need no patience once the first one was shown: who
 * reads one tooltip after the other doesn't want to wait for each.
 */
import type { PopupCore, WarmGroup } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

const WARM_MS = 400;

/** The popup that is open, by its way to close, and when the last one closed. */
const warm = {
  close: undefined as ((event?: Event) => void) | undefined,
  closedAt: Number.NEGATIVE_INFINITY,
};

const isWarm = () => warm.close !== undefined || performance.now() - warm.closedAt < WARM_MS;

export function warmGroup(core: PopupCore): WarmGroup {
  let instant = false;
  const close = (event?: Event) => {
    core.control.hide({ reason: takeoverReason(event), event, focus: false });
  };
  const closeOther = (event?: Event) => {
    if (warm.close !== close) warm.close?.(event);
  };
  core.onDestroy(() => {
    if (warm.close === close) warm.close = undefined;
  });
  return {
    delay: (wanted) => (isWarm() ? 0 : wanted),
    opening: closeOther,
    change(open) {
      if (open) {
        instant = isWarm();
        closeOther();
        warm.close = close;
      } else if (warm.close === close) {
        warm.close = undefined;
        warm.closedAt = performance.now();
      }
    },
    instant: () => instant,
    join() {
      if (core.store.get().open) warm.close ??= close;
    },
  };
}

/** Why a popup makes room for the next one. */
function takeoverReason(event: Event | undefined) {
  if (!event) return 'imperative';
  if (event.type.startsWith('focus')) return 'focus-out';
  return event.type.startsWith('pointer') ? 'trigger-hover' : 'outside-press';
}
