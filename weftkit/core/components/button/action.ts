/** Functions that an owner gives a component to run, and that may take their time. */
import { announce } from '#weftkit/core/foundation/focus/announce.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { type InputSource, withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { isPromise } from '#weftkit/core/foundation/kernel/promise.ts';

/** An action that gives this has not been done, and nothing follows from it. */
const CANCELED_ACTION = Symbol.for('weftkit.canceled-action');

// Most work is over before anybody could have heard of it.
const ANNOUNCE_AFTER_MS = 1000;

/** Runs an action. What follows from it counts as made by the same source. */
export function runAction(
  action: (context: { readonly source: InputSource }) => unknown,
  source: InputSource,
  handlers: {
    pending?(pending: boolean): void;
    done?(): void;
    failed?(error: unknown): void;
  },
) {
  const finish = (result: unknown) => {
    if (result !== CANCELED_ACTION) withSource(source, () => handlers.done?.());
  };
  let result: unknown;
  try {
    result = action({ source });
  } catch (error) {
    handlers.failed?.(error);
    return;
  }
  if (!isPromise(result)) {
    finish(result);
    return;
  }
  handlers.pending?.(true);
  result.then(
    (value) => {
      handlers.pending?.(false);
      finish(value);
    },
    (error) => {
      handlers.pending?.(false);
      handlers.failed?.(error);
    },
  );
}

/** Tells people who use a screen reader that a component works, once that takes a while. */
export function announcePending(
  context: Pick<
    PrimitiveContext<{ readonly pendingAnnouncement?: string | undefined }, object>,
    'store' | 'options' | 'onDestroy'
  >,
  isPending: () => boolean,
) {
  let wasPending = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const leave = context.store.subscribe(() => {
    const pending = isPending();
    if (pending === wasPending) return;
    wasPending = pending;
    clearTimeout(timer);
    if (!pending) return;
    timer = setTimeout(() => {
      announce(context.options().pendingAnnouncement ?? 'Loading');
    }, ANNOUNCE_AFTER_MS);
  });
  context.onDestroy(() => {
    leave();
    clearTimeout(timer);
  });
}
