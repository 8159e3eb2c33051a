/*
 * Keeps the popup's trigger and payload in step as it opens, moves to another trigger or is asked
 * to open again while open.
 */
import type {
  Payload,
  PopupChange,
  PopupCore,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** What each trigger gives the popup that opens from it. */
export function createPopupPayload(store: PopupCore['store'], change: PopupChange): Payload {
  const setTrigger = (trigger: string | undefined) => {
    if (trigger !== undefined) store.set({ trigger });
  };
  return {
    opening(trigger, payload, details) {
      // Read before anything changes, so that a refused open can put both back.
      const before = { trigger: store.get().trigger, payload: store.get().payload };
      setTrigger(trigger);
      change('payload', payload, details);
      return () => store.set(before);
    },
    handOver(trigger, payload, details) {
      setTrigger(trigger);
      change('payload', payload, details);
    },
    reopening: (request, details) =>
      'payload' in request && change('payload', request.payload, details),
  };
}
