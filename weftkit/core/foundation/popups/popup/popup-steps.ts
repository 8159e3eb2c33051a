/** The steps that every open and every close of a popup goes through, whoever asks for it. */
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { markOpenResult } from '#weftkit/core/foundation/kernel/promise.ts';
import type { Anchor } from '#weftkit/core/foundation/platform/anchor.ts';
import type {
  Dismissal,
  OpenSteps,
  Payload,
  PopupChange,
  PopupLayer,
} from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import type {
  AnyPopupState,
  OpenRequest,
  PopupCloseResult,
  PopupOptions,
  PopupRules,
  TakeOver,
} from '#weftkit/core/foundation/popups/popup/popup-types.ts';

type Config = {
  readonly context: PrimitiveContext<PopupOptions, AnyPopupState>;
  readonly change: PopupChange;
  readonly popup: PopupLayer;
  readonly rules: PopupRules;
  readonly payload: Payload | undefined;
  readonly dismissal: Dismissal | undefined;
  /** Runs before every open, also one of a popup that is open. */
  readonly beforeOpen: (request: OpenRequest, isOpen: boolean) => void;
};

/**
 * The steps share three variables. An open sets `anchor` and hands out the promise in `pending`; a
 * close notes its reason in `requested`, and the observer below settles the promise with it once
 * the popup has closed.
 */
export function createOpenSteps(config: Config): OpenSteps {
  const { context, change, popup, rules, payload, dismissal } = config;
  const { store } = context;
  let anchor: Anchor | undefined;
  /** What everybody waits for who opened the popup that is open now. */
  let pending: ReturnType<typeof createResult> | undefined;
  /** What the close that was asked for will tell. */
  let requested: PopupCloseResult | undefined;

  // Clearing `pending` gives the next open a promise of its own. With nobody waiting, this only
  // passes the result through.
  const settle = (result: PopupCloseResult) => {
    pending?.resolve(result);
    pending = undefined;
    return result;
  };
  popup.observe((open) => {
    if (open) return undefined;
    // `requested` is empty when the popup closed without `hide`, for example because the owner set
    // `open` to false.
    const result = requested ?? { reason: 'imperative', source: 'programmatic' };
    requested = undefined;
    return settle(result);
  });
  // Without this, whoever awaits the result of an open popup would wait forever once it's
  // destroyed.
  context.onDestroy(() => {
    settle({ reason: 'unmount', source: 'programmatic' });
  });
  // Takes back what `hide` prepared, or a later close would report the old reason and return the
  // focus the old way.
  const forget = () => {
    requested = undefined;
    popup.returnFocus(true);
  };
  context.onOptions((_options, patch) => {
    // The owner was asked to close it, and keeps it open.
    if (requested && patch?.open) forget();
  });

  // All who ask while the popup is open share one promise, so a single close answers them all.
  const result = (signal?: AbortSignal) => {
    pending ??= createResult();
    const { promise } = pending;
    if (signal) {
      // The listener ends with the promise, so a signal that outlives this opening can't close the
      // next one.
      const end = on<EventTarget, string>(signal, 'abort', () => steps.hide());
      promise.then(end);
    }
    return promise;
  };

  const reopen = (request: OpenRequest, details: GivenDetails) => {
    const { by = 'imperative', event, trigger } = request;
    // A press on a popup that hover opened makes it count as pressed; other openers are never
    // replaced here.
    if (popup.opener() === 'hover' && by !== 'hover') popup.opening(by, event);
    // The key counts, not its value: `{ payload: undefined }` changes the payload, `{}` leaves
    // payload and anchor alone.
    if (trigger === undefined && payload?.reopening(request, details)) {
      anchor = request.anchor;
      popup.place();
    }
    if (rules.reopen) rules.reopen(request);
    else if (trigger !== undefined && trigger !== store.get().trigger) steps.takeOver(request);
  };

  const steps: OpenSteps = {
    show: (request, openReason) => steps.attempt(request, openReason).result,

    attempt(request, openReason) {
      const { event, signal } = request;
      // Checked before `beforeOpen`, so an aborted request has no effects at all.
      if (signal?.aborted) return { opened: false, result: unopened('imperative') };
      const details = {
        reason: request.reason ?? (event ? 'trigger-press' : 'imperative'),
        event,
      };
      const isOpen = store.get().open;
      config.beforeOpen(request, isOpen);
      if (isOpen) {
        reopen(request, details);
        // Nothing was opened by this call, yet its result still waits for the close.
        return { opened: false, result: result(signal) };
      }

      const reason = openReason ?? details.reason;
      const open = (by = request.by ?? 'imperative') => {
        // Anchor, trigger and payload are set before the change is asked for, so they're in place
        // when the popup opens. A refusal puts them back.
        const before = anchor;
        anchor = request.anchor;
        const undo = payload?.opening(request.trigger, request.payload, details);
        popup.opening(by, event);
        if (change('open', true, { ...rules.details?.(request), reason, event })) return true;
        undo?.();
        anchor = before;
        return false;
      };
      // A rule may call `open` with another opener or not at all; its answer decides between the
      // shared promise and one that's already resolved.
      const opened = rules.open ? rules.open(request, open) : open();
      return { opened, result: opened ? result(signal) : unopened(reason, event) };
    },

    hide(request = {}) {
      const { reason = 'imperative', event, returnValue, focus } = request;
      // Only an explicit false refuses; a popup without a dismissal feature lets every close
      // through.
      if (!store.get().open || dismissal?.allows(reason, event) === false) return false;
      const given = returnValue === undefined ? {} : { returnValue };
      const close = () => {
        // Has to come before the change, because the observer may run during it and reads the
        // reason from here.
        requested = { reason, source: changeSource(reason, event), ...given };
        popup.returnFocus(focus ?? rules.returnFocus ?? true);
        const closed = change('open', false, { reason, event, ...given });
        if (!closed) forget();
        // An owner may close it much later, when the press has nothing to do with it any more.
        else if (store.get().open) setTimeout(() => store.get().open && popup.returnFocus(true));
        return closed;
      };
      return rules.close ? rules.close({ ...request, reason }, close) : close();
    },

    // `open` isn't touched, so promises handed out earlier stay pending. Placing comes last, as it
    // needs the new anchor.
    takeOver(to: TakeOver) {
      anchor = to.anchor;
      const { reason = 'trigger-press', event } = to;
      payload?.handOver(to.trigger, to.payload, { reason, event });
      popup.place();
    },
    anchor: () => anchor,
  };
  return steps;
}

/** What an open gives that didn't happen. */
export const unopened = (reason: string, event?: Event): Promise<PopupCloseResult> =>
  markOpenResult(Promise.resolve({ reason, source: changeSource(reason, event) }));

function createResult() {
  const { promise, resolve } = Promise.withResolvers<PopupCloseResult>();
  return { promise: markOpenResult(promise), resolve };
}
